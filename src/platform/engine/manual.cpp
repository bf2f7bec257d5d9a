/*
 * Writes the text that tells script authors what they can call, and the error text for a call
 * whose arguments don't fit. Four tables that live for the whole run feed both: type namers by the
 * address of a Method or Property, argument names by call, meanings by member and rules by
 * subject. The setters fill them. ScriptManual and ThrowMisfit share ParametersOf, so a signature
 * looks the same on the page and in an error. Types must be set before either runs, because the
 * parameters' namers are called without a check.
 */
#include "platform/engine/manual.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <sstream>
#include <unordered_map>
#include <utility>

#include "platform/engine/class_builder.h"
#include "platform/engine/component.h"

namespace engine {
namespace {

// Gives the short form in which constants and default values are shown. Plain values and instances
// appear as the name of their type alone, not their contents.
std::string TextOf(const Value& value) {
    char number[32];
    switch (value.GetKind()) {
        case Value::Kind::None:
            return "nil";
        case Value::Kind::Bool:
            return value.RawBool() ? "true" : "false";
        case Value::Kind::Integer:
            return std::to_string(value.RawInteger());
        case Value::Kind::Number:
            // %g keeps at most six significant digits and drops trailing zeros, so 1.0 gives 1 and
            // 0.25 stays 0.25. The result fits easily into the 32 characters.
            std::snprintf(number, sizeof number, "%g", value.RawNumber());
            return number;
        case Value::Kind::Plain:
        case Value::Kind::Instance:
            return value.RawType()->Name();
        case Value::Kind::Text:
            return "'" + std::string(value.RawText()) + "'";
        default:
            return "...";
    }
}

// Methods and properties share this table, hence the untyped key. An entry belongs to an address,
// so a described Method or Property must not move afterwards. The map is never destroyed and can
// still be used while the program exits.
std::unordered_map<const void*, describe::Types>& AllTypes() {
    static auto* types = new std::unordered_map<const void*, describe::Types>;
    return *types;
}

// One call's kinds of parameters, a letter for each, and their names: "-" where there is none.
struct ArgumentNames {
    // Letters as KindOf gives them. Both members have the same length, which ReadArgumentNames
    // ensures and ArgumentNamesOf relies on when it indexes them together.
    std::string kinds;
    std::vector<std::string> names;
};
using NamesByCall = std::unordered_multimap<std::string, ArgumentNames>;

// Reads a line such as "Sound.Play tn title volume" as the call "Sound.Play", the kinds "tn" and
// two names. Overloads give several entries under one call, hence the multimap.
NamesByCall ReadArgumentNames(const char* text) {
    NamesByCall all;
    std::istringstream lines(text);
    for (std::string line, call; std::getline(lines, line);) {
        std::istringstream words(line);
        ArgumentNames found;
        words >> call >> found.kinds;
        for (std::string name; words >> name;)
            found.names.push_back(name);
        // A line whose names don't match its kinds in number is left out. A call without
        // parameters has neither, 0 and 0, and is kept.
        if (found.names.size() == found.kinds.size()) all.emplace(call, std::move(found));
    }
    return all;
}

NamesByCall& KnownNames() {
    static auto* names = new NamesByCall;
    return *names;
}

std::map<std::string, std::string, std::less<>>& Meanings() {
    static auto* meanings = new std::map<std::string, std::string, std::less<>>;
    return *meanings;
}

// Sorted by subject, which decides the order of the paragraphs in the manual. The subject itself
// isn't printed.
std::map<std::string, std::string, std::less<>>& Rules() {
    static auto* rules = new std::map<std::string, std::string, std::less<>>;
    return *rules;
}

// Returns a whole line, indented deeper than the member it explains, or nothing, so callers can
// append it without a test.
std::string MeaningOf(const ClassInfo& type, const std::string& member) {
    const auto found = Meanings().find(type.Name() + "." + member);
    return found == Meanings().end() ? "" : "        " + found->second + "\n";
}

// Reduces a type's name to the letter used in the argument name lines. Class names, "table" and
// also "text or nil" end as '?', which ArgumentNamesOf accepts against any other letter.
char KindOf(std::string_view type) {
    return type == "text"                  ? 't'
           : type == "whole number"        ? 'w'
           : type == "number"              ? 'n'
           : type == "boolean"             ? 'b'
           : type.starts_with("list")      ? 'l'
           : type.starts_with("function(") ? 'f'
                                           : '?';
}

// The add_ and remove_ calls of events are generated, so the sources have no argument names for them.
bool IsOfEvent(const Method& method) {
    // The prefix isn't enough: "add_Clicked" counts only if its class has a property "Clicked",
    // otherwise it is an ordinary method.
    for (const std::string_view work : {"add_", "remove_"})
        if (method.name.starts_with(work))
            return method.owner->FindProperty(std::string_view(method.name).substr(work.size())) != nullptr;
    return false;
}

// None when the sources didn't yield any. Among overloads, takes the names whose types match best.
const std::vector<std::string>* ArgumentNamesOf(const Method& method) {
    // Static because callers get a pointer to it. It holds one name, so it fits only calls with a
    // single parameter.
    static const std::vector<std::string> listener{"listener"};
    if (IsOfEvent(method)) return &listener;
    const NamesByCall& all = KnownNames();
    const std::vector<describe::TypeNamer>& types = AllTypes()[&method].parameters;
    std::string own;
    // Parameters of text, number and Transform give "tn?".
    for (const describe::TypeNamer type : types)
        own += KindOf(type());
    const std::vector<std::string>* best = nullptr;
    int best_score = -1;
    std::string call = method.owner->Name() + "." + method.name;
    // "Class.*" is tried only if nothing is known under the method's own name, not when the known
    // overloads fail to fit.
    if (!all.contains(call)) call = method.owner->Name() + ".*";
    for (auto [at, end] = all.equal_range(call); at != end; ++at) {
        const auto& [kinds, names] = at->second;
        if (kinds.size() != own.size()) continue;
        int score = 0;
        for (size_t i = 0; i < own.size() && score >= 0; ++i) {
            // Two different known letters rule the overload out, and the negative score ends the
            // loop. A '?' on one side fits but earns nothing for the kind.
            if (kinds[i] != own[i] && kinds[i] != '?' && own[i] != '?')
                score = -1;
            else
                score += (kinds[i] == own[i]) * 100 + (names[i] != "-");
        }
        if (score <= best_score) continue;
        best = &names;
        best_score = score;
    }
    // Points into KnownNames, so it is valid only until SetArgumentNames replaces that table.
    return best;
}

// Lists the returned value first, then the out parameters in their order: " -> text, number". A
// call that gives nothing back has no arrow.
std::string ResultsOf(const Method& method) {
    const describe::Types& types = AllTypes()[&method];
    std::string results = types.result ? types.result() : "";
    for (size_t i = 0; i < method.parameters.size(); ++i)
        if (method.parameters[i].out) results += (results.empty() ? "" : ", ") + types.parameters[i]();
    return results.empty() ? "" : " -> " + results;
}

// Lists every overload of the name, since any of them may have been meant. Two overloads read ";
// it takes (title: text) or (volume: number)".
std::string Misfit(const Method& method, const std::string& reason) {
    std::string text = "invalid arguments to method: " + method.owner->Name() + "." + method.name + reason;
    const char* before = "; it takes ";
    for (const Method* overload : method.owner->FindMethod(method.name)->overloads)
        text += std::exchange(before, " or ") + ParametersOf(*overload);
    return text;
}

// Scripts reach these components through their objects alone.
bool IsOnlyAdded(const ClassInfo& type) {
    // Component itself is excluded, and so are components without properties and methods, which
    // would give an empty section.
    return !type.ForScripts() && &type != &ClassOf<Component>() && type.IsA(ClassOf<Component>()) &&
           !(type.Properties().empty() && type.Methods().empty());
}

std::string PageOf(const ClassInfo& type) {
    std::string page = "\n## " + type.Name() + "\n\n";
    if (IsOnlyAdded(type)) page += "Made by object:AddComponent('" + type.Name() + "').\n\n";
    // Names the base instead of copying its members. ScriptManual sees to it that the base has a
    // section of its own.
    if (type.Base()) page += "Has all members of " + type.Base()->Name() + ".\n\n";
    for (const auto& [name, value] : type.Constants())
        page += "    " + type.Name() + "." + name + " = " + TextOf(value) + "\n";
    for (const auto& property : type.Properties())
        page += "    " + (property->is_static ? type.Name() : "") + "." + property->name + ": " +
                AllTypes()[property.get()].result() + (property->set ? "\n" : " (read only)\n") +
                MeaningOf(type, property->name);
    for (const auto& methods : type.Methods()) {
        for (const Method* method : methods->overloads) {
            if ((method->is_static || method->is_constructor) && !type.ForScripts())
                continue;  // there is no such class to call it on
            // Writes a constructor as "Class(...)", a static method as "Class.Method(...)" and an
            // instance's method as ":Method(...)", the notation that the introduction explains.
            page += "    " +
                    (method->is_constructor ? type.Name()
                     : method->is_static    ? type.Name() + "." + method->name
                                            : ":" + method->name) +
                    ParametersOf(*method) + ResultsOf(*method) + "\n";
        }
        // Meanings are kept by name, so one line serves the overloads above it.
        page += MeaningOf(type, methods->name);
    }
    return page;
}

// Explains the notation that ParametersOf, ResultsOf and PageOf produce, such as "[number = 1]",
// "out" and "->". Change them together with this text.
constexpr char kIntroduction[] = R"(# What scripts can use

Written by the client itself, from the descriptions that it works with.

