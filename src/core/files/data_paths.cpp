/*
 * Builds the client's paths from the folders that the device reports. The two protocol folders are
 * made on each call, so they come back even when deleted meanwhile.
 */
#include "core/files/data_paths.h"

#include "core/files/file_util.h"
#include "core/logs/debuger.h"
#include "platform/system/device.h"

namespace game::Util {
namespace {

std::string MadeFolder(const char* name) {
    // The name brings its own "/" at the end, which the result keeps.
    std::string path = GetPersistentDataPath() + name;
    CFileUtil::CreateDirectory(path);
    return path;
}

}  // namespace

std::string GetPersistentDataPath() {
    return engine::Device::Facts()->persistent_folder + "/";
}

std::string GetStreamingAssetsPath() {
    return engine::Device::Facts()->streaming_assets_folder + "/";
}

std::string GetProtocolPath() {
    return MadeFolder("Protocol/");
}

std::string GetScriptProtocolPath() {
    return MadeFolder("ProtocolData/");
}

std::string GetAssetPath() {
    // Names an entry inside the package, behind the "!"; it is an address and not a path that
    // ordinary file calls can open.
    std::string path = "jar:file://" + engine::Device::Facts()->application_folder + "!/assets/";
    Debuger::LogError("GetAssetPath " + path);
    return path;
}

}  // namespace game::Util
