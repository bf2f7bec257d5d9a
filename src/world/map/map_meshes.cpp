/*
 * Builds two flat meshes out of textured quads: a frame of four bands around a trapezoid, and a
 * field of coloured squares read from a JSON table. Both Draw methods first empty the mesh of the
 * filter beside them and then append to it, so a new call replaces the old picture. Without a
 * filter they do nothing, and a malformed table leaves the mesh empty.
 */
#include "world/map/map_meshes.h"

#include <array>
#include <cmath>

#include "core/json/json.h"
#include "core/logs/debuger.h"
#include "platform/drawing/mesh.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/scene_object.h"
#include "world/map/zr_map_util.h"

namespace game {
namespace {

using engine::Vector2;
using engine::Vector3;

void AddQuad(engine::Mesh& mesh, const std::array<Vector3, 4>& corners, const std::array<Vector2, 4>& uv) {
    // Taken before the insert, as the indices count from the vertices already there. With 4
    // present, the triangles are 4, 5, 6 and 6, 7, 4, sharing the diagonal; the corners must
    // therefore run around the quad.
    int first = static_cast<int>(mesh.vertices.size());
    mesh.vertices.insert(mesh.vertices.end(), corners.begin(), corners.end());
    mesh.uv.insert(mesh.uv.end(), uv.begin(), uv.end());
    mesh.triangles.insert(mesh.triangles.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
}

engine::Mesh* EmptyMesh(const engine::Component& component) {
    auto* filter = component.Owner().Get<engine::MeshFilter>();
    if (!filter) return nullptr;
    filter->OwnMesh().Clear();
    return &filter->OwnMesh();
}

// How far a band of that width along a slanted side reaches sideways.
float Sideways(Vector3 side, float width) {
    constexpr float kRadians = 0.017453292f;
    // A side 60 degrees off the vertical with width 2 gives 2 / 0.5 = 4; a vertical side gives the
    // width itself. The side must not run level, where the cosine reaches zero.
    return width / std::cos(Vector3::Angle({0, -1, 0}, side) * kRadians);
}

constexpr int kAreas = 40;           // on each side of a tile
constexpr float kAreaSize = 3;       // in the world
constexpr float kColorSize = 0.05f;  // of the texture
// Lower corners of the colour squares in the texture, indexed by richness minus 1. Level 1 covers
// 0.1 to 0.15 across and 0.85 to 0.9 up; levels 3 and 4 share a colour.
constexpr std::array<Vector2, 6> kColors{
    {{0.1f, 0.85f}, {0.35f, 0.85f}, {0.6f, 0.85f}, {0.6f, 0.85f}, {0.1f, 0.6f}, {0.35f, 0.6f}}};

}  // namespace

void MiniMapViewZoneRenderer::Draw() {
    engine::Mesh* mesh = EmptyMesh(*this);
    if (!mesh) return;
    Vector3 left_way = (BotLeft - TopLeft).Normalized(), right_way = (BotRight - TopRight).Normalized();
    float left = Sideways(left_way, LineWidth), right = Sideways(right_way, LineWidth);
    Vector3 left_in{left, 0, 0}, right_in{right, 0, 0};
    constexpr std::array<Vector2, 4> kWhole{{{0, 1}, {1, 1}, {1, 0}, {0, 0}}};
    // The corners follow the order of kWhole. Both side bands start on the outer edge, so the
    // texture's left border lies outside on either side.
    AddQuad(*mesh, {TopLeft, TopLeft + left_in, BotLeft + left_in, BotLeft}, kWhole);
    AddQuad(*mesh, {TopRight, TopRight - right_in, BotRight - right_in, BotRight}, kWhole);
    // The sideways reach also serves as the length along the side: at 60 degrees and width 2,
    // going 4 along it descends 4 * 0.5 = 2, which makes the level bands as thick as the slanted
    // ones.
    AddQuad(*mesh, {TopLeft, TopRight, TopRight + right_way * right, TopLeft + left_way * left}, kWhole);
    AddQuad(*mesh, {BotLeft - left_way * left, BotRight - right_way * right, BotRight, BotLeft}, kWhole);
    if (auto* renderer = Owner().Get<engine::Renderer>()) renderer->sortingLayerName = "6";
}

void ResourceRichnessRenderer::Draw(int map_id) {
    engine::Mesh* mesh = EmptyMesh(*this);
    if (!mesh) return;
    JSONObject columns =
        JSONObject(ZRMapUtil::GetMapDataText("res_richness_" + std::to_string(map_id)))["richness"];
    auto is_whole = [](const JSONObject& list) { return list.IsArray() && list.list_count() == kAreas; };
    bool is_sound = is_whole(columns);
    // The whole table is checked before the first quad, so a bad column cannot leave half a
    // picture. The check of the outer list comes first and stops the loop from indexing something
    // that is no list.
    for (int column = 0; is_sound && column < kAreas; ++column)
        is_sound = is_whole(columns[column]);
    if (!is_sound) {
        Debuger::LogError("richness of map " + std::to_string(map_id) + " refused: not 40 by 40 areas");
        return;
    }
    for (int row = 0; row < kAreas; ++row) {
        for (int column = 0; column < kAreas; ++column) {
            // The outer list runs along x and the inner one along z.
            JSONObject level = columns[column][row];
            // Anything that is not a number counts as 0 and, like levels outside 1 to 6, leaves a
            // gap in the carpet.
            int richness = level.IsNumber() ? level.AsInt() : 0;
            if (richness < 1 || richness > static_cast<int>(kColors.size())) continue;
            Vector2 low = kColors[static_cast<size_t>(richness - 1)];
            Vector2 high = low + Vector2{kColorSize, kColorSize};
            // Column 2 in row 5 covers x from 6 to 9 and z from 15 to 18.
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
