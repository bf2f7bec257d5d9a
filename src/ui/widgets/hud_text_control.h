#pragma once

#include "platform/engine/math.h"
#include "platform/engine/transform.h"
#include "platform/toolkit/hud_text.h"

namespace game {

// Gives things in the scene a place for texts that float above them.
class HudTextControl {
  public:
    static inline engine::Ref<engine::HudText> hudText;  // of the place made last

    // Nothing when the parent has one already.
    static void InitHudText(engine::Transform* parent, engine::Vector2 textOffset, bool needPanel,
                            int sortingId);

  private:
    static constexpr const char* m_hudtextroot_path = "prefab/ui/hudtextprefab/HudTextRoot";
};

}  // namespace game
