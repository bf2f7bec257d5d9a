/*
 * Converts between cell ids and world places, builds the resource names of models, and loads,
 * caches and saves the levels. ReadBattleLevel fills a session-wide map on first use and then
 * searches it at once, so it relies on ResMgr::LoadObject having called back before it returns.
 * The map stays filled until UnInitBattleLevelConfig clears it. The editor functions bypass the
 * map and write JSON files.
 */
#include "battle/data/rts_battle_util.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <map>
#include <vector>

#include "battle/data/rts_battle_game_data.h"
#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "platform/engine/asset.h"
#include "platform/engine/record.h"
#include "platform/system/device.h"
#include "platform/system/whole_file.h"
#include "resources/asset_update_manager.h"
#include "resources/res_mgr.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Quaternion;
using engine::Vector2;
using engine::Vector3;

namespace {

constexpr const char* kLevelFile = "UI/Scene/RTSBattle/rts_battle_level_config";
constexpr int32_t kStandInLevel = 10101;

using Levels = std::map<int32_t, std::shared_ptr<RTSBattleLevel>>;
// An empty map means not loaded yet. The shared pointers let a battle keep its level after the map
// is cleared.
SessionPart<Levels> s_levels;  // a reload may bring other ones

// Centres in the order GetPosition counts on: z runs fastest. Cell 1 lies at 0.496 on its axis,
// cell 2 at 1.488.
std::vector<Vector3> MakePositions() {
    using Util = RTSBattleUtil;
    std::vector<Vector3> positions;
    for (int x = 1; x <= Util::X_LEN; ++x)
        for (int z = 1; z <= Util::Z_LEN; ++z)
            positions.emplace_back(static_cast<float>(x) * Util::GRID_LEN - Util::halfGridLen, 0.0f,
                                   static_cast<float>(z) * Util::GRID_LEN - Util::halfGridLen);
    return positions;
}

// The number of the cell on one axis; 0 beside the field.
int32_t CellAt(float place) {
    // Half a cell is added so that centres fall on whole numbers. Place 1.2 gives 1.71 and rounds
    // to cell 2; place 0 gives 0.5, which rounds down to 0, no cell.
    const float cells = (place + RTSBattleUtil::halfGridLen) / RTSBattleUtil::GRID_LEN;
    // Phrased as a negation so that NaN is turned away too, before the cast. The one limit serves
    // both axes because X_LEN and Z_LEN are equal.
    if (!(cells > 0 && cells < static_cast<float>(RTSBattleUtil::X_LEN + 1))) return 0;
    const float whole = std::trunc(cells);
    const auto cell = static_cast<int32_t>(cells - whole > 0.5f ? whole + 1 : whole);
    // Values from just above 100.5 up to 101 pass the first test but round to 101, which is beyond
    // the field.
    return cell <= RTSBattleUtil::X_LEN ? cell : 0;
}

int32_t Truncated(float number) {
    // Keeps the cast within the range of int32_t, and leaves room for Coord2Id to multiply by 1000
    // without overflow.
    return std::fabs(number) < 1e6f ? static_cast<int32_t>(number) : 0;  // 0 for no number too
}

}  // namespace

Vector3 RTSBattleUtil::GetPosition(int32_t id) {
    static const std::vector<Vector3> positions = MakePositions();
    const int32_t x = id / 1000, z = id % 1000;
    // Turns away bad ids before they become an index. Id 2003 is x 2, z 3 and reads entry 102.
    if (x < 1 || z < 1 || x > X_LEN || z > Z_LEN) return {};
    return positions[static_cast<size_t>((x - 1) * Z_LEN + z - 1)];
}

int32_t RTSBattleUtil::GetPositionId(Vector3 position) {
    const int32_t x = CellAt(position.x), z = CellAt(position.z);
    return x > 0 && z > 0 ? Coord2Id(x, z) : 0;
}

int32_t RTSBattleUtil::Coord2Id(float x, float z) {
    return Coord2Id(Truncated(x), Truncated(z));
}

Vector2 RTSBattleUtil::Id2Coord(int32_t id) {
    // The reverse of Coord2Id, without a range check: 12034 gives 12 and 34.
    return {static_cast<float>(id / 1000), static_cast<float>(id % 1000)};
}

Quaternion RTSBattleUtil::GetQuaternion(EnumRTSBattleDirection direction) {
    // In the order of EnumRTSBattleDirection. A direction outside it, negative ones included since
    // the cast makes them huge, gets angle 0.
    constexpr std::array<float, 4> kAngles = {0, 180, 90, -90};
    const auto index = static_cast<size_t>(direction);
    return Quaternion::Euler(0, index < kAngles.size() ? kAngles[index] : 0, 0);
}

void RTSBattleUtil::DestroyAllChild(Transform* transform) {
    ZRUI::DestroyChildrenWhenFrameEnd(transform);
}

RTSBattleBuilding RTSBattleUtil::GetTargetLevelBuilding(int32_t id, int32_t level) {
    RTSBattleBuilding building;
    building.id = id;
    building.level = level;
    // Levels count from 1 and the entries from 0, so level 1 reads entry 0. An id without a row
    // keeps its id and level, with strengths of 0.
    if (const auto* row = RTSBattleGameData::GetBuildingRPGById(id)) {
        building.attack = RTSBattleGameData::At(row->b().a0(), level - 1);
        building.defence = RTSBattleGameData::At(row->b().a1(), level - 1);
        building.hp = RTSBattleGameData::At(row->b().a2(), level - 1);
    }
    return building;
}

