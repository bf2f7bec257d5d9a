/*
 * Keeps the player's account and the list of past logins in the settings, behind a cache that
 * lasts for the run. Getters read a value from the settings on first use and from the cache
 * afterwards. StoreAccount writes the whole account and empties its cached fields, while
 * UpdateAccount changes the cache alone. The logins are loaded by Account_Info, edited in memory
 * with the newest first, and reach the settings only through SetAccountInfoConfig.
 */
#include "core/account/account_util.h"

#include <algorithm>
#include <optional>

#include "core/account/account_login_model.h"
#include "core/bus/timer_manager.h"
#include "core/files/digest.h"
#include "core/files/external_lib.h"
#include "core/settings/build_settings.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"

namespace game {
namespace {

// What has been read from the settings, or set for this run.
struct Known {
    // No value means not read yet; an empty text means read and found empty.
    std::optional<std::string> email;
    std::optional<std::string> password;
    std::optional<std::string> rid;
    // Below 0 means not read yet, as 0 is the time of an account that has none.
    int64_t register_time = -1;
    std::optional<std::deque<AccountInfo>> logins;
};

Known& TheKnown() {
    // Never deleted, so it can still be used while other statics are destroyed at exit.
    static auto* s_known = new Known;
    return *s_known;
}

// A missing field or one that is no text is remembered as empty, so the settings aren't asked
// again. The reference points into the cache.
const std::string& Text(std::optional<std::string>& known, const char* name) {
    if (!known) {
        const JSONObject value = ConfigUtil::GetField(ConfigType::Account)[name];
        known = value.IsString() ? value.AsString() : std::string();
    }
    return *known;
}

void StoreAccount(const std::string& email, const std::string& password, const std::string& rid,
                  int64_t time) {
    JSONObject account(JSONObject::Type::OBJECT);
    account.AddField("email", JSONObject::StringJson(email));
    account.AddField("password", JSONObject::StringJson(password));
    account.AddField("rid", JSONObject::StringJson(rid));
    account.AddField("register_time", time);
    ConfigUtil::ModifyField(ConfigType::Account, account);
    // All account fields go back to not read, so the next getter sees what was just written. The
    // logins are a separate setting and are carried over.
    TheKnown() = {.logins = std::move(TheKnown().logins)};
}

// Loading and saving both go through this table, so they can't disagree. The names are the keys in
// the stored list; with another name, entries already saved would lose that member.
constexpr std::pair<const char*, std::string AccountInfo::*> kInfoMembers[] = {
    {"m_icon_name", &AccountInfo::m_icon_name}, {"m_player_name", &AccountInfo::m_player_name},
    {"m_email", &AccountInfo::m_email},         {"m_server_name", &AccountInfo::m_server_name},
    {"m_password", &AccountInfo::m_password},
};

}  // namespace

// MD5 over the password and the salt, with the hex letters in capitals: "3fa9" becomes "3FA9". The
// login request sends the same form, so the two must change together.
std::string AccountUtil::PasswordHash(const std::string& password) {
    std::string hash = Md5Text(password + Const::Setting(setting::kPasswordSalt));
    std::transform(hash.begin(), hash.end(), hash.begin(),
                   [](char c) { return c >= 'a' ? static_cast<char>(c - 'a' + 'A') : c; });
    return hash;
}

// With need_enc the password is plain and gets hashed and encrypted. Without it, the text is
// stored as given and must already be encrypted, because AccountPassword decrypts what it reads.
// The role comes from the server's account table, which must belong to the new account by now.
void AccountUtil::ModifyAccountField(const std::string& email, const std::string& password, bool need_enc) {
    // The new account takes the place of the old one in a single write.
    const std::string stored = need_enc ? ExternalLib::EncryptString(PasswordHash(password)) : password;
    StoreAccount(email, stored, AccountLoginModel::ParseAccountRid(), TimerManager::GameTime());
    ModifyAccountReplaceField(false);
}

void AccountUtil::ClearAccount() {
    ModifyAccountReplaceField(false);
    StoreAccount("", "", "", 0);
}

// Differs from ClearAccount only in the flag. Both leave an empty email, so HaveAccount is false
// afterwards, and neither touches the past logins.
void AccountUtil::ReplaceAccount() {
    ModifyAccountReplaceField(true);
    StoreAccount("", "", "", 0);
}

void AccountUtil::ModifyAccountReplaceField(bool replace) {
    ConfigUtil::ModifyField(ConfigType::IsAccountReplaced, replace);
}

bool AccountUtil::IsAccountReplace() {
    return ConfigUtil::GetBoolField(ConfigType::IsAccountReplaced);
}

void AccountUtil::ModifyIsSaveAccount(bool save) {
    ConfigUtil::ModifyField(ConfigType::IsSaveAccount, save);
}

bool AccountUtil::IsSaveAccount() {
    return ConfigUtil::GetBoolField(ConfigType::IsSaveAccount);
}

std::string AccountUtil::AccountEmail() {
    return Text(TheKnown().email, "email");
}

std::string AccountUtil::AccountRid() {
    return Text(TheKnown().rid, "rid");
}

std::string AccountUtil::AccountPassword() {
    std::optional<std::string>& known = TheKnown().password;
    // Text first puts the encrypted text into the cache, then the decrypted one replaces it. The
    // cache thus holds the password hash, and UpdateAccount must be given that form too, as it is
    // returned without decrypting.
    if (!known) known = ExternalLib::DecryptString(Text(known, "password"));
    return *known;
}

int64_t AccountUtil::AccointRegistTime() {
    int64_t& known = TheKnown().register_time;
    if (known < 0)
        known = std::max<int64_t>(ConfigUtil::GetField(ConfigType::Account).GetLong("register_time"), 0);
    return known;
}

bool AccountUtil::HaveAccount() {
    return !AccountEmail().empty();
}

// For this run only: nothing is written, and the next StoreAccount discards it.
void AccountUtil::UpdateAccount(const std::string& email, const std::string& password, const std::string& rid,
                                int64_t register_time) {
    Known& known = TheKnown();
    known.email = email;
    known.password = password;
    known.rid = rid;
    known.register_time = register_time;
}

std::deque<AccountInfo>& AccountUtil::Account_Info() {
    std::optional<std::deque<AccountInfo>>& known = TheKnown().logins;
    if (!known) {
        known.emplace();
        const JSONObject logins = ConfigUtil::GetField(ConfigType::PlayerLoginInfo);
        for (int i = 0; logins.IsArray() && i < logins.list_count(); ++i) {
            // The settings hold the oldest login first. Putting each in front turns A, B, C into
            // C, B, A.
            AccountInfo& info = known->emplace_front();
            for (const auto& [name, member] : kInfoMembers)
                info.*member = logins[i].GetString(name);
        }
    }
    return *known;
}

// Moves the login with this email to the front, with its new details, or adds it there.
void AccountUtil::UpdateAccountInfo(int32_t, const std::string& email, const std::string& password,
                                    const std::string& player_name, const std::string& server_name,
                                    const std::string& icon_name) {
    std::optional<std::deque<AccountInfo>>& logins = TheKnown().logins;
    // A list begun here would pass for the loaded one and hide the stored logins from
    // Account_Info.
    if (!logins) return;
    const auto same = std::find_if(logins->begin(), logins->end(),
                                   [&email](const AccountInfo& info) { return info.m_email == email; });
    if (same != logins->end()) logins->erase(same);
    logins->push_front({icon_name, player_name, email, server_name, password});
}

void AccountUtil::SetAccountInfoConfig() {
    const std::deque<AccountInfo>& logins = Account_Info();
    JSONObject list(JSONObject::Type::ARRAY);
    // Backwards, to restore the oldest-first order that Account_Info expects.
    for (auto info = logins.rbegin(); info != logins.rend(); ++info) {
        JSONObject entry(JSONObject::Type::OBJECT);
        for (const auto& [name, member] : kInfoMembers)
            entry.AddField(name, JSONObject::StringJson(*info.*member));
        list.Add(entry);
    }
    ConfigUtil::ModifyField(ConfigType::PlayerLoginInfo, list);
}

// The indexes count from the newest login and must be ascending, without repeats. Erasing from the
// last one keeps the earlier ones valid: {0, 2} on A, B, C, D removes C, then A. From the front, D
// would go instead of C. Indexes outside the list are passed over.
void AccountUtil::ModifyAccountInfo(const std::vector<int32_t>& indexes) {
    std::deque<AccountInfo>& logins = Account_Info();
    for (auto index = indexes.rbegin(); index != indexes.rend(); ++index)
        if (*index >= 0 && static_cast<size_t>(*index) < logins.size()) logins.erase(logins.begin() + *index);
    SetAccountInfoConfig();
}

}  // namespace game
