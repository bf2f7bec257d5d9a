/*
 * Gathers facts about the machine and lets a JSON settings file replace single ones. They are
 * built at first use from the file that CLIENT_PLATFORM names, or by Load: the machine's own
 * answers first, then the file's entries in turn. The result is a constant snapshot shared behind
 * one mutex. Change edits a copy and swaps it in, so whoever holds an older snapshot goes on
 * reading it undisturbed. The Android and service queries take one snapshot per call and look
 * names up in its maps.
 */
#include "platform/system/device.h"

#include <sys/utsname.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <random>
#include <thread>

#include "platform/json/json_text.h"
#include "platform/system/error.h"
#include "platform/system/log.h"
#include "platform/system/package_path.h"
#include "platform/system/whole_file.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

// A folder differs from a text only in that a relative one starts at the settings file.
struct Folder {
    // Wrapped in a type of its own, because a folder and a plain text are both string members and
    // the variant below must tell them apart.
    std::string DeviceFacts::*member;
};

// Leads from an entry's name to the member it sets; the kind of pointer decides how SetFact reads
// the value. A further fact of one of these kinds needs just a line here.
const std::map<std::string, std::variant<Folder, std::string DeviceFacts::*, int DeviceFacts::*,
                                         bool DeviceFacts::*, double DeviceFacts::*>>
    kMembers = {
        {"persistent_folder", Folder{&DeviceFacts::persistent_folder}},
        {"streaming_assets_folder", Folder{&DeviceFacts::streaming_assets_folder}},
        {"application_folder", Folder{&DeviceFacts::application_folder}},
        {"builtin_folder", Folder{&DeviceFacts::builtin_folder}},
        {"temporary_folder", Folder{&DeviceFacts::temporary_folder}},
        {"certificate_authority", Folder{&DeviceFacts::certificate_authority}},
        {"in_editor", &DeviceFacts::in_editor},
        {"model", &DeviceFacts::model},
        {"operating_system", &DeviceFacts::operating_system},
        {"unique_id", &DeviceFacts::unique_id},
        {"language", &DeviceFacts::language},
        {"application_version", &DeviceFacts::application_version},
        {"screen_width", &DeviceFacts::screen_width},
        {"screen_height", &DeviceFacts::screen_height},
        {"full_screen", &DeviceFacts::full_screen},
        {"system_memory", &DeviceFacts::system_memory},
        {"graphics_memory", &DeviceFacts::graphics_memory},
        {"processor_count", &DeviceFacts::processor_count},
        {"processor_frequency", &DeviceFacts::processor_frequency},
        {"supports_etc2", &DeviceFacts::supports_etc2},
        {"run_seconds", &DeviceFacts::run_seconds},
        {"frame_step", &DeviceFacts::frame_step},
        {"random_seed", &DeviceFacts::random_seed},
};

const std::map<std::string, PlatformKind> kPlatforms = {
    {"android", PlatformKind::Android}, {"ios", PlatformKind::Ios}, {"other", PlatformKind::Other}};
const std::map<std::string, Reachability> kReachabilities = {{"none", Reachability::None},
                                                             {"carrier", Reachability::CarrierData},
                                                             {"local", Reachability::LocalNetwork}};
// Keyed by the first two letters of the locale. A language that isn't listed leaves the default in
// DeviceFacts.
const std::map<std::string, std::string> kLanguages = {{"ar", "Arabic"},     {"cs", "Czech"},
                                                       {"da", "Danish"},     {"de", "German"},
                                                       {"el", "Greek"},      {"en", "English"},
                                                       {"es", "Spanish"},    {"fi", "Finnish"},
                                                       {"fr", "French"},     {"hu", "Hungarian"},
                                                       {"id", "Indonesian"}, {"it", "Italian"},
                                                       {"ja", "Japanese"},   {"ko", "Korean"},
                                                       {"nl", "Dutch"},      {"no", "Norwegian"},
                                                       {"pl", "Polish"},     {"pt", "Portuguese"},
                                                       {"ro", "Romanian"},   {"ru", "Russian"},
                                                       {"sv", "Swedish"},    {"th", "Thai"},
                                                       {"tr", "Turkish"},    {"uk", "Ukrainian"},
                                                       {"vi", "Vietnamese"}, {"zh", "ChineseSimplified"}};

std::string Environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// Empty when the file is missing or unreadable, which the callers take as a sign to fall back; as
// a number it counts as 0.
std::string FirstLine(const char* path) {
    std::string line;
    std::ifstream file(path);
    std::getline(file, line);
    return line;
}

