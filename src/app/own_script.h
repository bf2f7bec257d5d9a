#pragma once

#include <string>

namespace game {

// Lets a script of one's own stand in for the game's "Main.lua". What it requires is looked for beside it
// first, then among the game's scripts. Raises the engine's errors when the file can't be read.
void PlayOwnScript(const std::string& path);

}  // namespace game
