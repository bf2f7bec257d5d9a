#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "battle/data/rts_battle_level.h"
#include "battle/reserve/rts_battle_scene_building.h"
#include "platform/engine/component.h"
#include "platform/engine/value.h"

namespace engine {
class Camera;
}

namespace game {

// The ground and the structures of a level, below the battle's root object. It also knows where the middle of
// the view lies on the ground, for aiming missiles.
class RTSBattleSceneManager : public engine::Component {
  public:
    using Loaded = std::function<void(engine::Transform*)>;

    EnumRTSBattleSceneMode SceneMode = EnumRTSBattleSceneMode::Battle;

    void Init();
    void InitListener();
    void UninitListener();

    void EndBattle();
    void SetMode(EnumRTSBattleSceneMode mode) { SceneMode = mode; }
    bool IsScoutMode() const { return SceneMode == EnumRTSBattleSceneMode::Scout; }
    // Where troops may be dropped: shown or hidden, all at once.
    void SetDispatchAreaState(bool enable);

    // The parts of a level. Each callback gets what was placed; nothing is placed when there is no model.
    void LoadTerrain(int terrain_id);
    void LoadBattleBuildingList(const std::vector<RTSBattleBuilding>& buildings, int terrain_id);
    void LoadBattleBuilding(const RTSBattleBuilding& building, int terrain_id, const Loaded& loaded = {});
    void LoadTroop(const RTSBattleTroop& troop, const Loaded& loaded = {});
    void LoadPatrolRoutine(const RTSPatrolRoutine& routine, const Loaded& loaded = {});
    void LoadDispatchAreaList(const std::vector<RTSDispatchArea>& areas);
    void LoadDispatchArea(const RTSDispatchArea& area, const Loaded& loaded = {});
    void LoadAtmosphere();
    void LoadExtraItemList(const std::vector<RTSExtraItem>& items);
    void LoadExtraItem(const RTSExtraItem& item, const Loaded& loaded = {});

    void Started() override { Init(); }
    void Destroyed() override { UninitListener(); }

  private:
    static constexpr const char* kTerrain = "terrain_root";
    static constexpr const char* kBlocks = "block_root";
    static constexpr const char* kAtmosphere = "atmosphere_root";
    static constexpr const char* kDispatchAreas = "dispatch_area_root";

    void AimMissile(const engine::Table& message);
    void OnLoadScene(const engine::Table& message);
    void OnSetMode(const engine::Table& message);
    engine::Transform* Place(const std::string& model, const char* root) const;
    engine::SceneObject* Root(const char* name) const;

    bool isInit = false;
    engine::Ref<engine::Camera> BattleSceneCamera;
};

}  // namespace game