    Class.Method(text, number)      called on the class
    :Method(text, [number = 1])     called on an instance, object:Method('a'); what is in brackets may be left out
    :Method(out number) -> text, number
                                    gives a text and a number; in place of "out number" goes what the call may add
                                    to or better, such as a text that grows, else anything, such as 0
    .name: text                     read and written on an instance, object.name

Arguments have their names in front where there is one: Method(title: text). Besides text, number and boolean there are

    whole number                    without a fraction
    table                           with names as keys, {width = 2}; what JSON holds is such a table, or a plain value
    list of text                    a table without names, {'a', 'b'}
    function(text) -> boolean       that gets a text and answers true or false
    SceneObject                     an instance of that class; a table of its members makes a small record too
    text or nil                     may be missing
    anything                        whatever a script can hold: nil, a boolean, number, text, table, function or instance

Reading a list gives a new table. Numbers, texts, vectors, colours and other small values, such as a curve's keys, are copies: change them and assign them back, as in local p = transform.position; p.x = 1; transform.position = p, and likewise the list itself. Objects and records are the client's own: object.records[1].size = 5 changes that record. (A record kept in a variable stays the client's only until its entry is changed by another way; then read it again.)

)";
constexpr char kLastRule[] =
    R"(An instance of a class that has no section here shows nothing of itself: it is there to be handed to other calls.
)";

}  // namespace

