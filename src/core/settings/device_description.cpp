/*
 * Turns the facts the platform reports about the device into text for requests and into yes-or-no
 * answers about its strength. Nothing is kept here: the facts are asked for again at each call. On
 * iOS the strength is judged by the model number that GetiOSDeviceType reads, on Android by memory
 * and processor frequency.
 */
#include "core/settings/device_description.h"

#include <algorithm>

#include "core/settings/const.h"
#include "core/settings/device_identity.h"
#include "platform/system/device.h"
#include "platform/system/error.h"
#include "platform/system/read_number.h"
#include "platform/system/url_text.h"

namespace game::Util {
namespace {

using engine::Device;
using engine::PlatformKind;

// Spaces and line breaks become underscores before the escaping, so "Android OS 11" turns into
// "Android_OS_11" rather than a text with escaped spaces.
std::string Clean(std::string text) {
    if (text.empty()) text = "none";
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c == ' ' || c == '\n'; }, '_');
    return engine::EscapeForm(text);
}

PlatformKind Platform() {
    return Device::Facts()->platform;
}

}  // namespace

std::string GetDeviceId() {
    return AndroidSetting::GetIdfa();
}

std::string GetDevice() {
    std::string model = Device::Facts()->model;
    // Leading commas go first, or the cut at the first comma would leave nothing. "iPhone10,3"
    // gives "iPhone10"; a model that is empty or all commas ends as "none".
    model.erase(0, model.find_first_not_of(','));
    return Clean(model.substr(0, model.find(',')));
}

std::string GetOS() {
    return Clean(Device::Facts()->operating_system);
}

int64_t GetAndroidSdkLevel() {
    const engine::AndroidValue level = Device::CallAndroid("android.os.Build$VERSION", "SDK_INT");
    // Any other kind of value throws instead of passing as a level.
    if (const int64_t* number = std::get_if<int64_t>(&level)) return *number;
    throw engine::InvalidCastError("SDK_INT is no number");
}

bool GetiOSDeviceType(iOSDeviceType& kind, int& number) {
    // Both results are set even on failure: an unknown model leaves Unknown and 0, while "iPhone"
    // without a number leaves iPhone and 0 and returns false.
    kind = iOSDeviceType::Unknown;
    number = 0;
    const std::string model = Device::Facts()->model;
    constexpr std::pair<std::string_view, iOSDeviceType> kKinds[] = {
        {"iPhone", iOSDeviceType::iPhone}, {"iPad", iOSDeviceType::iPad}, {"iPod", iOSDeviceType::iPod}};
    for (const auto& [word, named] : kKinds) {
        if (!model.starts_with(word)) continue;
        kind = named;
        // For "iPhone10,3" the word takes 6 characters and the comma is at 8, so 2 characters,
        // "10", are read. Without a comma the length is huge and substr takes the rest.
        const auto version =
            engine::ReadNumber<int>(model.substr(word.size(), model.find(',') - word.size()));
        number = version.value_or(0);
        return version.has_value();
    }
    return false;
}

bool IsIpad() {
    const auto facts = Device::Facts();
    const double ratio = static_cast<double>(facts->screen_height) / facts->screen_width;
    return ratio < 1.45 || (Const::IS_IPAD && ratio <= 1.55);
}

bool IsHighScreen() {
    const auto facts = Device::Facts();
    return static_cast<float>(facts->screen_width) / static_cast<float>(facts->screen_height) > 2.164f;
}

bool IsLowProfileDevice() {
    const auto facts = Device::Facts();
    // One weak value is enough here, while the high profile needs all three to be strong.
    if (facts->platform == PlatformKind::Android)
        return facts->graphics_memory < 1024 || facts->processor_frequency <= 1500 ||
               facts->system_memory <= 2000;
    if (facts->platform != PlatformKind::Ios) return false;
    iOSDeviceType kind;
    int number;
    // An iOS model that can't be read counts as low, like every iPod.
    if (!GetiOSDeviceType(kind, number) || kind == iOSDeviceType::iPod) return true;
    return number <= (kind == iOSDeviceType::iPhone ? 9 : 6);
}

bool IsMediumProfileDevice() {
    const auto facts = Device::Facts();
    // With whole numbers, each Android device gets exactly one grade: this one is what is neither
    // low nor high. 3000 of system memory, for example, just misses the 3001 of the high profile.
    if (facts->platform == PlatformKind::Android)
        return !IsHighProfileDevice() && facts->processor_frequency >= 1501 && facts->system_memory > 2000 &&
               facts->graphics_memory >= 1024;
    iOSDeviceType kind;
    int number;
    if (facts->platform != PlatformKind::Ios || !GetiOSDeviceType(kind, number)) return false;
    // The iOS grades overlap and leave gaps: iPhone9 is low and medium, iPad7 medium and high,
    // iPhone10 none of the three.
    return (kind == iOSDeviceType::iPhone && number == 9) || (kind == iOSDeviceType::iPad && number == 7);
}

bool IsHighProfileDevice() {
    const auto facts = Device::Facts();
    if (facts->platform == PlatformKind::Android)
        return facts->processor_frequency >= 2201 && facts->system_memory >= 3001 &&
               facts->graphics_memory >= 1024;
    iOSDeviceType kind;
    int number;
    // On other platforms this returns before kind and number, which have no value yet, are read.
    if (facts->platform != PlatformKind::Ios || !GetiOSDeviceType(kind, number)) return false;
    return (kind == iOSDeviceType::iPhone && number >= 11) || (kind == iOSDeviceType::iPad && number >= 7);
}

bool CheckAdCacheCount(int ios_memory_limit, int andriod_memory_limit) {
    const int memory = Device::Facts()->system_memory;
    switch (Platform()) {
        case PlatformKind::Android:
            return memory <= andriod_memory_limit;
        case PlatformKind::Ios:
            return memory <= ios_memory_limit;
        default:
            return false;
    }
}

}  // namespace game::Util
