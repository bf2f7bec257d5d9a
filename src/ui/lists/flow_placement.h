#pragma once

#include <vector>

#include "platform/engine/math.h"

namespace game {

// Packs boxes one after the other into rows, from the upper left corner or, backward, from the lower right
// one. It keeps its state before each box, so that after a change it continues from that box with the same
// result as a placement from the start.
class FlowPlacement {
  public:
    // The room for the boxes.
    struct Area {
        engine::Vector2 view;
        float row_start = 0;  // backward, rows run from the view's right side to its left side
        float row_end = 0;
        bool single_row = false;
        bool forward = true;
        friend bool operator==(const Area& a, const Area& b) = default;
    };
    struct Box {
        engine::Vector2 size;
        engine::Vector2 margin;  // before the box in its row, and before its row
        float row_margin = 0;    // takes the place of margin.y from the second row on
    };

    void SetArea(const Area& area);
    int Placed() const { return static_cast<int>(m_steps.size()) - 1; }
    // Forgets the places from that one on.
    void Rewind(int count);
    void Clear() { Rewind(0); }
    // Places the next box and gives its centre. A box that fits nowhere lies on the origin.
    engine::Vector3 Place(const Box& box);

  private:
    // A free corner where a box may start. Corners form a stack that shares its lower part with earlier ones.
    struct Corner {
        engine::Vector2 at;
        int below;
    };
    struct Step {
        int top;
        int corners;  // how many existed
        float last_edge;
        bool wrapped;
    };

    bool Fits(float x, float width) const;
    int Push(engine::Vector2 at, int below);

    Area m_area;
    std::vector<Corner> m_corners;
    std::vector<Step> m_steps{{-1, 0, 0, false}};
};

}  // namespace game
