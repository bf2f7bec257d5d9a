#pragma once

#include "platform/engine/math.h"
#include "platform/engine/transform.h"
#include "platform/toolkit/hud_text.h"

namespace game {

// Attaches a root for floating texts to things in the scene. For a screen that shows such texts; the client
// has none yet.
class HudTextControl {
  public:
    static inline engine::Ref<engine::HudText> hudText;  // the one attached last

    // Nothing when the parent has one already.
    static void InitHudText(engine::Transform* parent, engine::Vector2 textOffset, bool needPanel,
                            int sortingId);

  private:
    static constexpr const char* m_hudtextroot_path = "prefab/ui/hudtextprefab/HudTextRoot";
};

}  // namespace game
