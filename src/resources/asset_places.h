#pragma once

#include <string>
#include <string_view>

#include "resources/res_mgr.h"

// Where the assets of each kind lie, as bundle paths.
namespace game {

// What comes in several levels of detail: package/level/folder/name.
inline std::string TieredPath(std::string_view pool_key, std::string_view level, std::string_view folder,
                              std::string_view name) {
    const ObjectPoolPro* pool = ResMgr::Pool(pool_key);
    std::string path = pool ? pool->PackageName() : std::string();
    return path.append("/").append(level).append("/").append(folder).append(name);
}

// A model serves several characters or scenes: "dragon_10021_1" is made of "dragon_10021".
inline std::string_view ModelName(std::string_view name) {
    return name.substr(0, name.rfind('_'));
}

inline std::string EffectPath(std::string_view effect) {
    return TieredPath(POOL_TYPE::Effect, ResMgr::GetResourceLevelPath(), ResMgr::DIR_PATH_EFFECTS, effect);
}
inline std::string CharacterPath(std::string_view name, std::string_view level) {
    return TieredPath(POOL_TYPE::Charactor, level, ResMgr::DIR_PATH_CHARACTOR, name);
}
inline std::string BattleScenePath(std::string_view name, bool low_level) {
    return TieredPath(POOL_TYPE::BattleScene, ResMgr::GetResPathByResLevel(low_level),
                      ResMgr::DIR_PATH_BATTLE_SCENE, name);
}
inline std::string BattleModelPath(std::string_view name) {
    return TieredPath(POOL_TYPE::SLGCharactor, ResMgr::GetResourceLevelPath(), ResMgr::DIR_PATH_SLG_CHARACTOR,
                      name);
}

// Icons are bundles of their own package or come with the application.
inline constexpr const char* kIconPackage = "dyn_resource_icon";
bool IsPackageIcon(std::string_view icon);
std::string IconPath(std::string_view icon);

// The engine::LastAsked purpose shared by all loads that set an object's picture.
inline constexpr const char* kPicture = "picture";

}  // namespace game
