#pragma once

#include <optional>
#include <string>

#include "platform/engine/bundle.h"
#include "resources/asset_record.h"

namespace game {

// One asset of a downloaded package, read in the constructor by the rules of its kind. A missing asset is
// fetched, and this object stays empty.
class Load {
  public:
    // A name without extension stands for the first of its files that is there.
    Load(const std::string& pkg_name, const std::string& asset_name, bool synchronous = true);

    bool IsDone() const { return true; }
    // What is missing, or is no bundle that was opened at once. One that opens in the background counts as
    // bad here all its life.
    std::optional<std::string> Error() const;
    bool IsOption() const;  // the game goes on without this asset

    // What was read, or else what the file holds now.
    std::optional<std::string> Bytes() const;
    void SetBytes(std::optional<std::string> bytes) { m_bytes = std::move(bytes); }
    const std::optional<std::string>& Text() const { return m_text; }
    engine::Bundle* AssetBundle() const { return m_asset_bundle.Get(); }
    const std::optional<engine::AssetRequest>& AssetbundleRequest() const { return m_assetbundle_request; }
    AssetType Type() const { return m_asset_type; }
    const std::string& AssetName() const { return m_asset_name; }

    // Straight from the package's files.
    static std::string ForceLoadLua(const std::string& pkg_name, const std::string& asset_name);
    static std::optional<std::string> ForceLoadBytes(const std::string& pkg_name,
                                                     const std::string& asset_name);
    static std::string ForceLoadFile(const std::string& pkg_name, const std::string& asset_name);
    static engine::Bundle* LoadAssetPrefab(const std::string& pkg_name, const std::string& asset_name);

  private:
    engine::Ref<engine::Bundle> m_asset_bundle;
    std::optional<std::string> m_bytes;
    std::optional<std::string> m_text;
    AssetType m_asset_type = AssetType::NONE;
    std::optional<engine::AssetRequest> m_assetbundle_request;
    std::string m_pkg_name;
    std::string m_asset_name;
    std::string m_full_name;
    AssetRecord m_asset_info;
};

// What a bundle of one asset holds: the asset that is called as its path ends. Damage raises an error.
engine::Object* LoadMainAsset(engine::Bundle& bundle);

// Copies on the device that turned out bad in this session.
class BadCopies {
  public:
    // Has the file fetched anew, once for each version of it: when that copy is bad too, so is the server's.
    // Tells whether a new copy is on its way.
    static bool FetchAgain(const std::string& pkg_name, const std::string& asset_name);
};

}  // namespace game
