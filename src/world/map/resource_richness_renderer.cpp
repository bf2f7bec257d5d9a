/*
 * Turns a 40 by 40 JSON table of richness levels into coloured squares on the ground. Draw clears
 * the old mesh before it reads the table, so a refused table shows nothing rather than the
 * previous map.
 */
#include "world/map/resource_richness_renderer.h"

#include <array>

#include "core/json/json.h"
#include "core/scripts/script_mistake.h"
#include "world/map/map_quads.h"
#include "world/map/zr_map_util.h"

namespace game {
namespace {

using engine::Vector2;
using engine::Vector3;

constexpr int kAreas = 40;           // on each side of a tile
constexpr float kAreaSize = 3;       // in the world
constexpr float kColorSize = 0.05f;  // of the texture
// Level n takes entry n - 1 as the lower corner of its colour; level 5 starts at 0.1, 0.6.
constexpr std::array<Vector2, 6> kColors{
    {{0.1f, 0.85f}, {0.35f, 0.85f}, {0.6f, 0.85f}, {0.6f, 0.85f}, {0.1f, 0.6f}, {0.35f, 0.6f}}};

}  // namespace

void ResourceRichnessRenderer::Draw(int map_id) {
    engine::Mesh* mesh = EmptyMesh(*this);
    if (!mesh) return;
    JSONObject columns =
        JSONObject(ZRMapUtil::GetMapDataText("res_richness_" + std::to_string(map_id)))["richness"];
    auto is_whole = [](const JSONObject& list) { return list.IsArray() && list.list_count() == kAreas; };
    bool is_sound = is_whole(columns);
    // The loop stops at the first bad column, and no quad is added until all 40 have passed.
    for (int column = 0; is_sound && column < kAreas; ++column)
        is_sound = is_whole(columns[column]);
    if (!is_sound) {
        LogScriptMistake("richness of map " + std::to_string(map_id) + " refused: not 40 by 40 areas");
        return;
    }
    for (int row = 0; row < kAreas; ++row) {
        for (int column = 0; column < kAreas; ++column) {
            JSONObject level = columns[column][row];
            // A value that is no number becomes 0 and is skipped as out of range, which also
            // protects the index into kColors.
            int richness = level.IsNumber() ? level.AsInt() : 0;
            if (richness < 1 || richness > static_cast<int>(kColors.size())) continue;
            Vector2 low = kColors[static_cast<size_t>(richness - 1)];
            Vector2 high = low + Vector2{kColorSize, kColorSize};
            // The last column starts at 3 * 39 = 117, so the carpet spans 120 each way from the
            // component's origin.
            float x = kAreaSize * static_cast<float>(column), z = kAreaSize * static_cast<float>(row);
            AddQuad(*mesh,
                    {Vector3{x, 0, z},
                     {x, 0, z + kAreaSize},
                     {x + kAreaSize, 0, z + kAreaSize},
                     {x + kAreaSize, 0, z}},
                    {low, Vector2{low.x, high.y}, high, Vector2{high.x, low.y}});
        }
    }
}

}  // namespace game
