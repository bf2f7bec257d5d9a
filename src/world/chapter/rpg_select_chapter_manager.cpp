/*
 * Carries out commands for the chapter map, which arrive as JSON text through the action
 * "RPGSelectChapter:allAction" and are dispatched by their type. The command that runs
 * SceneResourceLoaded has to come before those for nodes, roads and cards, since it finds their
 * roots and records where they rest. The hero, the monster and the effect each have a Stand, which
 * keeps the place, direction and action asked for while the model loads, and Receive applies them
 * on arrival. Tickets let only the latest request for a place deliver its model. OnDispose stops
 * the listening and releases what was loaded.
 */
#include "world/chapter/rpg_select_chapter_manager.h"

#include <sstream>

#include "core/json/json.h"
#include "core/scripts/script_mistake.h"
#include "core/text/trim.h"
#include "platform/engine/animator.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/tween/tween.h"
#include "resources/res_mgr.h"
#include "ui/api/zrui.h"
#include "world/describe_world.h"

namespace game {
namespace {

using engine::Transform;
using engine::Vector3;

// Durations in seconds. The hero walks for TIME_MOVE and turns for TIME_ROTATION; figures and
// nodes drop for TIME_DOWN, a monster sinks for TIME_SINK, stars grow for TIME_SCALE, roads for
// TIME_SCALE_X, and boss cards rise for TIME_UP.
constexpr float TIME_MOVE = 0.6f;
constexpr float TIME_ROTATION = 0.15f;
constexpr float TIME_DOWN = 0.25f;
constexpr float TIME_SINK = 0.8f;
constexpr float TIME_SCALE = 0.35f;
constexpr float TIME_SCALE_X = 0.15f;
constexpr float TIME_UP = 0.4f;
constexpr float ROLE_UP_POS = 20;  // whence figures drop
constexpr float ROAD_UP_POS = 25;  // and nodes
constexpr float kSinkDepth = 5;
constexpr float kCardDepth = 1.8f;
// Seconds without a new action after which the monster plays its victory pose again.
constexpr double kMonsterPause = 5;
constexpr const char* ANIM_VICTORY_STATE_NAME = "Win";
// Nodes 3, 6, 9 and so on are boss nodes and have a card. A node's number divided by this is the
// card's number, counted from 1.
constexpr int kBossEvery = 3;  // nodes
constexpr int kStars = 3;
// A card type, loaded at stage 1 in place of a monster that isn't there yet.
constexpr int kUsualMonster = 10021;

constexpr const char* kHeroRoot = "model_root/hero_model_root";
constexpr const char* kMonsterRoot = "model_root/monster_model_root";
constexpr const char* kEffRoot = "model_root/eff_root";
// The paths below are built from this at start-up in the order they are written, so it has to stay
// above them.
const std::string kFolder = "UI/Scene/RPGSelectChapter/";
const std::string kOpenedNode = kFolder + "RPG_opened_node";
const std::string kUnopenedNode = kFolder + "RPG_unopened_node";
const std::string kBossNode = kFolder + "RPG_unopened_node_boss";
const std::string kRoleCard = kFolder + "RPG_role_card/RPG_role_";
const std::string kMap = "RpgSelectChapter_map_";
constexpr const char* effName = "Eff_UI_guanqiaguangzhu";

std::string DragonName(int card_type, int stage) {
    // Card type 10021 at stage 1 gives "dragon_10021_1".
    return "dragon_" + std::to_string(card_type) + "_" + std::to_string(stage);
}

// "x,y,z", a little above the ground.
Vector3 PositionIn(const JSONObject& command, const char* field) {
    std::istringstream text(command[field].AsString());
    // The decimal sign is then a point whatever the global locale is; with a decimal comma the
    // numbers and separators would be mixed up.
    text.imbue(std::locale::classic());
    Vector3 position;
    char comma = 0, second_comma = 0;
    text >> position.x >> comma >> position.y >> second_comma >> position.z;
    // Missing numbers and other separators are refused, while text after the third number is
    // ignored.
    if (!text || comma != ',' || second_comma != ',')
        throw engine::ArgumentError("no position: " + text.str());
    // "1,2,3" becomes (1, 2.2, 3).
    return position + Vector3{0, 0.2f, 0};
}

Transform& Below(Transform* root, const std::string& path) {
    Transform* found = root ? root->Find(path) : nullptr;
    // Throws instead of returning null, so callers can use the reference without a test.
    if (!found) throw engine::ArgumentError("the chapter has no " + path);
    return *found;
}

Transform& Numbered(const engine::Ref<Transform>& root, const char* name, int index) {
    return Below(root.Get(), name + std::to_string(index));
}

// Counted from 1, as the nodes are.
template <class T>
const T& At(const std::vector<T>& list, int number) {
    // Tested before the conversion to an unsigned index, where 0 minus 1 would wrap round. Number
    // 1 is list[0].
    if (number < 1 || static_cast<size_t>(number) > list.size())
        throw engine::OutOfRangeError("no entry " + std::to_string(number));
    return list[static_cast<size_t>(number) - 1];
}

void DestroyChildren(Transform* place) {
    if (place) ZRUI::DestroyAllChilds(place);
}

void SetShown(const engine::Ref<Transform>& place, bool show) {
    if (place) place->Owner().SetActive(show);
}

// A trigger of that name, else a state.
void Play(const engine::Ref<Transform>& model, const std::string& text) {
    const std::string action(Trim(text));
    auto* animator = model ? model->Owner().Get<engine::Animator>() : nullptr;
    // A missing model or animator is only logged, so a script's mistake doesn't stop the command.
    if (!animator) return LogScriptMistake("no model on the chapter map can play " + action);
    if (animator->HasParameter(action))
        animator->SetTrigger(action);
    else
        animator->Play(action);
}

}  // namespace

void RPGSelectChapterManager::Clear(Stand& stand) {
    // Makes requests that are still loading stale, so their models are destroyed on arrival
    // instead of appearing on the emptied stand.
    stand.asked.Forget();
    stand.model = nullptr;
    stand.is_awaited = false;
    stand.place = stand.looks_at = std::nullopt;
    stand.action.clear();
    DestroyChildren(stand.root.Get());
}

ResMgr::InstanceHandler RPGSelectChapterManager::Receive(Stand RPGSelectChapterManager::*member,
                                                         const char* name) {
    // A new ticket for each request, which replaces the earlier one. LoadMonster passes its own
    // ticket instead, as its two requests must both stay valid.
    return Receive(member, name, (this->*member).asked.Ask(), false);
}

ResMgr::InstanceHandler RPGSelectChapterManager::Receive(Stand RPGSelectChapterManager::*member,
                                                         const char* name, engine::LastAsked::Ticket ticket,
                                                         bool is_substitute) {
    (this->*member).is_awaited = true;
    // The manager may be gone when the model arrives. The handler therefore keeps a reference it
    // can test and a pointer to the member, and reaches the stand only after that test.
    return [map = engine::Ref<RPGSelectChapterManager>(this), member, name, ticket = std::move(ticket),
            is_substitute](const engine::Value&, Transform* model) {
        // The model is unwanted if the manager is gone, if something newer was asked for, or if it
        // is a substitute and the real one came first.
        if (!map || !ticket || (is_substitute && (*map.*member).model))
            return engine::Scene::DestroyNow(&model->Owner());
        Stand& stand = *map.*member;
        // Here the real model takes the place of a substitute that arrived earlier.
        if (stand.model) engine::Scene::DestroyNow(&stand.model->Owner());
        model->Owner().name = name;
        stand.model = model;
        stand.is_awaited = false;
        // The place comes before the direction, because LookAt turns the model from where it
        // stands.
        if (stand.place) model->SetPosition(*stand.place);
        if (stand.looks_at) model->LookAt(*stand.looks_at);
        if (!stand.action.empty()) Play(stand.model, stand.action);
    };
}

void RPGSelectChapterManager::LoadUnder(Transform& place, const std::string& path) {
    // The old model is taken out of the table before the request, since a handler that runs at
    // once writes the new one into the same entry.
    if (const engine::Ref<Transform> old = std::exchange(m_loaded[&place], {}))
        engine::Scene::DestroyNow(&old->Owner());
    ResMgr::LoadPrefab(
        path,
        [map = engine::Ref<RPGSelectChapterManager>(this), place = engine::Ref<Transform>(&place),
         ticket = engine::LastAsked::For(&place, "model")](const engine::Value&, Transform* model) {
            // The ticket belongs to this place, so of several requests for one node only the last
            // leaves a model there.
            if (!map || !ticket) return engine::Scene::DestroyNow(&model->Owner());
            map->m_loaded[place] = model;
        },
        {}, &place.Owner());
}

void RPGSelectChapterManager::Act(Stand& stand, const std::string& action) {
    if (action.empty()) return;
    if (stand.is_awaited)
        stand.action = action;
    else
        Play(stand.model, action);
}

using Map = RPGSelectChapterManager;
using Json = const JSONObject&;

// A number and a plain function. The lambdas in the table capture nothing, so they convert to such
// pointers.
struct RPGSelectChapterManager::Command {
    int type;
    void (*run)(Map& map, Json command);
};

// The initialiser of a static member has the class's access, so these lambdas may use private
// members.
const RPGSelectChapterManager::Command RPGSelectChapterManager::kCommands[] = {
    {1, [](Map& map, Json command) { map.SceneResourceLoaded(command["chapter_id"].AsInt()); }},
    {2, [](Map& map, Json command) { map.LoadHero(command["name"].AsString()); }},
    {3, [](Map& map, Json command) { map.Act(map.m_hero, command["action"].AsString()); }},
    {4,
     [](Map& map, Json command) {
         map.SetHeroPos(PositionIn(command, "target_pos"), PositionIn(command, "next_pos"),
                        command["needAnim"].AsBool());
     }},
    {5, [](Map& map, Json command) { map.MoveHeroToTargetPos(PositionIn(command, "target_pos")); }},
    {6,
     [](Map& map, Json command) { map.LoadMonster(command["cardType"].AsInt(), command["stage"].AsInt()); }},
    {7,
     [](Map& map, Json command) {
         map.SetMonsterPos(PositionIn(command, "target_pos"), command["needAnim"].AsBool());
     }},
    {8, [](Map& map, Json command) { map.SetMonsterAction(command["action"].AsString()); }},
    {9, [](Map& map, Json) { map.RemoveMonster(); }},
    {11, [](Map& map, Json) { map.UnloadModels(); }},
    {12, [](Map& map, Json command) { map.OpenNodeBehavior(command); }},
    {13, [](Map& map, Json command) { map.UnopenNodeBehavior(command); }},
    {14, [](Map& map, Json command) { map.RoadBehavior(command); }},
    {15, [](Map& map, Json command) { map.BossInfoItemBehavior(command); }},
    {16, [](Map& map,
            Json command) { map.ScaleStars(command["nodeIndex"].AsInt(), command["starIndex"].AsInt()); }},
    {17,
     [](Map& map, Json command) {
         // Moves the root and not the model, so the place also holds for an effect that loads
         // later.
         if (map.m_eff.root) map.m_eff.root->SetPosition(PositionIn(command, "target_pos"));
     }},
    {18, [](Map& map, Json command) { map.LoadEff(command["showEff"].AsBool()); }},
    {20, [](Map& map, Json) { map.OnDispose(); }},
    {21,
     [](Map& map, Json command) {
         map.UpdateBossInfoItem(command["nodeIndex"].AsInt(), command["star"].AsInt(),
                                command["boss_id"].AsInt());
     }},
    {22, [](Map& map, Json command) { SetShown(map.m_reward_model_root, command["showEff"].AsBool()); }},
    {23, [](Map& map,
            Json command) { map.SetBubblePos(command["isShow"].AsBool(), command["nodeIndex"].AsInt()); }},
};

void RPGSelectChapterManager::Created() {
    // A root that isn't found stays null; the load methods then ask for no model.
    m_hero.root = GetTransform().Find(kHeroRoot);
    m_monster.root = GetTransform().Find(kMonsterRoot);
    m_eff.root = GetTransform().Find(kEffRoot);
    m_bubble_root = GetTransform().Find("model_root/bubble_root");
}

void RPGSelectChapterManager::SwitchedOn() {
    m_actions.Listen({{"RPGSelectChapter:allAction", {this, &RPGSelectChapterManager::allAction}}});
}

void RPGSelectChapterManager::Update() {
    // SetMonsterAction restarts the pause. After an action at second 12 the pose plays at about 17
    // and 22, unless another action comes between.
    if (is_res_loaded && m_monster.model && engine::Time::Now() - m_last_monster_time >= kMonsterPause)
        SetMonsterAction(ANIM_VICTORY_STATE_NAME);
}

void RPGSelectChapterManager::allAction(const engine::Table& param) {
    const JSONObject command(param.Get<std::string>("str"));
    const int type = command["type"].AsInt();
    // A type that isn't in the table is ignored.
    for (const Command& known : kCommands)
        if (known.type == type) return known.run(*this, command);
}

// The map may hang below this object or stand beside it.
Transform* RPGSelectChapterManager::FindPlace(const std::string& path) const {
    if (Transform* own = GetTransform().Find(path)) return own;
    engine::SceneObject* found = engine::Scene::Find(path);
    return found ? &found->GetTransform() : nullptr;
}

void RPGSelectChapterManager::SceneResourceLoaded(int chapter_id) {
    const std::string map_path = "scene_root/" + kMap + std::to_string(chapter_id);
    Transform* map = FindPlace(map_path);
    // Thrown before any member changes, so an unknown chapter leaves the present one in use.
    if (!map) throw engine::ArgumentError("no " + map_path);
    Transform& chapter = Below(map, "chapter_root");
    m_chapter_id = chapter_id;
    // Has to precede the recording of positions below, or a point halfway through a drop would
    // become a node's resting place.
    engine::Motion::Settle(map->Owner());  // nodes of an earlier visit may be dropping
    // The chest is optional, as SetShown accepts null; the roots that follow are required and
    // throw when absent.
    m_reward_model_root = map->Find("map_bg_root/Chest");
    m_road_trans = &Below(&chapter, "road_root");
    m_opened_node_trans = &Below(&chapter, "opened_node_root");
    m_unopened_node_trans = &Below(&chapter, "unopened_node_root");
    m_boss_info_trans = &Below(&chapter, "resule_info_root");
    m_opened_node_trans->Owner().SetActive(true);
    for (auto* list : {&m_opened_node_pos_list, &m_unopened_node_pos_list, &m_boss_info_pos_list})
        list->clear();
    // The ids belong to one visit. UpdateBossInfoItem has to supply them again before cards can be
    // shown.
    m_boss_id_list.clear();

    const auto hide = [](Transform& place, std::vector<Vector3>* places) {
        // Local positions, turned into world ones at each use, so they stay right when the map is
        // moved.
        if (places) places->push_back(place.LocalPosition());
        place.Owner().SetActive(false);
    };
    // The children of the opened root set the number of nodes, and the other roots must match it.
    // Seven nodes need seven opened and seven unopened ones, roads 1 to 6, and cards 3 and 6.
    const int node_num = m_opened_node_trans->ChildCount();
    for (int node = 1; node <= node_num; ++node) {
        hide(Numbered(m_unopened_node_trans, "unopened_node_", node), &m_unopened_node_pos_list);
        hide(Numbered(m_opened_node_trans, "opened_node_", node), &m_opened_node_pos_list);
        if (node < node_num) hide(Numbered(m_road_trans, "road_", node), nullptr);
        if (node % kBossEvery == 0)
            hide(Numbered(m_boss_info_trans, "info_item_", node), &m_boss_info_pos_list);
    }
    // Set last, so Update stays idle if a part is missing on the first visit.
    is_res_loaded = true;
}

void RPGSelectChapterManager::Put(Transform& trans, Vector3 place) {
    // A tween that is still running would overwrite the new position at its next step.
    engine::Tween::Kill(&trans);
    trans.SetPosition(place);
}

void RPGSelectChapterManager::MoveTo(Transform& trans, Vector3 from, Vector3 to, float seconds) {
    Put(trans, from);
    // In the parent's space, since the map may be moved meanwhile.
    const Transform* parent = trans.Parent();
    // An object without a parent has local positions equal to world ones, so the target is used as
    // it is.
    engine::Tween::MoveLocal(&trans, parent ? parent->PointToLocal(to) : to, seconds)
        .SetEase(engine::Ease::Linear);
}

void RPGSelectChapterManager::ScaleTrans(Transform& trans, Vector3 scale, float seconds) {
    engine::Tween::Kill(&trans);
    engine::Tween::Scale(&trans, scale, seconds).SetEase(engine::Ease::Linear);
}

void RPGSelectChapterManager::OpenNodeBehavior(const JSONObject& command) {
    const int index = command["nodeIndex"].AsInt();
    Transform& node = Numbered(m_opened_node_trans, "opened_node_", index);
    const bool show = command["isShow"].AsBool();
    // Ends a drop that is still running, so a node shown without animation stands at its place and
    // a new drop starts cleanly.
    if (show) engine::Motion::Settle(node.Owner());
    if (show && command["needAnim"].AsBool()) {
        const Vector3 place = m_opened_node_trans->PointToWorld(At(m_opened_node_pos_list, index));
        // The node is moved up before it is switched on, so it never shows at its final place
        // first. A place at height 1 gives a start at height 26.
        MoveTo(node, place + Vector3{0, ROAD_UP_POS, 0}, place, TIME_DOWN);
    }
    node.Owner().SetActive(show);
    if (show) LoadUnder(node, kOpenedNode);
}

void RPGSelectChapterManager::UnopenNodeBehavior(const JSONObject& command) {
    const int index = command["nodeIndex"].AsInt();
    Transform& node = Numbered(m_unopened_node_trans, "unopened_node_", index);
    const bool show = command["isShow"].AsBool();
    if (show) engine::Motion::Settle(node.Owner());
    if (show && command["needAnim"].AsBool()) {
        const Vector3 place = m_unopened_node_trans->PointToWorld(At(m_unopened_node_pos_list, index));
        // The start is at world height 25, directly above the place, whatever height the place
        // has.
        MoveTo(node, {place.x, ROAD_UP_POS, place.z}, place, TIME_DOWN);
    }
    node.Owner().SetActive(show);
    // Node 6 gets the boss model, node 7 the usual one.
    if (show) LoadUnder(node, index % kBossEvery == 0 ? kBossNode : kUnopenedNode);
}

void RPGSelectChapterManager::RoadBehavior(const JSONObject& command) {
    Transform& road = Numbered(m_road_trans, "road_", command["nodeIndex"].AsInt());
    const bool show = command["isShow"].AsBool();
    if (show) engine::Motion::Settle(road.Owner());
    if (show && command["needAnim"].AsBool()) {
        // The road has no width along its x axis at first and grows to full size along it.
        road.SetLocalScale({0, 1, 1});
        ScaleTrans(road, Vector3::One(), TIME_SCALE_X);
    }
    road.Owner().SetActive(show);
}

void RPGSelectChapterManager::BossInfoItemBehavior(const JSONObject& command) {
    const int index = command["nodeIndex"].AsInt();
    Transform& card = Numbered(m_boss_info_trans, "info_item_", index);
    const bool show = command["isShow"].AsBool();
    // Hiding comes first because it needs no boss id.
    if (!show) return card.Owner().SetActive(false);
    // The card of node 6 takes the second id. If UpdateBossInfoItem hasn't supplied it, this
    // throws before the card is touched.
    const int boss_id = At(m_boss_id_list, index / kBossEvery);
    const bool need_anim = command["needAnim"].AsBool();
    engine::Motion::Settle(card.Owner());
    if (need_anim) {
        const Vector3 place = m_boss_info_trans->PointToWorld(At(m_boss_info_pos_list, index / kBossEvery));
        MoveTo(card, place - Vector3{0, kCardDepth, 0}, place, TIME_UP);
    }
    // With animation the stars start at size zero, and each stays invisible until ScaleStars is
    // called for it.
    for (int star = 1; star <= kStars; ++star)
        Below(&card, "stars_root/star_" + std::to_string(star))
            .SetLocalScale(need_anim ? Vector3() : Vector3::One());
    card.Owner().SetActive(true);
    LoadUnder(Below(&card, "role_root/image_role"), kRoleCard + std::to_string(boss_id));
}

void RPGSelectChapterManager::UpdateBossInfoItem(int index, int star, int boss_id) {
    if (star < 1 || star > kStars) throw engine::OutOfRangeError(std::to_string(star) + " stars");
    Transform& stars = Below(&Numbered(m_boss_info_trans, "info_item_", index), "stars_root");
    // Shifts the row to suit the number of stars: one gives -1, two give -0.5 and three give 0.
    stars.SetLocalX(-1.5f + 0.5f * static_cast<float>(star));
    for (int i = 1; i <= kStars; ++i)
        Below(&stars, "star_" + std::to_string(i)).Owner().SetActive(i <= star);
    // BossInfoItemBehavior reads the ids by position, so this has to be called once for each boss
    // node, in the order of the nodes.
    m_boss_id_list.push_back(boss_id);
}

void RPGSelectChapterManager::ScaleStars(int index, int star) {
    Transform& card = Numbered(m_boss_info_trans, "info_item_", index);
    ScaleTrans(Below(&card, "stars_root/star_" + std::to_string(star)), Vector3::One(), TIME_SCALE);
}

void RPGSelectChapterManager::LoadHero(const std::string& name) {
    // The model goes before the resources it uses are unloaded.
    Clear(m_hero);
    const std::string old = std::exchange(m_old_hero_card_type, name);
    // The same name again keeps its resources, which are about to be used once more. An empty name
    // only removes the hero.
    if (!old.empty() && old != name) ResMgr::UnLoadLordNpc(old, false);
    if (!name.empty() && m_hero.root)
        ResMgr::LoadLordNpc(name, Receive(&Map::m_hero, "hero"), {}, &m_hero.root->Owner(), false);
}

void RPGSelectChapterManager::SetHeroPos(Vector3 target, Vector3 next, bool need_anim) {
    // Kept even when there is no model yet, so that Receive can place the hero on arrival.
    m_hero.place = target;
    m_hero.looks_at = next;
    if (!m_hero.model) return;
    Transform& hero = *m_hero.model;
    if (need_anim) {
        Put(hero, {target.x, ROLE_UP_POS, target.z});
        // Looks at a point of his own height, so he stays upright while he drops.
        hero.LookAt({next.x, ROLE_UP_POS, next.z});
        MoveTo(hero, hero.Position(), target, TIME_DOWN);
    } else {
        Put(hero, target);
        hero.LookAt(next);
    }
}

void RPGSelectChapterManager::MoveHeroToTargetPos(Vector3 target) {
    // The hero faces the direction he has moved in.
    m_hero.looks_at = target + (target - m_hero.place.value_or(target));
    m_hero.place = target;
    if (!m_hero.model) return;
    MoveTo(*m_hero.model, m_hero.model->Position(), target, TIME_MOVE);
    // Started after MoveTo, which kills the tweens of the hero and would end this one too.
    engine::Tween::LookAt(m_hero.model.Get(), target, TIME_ROTATION).SetEase(engine::Ease::Linear);
}

void RPGSelectChapterManager::LoadMonster(int card_type, int stage) {
    Clear(m_monster);
    const int old = std::exchange(m_old_monster_card_type, card_type);
    if (old > 0 && old != card_type) ResMgr::UnLoadDragon(DragonName(old, 1), false);
    // A card type below 1 only removes the monster.
    if (card_type < 1 || !m_monster.root) return;
    // Shared by both requests below; a ticket for each would make the first stale as soon as the
    // second was asked for.
    const engine::LastAsked::Ticket ticket = m_monster.asked.Ask();
    const auto load = [&](const std::string& dragon, bool is_substitute) {
        ResMgr::LoadDragon(dragon, Receive(&Map::m_monster, "monster", ticket, is_substitute), {},
                           &m_monster.root->Owner(), false);
    };
    load(DragonName(card_type, stage), false);
    // The handler may have run during the call, and then no substitute is needed.
    if (m_monster.model) return;
    // The usual monster stands in until the model has loaded, if it ever does.
    m_old_monster_card_type = kUsualMonster;
    load(DragonName(kUsualMonster, 1), true);
}

void RPGSelectChapterManager::SetMonsterPos(Vector3 target, bool need_anim) {
    m_monster.place = target;
    if (!m_monster.model) return;
    if (need_anim)
        MoveTo(*m_monster.model, {target.x, ROLE_UP_POS, target.z}, target, TIME_DOWN);
    else
        Put(*m_monster.model, target);
}

void RPGSelectChapterManager::SetMonsterAction(const std::string& action) {
    if (action.empty()) return;
    // The pause restarts even when the action only waits for the model.
    m_last_monster_time = engine::Time::Now();
    Act(m_monster, action);
}

void RPGSelectChapterManager::RemoveMonster() {
    // From its final position, also while it is still dropping or its model is loading.
    const Vector3 depth{0, kSinkDepth, 0};
    // A model that arrives after this is placed at the sunken position straight away.
    if (m_monster.place) m_monster.place = *m_monster.place - depth;
    if (!m_monster.model) return;
    Transform& monster = *m_monster.model;
    // The resting position is local to the root, hence the conversion. A monster that rests at
    // height 0.2 sinks to -4.8 even if it is still in the air. The model itself stays until the
    // next LoadMonster or UnloadModels.
    const Vector3 rest = m_monster.root->PointToWorld(engine::AtRest(monster, engine::kLocalPosition));
    MoveTo(monster, monster.Position(), rest - depth, TIME_SINK);
}

void RPGSelectChapterManager::LoadEff(bool show) {
    SetShown(m_eff.root, show);
    // An effect that is already there is only shown again. If it is asked for twice while loading,
    // the first one to be asked for is discarded by its ticket.
    if (show && m_eff.root && m_eff.root->ChildCount() == 0)
        ResMgr::LoadEffect(effName, Receive(&Map::m_eff, "eff"), {}, &m_eff.root->Owner());
}

void RPGSelectChapterManager::SetBubblePos(bool show, int index) {
    // Uses the recorded place and not the node's present one, so a node that is dropping doesn't
    // carry the bubble up. Hiding needs no valid index.
    if (show && m_bubble_root && m_unopened_node_trans)
        m_bubble_root->SetPosition(m_unopened_node_trans->PointToWorld(At(m_unopened_node_pos_list, index)));
    SetShown(m_bubble_root, show);
}

void RPGSelectChapterManager::UnloadModels() {
    // The instances are destroyed before the resources below are unloaded.
    for (Stand* stand : {&m_hero, &m_monster, &m_eff})
        Clear(*stand);
    ResMgr::UnLoadEffect(effName);
    if (!m_old_hero_card_type.empty()) ResMgr::UnLoadLordNpc(m_old_hero_card_type, false);
    if (m_old_monster_card_type > 0) ResMgr::UnLoadDragon(DragonName(m_old_monster_card_type, 1), false);
}

void RPGSelectChapterManager::OnDispose() {
    // Comes first, so no command can load anything while the rest is being released.
    m_actions.Stop();
    UnloadModels();
    // Cleared only after UnloadModels, which reads both to know what to unload.
    m_old_hero_card_type.clear();
    m_old_monster_card_type = 0;
    // The map and the models below it go before their resources. Nothing happens if there is no
    // scene root, since DestroyChildren accepts null.
    DestroyChildren(FindPlace("scene_root"));
    m_loaded.clear();
    for (const int boss_id : m_boss_id_list)
        ResMgr::UnLoadObject(kRoleCard + std::to_string(boss_id));
    for (const std::string& path :
         {kOpenedNode, kBossNode, kUnopenedNode, kFolder + kMap + std::to_string(m_chapter_id)})
        ResMgr::UnLoadObject(path);
}

void Describe(engine::Class<RPGSelectChapterManager>& c) {
    c.Base<engine::Component>();
}

void DescribeChapter() {
    engine::DescribeAll<RPGSelectChapterManager>();
}

}  // namespace game
