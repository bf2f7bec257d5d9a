/*
 * Turns lists of blocks or buildings into border lines or bands in the scene. The setters check
 * their lists at once and post the rest to the worker, which updates the block and colour
 * dictionaries, traces the borders and leaves a result in m_found under m_data_lock. Update takes
 * the result for the present view, retires the items of the earlier one and then draws, each in
 * portions per frame. The dictionaries are used only by posted work and so have no lock; the view
 * and the line width are atomic because both threads read them.
 */
#include "world/territory/alliance_territory_border_generator.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/scripts/script_mistake.h"
#include "platform/drawing/line_renderer.h"
#include "platform/drawing/mesh.h"
#include "platform/engine/scene_object.h"
#include "platform/system/error.h"

namespace game {
namespace {

constexpr const char* kDefaultColor = "#FFFFFFFF";
constexpr const char* kBorderItem = "alliance_territory_border";
constexpr const char* kInvalidBorderItem = "alliance_territory_invalid_border";
constexpr int kTilesPerSide = 3;
// 400 * 400 blocks, so at most 160000 entries in a list.
constexpr size_t kMostEntries = size_t{BlockDict::kSide} * BlockDict::kSide;
constexpr int kDrawnPerFrame = 100;
constexpr int kClearedPerFrame = 500;
constexpr int kWidthChange = 1;  // a kind of work

void Require(bool holds, const char* problem) {
    if (!holds) throw engine::ArgumentError(problem);
}

// The lists are later read with one shared index, so equal lengths are what keeps those reads in
// range.
template <class First, class... Others>
void RequireSameSize(const First& first, const Others&... others) {
    Require(((first.size() == others.size()) && ...), "lists of different lengths");
    Require(first.size() <= kMostEntries, "more entries than a tile has blocks");
}

void RequireTile(int row, int col) {
    Require(row >= 0 && row < kTilesPerSide && col >= 0 && col < kTilesPerSide, "a tile outside the map");
}

// Runs the checks, which raise an error; tells whether all held.
template <class Checks>
bool IsSound(const Checks& checks) {
    // Only ArgumentError is caught here. The caller then returns without posting anything, so the
    // earlier data and borders stay.
    try {
        checks();
        return true;
    } catch (const engine::ArgumentError& error) {
        LogScriptMistake(std::string("territory data refused: ") + error.what());
        return false;
    }
}

void SetColor(const engine::Transform& item, const std::string& text) {
    engine::Color color;
    // The text comes from the caller's colour list unchecked; what cannot be parsed is shown
    // white.
    if (!engine::ParseColor(text.c_str(), color)) color = engine::Color::White();
    for (auto* renderer : item.Owner().GetAllBelow<engine::Renderer>(true))
        renderer->SetOverride("_Color", color);
}

}  // namespace

void AllianceTerritoryBorderGenerator::Created() {
    engine::Transform* pool = GetTransform().Find("item_pool");
    if (!pool) LogScriptMistake("territory borders without item_pool: " + Name());
    m_item_pool.Init(pool, 20, 100);
    m_item_pool.SetOtherDeactive();
    m_item_root = GetTransform().Find("item_root");
}

void AllianceTerritoryBorderGenerator::SetData(int row, int col, Ints blockXList, Ints blockYList,
                                               Longs blockAidList, Longs blockSeqList, Ints blockStatusList,
                                               Longs aidList, Texts aidColorList) {
    Blocks blocks{std::move(blockXList),
                  std::move(blockYList),
                  std::move(blockAidList),
                  std::move(blockSeqList),
                  std::move(blockStatusList),
                  {},
                  {}};
    ColorList colors{std::move(aidList), std::move(aidColorList)};
    // Checked before the lists are moved into the task, so refused data never reaches the
    // dictionaries.
    if (!AreSound(row, col, blocks, colors)) return;
    // The view is noted now, because the player may change it before the task runs;
    // FindBordersSince compares the two.
    m_worker.Post([this, tile = TilePlace{row, col}, was_base_view = IsBaseView(), blocks = std::move(blocks),
                   colors = std::move(colors)] {
        // Colours go too: an alliance missing from the new list falls back to kDefaultColor.
        m_color_dict.clear();
        m_block_dict.Clear();
        Apply(blocks);
        Learn(colors);
        // Always a change, whatever Apply returns: after Clear, an empty list makes it return
        // false although all blocks have gone.
        FindBordersSince(was_base_view, tile, true);
    });
}

void AllianceTerritoryBorderGenerator::SetIncData(int row, int col, Ints blockXList, Ints blockYList,
                                                  Longs blockAidList, Longs blockSeqList,
                                                  Ints blockStatusList, Longs aidList, Texts aidColorList,
                                                  Ints removeXList, Ints removeYList) {
    Blocks blocks{std::move(blockXList),   std::move(blockYList),      std::move(blockAidList),
                  std::move(blockSeqList), std::move(blockStatusList), std::move(removeXList),
                  std::move(removeYList)};
    ColorList colors{std::move(aidList), std::move(aidColorList)};
    // With one list missing the other is emptied as well, or their different lengths would make
    // AreSound refuse the whole call.
    if (blocks.remove_x.empty() || blocks.remove_y.empty()) {
        blocks.remove_x.clear();
        blocks.remove_y.clear();
    }
    if (!AreSound(row, col, blocks, colors)) return;
    m_worker.Post([this, tile = TilePlace{row, col}, was_base_view = IsBaseView(), blocks = std::move(blocks),
                   colors = std::move(colors)] {
        // New colours alone do not count as a change, and then only borders of the base view are
        // searched for.
        bool changed = Apply(blocks);
        Learn(colors);
        FindBordersSince(was_base_view, tile, changed);
    });
}

void AllianceTerritoryBorderGenerator::SetBuildingData(int row, int col, Ints buildingXList,
                                                       Ints buildingYList, Ints buildingSizeList,
                                                       Longs buildingAidList, Longs buildingSeqList,
                                                       Longs buildingTimeList, Ints buildingStatusList,
                                                       Longs aidList, Texts aidColorList) {
    Buildings buildings{std::move(buildingXList),     std::move(buildingYList),   std::move(buildingSizeList),
                        std::move(buildingAidList),   std::move(buildingSeqList), std::move(buildingTimeList),
                        std::move(buildingStatusList)};
    ColorList colors{std::move(aidList), std::move(aidColorList)};
    if (!IsSound([&] {
            RequireTile(row, col);
            RequireSameSize(buildings.x, buildings.y, buildings.size, buildings.aid, buildings.seq,
                            buildings.time, buildings.status);
            RequireSameSize(colors.aid, colors.color);
            // Only the upper end is checked. A negative size passes, and SetArea then claims
            // nothing for it.
            Require(std::ranges::all_of(buildings.size, [](int size) { return size <= BlockDict::kSide; }),
                    "a building larger than a tile");
        }))
        return;
    m_worker.Post([this, tile = TilePlace{row, col}, was_base_view = IsBaseView(),
                   buildings = std::move(buildings), colors = std::move(colors)] {
        m_color_dict.clear();
        m_block_dict.Clear();
        Apply(buildings);
        Learn(colors);
        FindBordersSince(was_base_view, tile, true);
    });
}

void AllianceTerritoryBorderGenerator::SetLineWidth(float lineWidth, int row, int col) {
    if (!IsSound([&] {
            RequireTile(row, col);
            Require(std::isfinite(lineWidth), "a line without a width");
        }))
        return;
    m_line_width = lineWidth;
    // Only the overview is searched again, since the width is built into its band meshes. Lines of
    // the base view get their width in Draw.
    m_worker.PostLatest(kWidthChange, [this, tile = TilePlace{row, col}] { FindBorders(tile, false); });
}

void AllianceTerritoryBorderGenerator::SetActive(bool isActive) {
    if (MakeReady() && m_item_root) m_item_root->Owner().SetActive(isActive);
}

bool AllianceTerritoryBorderGenerator::AreSound(int row, int col, const Blocks& blocks,
                                                const ColorList& colors) {
    return IsSound([&] {
        RequireTile(row, col);
        RequireSameSize(blocks.x, blocks.y, blocks.aid, blocks.seq, blocks.status);
        RequireSameSize(blocks.remove_x, blocks.remove_y);
        RequireSameSize(colors.aid, colors.color);
    });
}

// Removals come first, so a block that is both removed and listed ends up with the listed owner.
// Its sequence number does not matter then: a block held with 9, removed and set with 5, is taken,
// because Put accepts any number for a free cell.
bool AllianceTerritoryBorderGenerator::Apply(const Blocks& blocks) {
    bool changed = false;
    for (size_t i = 0; i < blocks.remove_x.size(); ++i)
        changed |= m_block_dict.Remove(blocks.remove_x[i], blocks.remove_y[i]);
    for (size_t i = 0; i < blocks.x.size(); ++i)
        changed |=
            m_block_dict.Set(blocks.x[i], blocks.y[i],
                             {blocks.aid[i], static_cast<DisplayType>(blocks.status[i])}, blocks.seq[i]);
    return changed;
}

void AllianceTerritoryBorderGenerator::Apply(const Buildings& buildings) {
    // The order settles ties: Put refuses an equal sequence number, so the building that claims a
    // block first keeps it unless a later one has a higher number.
    for (size_t i : OldestFirst(buildings.time))
        m_block_dict.SetArea(buildings.x[i], buildings.y[i], buildings.size[i],
                             {buildings.aid[i], static_cast<DisplayType>(buildings.status[i])},
                             buildings.seq[i]);
}

std::vector<size_t> AllianceTerritoryBorderGenerator::OldestFirst(const Longs& times) {
    std::vector<size_t> order(times.size());
    std::iota(order.begin(), order.end(), size_t{0});
    // Sorts indices and leaves the lists as they are: times 30, 10, 20 give the order 1, 2, 0.
    // Being stable, it keeps buildings of equal time in list order.
    std::ranges::stable_sort(order, {}, [&](size_t i) { return times[i]; });
    return order;
}

void AllianceTerritoryBorderGenerator::Learn(const ColorList& colors) {
    // Adds to what is known. If an alliance is listed twice, its last colour counts.
    for (size_t i = 0; i < colors.aid.size(); ++i)
        m_color_dict[colors.aid[i]] = colors.color[i];
}

void AllianceTerritoryBorderGenerator::FindBordersSince(bool was_base_view, const TilePlace& tile,
                                                        bool blocks_changed) {
    // Both views are dropped, as perhaps only one is searched below and the other must not be
    // drawn from old blocks.
    if (blocks_changed) {
        std::lock_guard hold(m_data_lock);
        for (auto& waiting : m_found)
            waiting.reset();  // borders of blocks that may be gone
    }
    const auto find = [&](bool is_base_view) {
        if (is_base_view || blocks_changed) FindBorders(tile, is_base_view);
    };
    find(was_base_view);
    // The view is read again only after the first search, so a change made while the task waited
    // or searched is noticed too.
    if (m_is_base_view != was_base_view) find(!was_base_view);
}

void AllianceTerritoryBorderGenerator::FindBorders(const TilePlace& tile, bool is_base_view) {
    auto result = std::make_unique<Result>();
    result->is_base_view = is_base_view;
    // Read once, so that all bands of a result have the same width even if it is changed
    // meanwhile.
    float width = m_line_width;
    // The plus turns each lambda into a plain function pointer; without it the two branches would
    // have no common type. The base view shows every owner, the overview leaves out alliance 0 and
    // blocks under construction.
    auto is_shown = is_base_view ? +[](const BlockOwner&) { return true; } : +[](const BlockOwner& owner) {
        return owner.aid != 0 && owner.displayType != DisplayType::Constructing;
    };
    TraceBorders(m_block_dict, is_shown, [&](const BlockOwner& owner, std::span<const BorderTurn> turns) {
        auto color = m_color_dict.find(owner.aid);
        // Invalid blocks get the default colour even if their alliance has one.
        bool has_color = owner.displayType != DisplayType::Invalid && color != m_color_dict.end();
        Border& border = result->borders.emplace_back();
        border.color = has_color ? color->second : kDefaultColor;
        border.displayType = owner.displayType;
        if (is_base_view)
            for (const BorderTurn& turn : turns)
                border.points.push_back(tile.PositionOf(turn));
        else
            border.mesh = MakeBorderBand(turns, width, tile);
    });
    // Locked only for the handover, so that Update never waits for a whole search. The view is the
    // index: 0 for the overview, 1 for the base view.
    std::lock_guard hold(m_data_lock);
    m_found[is_base_view] = std::move(result);
}

void AllianceTerritoryBorderGenerator::Update() {
    m_worker.KeepUp();
    TakeResult();
    // Nothing new is drawn until the old items are gone, because m_outdated counts children of the
    // same root.
    if (!ClearOutdated()) return;
    // What is left of the other view's borders waits until that view is back.
    for (int i = 0; i < kDrawnPerFrame && m_drawn && m_drawn->is_base_view == m_is_base_view; ++i) {
        if (m_drawn->borders.empty()) return;
        Border border = std::move(m_drawn->borders.back());
        m_drawn->borders.pop_back();
        Draw(border);
    }
}

void AllianceTerritoryBorderGenerator::TakeResult() {
    std::unique_ptr<Result> found;
    {
        std::lock_guard hold(m_data_lock);
        // Moving leaves the place empty, so each result is taken once.
        found = std::move(m_found[m_is_base_view]);
    }
    if (!found) return;
    m_drawn = std::move(found);
    // Every child is outdated now, including items of a result that was only partly drawn or
    // cleared.
    m_outdated = m_item_root ? m_item_root->ChildCount() : 0;
}

bool AllianceTerritoryBorderGenerator::ClearOutdated() {
    // With 1200 old items, 500 go in each of the first two frames and 200 in the third, which may
    // then start to draw.
    for (int i = 0; i < kClearedPerFrame && m_outdated > 0; ++i) {
        // Counted down before use, so it is the index of the last old item. Going backward keeps
        // the lower indices right as items leave the root.
        --m_outdated;
        engine::Transform* item = m_item_root ? m_item_root->GetChild(m_outdated) : nullptr;
        if (!item) continue;
        m_item_pool.AddItem(item, false, 100000);
        item->Owner().SetActive(false);
        item->SetParent(m_item_pool.GetParent());
    }
    return m_outdated == 0;
}

void AllianceTerritoryBorderGenerator::Draw(const Border& border) {
    // Needs m_drawn, which the loop in Update has checked. The overview uses one template for all;
    // in the base view, everything but Occupied gets the invalid one.
    bool is_valid = !m_drawn->is_base_view || border.displayType == DisplayType::Occupied;
    engine::Transform* item =
        m_item_root ? m_item_pool.GetItem(is_valid ? kBorderItem : kInvalidBorderItem, false) : nullptr;
    if (!item) return;
    SetColor(*item, border.color);
    item->SetParent(m_item_root.Get());
    // An item serves both views, and what it showed in the other one has to go.
    if (auto* line = item->Owner().Get<engine::LineRenderer>()) {
        line->widthMultiplier = m_line_width;
        line->positions = border.points;
    }
    if (auto* filter = item->Owner().Get<engine::MeshFilter>()) {
        engine::Mesh& mesh = filter->OwnMesh();
        mesh.vertices = border.mesh.vertices;
        mesh.triangles = border.mesh.triangles;
        mesh.uv = border.mesh.uv;
    }
}

}  // namespace game
