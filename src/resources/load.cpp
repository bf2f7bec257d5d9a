/*
 * Reads one asset of a package by the kind that the asset manager finds for it, and opens bundles
 * at once or in the background. The static loaders skip that lookup and go by the path alone. A
 * bundle that fails to open at once is handed to BadCopies, which asks for a new copy.
 */
#include "resources/load.h"

#include <exception>
#include <filesystem>
#include <set>

#include "core/bus/session.h"
#include "core/files/file_util.h"
#include "platform/services/crash_service.h"
#include "platform/system/error.h"
#include "resources/asset_names.h"
#include "resources/asset_update_manager.h"

namespace game {
namespace {

SessionPart<std::set<std::string>> s_fetched_again;  // versions of files

engine::Bundle* OpenBundle(const std::string& path, const std::string& pkg_name,
                           const std::string& asset_name) {
    // The exception ends here, and callers get null. Whether the file is being fetched is asked
    // before FetchAgain, since a download begun there could otherwise suppress the report.
    try {
        return engine::Bundle::Open(path);
    } catch (const std::exception& error) {
        // A file that is being replaced is missing for a while.
        if (!AssetUpdateManager::IsBeingFetched(pkg_name, asset_name))
            engine::CrashService::Get().Report(engine::ShortNameOf(error), error.what(), "Asset Error!");
        BadCopies::FetchAgain(pkg_name, asset_name);
        return nullptr;
    }
}

}  // namespace

Load::Load(const std::string& pkg_name, const std::string& asset_name, bool synchronous)
    : m_pkg_name(pkg_name), m_asset_name(asset_name) {
    // m_full_name is empty until this call fills it. Everything below reads from that path, so
    // this comes first.
    m_asset_type = AssetUpdateManager::GetAssetType(m_full_name, m_pkg_name, m_asset_name);
    m_asset_info = AssetUpdateManager::GetAssetInfo(m_pkg_name, m_asset_name);
    switch (m_asset_type) {
        case AssetType::ASSETBUNDLE:
            if (synchronous)
                m_asset_bundle = OpenBundle(m_full_name, m_pkg_name, m_asset_name);
            else
                m_assetbundle_request = engine::Bundle::OpenInBackground(m_full_name);
            break;
        case AssetType::TEXTURE:
        case AssetType::BYTES:
            m_bytes = CFileUtil::LoadObject(m_full_name);
            break;
        case AssetType::TEXT:
            m_text = CFileUtil::LoadDecryptString(m_full_name);
            break;
        case AssetType::LUA:
            m_bytes = CFileUtil::LoadEncryptBytes(m_full_name);
            break;
        case AssetType::NONE:
            break;
    }
}

// Textures, bytes, text and Lua give no error here, even when reading them brought nothing;
// callers have to look at the content.
std::optional<std::string> Load::Error() const {
    const auto message = [this](const char* what) {
        return std::string("asset ") + what + ", package :[" + m_pkg_name + "]" + m_asset_name;
    };
    if (m_asset_type == AssetType::NONE) return message("not exist");
    if (m_asset_type == AssetType::ASSETBUNDLE && !m_asset_bundle) return message("is bad");
    return std::nullopt;
}

bool Load::IsOption() const {
    return m_asset_info && HasFeature(*m_asset_info, kFeatureOption);
}

std::optional<std::string> Load::Bytes() const {
    // Bundles and texts have no m_bytes unless SetBytes gave them some. For them the file is read
    // through LoadObject, not through the decrypting call that the constructor uses for text.
    if (m_bytes) return m_bytes;
    std::error_code ignored;
    if (m_full_name.empty() || !std::filesystem::exists(m_full_name, ignored)) return std::nullopt;
    return CFileUtil::LoadObject(m_full_name);
}

std::string Load::ForceLoadLua(const std::string& pkg_name, const std::string& asset_name) {
    return CFileUtil::LoadEncryptString(AssetUpdateManager::GetAssetLoadFullPath(pkg_name, asset_name));
}

std::optional<std::string> Load::ForceLoadBytes(const std::string& pkg_name, const std::string& asset_name) {
    return CFileUtil::LoadObject(AssetUpdateManager::GetAssetLoadFullPath(pkg_name, asset_name));
}

std::string Load::ForceLoadFile(const std::string& pkg_name, const std::string& asset_name) {
    return CFileUtil::LoadDecryptString(AssetUpdateManager::GetAssetLoadFullPath(pkg_name, asset_name));
}

engine::Bundle* Load::LoadAssetPrefab(const std::string& pkg_name, const std::string& asset_name) {
    const std::string file = asset_name + std::string(kBundleExtension);
    const std::string path = AssetUpdateManager::GetAssetLoadFullPath(pkg_name, file);
    std::error_code ignored;
    // A file that is not there gives null quietly; passing it to OpenBundle would cause a report
    // and a new download.
    return !path.empty() && std::filesystem::exists(path, ignored) ? OpenBundle(path, pkg_name, file)
                                                                   : nullptr;
}

engine::Object* LoadMainAsset(engine::Bundle& bundle) {
    // A bundle named "ui%shop%main" yields the asset "main". Without a "%", rfind gives npos,
    // adding 1 wraps to 0, and the whole name is used.
    return bundle.Load(std::string_view(bundle.name).substr(bundle.name.rfind('%') + 1));
}

bool BadCopies::FetchAgain(const std::string& pkg_name, const std::string& asset_name) {
    if (AssetUpdateManager::IsBeingFetched(pkg_name, asset_name)) return true;
    const AssetRecord asset = AssetUpdateManager::GetAssetInfo(pkg_name, asset_name);
    // The key joins target and md5, so the same copy is refused the second time, while a file with
    // a new md5 gets another try. An asset without a record cannot be fetched.
    if (!asset || !s_fetched_again->insert(TargetOf(*asset) + "/" + asset->m_md5).second) return false;
    AssetUpdateManager::AssetReDownload(pkg_name, asset_name);
    return true;
}

}  // namespace game
