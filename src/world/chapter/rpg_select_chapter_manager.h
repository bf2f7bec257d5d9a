#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/bus/plugin_actions.h"
#include "platform/engine/component.h"
#include "platform/engine/last_asked.h"
#include "platform/engine/math.h"

namespace game {

class JSONObject;

// The map of a chapter: numbered nodes with roads between them, a card with a boss at every third one, the
// player's hero, and the monster that guards the way. Scripts run the chapter; this carries out their
// commands.
class RPGSelectChapterManager : public engine::Component {
  public:
    using Transform = engine::Transform;
    using Vector3 = engine::Vector3;

    void Created() override;
    void SwitchedOn() override;
    void Update() override;

  private:
    // A slot for one model; the latest request wins. Position and action given during the load are applied
    // when the model arrives.
    struct Stand {
        engine::Ref<Transform> root;
        engine::Ref<Transform> model;
        engine::LastAsked asked;
        bool is_awaited = false;
        std::optional<Vector3> place, looks_at;
        std::string action;
    };
    static void Clear(Stand& stand);
    using Handler = engine::Function<void(engine::Value, Transform*)>;
    Handler Receive(Stand RPGSelectChapterManager::*stand, const char* name);
    // A substitute is replaced when the real model arrives.
    Handler Receive(Stand RPGSelectChapterManager::*stand, const char* name, engine::LastAsked::Ticket ticket,
                    bool is_substitute);
    struct Command;
    static const Command kCommands[];

    void allAction(const engine::Table& param);

    void SceneResourceLoaded(int chapter_id);
    void OpenNodeBehavior(const JSONObject& command);
    void UnopenNodeBehavior(const JSONObject& command);
    void RoadBehavior(const JSONObject& command);
    void BossInfoItemBehavior(const JSONObject& command);
    void UpdateBossInfoItem(int index, int star, int boss_id);
    void ScaleStars(int index, int star);

    void LoadHero(const std::string& name);
    // Replaces what this call loaded there before; the place's other children stay.
    void LoadUnder(Transform& place, const std::string& path);
    static void Act(Stand& stand, const std::string& action);
    void SetHeroPos(Vector3 target, Vector3 next, bool need_anim);
    void MoveHeroToTargetPos(Vector3 target);
    void LoadMonster(int card_type, int stage);
    void SetMonsterPos(Vector3 target, bool need_anim);
    void SetMonsterAction(const std::string& action);
    void RemoveMonster();
    void LoadEff(bool show);
    void SetBubblePos(bool show, int index);
    void UnloadModels();
    void OnDispose();

    Transform* FindPlace(const std::string& path) const;
    static void Put(Transform& trans, Vector3 place);
    static void MoveTo(Transform& trans, Vector3 from, Vector3 to, float seconds);
    static void ScaleTrans(Transform& trans, Vector3 scale, float seconds);

    bool is_res_loaded = false;
    int m_chapter_id = 0;
    Stand m_hero, m_monster, m_eff;
    engine::Ref<Transform> m_bubble_root;
    engine::Ref<Transform> m_reward_model_root;  // the treasure chest
    engine::Ref<Transform> m_road_trans, m_unopened_node_trans, m_opened_node_trans, m_boss_info_trans;
    // Local to the roots above, since scripts may move the map.
    std::vector<Vector3> m_opened_node_pos_list, m_unopened_node_pos_list, m_boss_info_pos_list;
    std::vector<int> m_boss_id_list;  // in the order in which they came
    double m_last_monster_time = 0;
    std::string m_old_hero_card_type;
    int m_old_monster_card_type = 0;
    std::unordered_map<engine::Ref<Transform>, engine::Ref<Transform>> m_loaded;  // by its place
    PluginActions m_actions;
};

}  // namespace game
