/*
 * Finds a form value at the moment it is asked for, so there is no copy to keep up to date.
 */
#include "ui/input/form.h"

#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_input.h"
#include "ui/api/ui_util.h"

namespace game {

std::string FormParam::ParamValue() const {
    if (auto* input = Owner().Get<engine::UIInput>()) return input->Value();
    return UiUtil::GetLabel(&GetTransform());
}

}  // namespace game
