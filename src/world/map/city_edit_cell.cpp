/*
 * Builds a flat grid of separate squares and shows the state of a cell by pointing its four
 * texture coordinates at one of four parts of the texture. InitEditCell sizes the lists, fills
 * them through AddSquare and hands them to the mesh. Later changes go into UV, and UpdateUV hands
 * that list over again. Cell numbers run row by row, with four vertices and six triangle indices
 * to a cell.
 */
#include "world/map/city_edit_cell.h"

#include <algorithm>

#include "core/scripts/script_mistake.h"
#include "platform/drawing/mesh.h"
#include "platform/engine/scene_object.h"

namespace game {
namespace {

// A grid of 512 by 512 just fits.
constexpr int64_t kMostCells = 1 << 18;

struct Look {
    float u, v;  // the lower left corner of the state's part of the texture
    engine::Color color;
};
constexpr float kPart = 0.45f;
constexpr std::array<Look, 4> kLooks{{{0, 0, {0, 0, 0, 0}},
                                      {0, 0.55f, {0.81f, 0.855f, 0.67f, 0.5f}},
                                      {0.55f, 0, {0.325f, 0.878f, 0.176f, 0.4f}},
                                      {0.55f, 0.55f, {0.85f, 0.337f, 0.337f, 0.5f}}}};

const Look& LookOf(int type) {
    return kLooks[static_cast<size_t>(
        type >= CityEditCell::None && type < CityEditCell::Invalid ? type : CityEditCell::Invalid)];
}

// 3 stays 3, 1000 gives 0 and 1002 gives -2.
int PlaceOf(int code) {
    return code < 1000 ? code : 1000 - code;
}

void PutUvs(int index, int type, CityEditCell::Points& uvs) {
    if (index < 0 || static_cast<size_t>(index) * 4 + 4 > uvs.size()) return;
    std::ranges::copy(CityEditCell::GetUvsByType(type), uvs.begin() + index * 4);
}

}  // namespace

CityEditCell::Points CityEditCell::GetUvsByType(int type) {
    const Look& look = LookOf(type);
    // The upper right part of the texture ends exactly at 1.
    float right = look.u > 0 ? 1 : kPart, top = look.v > 0 ? 1 : kPart;
    // Lower left, upper left, upper right, lower right: the same order as the corners in
    // AddSquare, or the texture would lie turned on the square.
    return {{look.u, look.v}, {look.u, top}, {right, top}, {right, look.v}};
}

engine::Color CityEditCell::GetColorByType(int type) {
    return LookOf(type).color;
}

void CityEditCell::InitEditCell(int width, int height, int size, float gap) {
    // Multiplied in 64 bits, so that huge sides can't overflow and slip past the limit. A refused
    // call leaves the former grid as it was.
    if (width < 1 || height < 1 || int64_t{width} * height > kMostCells) {
        LogScriptMistake("edit grid refused: " + std::to_string(width) + " by " + std::to_string(height));
        return;
    }
    auto count = static_cast<size_t>(width * height);
    Vertices.assign(count * 4, {});
    Triangles.assign(count * 6, 0);
    UV.assign(count * 4, {});
    // AddSquare reads this and m_cell_size, so both are set before the loop. A size of 2 with a
    // gap of 0.9 gives 0.9, a square of 1.8 in a cell of 2.
    m_vert_offset = static_cast<float>(size) * gap * 0.5f;
    m_cell_size = size;
    m_width = width;
    m_height = height;
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column)
            AddSquare(row * width + column, column - width / 2, row - height / 2, Vertices, Triangles, UV);
    auto* filter = Owner().GetBelow<engine::MeshFilter>(true);
    if (!filter) return;
    engine::Mesh& mesh = filter->OwnMesh();
    mesh.vertices = Vertices;
    mesh.triangles = Triangles;
    mesh.uv = UV;
}

void CityEditCell::AddSquare(int index, int x_offset, int z_offset, Vectors& vertices, Ints& triangles,
                             Points& uvs) {
    auto cell = static_cast<size_t>(index);
    // An index that doesn't fit the lists is ignored. The texture coordinates have their own check
    // in PutUvs.
    if (index < 0 || cell * 4 + 4 > vertices.size() || cell * 6 + 6 > triangles.size()) return;
    float x = static_cast<float>(x_offset) * static_cast<float>(m_cell_size);
    float z = static_cast<float>(z_offset) * static_cast<float>(m_cell_size);
    float half = m_vert_offset;
    std::ranges::copy(std::array<engine::Vector3, 4>{{{x - half, 0, z - half},
                                                      {x - half, 0, z + half},
                                                      {x + half, 0, z + half},
                                                      {x + half, 0, z - half}}},
                      vertices.begin() + index * 4);
    int first = index * 4;
    // Both triangles go round the square in the same direction, so they face the same way.
    std::ranges::copy(std::array{first, first + 1, first + 2, first + 2, first + 3, first},
                      triangles.begin() + index * 6);
    PutUvs(index, Normal, uvs);
}

void CityEditCell::SetUvs(int index, int type) {
    PutUvs(index, type, UV);
}

void CityEditCell::UpdateUV(const Ints& pos_list, const Ints& status_list) {
    if (pos_list.size() != status_list.size()) {
        LogScriptMistake("edit cells refused: lists of different lengths");
        return;
    }
    for (size_t i = 0; i < pos_list.size(); ++i) {
        // Half the width undoes the shift made in InitEditCell. On a grid of 20 by 20, 10020003
        // means x = -2 and y = 3, so column 8, row 13 and cell 268.
        int column = PlaceOf(pos_list[i] / 10000) + m_width / 2;
        int row = PlaceOf(pos_list[i] % 10000) + m_height / 2;
        // Columns are checked by themselves, since one past the right edge would otherwise hit a
        // cell in the next row.
        if (column >= 0 && column < m_width && row >= 0 && row < m_height)
            SetUvs(column + m_width * row, status_list[i]);
    }
    if (auto* filter = Owner().GetBelow<engine::MeshFilter>(true)) filter->OwnMesh().uv = UV;
}

}  // namespace game
