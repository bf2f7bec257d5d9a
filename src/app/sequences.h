#pragma once

namespace game {

// Describes all classes of the client, ties its layers together where the lower must reach the higher, and
// hands Manager the order in which everything starts and ends.
void ComposeClient();

}  // namespace game
