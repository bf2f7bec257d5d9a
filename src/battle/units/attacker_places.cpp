/*
 * Hands out the places around one unit from which others attack it. Attackers wait as comers,
 * grouped by attack range, until Update gives them a place. Update also renews occupied rings of a
 * troop that has moved more than half a grid unit from where they were generated. Both paths end
 * in HandOut, which sorts the attackers by side and writes the chosen place into each. The list of
 * present holders is borrowed from the battle's targets and has to be given back with
 * RecycleOccupyingAtkPointEnemyList.
 */
#include "battle/units/attacker_places.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "battle/control/battle.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "battle/units/ai_character_base.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace game {

using engine::Vector3;

AttackerPlaces::AttackerPlaces(AICharacterBase& unit) : m_unit(unit) {
    m_rings.SetAttachedAI(&unit);
}

void AttackerPlaces::Add(AICharacterBase& attacker) {
    const int range = attacker.GetAttackRange();
    auto same = std::find_if(m_comers.begin(), m_comers.end(),
                             [&](const Comers& comers) { return comers.attack_range == range; });
    // Keeps one entry per range, so that HandOutToComers looks at each ring once, however many
    // attackers wait for it.
    if (same == m_comers.end()) same = m_comers.insert(same, {range, {}});
    same->units.push_back(&attacker);
    m_rings.ReserveAttackPoint(range);
}

// The reservation is released even when the attacker is no longer among the comers, as after an
// Update. The attack range has to be the one it had in Add, or neither ring nor entry will match.
void AttackerPlaces::Remove(AICharacterBase& attacker) {
    m_rings.ReleaseAttackPoint(attacker.GetAttackRange());
    for (Comers& comers : m_comers) {
        if (comers.attack_range != attacker.GetAttackRange()) continue;
        const auto found = std::find(comers.units.begin(), comers.units.end(), &attacker);
        if (found != comers.units.end()) comers.units.erase(found);
    }
}

bool AttackerPlaces::HasPlaceFor(AICharacterBase& attacker) {
    return m_rings.HasAttackPoint(attacker);
}

bool AttackerPlaces::IsLeftBehind(int attack_range) const {
    constexpr float kFarthest = 0.5f * AStarMap::GridUnit;
    const Vector3 last = m_rings.GetLastGenPointPos(attack_range);
    return last == FieldUnit::InvalidPos ||
           (m_unit.GetTransform().Position() - last).SquaredLength() > kFarthest * kFarthest;
}

void AttackerPlaces::Update() {
    constexpr double kCheckInterval = 0.1;
    if (BattleUtil::IsTroopType(m_unit.GetCharacterType()) &&
        engine::Time::Now() - m_last_check_time > kCheckInterval) {
        m_last_check_time = engine::Time::Now();
        RenewLeftBehind();
    }
    HandOutToComers();
}

void AttackerPlaces::RenewLeftBehind() {
    const auto& rings = m_rings.GetAttackPointDic();
    // The controller's search walks all opponents, so it waits until there is a reason. Most rings are only
    // there because somebody asked for a place.
    const auto has_to_move = [this](const auto& ring) {
        // A stale ring without an occupied point is left as it is; HandOutToComers clears it when
        // the next attacker of that range arrives.
        return IsLeftBehind(ring.first) && std::any_of(ring.second.begin(), ring.second.end(),
                                                       [](const auto& point) { return point->IsOccupied(); });
    };
    if (std::none_of(rings.begin(), rings.end(), has_to_move)) return;
    BattleTargets& targets = m_unit.GetBattle()->targets;
    for (const auto& [range, holders] : targets.FindOccupyingMyAtkPointEnemies(m_unit)) {
        if (!IsLeftBehind(range)) continue;
        m_rings.ClearAttackPoint(range);
        HandOut(holders);
    }
    targets.RecycleOccupyingAtkPointEnemyList();
}

void AttackerPlaces::HandOutToComers() {
    if (m_comers.empty()) return;
    BattleTargets& targets = m_unit.GetBattle()->targets;
    UnitsByRange* holders = nullptr;
    // The list is emptied before the places are given out, so an attacker added meanwhile goes to
    // a fresh list and waits for the next Update.
    for (Comers& comers : std::exchange(m_comers, {})) {
        if (IsLeftBehind(comers.attack_range)) {
            // The search runs once at most, for the first stale ring, and later ranges reuse its
            // result. A null pointer at the end means that nothing was borrowed.
            if (!holders) holders = &targets.FindOccupyingMyAtkPointEnemies(m_unit);
            // Clearing the ring takes the places of its holders too, so they choose again together
            // with the newcomers.
            if (const auto same = holders->find(comers.attack_range); same != holders->end())
                comers.units.insert(comers.units.end(), same->second.begin(), same->second.end());
            m_rings.ClearAttackPoint(comers.attack_range);
        }
        HandOut(comers.units);
    }
    if (holders) targets.RecycleOccupyingAtkPointEnemyList();
}

// Each of the four sides in turn. Of those who come from one side, the one nearest to the far end of its
// group chooses first.
void AttackerPlaces::HandOut(const Units& attackers) {
    struct Comer {
        AICharacterBase* unit;
        float distance;  // from the far end, squared
    };
    struct Side {
        std::vector<Comer> comers;
        Vector3 sum;
        float farthest = 0;
    };
    std::array<Side, 4> sides;
    const Vector3 own = m_unit.GetTransform().Position();
    for (const auto& attacker : attackers) {
        if (!attacker) continue;
        const Vector3 way = attacker->GetTransform().Position() - own;
        // Sides are the quadrants of x and z, with zero counted as positive: a way of x 3, z -2
        // gives side 3.
        Side& side = sides[way.z >= 0 ? (way.x >= 0 ? 0 : 1) : (way.x < 0 ? 2 : 3)];
        side.comers.push_back({attacker.Get(), 0});
        side.sum += way;
        side.farthest = std::max(side.farthest, way.SquaredLength());
    }
    for (Side& side : sides) {
        // Example: ways of (3, 0, 4) and (6, 0, 8) add up to the direction (0.6, 0, 0.8). The
        // farthest is 10 away, so the far end lies at (6, 0, 8) from the unit and the second
        // attacker, at distance 0, chooses first.
        const Vector3 far_end = own + side.sum.Normalized() * std::sqrt(side.farthest);
        for (Comer& comer : side.comers)
            comer.distance = BattleUtil::GetSqrDistance(comer.unit->GetTransform().Position(), far_end);
        std::stable_sort(side.comers.begin(), side.comers.end(),
                         [](const Comer& a, const Comer& b) { return a.distance < b.distance; });
        for (const Comer& comer : side.comers)
            comer.unit->SetOccupiedAttackPoint(m_rings.GetAttackPoint(*comer.unit));
    }
}

}  // namespace game
