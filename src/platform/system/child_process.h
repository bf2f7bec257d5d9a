#pragma once

#include <string>

namespace engine {

// Starts a program with one argument and does not wait. There is no shell, so the argument is never part of a
// command line; the caller makes sure that it is no option.
void StartProgram(std::string program, std::string argument);

}  // namespace engine
