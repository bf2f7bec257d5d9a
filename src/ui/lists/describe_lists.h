#pragma once

namespace game {

// Scroll views, lists and what they are made of.
void DescribeLists();

}  // namespace game
