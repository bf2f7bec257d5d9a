/*
 * Works out which device the game runs on, mostly by asking Java classes through Device, and ends
 * a run on request. GetUDID ties it together: it takes the id from memory, then from the stored
 * file, then from the advertising id, then from the Android id, and last from a random one, and it
 * stores what it had to make. Answers are kept in one Ids object that belongs to the current data
 * folder. An empty string there means that there is no answer yet, so a failed question is simply
 * put again on the next call.
 */
#include "core/settings/device_identity.h"

#include <exception>
#include <filesystem>

#include "core/files/data_paths.h"
#include "core/files/file_util.h"
#include "core/logs/debuger.h"
#include "platform/engine/loop.h"
#include "platform/system/device.h"
#include "platform/system/utf16.h"
#include "platform/system/whole_file.h"

namespace game {
namespace {

using engine::Device;

constexpr const char* kIdClass = "com.zuro.zrdeviceid.ZRUDID";
constexpr const char* kServiceClass = "zuro.android.notification.GooglePlayServiceProxy";
constexpr const char* kCountryClass = "com.zuro.brakmoor.zrcountrycode.AcquireCountryCode";

constexpr size_t kLongestId = 256;

// What the device has answered so far, for the data folder in use.
struct Ids {
    // The folder that the other members were asked for; Known compares it on each call.
    std::string folder;
    std::string idfa;
    std::string android_id;
    std::string android_uuid;
    std::string udid;
    std::string advertising_id;
};

// The object is made on first use and never destroyed, so it can still be used while the program
// ends. The reference keeps pointing at the same object, but its texts are emptied when the data
// folder changes.
Ids& Known() {
    static auto* s_ids = new Ids;
    const std::string folder = Device::Facts()->persistent_folder;
    // Only the folder is named here, so the ids all become empty and are asked for again.
    if (s_ids->folder != folder) *s_ids = {.folder = folder};
    return *s_ids;
}

// Returns a reference into Ids; the public methods hand out copies of it.
const std::string& AskOnce(std::string& known, const char* member) {
    if (known.empty()) known = Device::AndroidText(kIdClass, member);
    return known;
}

// The server knows the player by the id as it is stored, be it an odd one. Only what can't be a text is
// damage.
bool IsId(std::string_view text) {
    // The length counts bytes: 256 pass, 257 don't. The way to UTF-16 and back has to give the
    // same bytes, or the text counts as damaged.
    return !text.empty() && text.size() <= kLongestId && text.find('\0') == text.npos &&
           engine::ToUtf8(engine::ToUtf16(text)) == text;
}

bool HasPlayService() {
    const engine::AndroidValue answer = Device::CallAndroid(kServiceClass, "IsGooglePlayServicescEnable");
    // An answer of another type than bool makes this pointer null and counts as no service.
    const bool* enabled = std::get_if<bool>(&answer);
    return enabled && *enabled;
}

}  // namespace

std::string ZuroUDID::GetUDID() {
    std::string& udid = Known().udid;
    if (!udid.empty()) return udid;

    std::string stored;
    const FileRead read = CFileUtil::ReadText(GetLocalPath(UDID_FILE_PATH), stored);
    // A sound stored id wins over everything the device would answer now, and the file is not
    // written again.
    if (IsId(stored)) return udid = stored;
    // An empty text is no damage: that is how it looks before the first id is stored.
    if (!stored.empty()) Debuger::LogError("the stored device id is damaged; a new one takes its place");

    std::string id = GetIDFA();
    if (id.empty()) id = GetAndroidIDToUUID();
    if (id.empty()) {
        Debuger::LogError("get android id failed, generate a random uuid");
        id = GenerateRandomUUID();
    }
    // A file that could not be read may still hold the id that the server knows.
    if (read != FileRead::Failed) WriteLocalFile(UDID_FILE_PATH, id);
    // The id is kept for this run even if it was not written. If the random one came back empty
    // too, WriteLocalFile wrote nothing and the next call starts from the file again.
    return udid = id;
}

std::string ZuroUDID::GetIDFA() {
    return AskOnce(Known().idfa, "GetIDFA");
}

std::string ZuroUDID::GetAndroidID() {
    return AskOnce(Known().android_id, "GetAndroidID");
}

std::string ZuroUDID::GetAndroidIDToUUID() {
    return AskOnce(Known().android_uuid, "GetAndroidIDToUUID");
}

// Nothing is remembered here, so each call asks for a new one; only GetUDID makes one of them
// last.
std::string ZuroUDID::GenerateRandomUUID() {
    return Device::AndroidText(kIdClass, "GenerateRandomUUID");
}

// One leading slash is dropped, so "/a.txt" and "a.txt" name the same file. No separator is added,
// so the data path has to end in one.
std::string ZuroUDID::GetLocalPath(const std::string& name) {
    if (name.empty()) return {};
    return Util::GetPersistentDataPath() + name.substr(name.front() == '/' ? 1 : 0);
}

// Drops the outcome of the read. GetUDID reads the file itself because it must know whether the
// read failed.
std::string ZuroUDID::ReadLocalFile(const std::string& name) {
    std::string text;
    if (!name.empty()) CFileUtil::ReadText(GetLocalPath(name), text);
    return text;
}

// Empty data is not written, so it can't wipe out a stored text.
void ZuroUDID::WriteLocalFile(const std::string& name, const std::string& data) {
    if (name.empty() || data.empty()) return;
    const std::string path = GetLocalPath(name);
    // The name may hold folders of its own, which have to exist before the file is put there.
    CFileUtil::CreateDirectory(std::filesystem::path(path).parent_path());
    CFileUtil::FileAction([&] { engine::ReplaceWholeFile(path, data, engine::Survives::PowerCut); });
}

// Has its own cache, apart from ZuroUDID::GetIDFA, which asks another class. Failures leave the
// cache empty, so a later call tries again.
std::string AndroidSetting::GetIdfa() {
    std::string& id = Known().advertising_id;
    if (!id.empty()) return id;
    if (!Device::HasAndroidClass(kServiceClass)) {
        Debuger::LogError("Android GooglePlayServiceProxy NULL!");
        return {};
    }
    try {
        // If the call throws, the assignment does not happen and id stays empty.
        id = HasPlayService() ? Device::AndroidText(kServiceClass, "GetIdfa") : Device::Facts()->unique_id;
    } catch (const std::exception& error) {
        Debuger::LogError(error.what());
        return {};
    }
    // The Android side answers a failure with its text.
    if (id.find("Exception") != std::string::npos) id.clear();
    return id;
}

bool AndroidSetting::IsGooglePlayServiceEnabled() {
    return Device::HasAndroidClass(kServiceClass) && HasPlayService();
}

std::optional<std::string> ZRCountryCode::GetCountryCode() {
    try {
        // An empty text from the device is still a value here; only an exception gives none.
        return Device::AndroidText(kCountryClass, "getCountryCode");
    } catch (const std::exception&) {
        return {};
    }
}

void ExportFunction::SafeExit() {
    engine::Loop::Quit();
}

}  // namespace game