// The number after "name ... :" in one of the kernel's fact files.
double KernelNumber(const char* path, std::string_view name) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        size_t colon = line.find(':');
        // The conversion skips the blanks after the colon and stops at the unit: "MemTotal:
        // 16384000 kB" gives 16384000. Without a fitting line the answer is 0.
        if (line.starts_with(name) && colon != std::string::npos) return std::atof(line.c_str() + colon + 1);
    }
    return 0;
}

// In MHz, the highest that the machine states: the present speed depends on how busy it is.
int ProcessorFrequency() {
    double highest = 0;
    std::error_code none;
    // The error code makes a missing folder an empty loop instead of an exception. The kernel
    // states kHz, so 3600000 becomes 3600.
    for (const auto& policy : fs::directory_iterator("/sys/devices/system/cpu/cpufreq", none))
        highest = std::max(highest,
                           std::atof(FirstLine((policy.path() / "cpuinfo_max_freq").c_str()).c_str()) / 1000);
    // Elsewhere each core's line is all there is, and the nominal speed in the model's name.
    std::ifstream facts(highest > 0 ? "" : "/proc/cpuinfo");
    // Once the first source has answered, the path above is empty, nothing is open and this loop
    // doesn't run.
    for (std::string line; std::getline(facts, line);) {
        const size_t colon = line.find(':');
        const size_t nominal = line.rfind("@ ");
        if (colon == std::string::npos) continue;
        if (line.starts_with("cpu MHz")) highest = std::max(highest, std::atof(line.c_str() + colon + 1));
        // A model name that ends in "@ 3.60GHz" gives 3.6 * 1000 = 3600.
        if (line.starts_with("model name") && nominal != std::string::npos)
            highest = std::max(highest, std::atof(line.c_str() + nominal + 2) * 1000);
    }
    return highest > 0 ? static_cast<int>(highest) : 2500;  // not told on every machine
}

// The content folder lies beside the program or beside a folder above it.
fs::path ContentFolder() {
    std::error_code ignored;
    // Names the running program's file whatever the working directory is. If the link can't be
    // read, the path is empty, the loop is skipped and the working directory serves instead.
    fs::path folder = fs::read_symlink("/proc/self/exe", ignored).parent_path();
    // Ends at the root, which has no relative part. For a program in /opt/game/bin, that folder is
    // tried first, then /opt/game, then /opt.
    for (; folder.has_relative_path(); folder = folder.parent_path())
        if (fs::is_directory(folder / "content", ignored)) return folder / "content";
    return fs::current_path(ignored) / "content";
}

void TakeLocale(DeviceFacts& facts) {
    std::string locale = Environment("LC_ALL");
    if (locale.empty()) locale = Environment("LANG");
    // "de_AT.UTF-8" gives German here and the country AT below.
    auto language = kLanguages.find(locale.substr(0, 2));
    if (language != kLanguages.end()) facts.language = language->second;
    // Must follow the lookup, which takes any "zh" for simplified Chinese.
    if (locale.starts_with("zh_TW") || locale.starts_with("zh_HK")) facts.language = "ChineseTraditional";
    // A locale without an underscore in third place, such as "C.UTF-8", counts as US.
    std::string country = locale.size() >= 5 && locale[2] == '_' ? locale.substr(3, 2) : "US";
    facts.android["com.zuro.brakmoor.zrcountrycode.AcquireCountryCode.getCountryCode"] = country;
}

