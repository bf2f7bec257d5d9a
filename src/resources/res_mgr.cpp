/*
 * Builds the asset pools from one table, fits them to the device and finds them by key. StaticInit
 * has to come first: it settles the device's tier, replaces the whole set of pools and gives each
 * one the functions that it asks before a bundle goes and runs when it does. One AllPools object
 * owns the pools, so the bare pointers that Pool gives out must not be kept across another
 * StaticInit.
 */
#include "resources/res_mgr.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "core/bus/manager.h"
#include "core/logs/debuger.h"
#include "core/settings/const.h"
#include "core/settings/device_description.h"
#include "platform/drawing/particle_system.h"
#include "platform/engine/scene.h"
#include "platform/system/device.h"
#include "platform/system/dispatcher.h"
#include "platform/system/text_search.h"
#include "platform/system/utf16.h"
#include "resources/dynamic_load_help.h"
#include "resources/named_components.h"
#include "resources/res_mgr_state.h"

namespace game {
namespace {

// 0: as many as the device has room for.
constexpr int32_t kIconPoolSize = 0;

enum class Trim { Yes, Never, WithoutCompression };

// A row names only what differs from the defaults: {Effect, "3dui", 5} may be trimmed above 5
// objects, counts every addition and uses the default functions.
struct PoolRow {
    std::string_view key;
    const char* package;
    int32_t max_size;
    Trim trim = Trim::Yes;
    int32_t update_rate = 1;
    bool (*check)(const std::string&, const Instances&) = &ObjectPoolPro::DefaultCheckRemove;
    void (*remove)(const std::string&, Instances&) = &ObjectPoolPro::DefaultRemoveTrans;
};

// In the order in which their loads are carried on.
constexpr PoolRow kPools[] = {
    {POOL_TYPE::View, "ui", 10, Trim::Never},
    {POOL_TYPE::Prefab, "ui", 60},
    {POOL_TYPE::Effect, "3dui", 5},
    {POOL_TYPE::Charactor, "ui", 2},
    {POOL_TYPE::Scene, "ui", 5, Trim::Never},
    {POOL_TYPE::BattleScene, "3dui", 3},
    {POOL_TYPE::Texture, "dyn_resource_icon", kIconPoolSize, Trim::Yes, 10, &ResMgr::CheckIconCanRemove,
     &ResMgr::RemoveIcon},
    {POOL_TYPE::SLGCharactor, "3dui", 10},
    {POOL_TYPE::Atlas, "atlas", 3, Trim::Never},
    {POOL_TYPE::Music, "music", 10, Trim::Never},
    {POOL_TYPE::Materials, "materials", 5},
    {POOL_TYPE::Character_Sketch, "3dui", 5},
    {POOL_TYPE::WalkPeople, "ui", 10},
    {POOL_TYPE::WexiTexture, "ui", kIconPoolSize, Trim::Never, 10},
    {POOL_TYPE::Map, "ui", 30, Trim::WithoutCompression, 1, &ResMgr::CheckMapPoolTransCanRemove},
    {POOL_TYPE::MapData, "mapdata", 60, Trim::Never},
    {POOL_TYPE::CityBubble, "ui", 60, Trim::Never, 1, &ResMgr::CheckSpriteCanRemove},
    {POOL_TYPE::SpriteAtlas, "spriteatlas", 60, Trim::Never, 1, &ResMgr::CheckSpriteCanRemove},
    {POOL_TYPE::Video, "video", 1, Trim::Never},
    {POOL_TYPE::CityBuilding, "ui", 35, Trim::Yes, 1, &ResMgr::CheckPoolTransCanRemove},
    {POOL_TYPE::CityCommander, "ui", 4, Trim::Yes, 1, &ResMgr::CheckPoolTransCanRemove,
     &ResMgr::RemoveCityCommander},
    {POOL_TYPE::Soldier, "ui", 5, Trim::Yes, 1, &ResMgr::CheckPoolTransCanRemove},
    {POOL_TYPE::Walker, "ui", 10, Trim::Yes, 1, &ResMgr::CheckPoolTransCanRemove},
    {POOL_TYPE::Hero, "ui", 5, Trim::Yes, 1, &ResMgr::CheckPoolTransCanRemove},
    {POOL_TYPE::Commander, "ui", 5, Trim::Yes, 1, &ResMgr::CheckPoolTransCanRemove},
    {POOL_TYPE::BattleSkill, "ui", 10, Trim::Yes, 1, &ResMgr::CheckPoolTransCanRemove},
    {POOL_TYPE::CommonAsset, "ui", 60, Trim::Never},
    {POOL_TYPE::MarchCommonAsset, "ui", 60, Trim::Never},
    {POOL_TYPE::Commander3D, "ui", 20},
    {POOL_TYPE::RTSBattleEffect, "ui", 10},
};

// in_order owns the pools; by_key and last only point at them, so all three have to be replaced
// together. The keys are views of the POOL_TYPE constants, which outlive the map.
struct AllPools {
    std::vector<ResMgr::PoolPtr> in_order;
    std::unordered_map<std::string_view, ObjectPoolPro*> by_key;
    ObjectPoolPro* last = nullptr;  // a list asks for hundreds of objects of one kind
    std::unordered_map<std::string, std::string> replaced;
};

AllPools& ThePools() {
    // Never freed, so the pools can still be reached while other statics are destroyed at exit.
    static auto* s_pools = new AllPools;
    return *s_pools;
}

bool IsParked(const engine::SceneObject& instance) {
    return instance.GetTransform().Position() == ResMgr::hide_pos;
}

// "ui/commander-7" gives "commander-7". A path without a slash comes back whole, since npos + 1
// wraps to 0.
std::string FileName(std::string_view path) {
    return std::string(path.substr(path.rfind('/') + 1));
}

}  // namespace

void ResMgr::Init() {
    StaticInit();
    Manager::Helper().GetOrAdd<DynamicLoadHelp>();
}

void ResMgr::StaticInit() {
    InitResourceLevel();
    SwitchQualitySetting();
    const bool is_compressing = engine::Device::Facts()->supports_etc2;
    // Reads the tier that InitResourceLevel has just set. Without ETC2 the size is 20 on each
    // tier; with it, 50 on the low one and 70 on the others.
    const int32_t icon_pool_size = !is_compressing ? 20 : IsLowProfileDevice() ? 50 : 70;

    // A load may be on its way in one of them: what it has made starts the client anew. It ends in peace.
    engine::Dispatcher::Post([old = std::exchange(ThePools(), {}).in_order] {});
    for (const PoolRow& row : kPools) {
        // Map is the one row with WithoutCompression: its pool is trimmed only on devices that
        // lack ETC2.
        const bool is_trimmed =
            row.trim == Trim::Yes || (row.trim == Trim::WithoutCompression && !is_compressing);
        const int32_t max_size = row.max_size == kIconPoolSize ? icon_pool_size : row.max_size;
        const auto pool =
            std::make_shared<ObjectPoolPro>(row.key, row.package, max_size, is_trimmed, row.update_rate);
        pool->check_can_remove = row.check;
        pool->remove_func = row.remove;
        ThePools().in_order.push_back(pool);
        // The pointer stays good when in_order grows, as only the shared pointers move and not the
        // pools.
        ThePools().by_key[row.key] = pool.get();
    }
    m_has_init = true;
    AnswerAtlasRequests();
}

void ResMgr::UnInit() {
    // A copy of the list keeps the pools alive and the loop valid even if StaticInit replaces them
    // meanwhile.
    const std::vector<PoolPtr> pools = Pools();
    for (const PoolPtr& pool : pools)
        pool->UnInit();
}

void ResMgr::InitResourceLevel() {
    s_resource_level = Util::IsLowProfileDevice()      ? RESOURCE_LEVEL::low
                       : Util::IsMediumProfileDevice() ? RESOURCE_LEVEL::medium
                                                       : RESOURCE_LEVEL::high;
    s_resource_path = "high";
}

void ResMgr::SwitchQualitySetting() {
    // The engine's scale runs the other way round: high gives 2 - 2 = 0, medium 1 and low 2.
    engine::Quality::level = static_cast<int>(RESOURCE_LEVEL::high) - static_cast<int>(s_resource_level);
}

// The particle systems are destroyed and can't be switched on again for this copy; the named
// components are only disabled.
void ResMgr::SetLowProfile(SceneObject* instance) {
    if (!instance) return;
    for (engine::ParticleSystem* particles : instance->GetAllBelow<engine::ParticleSystem>(true))
        engine::Scene::DestroyNow(particles);
    for (const char* name : {"ParticleIgnoreTimeScale", "ParticleSystemUnscaledTime"})
        for (engine::Component* component : NamedBelow(*instance, name))
            component->SetEnabled(false);
}

// Remembers the last pool found, so a run of calls for one kind skips the hash lookup. An unknown
// key leaves that memory as it was and yields null, which callers have to expect.
ObjectPoolPro* ResMgr::Pool(std::string_view pool_key) {
    AllPools& pools = ThePools();
    if (pools.last && pools.last->PoolKey() == pool_key) return pools.last;
    const auto found = pools.by_key.find(pool_key);
    if (found != pools.by_key.end()) return pools.last = found->second;
    Debuger::LogError("load asset has not init !! " + std::string(pool_key));
    return nullptr;
}

const std::vector<ResMgr::PoolPtr>& ResMgr::Pools() {
    return ThePools().in_order;
}

// Sorted by key, so the loading order of the table is lost. The shared pointers keep the pools
// alive for whoever holds the map.
std::map<std::string, ResMgr::PoolPtr> ResMgr::PoolDic() {
    std::map<std::string, PoolPtr> pools;
    for (const PoolPtr& pool : Pools())
        pools[pool->PoolKey()] = pool;
    return pools;
}

std::vector<std::string> ResMgr::PoolKeys() {
    std::vector<std::string> keys;
    for (const PoolPtr& pool : Pools())
        keys.push_back(pool->PoolKey());
    return keys;
}

std::string ResMgr::ReplaceString(const std::string& text, std::string_view from, std::string_view to) {
    // Texts without the part return before the memory is asked and take no room in it. Once "a-b"
    // has become "a_b", asking to replace "-" by "+" in it gives "a_b" too.
    if (engine::FindPart(text, from) == std::string::npos) return text;
    const auto known = ThePools().replaced.find(text);
    if (known != ThePools().replaced.end()) return known->second;
    return ThePools().replaced[text] = engine::Replaced(text, from, to);
}

// Copies that are gone, hidden or parked at hide_pos don't hold the bundle; a single other one
// does.
bool ResMgr::CheckPoolTransCanRemove(const std::string&, const Instances& instances) {
    return std::ranges::none_of(instances, [](const auto& instance) {
        return instance && instance->IsActive() && !IsParked(*instance);
    });
}

// Stricter than the check above: a hidden map copy still holds its bundle, and only parking or
// destruction frees it.
bool ResMgr::CheckMapPoolTransCanRemove(const std::string&, const Instances& instances) {
    return std::ranges::none_of(instances,
                                [](const auto& instance) { return instance && !IsParked(*instance); });
}

bool ResMgr::CheckIconCanRemove(const std::string& icon, const Instances& instances) {
    return ObjectPoolPro::DefaultCheckRemove(icon, instances);
}

// Commanders and heroes bring their own atlas.
void ResMgr::RemoveCityCommander(const std::string& bundle, Instances& instances) {
    // The copies go before the atlas they draw from. For the bundle "ui/commander-7" that atlas is
    // "spriteatlas/commander_7".
    ObjectPoolPro::DefaultRemoveTrans(bundle, instances);
    UnLoad(POOL_TYPE::SpriteAtlas,
           DIR_PATH_SPRITEATLAS + engine::Replaced(FileName(bundle), "commander-", "commander_"));
}

void ResMgr::RemoveCommander(const std::string& bundle, Instances& instances) {
    ObjectPoolPro::DefaultRemoveTrans(bundle, instances);
    // "ui/commander-7" gives "commander_expedition_7". The high-quality atlas is unloaded on every
    // device, the low-quality one as well where ETC2 is missing.
    const std::string atlas = engine::Replaced(FileName(bundle), "commander-", "commander_expedition_");
    UnLoad(POOL_TYPE::SpriteAtlas, ATLAS_HIGH_PATH + atlas);
    if (!engine::Device::Facts()->supports_etc2) UnLoad(POOL_TYPE::SpriteAtlas, ATLAS_LOW_PATH + atlas);
}

void ResMgr::RemoveHero(const std::string& bundle, Instances& instances) {
    ObjectPoolPro::DefaultRemoveTrans(bundle, instances);
    // Here the atlas bears the bundle's own name, with nothing replaced: "ui/hero_3" leads to
    // "spriteatlas/hero_3".
    UnLoad(POOL_TYPE::SpriteAtlas, DIR_PATH_SPRITEATLAS + FileName(bundle));
}

std::string ResMgr::StringToLower(std::string_view text) {
    return engine::LowerText(text);
}

}  // namespace game
