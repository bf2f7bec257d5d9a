#pragma once

#include <string>

// Where the client keeps and finds its files.
namespace game::Util {

// With a "/" at the end.
std::string GetPersistentDataPath();
std::string GetStreamingAssetsPath();
std::string GetProtocolPath();        // made when missing
std::string GetScriptProtocolPath();  // the scripts' own, made when missing

// The address of the packaged assets on a device.
std::string GetAssetPath();

inline constexpr bool fileAccess = true;

}  // namespace game::Util
