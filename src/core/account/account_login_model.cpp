#include "core/account/account_login_model.h"

#include "core/account/account_util.h"
#include "core/bus/bin_database.h"
#include "core/settings/config_util.h"
#include "core/settings/device_description.h"

namespace game {
namespace {

constexpr int32_t kServiceType = 34079;
constexpr int32_t kRequestType = 24;
constexpr const char* kAccountTable = "account_user_node";

int64_t s_former_table = 0;  // its sequence number when the last login was asked for

// The parameters "key0", "key1", … as texts: a hash may look like a number.
std::string Parameters(std::initializer_list<std::string> texts) {
    JSONObject parameters(JSONObject::Type::OBJECT);
    for (const std::string& text : texts)
        parameters.AddField("key" + std::to_string(parameters.keys_count()), JSONObject::StringJson(text));
    return parameters.print();
}

}  // namespace

void AccountLoginModel::Init() {
    AccountNewGame = false;
    IsNewAccount = false;
    AccUid = 0;
    NewAccountSid = -1;
    NewAccountPid = -1;
}

std::string AccountLoginModel::ParseAccountRid() {
    return JSONObject(Database::GetTable(kAccountTable, true).m_data, false).GetString("rid");
}

AccountRequest AccountLoginModel::RequestLogin(const std::string& email, const std::string& password) {
    if (AccountUtil::IsSaveAccount())
        ConfigUtil::ModifyField(ConfigType::AccountUsername, JSONObject::StringJson(email));
    s_former_table = Database::GetTable(kAccountTable, true).m_data_seq;
    return {"login", kServiceType, kRequestType,
            Parameters({email, AccountUtil::PasswordHash(password), "", Util::GetPlatform()})};
}

void AccountLoginModel::OnLoggedIn() {
    AccountNewGame = false;  // the player has thought better of it
    // Where the reply brought no table, the former account's would be read as the new one's.
    if (Database::GetTable(kAccountTable, true).m_data_seq == s_former_table)
        Database::DropData(kAccountTable);
}

AccountRequest AccountLoginModel::RequestForgetPassword(const std::string& email) {
    return {"forget_passwd", kServiceType, kRequestType, Parameters({email})};
}

}  // namespace game
