/*
 * Turns a tap into an action, chosen by the name of the collider that was hit and by what the
 * player is doing. Depending on both, troops are counted out, the tap is refused, a skill is
 * released or a structure's range is shown. Circles can arrive later than they were asked for, so
 * the range circle and the repeating circle each have a number by which a late one is recognised
 * and thrown away. The battle's end is checked again after notices, so that nothing goes on once
 * it is over.
 */
#include "battle/control/battle_taps.h"

#include <algorithm>

#include "battle/control/battle.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/control/structure_values.h"
#include "battle/data/rts_battle_game_data.h"
#include "battle/reserve/rts_battle_scene_building.h"
#include "battle/show/battle_notices.h"
#include "battle/show/rts_effect_mgr.h"
#include "battle/skills/ai_skill.h"
#include "battle/units/points.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"

namespace game {

using engine::Transform;
using engine::Vector3;

// The repeating call is made and cancelled under this key, so both must use the same one.
static constexpr const char* kReplay = "ReplayCircleEffect";

void BattleTaps::Tap(Vector3 point, const std::string& collider_name, Transform* collider) {
    // A negative id means that no troop is chosen.
    const bool places_troops =
        m_battle.GetSceneState() == EnumSceneState::SendTroop && m_battle.Brief().m_select_troop_id >= 0;
    if (collider_name == "battle_area_collider") {  // where troops may be dropped
        if (places_troops) DropTroops(point);
    } else if (collider_name == "valid_collider" ||
               collider_name == "base_collider") {  // in and off the field
        CloseInvestigateEffect();
        if (m_battle.IsOver()) return;
        if (places_troops) RejectTap(point);
        const RTSSkillInfo* skill = m_battle.skills.Selected();
        // Asked again because RejectTap sends a notice in between. A refused tap stops here as
        // long as the state is still SendTroop.
        if (m_battle.IsOver() || m_battle.GetSceneState() != EnumSceneState::Normal || !skill) return;
        // Off the field only a notice goes out. On it, a skill that needs no click on the ground
        // is passed over.
        if (collider_name == "base_collider")
            BattleUtil::NotifyClickSendSkillArea();
        else if (AISkillBase::IsSkillReleaseNeedClickGround(static_cast<EnumAISkillType>(skill->m_type)))
            m_battle.skills.ReleaseSkill(point);
    } else if (collider_name == "block_collider") {  // a structure
        Investigate(collider);
    }
}

// Counts the troops out. Commanders come to the field by other ways.
void BattleTaps::DropTroops(Vector3 point) {
    CloseInvestigateEffect();
    const int troop_id = m_battle.Brief().m_select_troop_id;
    BattleSpawning& spawning = m_battle.spawning;
    RTSTroopInfo* entry = m_battle.IsOver() ? nullptr : spawning.GetTroopInfo(troop_id);
    if (!entry || entry->m_save_num < 1) return;
    // One tap sends at most the table's number: with 7 left and a maximum of 5, the first tap
    // sends 5 and the next 2.
    const int sent = std::min(entry->m_save_num, RTSBattleGameData::GetSendTroopMaxNumById(troop_id));
    entry->m_save_num -= sent;
    entry->m_alive_num = AddPoints(entry->m_alive_num, sent);
    if (entry->m_save_num < 1) BattleUtil::NotifyAliveTroopNum(troop_id, entry->m_alive_num);
    if (m_battle.IsOver()) return;

    // Looks at every kind of troop, so the areas stay visible while another kind can still be
    // sent.
    if (!spawning.HasNotSentTroop()) m_battle.Scene().ShowDispatchAreas(false);
    ShowClickCircle("click_circle_green", point);
    BattleUtil::NotifyConfirmTroop(troop_id);
    if (!m_battle.IsOver()) m_battle.ConfirmEnter();
    if (m_battle.IsOver()) return;
    // exchange returns the old value, false only at the first drop, so the towers are notified
    // once.
    if (!std::exchange(m_has_send_troop, true)) m_battle.orders.NotifyGeneralTower3Open();
    m_battle.StartBySending();
}

void BattleTaps::RejectTap(Vector3 point) const {
    ShowClickCircle("click_circle_red", point);
    BattleUtil::NotifyClickSendTroopArea();
}

// The point is captured by value, as the circle may come after this call has returned.
void BattleTaps::ShowClickCircle(const char* effect, Vector3 point) const {
    RTSEffectMgr::GetEffect(effect, m_battle.Scene().EffectRoot(), true,
                            [point](Transform* circle) { circle->SetPosition(point); });
}

void BattleTaps::Investigate(Transform* collider) {
    // The structure sits two levels above its collider; with fewer levels target is null and leads
    // to the error below.
    Transform* target = collider && collider->Parent() ? collider->Parent()->Parent() : nullptr;
    const engine::Ref<Transform> held = target;
    // Closing comes before the checks, so a tap on a structure clears the old view even when no
    // new one may open.
    CloseInvestigateEffect();
    const engine::Camera* camera = m_battle.Scene().Camera();
    if (m_battle.IsOver() || m_battle.GetSceneState() != EnumSceneState::Detect || !camera) return;
    const auto* block = held ? held->Owner().Get<RTSBattleSceneBuilding>() : nullptr;
    if (!block) throw engine::ArgumentError("\"trans\" belongs to no structure");

    const RTSBattleBuilding& building = block->battleBuilding;
    const auto* row = RTSBattleGameData::GetBuildingRPGById(building.id);
    if (!row) throw engine::ArgumentError("no structure " + std::to_string(building.id) + " in the tables");
    const StructureValues values(*row, building, m_battle.Brief().FloorLevel());
    // The range reaches to both sides of the middle, so 4 gives a width of 8. With range 0 there
    // is no circle, but the pop-up still opens.
    const auto width = static_cast<float>(2 * values.attack_range);
    if (width != 0) {
        // Keeps the number from the moment of asking. If it was 3 and a close has made it 4, the
        // circle is destroyed on arrival. The battle is tested first, before a member is read
        // through "this".
        const auto show = [this, battle = engine::Ref<Battle>(&m_battle), width, held,
                           number = m_investigate_number](Transform* circle) {
            if (!battle || number != m_investigate_number) {  // closed before it was there
                RTSEffectMgr::DestoryEffect(&circle->Owner());
                return;
            }
            m_investigate_effect = &circle->Owner();
            if (held) circle->SetPosition(held->Position());
            circle->SetLocalScale({width, width, width});
        };
        RTSEffectMgr::GetEffect("investigate_range", &target->Owner(), false, show);
    }
    // A structure that carries a unit shows the unit's own maximum health, otherwise the computed
    // one. Levels count from 1 and the table's list from 0, so level 3 reads entry 2.
    const auto* unit = target->Owner().Get<AICharacterBase>();
    BattleUtil::NotifyOpenInvestigatePopView(
        target, building.id, values.level, unit ? unit->values.max_hp : values.max_hp, *camera,
        static_cast<float>(RTSBattleGameData::At(row->b().a4(), values.level - 1)));
}

void BattleTaps::CloseInvestigateEffect() {
    // Raised even when no circle is showing, because one may still be on its way.
    ++m_investigate_number;
    if (m_investigate_effect) RTSEffectMgr::DestoryEffect(m_investigate_effect.Get());
    m_investigate_effect = nullptr;
    BattleUtil::NotifyCloseInvestigatePopView();
}

void BattleTaps::ShowRepeatingCircle(Vector3 place, float period) {
    // Must come before the lambda is made: it raises m_circle_number, and a number captured
    // earlier would make the new circle count as removed.
    RemoveRepeatingCircle();
    const auto begin = [this, battle = engine::Ref<Battle>(&m_battle), place, period,
                        number = m_circle_number](Transform* circle) {
        if (!battle || number != m_circle_number) {  // removed before it was there
            engine::Scene::Destroy(&circle->Owner());
            return;
        }
        circle->SetPosition(place);
        // Hidden until the first replay, which is due after half a period: with a period of 2 the
        // first delay is 1.
        circle->Owner().SetActive(false);
        m_circle_effect = &circle->Owner();
        const auto replay = [this] {
            if (!m_circle_effect) return;
            // The circle is still active from the round before, so it has to go off before it can
            // be switched on anew.
            m_circle_effect->SetActive(false);
            m_circle_effect->SetActive(true);
        };
        battle->CallLater(kReplay, period * 0.5, replay, period);
    };
    RTSEffectMgr::GetEffect("click_circle_guide", m_battle.Scene().EffectRoot(), false, begin);
}

void BattleTaps::RemoveRepeatingCircle() {
    ++m_circle_number;
    engine::Scene::Destroy(m_circle_effect.Get());
    m_circle_effect = nullptr;
    // The replay reads m_circle_effect when it runs, so a call left over from the old circle would
    // also restart the next one.
    m_battle.CancelCalls(kReplay);
}

}  // namespace game
