/*
 * Lays rings of slots around a target, one ring for each attack range, and gives each attacker a
 * slot to stand on. HasAttackPoint tells whether there is room and GetAttackPoint takes a slot;
 * both lay out the ring when it is first needed. Slots move from a pool shared by all managers
 * into a ring and return there when ClearAttackPoint takes the ring apart. The bits in
 * m_open_ranges remember ranges with a free slot, and have to be dropped whenever a slot is taken
 * or reserved or a ring goes.
 */
#include "battle/field/attack_point.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <utility>

#include "battle/data/rts_battle_util.h"
#include "battle/field/astar_map.h"
#include "platform/engine/transform.h"

namespace game {

using engine::Vector3;

namespace {

// Slots without a ring. Rings own theirs.
std::vector<std::unique_ptr<AttackPoint>>& Pool() {
    static std::vector<std::unique_ptr<AttackPoint>> pool;
    return pool;
}

// The nearest slot on which the attacker can stand; the earlier one of equals.
AttackPoint* Nearest(const AttackPointMgr::Ring& ring, const FieldUnit& attacker, bool free_only) {
    const AStarMap* map = attacker.GetAStarMap();
    if (!map) return nullptr;
    const Vector3 place = attacker.GetTransform().Position();
    AttackPoint* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const auto& point : ring) {
        if (free_only && point->IsOccupied()) continue;
        float distance = (point->Pos - place).SquaredLength();
        // The distance is compared first, so that cells are looked up just for slots that would be
        // nearer than the best so far.
        if (distance >= least ||
            !attacker.IsWalkable(map->GetGrid(point->CellId / 1000, point->CellId % 1000)))
            continue;
        nearest = point.get();
        least = distance;
    }
    return nearest;
}

}  // namespace

void AttackPointMgr::InitPool() {
    // Drops the idle slots alone; those in a ring belong to that ring and stay valid.
    Pool().clear();
}

void AttackPointMgr::UnInitPool() {
    Pool().clear();
}

std::unique_ptr<AttackPoint> AttackPointMgr::Take() {
    if (Pool().empty()) return std::make_unique<AttackPoint>();
    std::unique_ptr<AttackPoint> point = std::move(Pool().back());
    Pool().pop_back();
    return point;
}

void AttackPointMgr::GiveBack(std::unique_ptr<AttackPoint> point) {
    // Take hands out pooled slots as they are, so the old occupant, manager and place must be
    // wiped here.
    point->Reset();
    Pool().push_back(std::move(point));
}

AttackPointMgr::~AttackPointMgr() {
    ClearAllAttackPoint();
}

void AttackPointMgr::ReserveAttackPoint(int range) {
    // The first reservation of a range creates its count at 0 before adding one.
    ++m_using_atk_point_count[range];
    // Reservations alone can fill a ring, even while its slots are unoccupied, so a remembered yes
    // may no longer hold.
    m_open_ranges = 0;
}

void AttackPointMgr::ReleaseAttackPoint(int range) {
    auto count = m_using_atk_point_count.find(range);
    if (count != m_using_atk_point_count.end()) --count->second;
}

Vector3 AttackPointMgr::GetLastGenPointPos(int range) const {
    auto place = m_last_gen_point_pos_dict.find(range);
    return place == m_last_gen_point_pos_dict.end() ? FieldUnit::InvalidPos : place->second;
}

void AttackPointMgr::GenerateAttackPoint(FieldUnit& attacker) {
    const int range = attacker.GetAttackRange();
    // An existing ring stays as it is, even if the target has moved or the attacker wants another
    // spacing; ClearAttackPoint has to come first to get a new one.
    if (!m_attached_ai || m_atk_range_grid_dic.contains(range)) return;
    // A range of 0 is laid out like 1 but stays filed under 0, the key by which its attackers look
    // it up.
    m_atk_range_grid_dic[range] = GenerateAttackPointByAttackRange(static_cast<float>(std::max(1, range)),
                                                                   attacker.GetAttackPointSparse());
    m_last_gen_point_pos_dict[range] = m_attached_ai->GetTransform().Position();
}

