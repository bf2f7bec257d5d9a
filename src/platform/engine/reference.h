#pragma once

#include <string>

namespace engine {

struct Method;

// What a call takes: "(text, Transform, [number = 1])". Values that only come out are marked with "out";
// anything may stand in their place.
std::string ParametersOf(const Method& method);

// "invalid arguments to method: Class.Name", and what it takes.
[[noreturn]] void ThrowMisfit(const Method& method);

// Every class that scripts can use, with all its members, as a page of text.
std::string ScriptReference();

}  // namespace engine
