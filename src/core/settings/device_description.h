#pragma once

#include <cstdint>
#include <string>

// The device as requests, logs and crash reports describe it, and how strong it is.
namespace game::Util {

std::string GetDeviceId();
std::string GetDevice();  // model and system are safe in a URL
std::string GetOS();
constexpr const char* GetPlatform() {
    return "android";
}
constexpr const char* GetStore() {
    return "google";
}
int64_t GetAndroidSdkLevel();

enum class iOSDeviceType { Unknown, iPhone, iPad, iPod };
// Splits a model like "iPhone10,3". False when it has no number.
bool GetiOSDeviceType(iOSDeviceType& kind, int& number);

bool IsIpad();
bool IsHighScreen();

// Three questions of their own: a device may answer yes to two of them, or to none.
bool IsLowProfileDevice();
bool IsMediumProfileDevice();
bool IsHighProfileDevice();

// Whether the memory is at most the platform's limit in MB.
bool CheckAdCacheCount(int ios_memory_limit, int andriod_memory_limit);

}  // namespace game::Util
