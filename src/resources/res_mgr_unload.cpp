// Letting go, and what keeps it from happening.
#include "resources/asset_places.h"
#include "resources/dynamic_load_help.h"
#include "resources/res_mgr.h"

namespace game {

// The path is folded to lower case here, so the wrappers below may pass any spelling. A key for
// which Pool returns none makes the call do nothing.
void ResMgr::UnLoad(std::string_view pool_key, std::string_view path) {
    if (ObjectPoolPro* pool = Pool(pool_key)) pool->DeleteObj(LowerCase(path));
}

void ResMgr::UnLoadView(std::string_view path) {
    UnLoad(POOL_TYPE::View, path);
}

void ResMgr::UnLoadObject(std::string_view path) {
    UnLoad(POOL_TYPE::Prefab, path);
}

void ResMgr::UnLoadMapAsset(std::string_view path) {
    UnLoad(POOL_TYPE::Map, path);
}

// Takes the bare name: DIR_PATH_MUSIC is put in front here, so a full path would carry it twice.
void ResMgr::UnLoadMusic(std::string_view name) {
    UnLoad(POOL_TYPE::Music, std::string(DIR_PATH_MUSIC).append(name));
}

void ResMgr::UnLoadMaterial(std::string_view path) {
    UnLoad(POOL_TYPE::Materials, path);
}

void ResMgr::UnLoadIcon(std::string_view icon) {
    UnLoad(POOL_TYPE::Texture, IconPath(icon));
}

// Touches no pool itself and passes on the bare icon name, not the result of IconPath.
void ResMgr::AsynUnloadIcon(const std::string& icon) {
    DynamicLoadHelp::AddUnloadIcon(icon);
}

void ResMgr::UnLoadEffect(std::string_view effect) {
    UnLoad(POOL_TYPE::Effect, EffectPath(effect));
}

void ResMgr::UnLoadDragon(std::string_view name, bool low_level) {
    UnLoadLordNpc(ModelName(name), low_level);
}

// The level is part of the path, so it must be the one the model was loaded with. SafeLoadLordNpc
// builds its path with the same two calls.
void ResMgr::UnLoadLordNpc(std::string_view name, bool low_level) {
    UnLoad(POOL_TYPE::Charactor, CharacterPath(name, GetResPathByResLevel(low_level)));
}

void ResMgr::UnLoadBattleScene(std::string_view name, bool low_level) {
    UnLoad(POOL_TYPE::BattleScene, BattleScenePath(name, low_level));
}

void ResMgr::UnLoadRPGBattleScene(std::string_view name, bool low_level) {
    UnLoadBattleScene(ModelName(name), low_level);
}

void ResMgr::UnloadSLGCharator(std::string_view name) {
    UnLoad(POOL_TYPE::SLGCharactor, BattleModelPath(name));
}

void ResMgr::ClearObjList(std::string_view pool_key) {
    if (ObjectPoolPro* pool = Pool(pool_key)) pool->ClearObj();
}

// Unlike UnLoad, this passes the path on as it stands, so a caller has to fold the case where that
// matters, as SetPrefabWhiteList does.
void ResMgr::SetWhiteList(std::string_view pool_key, const std::string& path, bool add) {
    ObjectPoolPro* pool = Pool(pool_key);
    if (!pool) return;
    if (add)
        pool->AddWhiteList(path);
    else
        pool->RemoveWhiteList(path);
}

void ResMgr::SetPrefabWhiteList(std::string_view path, bool add) {
    SetWhiteList(POOL_TYPE::Prefab, LowerCase(path), add);
}

void ResMgr::SetWalkPeopleWhiteList(std::string_view path, bool add) {
    SetWhiteList(POOL_TYPE::WalkPeople, LowerCase(path), add);
}

void ResMgr::SetEffectWhiteList(std::string_view effect, bool add) {
    SetWhiteList(POOL_TYPE::Effect, EffectPath(effect), add);
}

// Lists the "high" variant only; a model loaded at the low level gets no entry from this.
void ResMgr::SetCharacterWhiteList(std::string_view model, bool add) {
    SetWhiteList(POOL_TYPE::Charactor, CharacterPath(model, "high"), add);
}

void ResMgr::SetObjCanRemove(std::string_view pool_key, bool can_remove) {
    if (ObjectPoolPro* pool = Pool(pool_key)) pool->SetCanRemove(can_remove);
}

// Without a pool for the key the handler is not registered, and the caller isn't told.
void ResMgr::AddDeleteCallback(std::string_view pool_key, const DeleteHandler& handler) {
    if (ObjectPoolPro* pool = Pool(pool_key)) pool->OnObjectDeleted.Add(handler);
}

void ResMgr::RemoveDeleteCallback(std::string_view pool_key, const DeleteHandler& handler) {
    if (ObjectPoolPro* pool = Pool(pool_key)) pool->OnObjectDeleted.Remove(handler);
}

}  // namespace game