void SetMeaning(std::string_view member, std::string text) {
    Meanings()[std::string(member)] = std::move(text);
}

// The subject is the key: setting the same one again replaces its paragraph.
void SetRules(std::string_view subject, std::string text) {
    Rules()[std::string(subject)] = std::move(text);
}

// Replaces the whole table rather than adding to it.
void SetArgumentNames(const char* lines) {
    KnownNames() = ReadArgumentNames(lines);
}

// Classes with a plain form are called "table", because that is how the manual describes them to
// scripts.
std::string describe::ClassName(const std::type_info& type) {
    const ClassInfo& info = ClassInfo::OfType(type);
    return info.GetPlainForm() ? "table" : info.Name();
}

std::string describe::EnumerationName(const std::type_info& type) {
    const ClassInfo& info = ClassInfo::OfType(type);
    return info.HasNamedValues() ? info.Name() : "whole number";
}

// Keeps the address, not a copy of the method. Describing the same one again replaces its types.
void describe::SetTypes(const Method& method, Types types) {
    AllTypes()[&method] = std::move(types);
}

void describe::SetTypes(const Property& property, Types types) {
    AllTypes()[&property] = std::move(types);
}

void ThrowMisfit(const Method& method) {
    throw ArgumentError(Misfit(method, ""));
}

void ThrowMisfit(const Method& method, const std::exception& reason) {
    throw ArgumentError(Misfit(method, std::string(": ") + reason.what()));
}

// Gives, for example, "(title: text, [volume: number = 1])". The description in AllTypes must have
// a type for each of the method's parameters.
std::string ParametersOf(const Method& method) {
    const std::vector<std::string>* names = ArgumentNamesOf(method);
    std::string text;
    for (size_t i = 0; i < method.parameters.size(); ++i) {
        const Method::Parameter& parameter = method.parameters[i];
        std::string item = parameter.out ? "out " : "";
        if (names && (*names)[i] != "-") item += (*names)[i] + ": ";
        item += AllTypes()[&method].parameters[i]();
        // Defaults belong to the last parameters. With three parameters of which two are required,
        // the third, i = 2, takes defaults[0].
        if (i >= method.Required())
            item = "[" + item + " = " + TextOf(method.defaults[i - method.Required()]) + "]";
        text += (text.empty() ? "" : ", ") + item;
    }
    return "(" + text + ")";
}

std::string ScriptManual(std::string_view besides) {
    std::vector<const ClassInfo*> classes;
    for (const ClassInfo* type : ClassInfo::All())
        if (type->ForScripts() || IsOnlyAdded(*type)) classes.push_back(type);
    // What scripts inherit from must be found on the page too.
    for (size_t i = 0; i < classes.size(); ++i)
        if (classes[i]->Base() && std::ranges::count(classes, classes[i]->Base()) == 0)
            classes.push_back(classes[i]->Base());
    std::ranges::sort(classes, {}, &ClassInfo::Name);
    std::string page = kIntroduction;
    for (const auto& [subject, text] : Rules())
        page += text + "\n\n";
    page += kLastRule + std::string(besides);
    for (const ClassInfo* type : classes)
        page += PageOf(*type);
    return page;
}

}  // namespace engine
