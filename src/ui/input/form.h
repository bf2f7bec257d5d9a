#pragma once

#include <string>

#include "platform/engine/component.h"

namespace game {

// The root of a form. A click, a press or a drag on a widget below it carries the values of all FormParams
// below it.
class Form : public engine::Component {};

// One value of a form. Its key is the name of the object; its value is the text of the input or, without an
// input, the text of the first label.
class FormParam : public engine::Component {
  public:
    const std::string& ParamKey() const { return Name(); }
    std::string ParamValue() const;
};

}  // namespace game
