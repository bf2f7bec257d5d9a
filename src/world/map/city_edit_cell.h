#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace game {

// The grid on the ground while the player arranges buildings. Each cell shows one of four states.
class CityEditCell : public engine::Component {
  public:
    using Vectors = std::vector<engine::Vector3>;
    using Points = std::vector<engine::Vector2>;
    using Ints = std::vector<int32_t>;

    enum State { None = 0, Normal = 1, Valid = 2, Invalid = 3 };  // any other number counts as Invalid

    Vectors Vertices;
    Ints Triangles;
    Points UV;

    // Cells of a size, of which only the part `gap` is drawn. All are normal.
    void InitEditCell(int width, int height, int size, float gap);
    // Cells by x * 10000 + y from the middle, with -1 written as 1001, -2 as 1002 and so on.
    void UpdateUV(const Ints& pos_list, const Ints& status_list);
    // The mesh shows it with the next UpdateUV.
    void SetUvs(int index, int type);
    void AddSquare(int index, int x_offset, int z_offset, Vectors& vertices, Ints& triangles, Points& uvs);

    static Points GetUvsByType(int type);
    static engine::Color GetColorByType(int type);

  private:
    int m_width = 1;
    int m_height = 1;
    int m_cell_size = 1;
    float m_vert_offset = 0.96f;  // half the drawn side of a cell
};

}  // namespace game
