#pragma once

#include <string>

#include "platform/engine/component.h"

namespace engine {

// A text that stands in the scene like any other thing.
class TextMesh : public Component {
  public:
    enum class Anchor { UpperLeft = 0, MiddleCenter = 4 };
    enum class Style { Normal = 0, Bold = 1 };

    std::string text;
    Anchor anchor = Anchor::UpperLeft;
    Style fontStyle = Style::Normal;
    float characterSize = 1;
    int fontSize = 0;  // the font's own
};

void DescribeTextMesh();

}  // namespace engine
