/*
 * Finds texts by number in two JSON documents and builds the names of documents from the language
 * number in the settings. Each document getter keeps one object for the whole run and fills it on
 * first use, so the label getters that go through them need no loading step beforehand.
 */
#include "core/account/login_model.h"

#include "core/bus/name_params.h"
#include "core/logs/debuger.h"
#include "core/settings/config_asset.h"
#include "core/settings/config_util.h"

namespace game {
namespace {

JSONObject Document(JSONObject& known, const char* name, const char* complaint) {
    // While the document is still empty each call tries to load it again, and complains again if
    // that fails.
    if (!known) known = LoadConfigAsset(name);
    if (!known) Debuger::LogError(complaint);
    return known;
}

std::string Label(const JSONObject& document, int32_t id, const char* fallback) {
    // The language is read on each call, so a changed setting shows in the next label. With
    // language 2 and id 7 this reads data, 2, "7", info.
    const JSONObject language = document["data"][ConfigUtil::GetIntField(ConfigType::LanguageId)];
    return language[std::to_string(id)].GetString("info", fallback);
}

}  // namespace

int32_t LoginModel::GetLangId(std::string_view system_language) {
    constexpr std::pair<std::string_view, int32_t> kLanguages[] = {
        {"French", 2},  {"German", 1},   {"Portuguese", 3},
        {"Spanish", 4}, {"Chinese", 6},  {"ChineseSimplified", 6},
        {"Korean", 12}, {"Italian", 14}, {"Japanese", 15}};
    // The whole name must match, case included; "french" would end up as 0.
    for (const auto& [name, id] : kLanguages)
        if (name == system_language) return id;
    return 0;
}

JSONObject LoginModel::GetLoginAccountJson() {
    static auto* s_account_json = new JSONObject(JSONObject::None());
    return Document(*s_account_json, "Config/doc_account", "account_english ERROR!");
}

JSONObject LoginModel::GetAccountErrJson() {
    static auto* s_loading_err_json = new JSONObject(JSONObject::None());
    return Document(*s_loading_err_json, "Config/doc_loading_err", "account_err_english ERROR!");
}

std::string LoginModel::GetLoginAccountLabel(int32_t id) {
    return Label(GetLoginAccountJson(), id, "");
}

std::string LoginModel::GetAccountErrLabel(int32_t id) {
    return Label(GetAccountErrJson(), id, "Network Error!\nPlease try later");
}

std::string LoginModel::GetCurLanguageString(int32_t idx) {
    return Util::GetCurLanguageString(idx < 0 ? ConfigUtil::GetIntField(ConfigType::LanguageId) : idx);
}

std::string LoginModel::GetCurDocName() {
    return "document_" + GetCurLanguageString(-1) + ".bytes.txt";
}

std::string LoginModel::GetCurSubDocName() {
    return "sub_document_" + GetCurLanguageString(-1) + ".bytes.txt";
}

}  // namespace game