DeviceFacts MachineFacts() {
    DeviceFacts facts;
    // With neither variable set, the persistent and temporary folders stay as DeviceFacts has
    // them.
    std::string data = Environment("XDG_DATA_HOME");
    const std::string home = Environment("HOME");
    if (data.empty() && !home.empty()) data = home + "/.local/share";
    fs::path content = ContentFolder();
    if (!data.empty()) facts.persistent_folder = data + "/game-client";
    facts.application_folder = content;
    facts.streaming_assets_folder = content / "streaming";
    facts.builtin_folder = content / "builtin";
    // Its own, not the one that all programs share: scripts may write there.
    if (!data.empty()) facts.temporary_folder = facts.persistent_folder + "/temporary";

    // Zeroed, so that the texts read from it are empty should uname fail.
    utsname system{};
    uname(&system);
    facts.operating_system = std::string(system.sysname) + " " + system.release;
    facts.model = FirstLine("/sys/devices/virtual/dmi/id/product_name");
    if (facts.model.empty()) facts.model = system.machine;
    facts.unique_id = FirstLine("/etc/machine-id");
    if (facts.unique_id.empty()) facts.unique_id = system.nodename;
    facts.application_version = "1.0.0";
    // The kernel counts in kB: 16384000 / 1024 makes 16000 MB.
    facts.system_memory = static_cast<int>(KernelNumber("/proc/meminfo", "MemTotal") / 1024);
    // The library may answer 0 when it can't tell.
    facts.processor_count = static_cast<int>(std::max(1U, std::thread::hardware_concurrency()));
    facts.processor_frequency = ProcessorFrequency();

    // Keyed by class and member. A monostate is a null answer from a member that exists, while a
    // name without an entry makes CallAndroid throw. The unique id must be settled by now, as its
    // first 16 characters are one of the answers.
    facts.android = {
        {"android.os.Build$VERSION.SDK_INT", int64_t{30}},
        {"com.zuro.zrdeviceid.ZRUDID.GetIDFA", std::monostate()},
        {"com.zuro.zrdeviceid.ZRUDID.GetAndroidID", facts.unique_id.substr(0, 16)},
        {"com.zuro.zrdeviceid.ZRUDID.GetAndroidIDToUUID", std::monostate()},
        {"com.zuro.zrdeviceid.ZRUDID.GenerateRandomUUID", "random"},
        {"zuro.android.notification.GooglePlayServiceProxy.IsGooglePlayServicescEnable", false},
        {"zuro.android.notification.GooglePlayServiceProxy.GetIdfa", std::monostate()},
    };
    // Comes after the assignment above, which would wipe out the country code that this call adds
    // to the map.
    TakeLocale(facts);
    return facts;
}

// There is one overload for each type that kMembers points to; in SetFact the member's type picks
// it.
void Take(const Json& value, bool& fact) {
    fact = value.AsBool();
}
void Take(const Json& value, int& fact) {
    fact = value.AsInt();
}
void Take(const Json& value, double& fact) {
    fact = value.AsNumber();
}
void Take(const Json& value, std::string& fact) {
    fact = value.AsString();
}

AndroidValue ToAndroidValue(const Json& value) {
    if (value.IsBool()) return value.AsBool();
    // Whole numbers only; a double matches none of the plain kinds.
    if (value.IsNumber() && !value.IsDouble()) return value.AsLong();
    if (value.IsString()) return value.AsString();
    // Lets a settings file have a member fail: CallAndroid throws this text as its error.
    if (value.Get("error").IsAny()) return AndroidError{value.Get("error").AsString()};
    if (value.IsNull()) return std::monostate();
    throw ArgumentError("neither a plain value nor {\"error\": text}");
}

template <class Kind>
Kind ToKind(const std::map<std::string, Kind>& names, const Json& value) {
    auto found = names.find(value.AsString());
    // Names neither file nor entry, because ReadFacts puts both in front of the text.
    if (found == names.end()) throw ArgumentError("unknown value \"" + value.AsString() + "\"");
    return found->second;
}

void SetFact(DeviceFacts& facts, const std::string& name, const Json& value, const fs::path& base) {
    // The first four names need more than a conversion. Two turn words into enum values; the other
    // two merge their tables key by key, so a file can replace one answer and leave the rest as
    // they were.
    if (name == "platform") {
        facts.platform = ToKind(kPlatforms, value);
    } else if (name == "reachability") {
        facts.reachability = ToKind(kReachabilities, value);
    } else if (name == "android") {
        for (const auto& [member, answer] : value.AsTable())
            facts.android[std::string(member)] = ToAndroidValue(answer);
    } else if (name == "services") {
        for (const auto& [service, setup] : value.AsTable())
            facts.services[std::string(service)] = WriteJson(setup);
    } else if (auto known = kMembers.find(name); known != kMembers.end()) {
        // The lambda is compiled once for each kind of member, so the fitting Take is chosen at
        // compile time. Folders branch off first, as they need their path resolved.
        std::visit(
            [&](auto member) {
                if constexpr (std::is_same_v<decltype(member), Folder>) {
                    // With the settings file in /etc/client, "../data/" becomes "/etc/data/" and
                    // then loses its last slash. An absolute path replaces the base, and a package
                    // path isn't joined to it. The root's single slash stays.
                    const auto named = value.AsString();
                    std::string path =
                        IsPackagePath(named) ? named : (base / named).lexically_normal().string();
                    if (path.size() > 1 && path.ends_with('/')) path.pop_back();
                    facts.*member.member = path;
                } else {
                    Take(value, facts.*member);
                }
            },
            known->second);
    } else {
        // An unknown name is merely logged, whereas an unknown value in ToKind ends the whole
        // load.
        Log::Warning("platform settings: unknown entry \"" + name + "\"");
    }
}

