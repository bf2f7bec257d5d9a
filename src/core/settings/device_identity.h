#pragma once

#include <optional>
#include <string>

namespace game {

// The device's lasting id: once stored it stays, also when the advertising id it came from changes.
class ZuroUDID {
  public:
    static constexpr const char* UDID_FILE_PATH = "zuroudid.txt";

    static std::string GetUDID();
    // These are asked again until they have an answer.
    static std::string GetIDFA();
    static std::string GetAndroidID();
    static std::string GetAndroidIDToUUID();
    static std::string GenerateRandomUUID();

    static std::string GetLocalPath(const std::string& name);
    static std::string ReadLocalFile(const std::string& name);
    static void WriteLocalFile(const std::string& name, const std::string& data);
};

class AndroidSetting {
  public:
    // The advertising id, or the device's own where there is no advertising service.
    static std::string GetIdfa();
    static bool IsGooglePlayServiceEnabled();
};

class ZRCountryCode {
  public:
    // None when the device does not tell.
    static std::optional<std::string> GetCountryCode();
};

class ExportFunction {
  public:
    static std::string GetUniqDeviceId() { return {}; }
    static void SetUniqDeviceId(const std::string&) {}
    static int GetOSVersion() { return 0; }
    static std::string AdvertiseId() { return AndroidSetting::GetIdfa(); }
    static void SafeExit();
};

}  // namespace game
