#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/engine/component.h"
#include "platform/system/worker.h"
#include "world/map/map_item_pool.h"
#include "world/territory/border_tracing.h"

namespace game {

// Shows the borders of the alliances' territory on one server tile: as lines in the base view, as coloured
// bands in the overview. Borders are found on a thread of its own and drawn a hundred a frame, once those
// before them have gone.
//
// Below the object: "item_pool" with the templates "alliance_territory_border" and
// "alliance_territory_invalid_border", and "item_root" for what is drawn.
//
// Lists of one call belong together, entry by entry. Lists of different lengths are refused.
class AllianceTerritoryBorderGenerator : public engine::Component {
  public:
    using Ints = std::vector<int32_t>;
    using Longs = std::vector<int64_t>;
    using Texts = std::vector<std::string>;

    // Sizes that scenes carry. The memory is the same whatever they say.
    int BlockItemSize = 0;
    int LineItemSize = 0;

    bool IsBaseView() const { return m_is_base_view; }
    void SetBaseView(bool is_base_view) { m_is_base_view = is_base_view; }
    float LineWidth() const { return m_line_width; }
    void StoreLineWidth(float width) { m_line_width = width; }

    // All blocks of a tile, in place of what was known.
    void SetData(int row, int col, Ints blockXList, Ints blockYList, Longs blockAidList, Longs blockSeqList,
                 Ints blockStatusList, Longs aidList, Texts aidColorList);
    // What has changed. Without both lists of removed blocks, none is removed.
    void SetIncData(int row, int col, Ints blockXList, Ints blockYList, Longs blockAidList,
                    Longs blockSeqList, Ints blockStatusList, Longs aidList, Texts aidColorList,
                    Ints removeXList, Ints removeYList);
    // Buildings that claim the blocks around them, in place of what was known. Of equal claims the oldest
    // building's counts.
    void SetBuildingData(int row, int col, Ints buildingXList, Ints buildingYList, Ints buildingSizeList,
                         Longs buildingAidList, Longs buildingSeqList, Longs buildingTimeList,
                         Ints buildingStatusList, Longs aidList, Texts aidColorList);
    void SetLineWidth(float lineWidth, int row, int col);
    void SetActive(bool isActive);

    // In which order buildings claim their blocks.
    static std::vector<size_t> OldestFirst(const Longs& times);

    void Created() override;
    void Update() override;

  private:
    using Colors = std::unordered_map<int64_t, std::string>;

    struct Border {
        std::string color;
        DisplayType displayType;
        std::vector<engine::Vector3> points;  // in the base view
        OverviewMeshData mesh;                // in the overview
    };
    // What one search found. It changes hands as a whole.
    struct Result {
        bool is_base_view;
        std::vector<Border> borders;
    };
    struct Blocks {
        Ints x, y;
        Longs aid, seq;
        Ints status;
        Ints remove_x, remove_y;
    };
    struct Buildings {
        Ints x, y, size;
        Longs aid, seq, time;
        Ints status;
    };
    struct ColorList {
        Longs aid;
        Texts color;
    };

    static bool AreSound(int row, int col, const Blocks& blocks, const ColorList& colors);

    // On the worker's thread.
    bool Apply(const Blocks& blocks);  // tells whether anything changed
    void Apply(const Buildings& buildings);
    void Learn(const ColorList& colors);
    // For the view in which the data was set and, if the player has changed it since, for the present one
    // too.
    void FindBordersSince(bool was_base_view, const TilePlace& tile, bool blocks_changed);
    void FindBorders(const TilePlace& tile, bool is_base_view);

    void TakeResult();
    bool ClearOutdated();  // true once nothing of the earlier result is left
    void Draw(const Border& border);

    std::atomic<bool> m_is_base_view = false;
    std::atomic<float> m_line_width = 0;

    MapItemPool m_item_pool;
    engine::Ref<engine::Transform> m_item_root;
    std::unique_ptr<Result> m_drawn;  // its last borders first; those already drawn are gone

    int m_outdated = 0;  // items at the front of the root that show an earlier result

    std::mutex m_data_lock;
    std::unique_ptr<Result> m_found[2];  // the newest, until it is drawn: of the overview, the base view

    // The worker's own.
    BlockDict m_block_dict;
    Colors m_color_dict;
    engine::Worker m_worker;
};

}  // namespace game
