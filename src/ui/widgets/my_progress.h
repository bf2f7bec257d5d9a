#pragma once

#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/transform.h"
#include "ui/lists/obj_instantian.h"

namespace engine {
class UIProgressBar;
}

namespace game {

// A bar from 0 over several values, each with a mark. The thumb stands where the player is.
class MyProgress : public engine::Component {
  public:
    static constexpr const char* thumb_item_path = "prefab/ui/ui_use_item/progress_thumb";

    void InitProgress(std::vector<int> values, int cur_value);

  private:
    bool Prepare(engine::UIProgressBar& slider);

    ObjInstantian m_progress_obj_list;
    bool m_has_init = false;
    engine::Ref<engine::Transform> m_tran_thumb;
};

}  // namespace game
