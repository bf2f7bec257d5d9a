/*
 * Draws a frame of four textured bands inside a trapezoid given by its corners. Draw empties the
 * mesh beside the component and adds the two slanted sides, then the top and bottom, so it has to
 * be called again after a corner or the width changes.
 */
#include "world/map/mini_map_view_zone_renderer.h"

#include <array>
#include <cmath>

#include "platform/drawing/renderer.h"
#include "platform/engine/scene_object.h"
#include "world/map/map_quads.h"

namespace game {
namespace {

using engine::Vector2;
using engine::Vector3;

// How far a band of that width along a slanted side reaches sideways.
float Sideways(Vector3 side, float width) {
    constexpr float kRadians = 0.017453292f;
    // Dividing by the cosine keeps the band's true thickness: 45 degrees and width 1 give about
    // 1.41. A level side would divide by zero.
    return width / std::cos(Vector3::Angle({0, -1, 0}, side) * kRadians);
}

}  // namespace

void MiniMapViewZoneRenderer::Draw() {
    engine::Mesh* mesh = EmptyMesh(*this);
    if (!mesh) return;
    Vector3 left_way = (BotLeft - TopLeft).Normalized(), right_way = (BotRight - TopRight).Normalized();
    float left = Sideways(left_way, LineWidth), right = Sideways(right_way, LineWidth);
    Vector3 left_in{left, 0, 0}, right_in{right, 0, 0};
    constexpr std::array<Vector2, 4> kWhole{{{0, 1}, {1, 1}, {1, 0}, {0, 0}}};
    AddQuad(*mesh, {TopLeft, TopLeft + left_in, BotLeft + left_in, BotLeft}, kWhole);
    AddQuad(*mesh, {TopRight, TopRight - right_in, BotRight - right_in, BotRight}, kWhole);
    // Going that same reach along the slanted side descends exactly LineWidth, so these bands end
    // on the sides and match their thickness.
    AddQuad(*mesh, {TopLeft, TopRight, TopRight + right_way * right, TopLeft + left_way * left}, kWhole);
    AddQuad(*mesh, {BotLeft - left_way * left, BotRight - right_way * right, BotRight, BotLeft}, kWhole);
    if (auto* renderer = Owner().Get<engine::Renderer>()) renderer->sortingLayerName = "6";
}

}  // namespace game
