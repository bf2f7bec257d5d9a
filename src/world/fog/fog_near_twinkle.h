#pragma once

#include <unordered_map>
#include <vector>

#include "platform/engine/component.h"
#include "world/fog/world_map_fog.h"

namespace engine {
class Renderer;
}

namespace game {

// Lets objects near the fog flash as the fog's cells do.
class FogNearTwinkle : public engine::Component {
  public:
    using Transforms = std::vector<engine::Transform*>;
    using Floats = std::vector<float>;

    // Each object begins at its own time and shows its own part of the flashing picture.
    void SetGridTwinkle(const Transforms& trans_list, int twinkle_type, const Floats& twink_time_list,
                        const Floats& twinkle_offset_x_list, const Floats& twinkle_offset_y_list,
                        bool is_twinkle);
    void ClearTwink(const engine::Transform* trans);
    void Reset();  // the objects keep the colours that they have

    void Update() override;
    void SwitchedOff() override;

  private:
    using Renderers = std::vector<engine::Ref<engine::Renderer>>;
    struct TwinkTransStruct {
        Renderers renderers;
        float begin_time;
        TwinColor colors;
    };
    static void Show(const Renderers& renderers, engine::Color color);

    std::unordered_map<engine::Ref<engine::Transform>, TwinkTransStruct> m_twink_id_dict;
    Renderers m_clear_twink;  // flash no more, but still have their last colour
};

}  // namespace game