std::string RTSBattleUtil::GetBuildingPrefabName(int32_t id, const std::string& index) {
    return std::string(BuildingPrefabLoadPath) + "/rts_building_" + std::to_string(id) + "_" + index;
}

std::string RTSBattleUtil::GetBuildingPrefabName(const RTSBattleBuilding& building) {
    const std::string wanted = GetBuildingPrefabName(building.id, building.GetPrefabModeIdx());
    // The bundle is named after the folder with its slashes as percent signs, ending in
    // building%.assetbundle. The building's own name plays no part, so one answer holds for all
    // buildings.
    std::string bundle = wanted.substr(0, wanted.rfind('/') + 1);
    std::replace(bundle.begin(), bundle.end(), '/', '%');
    return AssetUpdateManager::IsAssetDownloaded("ui", bundle + ".assetbundle", true, 10)
               ? wanted
               : GetBuildingPrefabName(building.id, "1");
}

std::string RTSBattleUtil::GetBuildingBasePrefabName(int32_t id, int32_t terrain_id) {
    // A new kind of tower must be added here to get the base ending in _2. Terrain 3 under
    // building 8 gives rts_building_base_3_2.
    constexpr std::array kTowers = {8, 9, 10, 11, 25, 26};
    const bool tower = std::find(kTowers.begin(), kTowers.end(), id) != kTowers.end();
    return std::string(BuildingPrefabLoadPath) + "/rts_building_base_" + std::to_string(terrain_id) +
           (tower ? "_2" : "_1");
}

std::string RTSBattleUtil::GetTroopPrefabName(int32_t id) {
    // The troop's level isn't in the name, so all levels of a troop share one model.
    return std::string(TroopPrefabLoadPath) + "/rts_troop_2_" + std::to_string(id) + "_enemy";
}

void RTSBattleUtil::LoadBuildingPrefab(const RTSBattleBuilding& building, const ModelHandler& handler,
                                       const engine::Value& parameter, Transform* parent) {
    LoadBattleScenePrefab(GetBuildingPrefabName(building), handler, parameter, parent,
                          GetBuildingPrefabName(8, "1"));
}

void RTSBattleUtil::LoadTroopPrefab(const RTSBattleTroop& troop, const ModelHandler& handler,
                                    const engine::Value& parameter, Transform* parent) {
    LoadBattleScenePrefab(GetTroopPrefabName(troop.id), handler, parameter, parent, GetTroopPrefabName(0));
}

void RTSBattleUtil::ReadBattleLevelConfig(const std::function<void(RTSBattleLevelConfig&)>& callback) {
    auto read = [callback](engine::Object* asset) {
        // The cast gives null for a missing asset as well as for one of another type; either way
        // the callback is never run.
        const auto* text = dynamic_cast<engine::TextAsset*>(asset);
        if (!text) return;
        RTSBattleLevelConfig config;
        try {
            config = engine::FromJson<RTSBattleLevelConfig>(text->Text());
        } catch (const std::exception& error) {
            return Debuger::LogError(std::string(kLevelFile) + ": " + error.what());
        }
        // Stands outside the try, so that an exception from the callback isn't logged as a broken
        // file.
        callback(config);
    };
    ResMgr::LoadObject(kLevelFile, read, {});
}

void RTSBattleUtil::InitBattleLevelConfig() {
    // After a failed load the map is still empty, so the next call tries again.
    if (!s_levels->empty()) return;
    ReadBattleLevelConfig([](RTSBattleLevelConfig& config) {
        for (RTSBattleLevel& level : config.battleLevelList) {
            const int32_t id = level.levelId;
            s_levels->try_emplace(id, std::make_shared<RTSBattleLevel>(std::move(level)));
        }
    });
}

std::shared_ptr<RTSBattleLevel> RTSBattleUtil::ReadBattleLevel(int32_t level_id) {
    InitBattleLevelConfig();
    for (int32_t id : {level_id, kStandInLevel})
        if (const auto level = s_levels->find(id); level != s_levels->end()) return level->second;
    Debuger::LogError("there is no battle level " + std::to_string(level_id));
    return nullptr;
}

void RTSBattleUtil::UnInitBattleLevelConfig() {
    s_levels->clear();
}

std::string RTSBattleUtil::LevelConfigPath() {
    return engine::Device::Facts()->application_folder + "/Scripts/RTSBattle/RTSBattle/Editor/level_config";
}

std::string RTSBattleUtil::LevelEditorConfigPath() {
    return engine::Device::Facts()->application_folder +
           "/Scripts/RTSBattle/RTSBattle/Editor/editor_config.json";
}

void RTSBattleUtil::WriteBattleLevelConfig(const RTSBattleLevelConfig& config) {
    // Files of levels that aren't in this config are left as they are.
    for (const RTSBattleLevel& level : config.battleLevelList) {
        const std::string file = LevelConfigPath() + "/level_" + std::to_string(level.levelId) + ".json";
        engine::ReplaceWholeFile(file, engine::ToJson(level));
        if (!std::filesystem::exists(file))
            Debuger::LogError("level not save success " + std::to_string(level.levelId));
    }
}

void RTSBattleUtil::SaveLevelConfigToAssetRes(const std::function<void(const std::string& path)>& callback) {
    // Reads the shipped levels afresh rather than from the map, and reports the path only after a
    // read that could be parsed.
    ReadBattleLevelConfig([callback](const RTSBattleLevelConfig& config) {
        const std::string file =
            engine::Device::Facts()->application_folder + "/AssetRes/" + kLevelFile + ".json";
        engine::ReplaceWholeFile(file, engine::ToJson(config));
        callback(file);
    });
}

}  // namespace game