DeviceFacts ReadFacts(const std::string& path) {
    DeviceFacts facts = MachineFacts();
    if (path.empty()) return facts;
    std::string text = ReadTextFile(path);
    // Declared outside the try block, so that the handler can tell which entry failed. It is still
    // empty when the JSON itself can't be read.
    std::string name;
    try {
        for (const auto& [key, value] : ReadJson(text).AsTable()) {
            name = key;
            SetFact(facts, name, value, fs::absolute(path).parent_path());
        }
    } catch (const std::exception& error) {
        throw ArgumentError(path + ": " + (name.empty() ? "" : name + ": ") + error.what());
    }
    return facts;
}

// Holds the snapshot in force and the mutex that guards it. Get expects the caller to hold the
// lock, since it may fill in the pointer.
struct Current {
    std::mutex lock;
    std::shared_ptr<const DeviceFacts> facts;

    const std::shared_ptr<const DeviceFacts>& Get() {
        // Runs under the lock, which isn't recursive, so nothing that ReadFacts calls may ask
        // Device for facts. If it throws, the pointer stays empty and the next call tries again.
        if (!facts) facts = std::make_shared<const DeviceFacts>(ReadFacts(Environment("CLIENT_PLATFORM")));
        return facts;
    }
};

Current& TheCurrent() {
    static Current* current = new Current;  // read by threads that may outlive the statics
    return *current;
}

std::string RandomUuid() {
    std::random_device random;
    uint32_t parts[4] = {random(), random(), random(), random()};
    char text[40];
    // The fixed 4 and the 0x8000 mark a random UUID. Shifting by 18 leaves 14 bits, so the fourth
    // group lies between 8000 and bfff. The text takes 36 characters and its end, which fits the
    // 40.
    std::snprintf(text, sizeof text, "%08x-%04x-4%03x-%04x-%04x%08x", parts[0], parts[1] >> 16,
                  parts[1] & 0xfff, 0x8000 | (parts[2] >> 18), parts[2] & 0xffff, parts[3]);
    return text;
}

}  // namespace

std::shared_ptr<const DeviceFacts> Device::Facts() {
    Current& current = TheCurrent();
    std::lock_guard hold(current.lock);
    // The pointer is copied while the lock is held. Reading the facts afterwards needs no lock,
    // because a published snapshot is constant.
    return current.Get();
}

void Device::Load(const std::string& path) {
    // Read before the lock is taken, so other threads aren't held up by the file. A broken one
    // throws here and leaves the present facts in force.
    auto facts = std::make_shared<const DeviceFacts>(ReadFacts(path));
    std::lock_guard hold(TheCurrent().lock);
    TheCurrent().facts = std::move(facts);
}

void Device::Change(const std::function<void(DeviceFacts&)>& change) {
    Current& current = TheCurrent();
    std::lock_guard hold(current.lock);
    auto changed = std::make_shared<DeviceFacts>(*current.Get());
    // Called with the lock held, so the function must not call back into Device. If it throws, the
    // edited copy is dropped and the old facts stay.
    change(*changed);
    current.facts = std::move(changed);
}

bool Device::HasAndroidClass(std::string_view name) {
    auto facts = Facts();
    std::string prefix = std::string(name) + ".";
    // In key order, the first key not below the prefix begins with it if any key does. The dot at
    // the end keeps "a.Build" from matching "a.Builder.x".
    auto found = facts->android.lower_bound(prefix);
    return found != facts->android.end() && found->first.starts_with(prefix);
}

AndroidValue Device::CallAndroid(std::string_view class_name, std::string_view member) {
    auto facts = Facts();
    std::string name = std::string(class_name) + "." + std::string(member);
    auto found = facts->android.find(name);
    if (found == facts->android.end()) throw Error(ErrorKind::General, name + ": no such class or member");
    if (const auto* error = std::get_if<AndroidError>(&found->second))
        throw Error(ErrorKind::General, error->message);
    // Each call makes a new one; a settings file may still name a fixed value.
    if (member == "GenerateRandomUUID" && found->second == AndroidValue("random")) return RandomUuid();
    return found->second;
}

std::string Device::AndroidText(std::string_view class_name, std::string_view member) {
    AndroidValue value = CallAndroid(class_name, member);
    // Null reads as an empty text, but a number or a bool isn't converted and ends in the error
    // below.
    if (std::holds_alternative<std::monostate>(value)) return "";
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    throw InvalidCastError(std::string(class_name) + "." + std::string(member) + " answers no text");
}

std::string Device::Service(std::string_view name) {
    auto facts = Facts();
    auto found = facts->services.find(name);
    // A service without settings gets an empty JSON table, so the answer can be parsed like any
    // other.
    return found == facts->services.end() ? "{}" : found->second;
}

}  // namespace engine
