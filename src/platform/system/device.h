#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <variant>

namespace engine {

enum class PlatformKind { Android, Ios, Other };
enum class Reachability { None = 0, CarrierData = 1, LocalNetwork = 2 };

// What a method or field of the Android side answers: nothing, a value, or the error it raises.
struct AndroidError {
    std::string message;
    bool operator==(const AndroidError&) const = default;
};
using AndroidValue = std::variant<std::monostate, bool, int64_t, std::string, AndroidError>;

// The device and the run as the client sees them. No folder ends with "/".
struct DeviceFacts {
    std::string persistent_folder;
    std::string streaming_assets_folder;
    std::string application_folder;
    std::string builtin_folder;  // the built-in assets
    std::string temporary_folder;

    PlatformKind platform = PlatformKind::Android;
    bool in_editor = false;
    std::string model;
    std::string operating_system;
    std::string unique_id;
    std::string language = "English";
    std::string application_version;
    Reachability reachability = Reachability::LocalNetwork;

    int screen_width = 1080;
    int screen_height = 2340;
    bool full_screen = true;
    int system_memory = 0;  // MB
    int graphics_memory = 4096;
    int processor_count = 1;
    int processor_frequency = 0;  // MHz
    bool supports_etc2 = true;

    double run_seconds = 0;  // the client quits by itself after so long; 0: never
    // Once the client has started, frames of so many seconds follow each other without waiting, and chance
    // starts from the seed: the same game each time. 0: real time.
    double frame_step = 0;
    int random_seed = 0;
    std::string certificate_authority;  // a file of certificates trusted besides the system's

    std::map<std::string, AndroidValue, std::less<>> android;  // by "class.member"
    std::map<std::string, std::string, std::less<>> services;  // by service: JSON that sets up its stand-in
};

// The facts come from the file named by the environment variable CLIENT_PLATFORM, on top of what this
// machine offers. Readable from any thread: what Facts gives is a snapshot that never changes.
class Device {
  public:
    static std::shared_ptr<const DeviceFacts> Facts();

    // Reads a file again, or another one. Relative folders start at the file's own. An empty path
    // leaves the machine's own facts.
    static void Load(const std::string& path);
    static void Change(const std::function<void(DeviceFacts&)>& change);

    // The Android side. Unknown classes and members, and those set to fail, raise an error.
    static bool HasAndroidClass(std::string_view name);
    static AndroidValue CallAndroid(std::string_view class_name, std::string_view member);
    // Calls a member that answers a text; none counts as empty.
    static std::string AndroidText(std::string_view class_name, std::string_view member);

    // The JSON that sets up a service's stand-in; "{}" when nothing is said.
    static std::string Service(std::string_view name);
};

}  // namespace engine
