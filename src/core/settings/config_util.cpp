/*
 * Keeps the user's settings as one JSON object in memory and writes it to "config.json" on a
 * worker. Init reads the file, fills in defaults and writes the result back. ModifyField changes
 * memory and marks the settings as due; a listener at the Draw stage then saves them, so several
 * changes in one frame become one write. Write saves at once and waits for the outcome. A file
 * that failed to read isn't overwritten until ReadLate has merged it with memory.
 */
#include "core/settings/config_util.h"

#include <atomic>
#include <filesystem>
#include <set>

#include "core/account/login_model.h"
#include "core/bus/bin_database.h"
#include "core/files/data_paths.h"
#include "core/files/file_util.h"
#include "core/logs/debuger.h"
#include "core/settings/const.h"
#include "core/settings/url_replace_model.h"
#include "core/settings/util_user_data.h"
#include "platform/engine/loop.h"
#include "platform/system/device.h"
#include "platform/system/worker.h"

namespace game {
namespace {

namespace fs = std::filesystem;

// The position of a key is the number of its ConfigType. GetConfigKey and Init rely on this, so
// both must keep the same order.
constexpr std::string_view kKeys[] = {
    "SoundOn",           "MusicOn",         "LanguageId",      "URL_TYPE", "VERSION",     "Account",
    "IsAccountReplaced", "USE_QUICK_LOGIN", "QUICK_LOGIN_KEY", "LastUid",  "MetaVersion", "MetaVersionDict",
    "PlayerLoginInfo",   "IsSaveAccount",   "AccountUsername", "AccUid"};

struct Settings {
    JSONObject json = JSONObject::None();
    // While the file is there but cannot be read, it is not written either: it may hold the player's account.
    // What changed meanwhile joins the file's content once that can be read.
    bool is_unread = false;
    std::set<std::string, std::less<>> changed;