// The footprint grown by the range, its corners cut off, with a slot every so often.
AttackPointMgr::Ring AttackPointMgr::GenerateAttackPointByAttackRange(float range, float sparse) {
    Ring ring;
    constexpr float kUnit = AStarMap::GridUnit;
    const float away = kUnit * range;
    const float step = kUnit * sparse;
    // The upper limit for the range is 200 cells, the lower one for the spacing a tenth of a cell.
    // Both tests are negated comparisons, so that a NaN fails them too.
    const float field = kUnit * static_cast<float>(AStarMap::Width + AStarMap::Height);
    // Broken data could ask for a ring larger than any field, or for slots without end.
    if (!m_attached_ai || !(away >= 0 && away <= field) || !(step >= kUnit / 10)) return ring;

    const Vector3 center = m_attached_ai->GetTransform().Position();
    const Footprint footprint = m_attached_ai->GetFootprint();
    const AStarMap* map = m_attached_ai->GetAStarMap();
    // A corner whose cell is missing falls back to the target's centre.
    auto corner = [&](const Grid* cell, Vector3 (Grid::*position)() const) {
        return cell ? (cell->*position)() : center;
    };
    const Vector3 top_left = corner(footprint.TopLeftGrid(map), &Grid::GetTopLeftPosition);
    const Vector3 top_right = corner(footprint.TopRightGrid(map), &Grid::GetTopRightPosition);
    const Vector3 bottom_right = corner(footprint.BottomRightGrid(map), &Grid::GetBottomRightPosition);
    const Vector3 bottom_left = corner(footprint.BottomLeftGrid(map), &Grid::GetBottomLeftPosition);
    const Vector3 up(0, 0, -away), down(0, 0, away), right(-away, 0, 0), left(away, 0, 0);
    // Eight pieces, four sides and four slanted corners; the first point is repeated at the end to
    // close the ring. Around 2 by 2 cells at range 1 it is 4 * 2 + 4 * 1.414 = 13.66 cells long.
    const std::array<Vector3, 9> outline = {top_left + up,        top_right + up,      top_right + right,
                                            bottom_right + right, bottom_right + down, bottom_left + down,
                                            bottom_left + left,   top_left + left,     top_left + up};

    float along = 0;  // where the next slot lies on this piece; what is left runs on round the corner
    for (size_t piece = 0; piece + 1 < outline.size(); ++piece) {
        const Vector3 way = outline[piece + 1] - outline[piece];
        const Vector3 direction = way.Normalized();
        const float length = way.Length();
        const float first = along;
        // Each place is computed from the first one instead of adding step after step, so rounding
        // errors don't pile up.
        for (int n = 1; along < length; ++n) {
            Vector3 place = outline[piece] + direction * along;
            // Places without a cell id get no slot, so a ring near the field's edge may be partial
            // or empty.
            if (const int cell = RTSBattleUtil::GetPositionId(place); cell != 0) {
                std::unique_ptr<AttackPoint> point = Take();
                point->Mgr = this;
                point->Pos = place;
                point->CellId = cell;
                point->NormalizedDir = direction;
                ring.push_back(std::move(point));
            }
            along = first + step * static_cast<float>(n);
        }
        // On a piece of 2 cells with a step of 0.75, slots lie at 0, 0.75 and 1.5; the next would
        // be at 2.25, so the following piece begins at 0.25. A piece shorter than what is left
        // gets no slot.
        along -= length;
    }
    // The length is seldom a multiple of the step. With 13.66 cells and a step of 1.1 the 13th
    // slot lies at 13.2, just 0.46 before the first and under half a step, so it goes.
    if (ring.size() >= 2 && Vector3::Distance(ring.back()->Pos, ring.front()->Pos) < step * 0.5f) {
        GiveBack(std::move(ring.back()));
        ring.pop_back();
    }
    return ring;
}

std::unique_ptr<AttackPoint> AttackPointMgr::CloneAttackPoint(const AttackPoint& point) {
    std::unique_ptr<AttackPoint> copy = Take();
    *copy = point;
    // The copy brings the occupant along, and the new slot must start out free.
    copy->SetOccupied(nullptr);
    return copy;
}

