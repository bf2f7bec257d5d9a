#pragma once

#include "platform/engine/component.h"

namespace engine {

// The top of a tree of widgets. It scales the tree so that the design resolution fits into the screen, for
// cameras that see one unit up and one unit down.
class UIRoot : public Component {
  public:
    int manualWidth = 750;
    int manualHeight = 1334;

    // The height of the screen in units of the widgets: more than the design's on a slimmer screen.
    int ActiveHeight() const;
    void UpdateScale();

    void Created() override { UpdateScale(); }
    void Update() override { UpdateScale(); }
};

}  // namespace engine
