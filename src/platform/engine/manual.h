#pragma once

#include <string>
#include <string_view>

namespace engine {

struct Method;

// What arguments are called, one call a line: "Class.Method", the kinds of its parameters, their names. The
// build reads them from the sources.
void SetArgumentNames(const char* lines);

// Adds a line of explanation below "Class.Member" in the reference.
void SetMeaning(std::string_view member, std::string text);

// Adds a paragraph to the introduction of the reference: what all classes of one subject have in common.
void SetRules(std::string_view subject, std::string text);

// What a call takes: "(name: text, target: Transform, [size: number = 1])". Values that only come out are
// marked with "out"; anything may stand in their place.
std::string ParametersOf(const Method& method);

// "invalid arguments to method: Class.Name", and what it takes.
[[noreturn]] void ThrowMisfit(const Method& method);

// Every class that scripts can use, with all its members, as a page of text. What scripts have besides comes
// first.
std::string ScriptManual(std::string_view besides = {});

}  // namespace engine