AttackPoint* AttackPointMgr::GetAttackPoint(FieldUnit& attacker) {
    GenerateAttackPoint(attacker);
    Ring& ring = m_atk_range_grid_dic[attacker.GetAttackRange()];
    AttackPoint* point = Nearest(ring, attacker, true);
    if (!point) {
        const AttackPoint* taken = Nearest(ring, attacker, false);
        if (!taken) return nullptr;
        // The ring may move its pointers as it grows, but the slots themselves stay where they
        // are, so pointers that units already hold remain good.
        ring.push_back(CloneAttackPoint(*taken));
        point = ring.back().get();
    }
    point->SetOccupied(&attacker);
    m_open_ranges = 0;
    return point;
}

void AttackPointMgr::KnowToBeOpen(int range, int32_t tags) {
    // There are 32 bits, and shifting by more is undefined; other ranges are simply searched anew
    // each time.
    if (range < 0 || range >= 32) return;
    // The bits hold for one mask at a time, since a slot open to one kind of unit may be closed to
    // another.
    if (tags != m_open_tags) m_open_ranges = 0;
    m_open_tags = tags;
    m_open_ranges |= 1u << range;
}

// Every unit asks this of all its opponents whenever it looks for a target.
bool AttackPointMgr::HasAttackPoint(FieldUnit& attacker) {
    const int range = attacker.GetAttackRange();
    const int32_t tags = attacker.GetTagMask();
    if (IsKnownToBeOpen(range, tags)) return true;
    auto known = m_atk_range_grid_dic.find(range);
    if (known == m_atk_range_grid_dic.end()) {
        GenerateAttackPoint(attacker);
        known = m_atk_range_grid_dic.find(range);
        if (known == m_atk_range_grid_dic.end()) return false;
    }
    const Ring& ring = known->second;
    // A ring laid out beyond the field's edge is empty, not full.
    auto reserved = m_using_atk_point_count.find(range);
    // Attackers on their way count as well, so a ring can be full before its slots are occupied.
    if (!ring.empty() && reserved != m_using_atk_point_count.end() &&
        reserved->second >= static_cast<int>(ring.size()))
        return false;
    const AStarMap* map = attacker.GetAStarMap();
    for (const auto& point : ring) {
        if (point->IsOccupied() || !map ||
            !attacker.IsWalkable(map->GetGrid(point->CellId / 1000, point->CellId % 1000)))
            continue;
        KnowToBeOpen(range, tags);
        return true;
    }
    if (!m_attached_ai || !m_attached_ai->IsNeedReGenerateAttackPoint(range)) return false;
    // This destroys the ring that the reference above points to; neither it nor the iterator may
    // be used from here on.
    ClearAttackPoint(range);
    GenerateAttackPoint(attacker);
    return true;
}

void AttackPointMgr::ClearAttackPoint(int range) {
    m_open_ranges = 0;
    // The reservation counts stay: they belong to the attackers, who release them on their own.
    m_last_gen_point_pos_dict.erase(range);
    auto found = m_atk_range_grid_dic.find(range);
    if (found == m_atk_range_grid_dic.end()) return;
    // Removed from the map first: a unit that gives its slot back may ask for another one.
    Ring ring = std::move(found->second);
    m_atk_range_grid_dic.erase(range);
    for (std::unique_ptr<AttackPoint>& point : ring) {
        // The unit has to let go before GiveBack wipes the slot and puts it up for reuse by
        // another ring.
        if (FieldUnit* unit = point->GetOccupyingCharacter()) unit->FreeAttackPoint();
        GiveBack(std::move(point));
    }
}

void AttackPointMgr::ClearAllAttackPoint() {
    // Starts from the front each time, since clearing changes the map; a ring that a freed unit
    // causes meanwhile is cleared as well.
    while (!m_atk_range_grid_dic.empty())
        ClearAttackPoint(m_atk_range_grid_dic.begin()->first);
}

}  // namespace game
