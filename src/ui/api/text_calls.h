#pragma once

#include <string>

#include "platform/toolkit/ui_label.h"

namespace game {

// Shows a text as the player's language needs it.
void ShowText(engine::UILabel& label, const std::string& text);

}  // namespace game
