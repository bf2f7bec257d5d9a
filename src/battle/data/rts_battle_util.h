#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "battle/data/rts_battle_level.h"
#include "platform/engine/value.h"

namespace game {

// Places on the battle field, the names of its models, and the levels that ship with the client.
//
// Cells are numbered from 1 to 100 on both axes; the world's origin is the outer corner of the first. The
// upper edge belongs to a cell, the lower one to the cell before. 0 stands for no cell.
class RTSBattleUtil {
  public:
    using Vector2 = engine::Vector2;
    using Vector3 = engine::Vector3;
    using Transform = engine::Transform;

    static constexpr int X_LEN = 100;
    static constexpr int Z_LEN = 100;
    static constexpr float GRID_LEN = 0.99200004f;
    static constexpr float halfGridLen = GRID_LEN / 2;
    static constexpr const char* PrefabLoadPath = "UI/Scene/RTSBattle";
    static constexpr const char* BuildingPrefabLoadPath = "UI/Scene/RTSBattle/building";
    static constexpr const char* TroopPrefabLoadPath = "UI/Scene/RTSBattle/troop";

    static Vector3 GetPosition(int32_t id);  // of the centre; the origin for no cell
    static int32_t GetPositionId(Vector3 position);
    static int32_t Coord2Id(float x, float z);
    static int32_t Coord2Id(int32_t x, int32_t z) { return z + x * 1000; }
    static Vector2 Id2Coord(int32_t id);
    static Vector3 GetBaseScale() { return {GRID_LEN, 1, GRID_LEN}; }
    static engine::Quaternion GetQuaternion(EnumRTSBattleDirection direction);
    static void DestroyAllChild(Transform* transform);

    // A copy of a level's record, or of a part of one; none of none.
    template <class Record>
    static std::shared_ptr<Record> Clone(const std::shared_ptr<Record>& source) {
        return source ? std::make_shared<Record>(*source) : nullptr;
    }

    static RTSBattleBuilding GetTargetLevelBuilding(int32_t id, int32_t level);

    static std::string GetBuildingPrefabName(int32_t id, const std::string& index);
    // The model of its level, or the first one while that is being downloaded.
    static std::string GetBuildingPrefabName(const RTSBattleBuilding& building);
    static std::string GetBuildingBasePrefabName(int32_t id, int32_t terrain_id);
    static std::string GetTroopPrefabName(int32_t id);

    // The models of a level stand in its scene: these load nothing, and never call back.
    using ModelHandler = std::function<void(const engine::Value& parameter, Transform* model)>;
    static void LoadBattleScenePrefab(const std::string& name, const ModelHandler& handler,
                                      const engine::Value& parameter, Transform* parent,
                                      const std::string& default_name) {}
    static void LoadBuildingPrefab(const RTSBattleBuilding& building, const ModelHandler& handler,
                                   const engine::Value& parameter, Transform* parent);
    static void LoadTroopPrefab(const RTSBattleTroop& troop, const ModelHandler& handler,
                                const engine::Value& parameter, Transform* parent);

    // None when neither the level nor the one that stands in for missing ones exists.
    static std::shared_ptr<RTSBattleLevel> ReadBattleLevel(int32_t level_id);
    static void ReadBattleLevelConfig(const std::function<void(RTSBattleLevelConfig&)>& callback);
    static void InitBattleLevelConfig();
    // The next level is read from the file again.
    static void UnInitBattleLevelConfig();
    static void UnloadLevelConfig() { UnInitBattleLevelConfig(); }

    // For the level editor: one file for each level, and the file that ships.
    static std::string LevelConfigPath();
    static std::string LevelEditorConfigPath();
    static void WriteBattleLevelConfig(const RTSBattleLevelConfig& config);
    static void SaveLevelConfigToAssetRes(const std::function<void(const std::string& path)>& callback);
};

}  // namespace game