    std::string text;  // as it was last given to the worker, or is about to be
    std::string path;
    bool is_due = false;      // to be written when the frame ends
    bool writes_now = false;  // paused or quitting: there may be no further frame
    // Set by the worker and read by its callers, hence atomic. It is also true while a write is
    // under way, and turns false only when that has succeeded.
    std::atomic<bool> failed = false;
    engine::Worker worker;
};

Settings& Current() {
    static auto* s_settings = new Settings;
    return *s_settings;
}

JSONObject MakeMetaVersions() {
    JSONObject versions(JSONObject::Type::OBJECT);
    for (const std::string_view name : kBackstageNames)
        versions.AddField(name, JSONObject::StringJson(Const::META_VERSION));
    return versions;
}

JSONObject MakeAccount() {
    JSONObject account(JSONObject::Type::OBJECT);
    for (const char* name : {"email", "password", "rid"})
        account.AddField(name, JSONObject::StringJson(""));
    account.AddField("register_time", 0);
    return account;
}

// The file's object; no value when there is none, when it holds something else, or when it failed to read.
FileRead ReadFile(JSONObject& json) {
    std::string text;
    const FileRead read = CFileUtil::ReadText(ConfigUtil::GetConfigFullPath(), text);
    json = JSONObject(text, false);
    if (!JSONObject::IsObject(json)) json = JSONObject::None();
    // Both a failed read and a file without an object leave json empty. The result tells them
    // apart, since only the failed read keeps the file from being overwritten.
    return read;
}

bool ReadLate() {
    Settings& settings = Current();
    JSONObject file;
    // Nothing is merged yet, so the settings stay unread and a later Save tries again.
    if (ReadFile(file) == FileRead::Failed) return false;
    if (file) {
        // Keys changed meanwhile keep the value in memory, the others take that of the file. If
        // only LanguageId was changed, a SoundOn that Init had set by default gives way to the
        // stored one.
        for (const std::string_view key : file.keys())
            if (!settings.changed.contains(key)) settings.json.SetField(key, file[key]);
    }
    settings.is_unread = false;
    settings.changed.clear();
    return true;
}

// Starts the writing of what has changed.
void Save() {
    Settings& settings = Current();
    // The exchange clears the mark even when the function returns here. Settings that were marked
    // for another path are not written to the present one.
    if (!std::exchange(settings.is_due, false) || settings.path != ConfigUtil::GetConfigFullPath()) return;
    // Counts as failed until the worker reports success, so the early returns below make the next
    // Write try again.
    settings.failed = true;
    if (settings.is_unread && !ReadLate()) return;
    settings.text = settings.json.print();
    if (settings.text.empty()) return;
    constexpr int kSettings = 0;
    // The job has its own copies of text and path, because a later change may replace both while
    // it waits or runs.
    settings.worker.PostLatest(kSettings, [&settings, text = settings.text, path = settings.path] {
        settings.failed = !CFileUtil::SaveDecryptString(text, path);
    });
}

void SetDue() {
    Settings& settings = Current();
    settings.path = ConfigUtil::GetConfigFullPath();
    settings.is_due = true;
    // The static initialiser registers the listener once, at the first change; later calls only
    // set the mark.
    static const bool s_listens = (engine::Loop::At(engine::Loop::Stage::Draw,
                                                    [] {
                                                        if (!Current().is_due) return;
                                                        Save();
                                                        Current().worker.KeepUp();
                                                    }),
                                   true);
    (void)s_listens;
}

}  // namespace

void ConfigUtil::Init() {
    Settings& settings = Current();
    // After a reload memory counts where it couldn't be written: the file is older.
    const bool is_newer = !Write() && settings.json && settings.path == GetConfigFullPath();
    // At the first start nothing is due or failed, so Write answers true and the file is read.
    if (!is_newer) {
        JSONObject file;
        settings.is_unread = ReadFile(file) == FileRead::Failed;
        settings.changed.clear();
        // What memory holds is better than nothing.
        if (!settings.is_unread || !settings.json)
            settings.json = file ? file : JSONObject(JSONObject::Type::OBJECT);
    }
    // These defaults don't enter the changed set. If the file couldn't be read, its own values
    // therefore still win in ReadLate.
    for (size_t i = 0; i < std::size(kKeys); ++i)
        if (!settings.json.HasField(kKeys[i]))
            settings.json.AddField(kKeys[i], GetDefaultField(static_cast<ConfigType>(i)));

    const std::string path = GetConfigFullPath();
    CFileUtil::CreateDirectory(fs::path(path).parent_path());
    // The file holds the account; one from elsewhere may be readable for other users.
    std::error_code ignored;
    // At a first start there may be no file yet, so an error here has no consequence.
    fs::permissions(path, fs::perms::owner_read | fs::perms::owner_write, ignored);
    SetDue();
    Write();
}

// Blocks until the disk is up to date. The first wait makes the outcome of an earlier job known,
// so that a failed one is due again; the second gets the outcome of what Save has just posted.
// With nothing to write it answers true.
bool ConfigUtil::Write() {
    Settings& settings = Current();
    settings.worker.Wait();
    if (settings.failed) settings.is_due = true;  // the disk may be well again
    Save();
    settings.worker.Wait();
    return !settings.failed;
}

void ConfigUtil::SetWritesNow(bool now) {
    Current().writes_now = now;
    if (now) Write();
}

std::string ConfigUtil::GetConfigFullPath() {
    return Util::GetPersistentDataPath() + "config.json";
}

std::string ConfigUtil::GetConfigKey(ConfigType type) {
    // A number outside the table becomes the key itself: 16 gives "16". A negative one turns into
    // a huge index by the cast and takes the same way.
    const auto index = static_cast<size_t>(type);
    return index < std::size(kKeys) ? std::string(kKeys[index]) : std::to_string(static_cast<int32_t>(type));
}

// Init asks for the default of each key the settings lack, so a key added to the table needs a
// case here as well; without one the error is logged and None is returned.
JSONObject ConfigUtil::GetDefaultField(ConfigType type) {
    switch (type) {
        case ConfigType::SoundOn:
        case ConfigType::MusicOn:
        case ConfigType::IsSaveAccount:
            return true;
        case ConfigType::IsAccountReplaced:
        case ConfigType::USE_QUICK_LOGIN:
            return false;
        case ConfigType::LanguageId:
            return LoginModel::GetLangId(engine::Device::Facts()->language);
        case ConfigType::VERSION:
            return JSONObject("1.0");
        case ConfigType::URL_TYPE:
            return JSONObject("0");
        case ConfigType::QUICK_LOGIN_KEY:
        case ConfigType::LastUid:
        case ConfigType::AccUid:
            return 0;
        case ConfigType::Account:
            return MakeAccount();
        case ConfigType::MetaVersion:
            return JSONObject::StringJson(Const::META_VERSION);
        case ConfigType::MetaVersionDict:
            return MakeMetaVersions();
        case ConfigType::PlayerLoginInfo:
            return JSONObject::Type::ARRAY;
        case ConfigType::AccountUsername:
            return JSONObject::StringJson("");
    }
    Debuger::LogError("Your param type no default!!!" + std::to_string(static_cast<int32_t>(type)));
    return JSONObject::None();
}

JSONObject ConfigUtil::GetField(ConfigType type) {
    return Current().json[GetConfigKey(type)];
}

int64_t ConfigUtil::GetLongField(ConfigType type) {
    return Current().json.GetLong(GetConfigKey(type));
}

float ConfigUtil::GetFloatField(ConfigType type) {
    return static_cast<float>(Current().json.GetNumber(GetConfigKey(type)));
}

bool ConfigUtil::GetBoolField(ConfigType type) {
    const JSONObject value = GetField(type);
    // Numbers and texts count too: 1 and 2 are true, as are "true" and "1", while 0, "0" and
    // "TRUE" are false. Other values are left to GetBool.
    if (value.IsNumber()) return value.AsDouble() != 0;
    if (value.IsString()) return value.AsString() == "true" || value.AsString() == "1";
    return Current().json.GetBool(GetConfigKey(type));
}

std::string ConfigUtil::GetStringField(ConfigType type) {
    const JSONObject value = GetField(type);
    // A number isn't turned into text: a stored 12 gives an empty string here.
    return value.IsString() ? value.AsString() : std::string();
}

// Returns 0 once memory has the value, though the file may follow only at the end of the frame. It
// returns -1 when the value is refused, or when writes_now is set and the write fails.
int ConfigUtil::ModifyField(std::string_view key, const JSONObject& val) {
    Settings& settings = Current();
    // DeleteFile leaves no object behind, so the first change after it starts a new one.
    if (!settings.json) settings.json = JSONObject(JSONObject::Type::OBJECT);
    const JSONObject before = settings.json[key];
    const std::string text_before = before ? before.print() : "";
    settings.json.SetField(key, val);
    // A plain value can be checked alone; tables and arrays are checked by printing all settings.
    const bool is_plain = !val.IsTable() && !val.IsArray();
    const std::string text = is_plain ? val.print() : settings.json.print();
    // An empty text means that the value can't be printed. Left in place it would empty the text
    // of all settings as well, and Save would write nothing more, so the former state is restored.
    if (text.empty()) {
        if (before)
            settings.json.SetField(key, before);
        else
            settings.json.RemoveField(key);
        Debuger::LogError("a setting that cannot be written is refused: " + std::string(key));
        return -1;
    }
    // Noted before the test for equal text: choosing the value that memory already has by default
    // is still a choice, and has to win over the file in ReadLate.
    if (settings.is_unread) settings.changed.emplace(key);
    // A plain value is compared with its own former text, a table or array with the last text of
    // all settings. Equal text needs no write, unless the last one hasn't succeeded.
    if (text == (is_plain ? text_before : settings.text) && !settings.failed) return 0;
    if (!is_plain) settings.text = text;
    SetDue();
    return settings.writes_now && !Write() ? -1 : 0;
}

void ConfigUtil::SetMetaVersion(const std::string& value) {
    JSONObject versions = GetField(ConfigType::MetaVersionDict);
    // Anything but an object is replaced by the default versions for all names before the one
    // entry is set.
    if (!JSONObject::IsObject(versions)) versions = GetDefaultField(ConfigType::MetaVersionDict);
    versions.SetField(UrlReplaceModel::SelectedName(), JSONObject::StringJson(value));
    ModifyField(ConfigType::MetaVersionDict, versions);
}

std::string ConfigUtil::GetMetaVersion() {
    // Older clients stored versions like "12" as numbers.
    const JSONObject version = GetField(ConfigType::MetaVersionDict)[UrlReplaceModel::SelectedName()];
    if (version.IsString() || version.IsNumber()) return version.node().ToText();
    // A missing or unusable entry is stored with the default, so the next call finds it.
    SetMetaVersion(Const::META_VERSION);
    return Const::META_VERSION;
}

bool ConfigUtil::IsQuickLogin() {
    // A release outside the editor ignores the stored choice.
    const bool may_choose = !Const::IS_RELEASE || engine::Device::Facts()->in_editor;
    return may_choose && !BinDatabase::LoginOver() && GetBoolField(ConfigType::USE_QUICK_LOGIN);
}

bool ConfigUtil::HasConfigFile() {
    // Pending changes are written first, so that a file still waiting for its first write is
    // found.
    Write();
    std::error_code ignored;
    return fs::exists(GetConfigFullPath(), ignored);
}

bool ConfigUtil::HasField(ConfigType type) {
    Write();
    JSONObject file;
    // After a failed read the answer is false and the file stays untouched. Only one that was read
    // and holds no object is deleted below.
    if (ReadFile(file) != FileRead::Done) return false;
    if (!file) CFileUtil::DeleteFile(GetConfigFullPath());
    const JSONObject value = file[GetConfigKey(type)];
    return value && !value.IsNull();
}

void ConfigUtil::ResetUserConfig() {
    const int32_t uid = UtilUserData::GetUserId();
    if (GetIntField(ConfigType::LastUid) != uid) ModifyField(ConfigType::LastUid, uid);
}

void ConfigUtil::DeleteFile() {
    Settings& settings = Current();
    // The mark is cleared and a running job awaited before the file is deleted; otherwise the
    // worker could create it again. Clearing failed afterwards keeps the next Write from making
    // the settings due once more.
    settings.is_due = false;
    settings.worker.Wait();
    settings.failed = false;
    CFileUtil::DeleteFile(GetConfigFullPath());
    settings.json = JSONObject::None();
    settings.is_unread = false;
    settings.changed.clear();
    settings.text.clear();
}

}  // namespace game
