/*
 * Works out at compile time how a C++ type is called in the script reference and in errors. The
 * general template handles plain values and containers, and the specializations unwrap pointers,
 * optionals and functions and come back through TypeName for what is inside. Types carries these
 * namers as function pointers, so a text is built only when one is called.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "platform/engine/function.h"
#include "platform/engine/step.h"
#include "platform/engine/value.h"

namespace engine {

struct Method;
struct Property;

namespace describe {

// The name under which scripts know a class.
std::string ClassName(const std::type_info& type);
std::string EnumerationName(const std::type_info& type);

// What scripts give or get where C++ has a T: "text", "list of Transform". Nothing is "".
template <class T>
struct TypeNameOf {
    static std::string Get() {
        // The order matters: bool is also an integral type, std::string also has a value_type, and
        // so do maps, so the narrower cases stand first.
        if constexpr (std::is_void_v<T> || std::is_same_v<T, Step>)
            return "";
        else if constexpr (std::is_same_v<T, bool>)
            return "boolean";
        else if constexpr (std::is_integral_v<T>)
            return "whole number";
        else if constexpr (std::is_enum_v<T>)
            return EnumerationName(typeid(T));
        else if constexpr (std::is_floating_point_v<T>)
            return "number";
        else if constexpr (std::is_convertible_v<T, std::string_view>)
            return "text";
        else if constexpr (std::is_same_v<T, Value> || std::is_same_v<T, ScriptValue>)
            return "anything";
        else if constexpr (std::is_same_v<T, Table> || requires { typename T::mapped_type; })
            return "table";
        else if constexpr (requires { typename T::value_type; }) {
            // Nested lists repeat the phrase: a vector of vectors of int is a "list of list of
            // whole number".
            const std::string item = TypeNameOf<typename T::value_type>::Get();
            return item == "anything" ? "list" : "list of " + item;
        } else
            return ClassName(typeid(T));
    }
};

template <class T>
std::string TypeName() {
    // Drops reference and const first, so that const std::string& is "text" as well.
    return TypeNameOf<std::remove_cvref_t<T>>::Get();
}

// A pointer goes by the name of what it points to. Pointers to char are left to the general
// template, where they convert to "text".
template <class T>
requires(!std::is_same_v<std::remove_const_t<T>, char>) struct TypeNameOf<T*>
    : TypeNameOf<std::remove_const_t<T>> {
};
template <class T>
struct TypeNameOf<Ref<T>> : TypeNameOf<T> {};
template <class T>
struct TypeNameOf<std::shared_ptr<T>> : TypeNameOf<T> {};
template <class T>
struct TypeNameOf<std::optional<T>> {
    static std::string Get() { return TypeName<T>() + " or nil"; }
};
template <class R, class... P>
struct TypeNameOf<Function<R(P...)>> {
    static std::string Get() {
        // A function that takes an int and a std::string and returns bool gives "function(whole
        // number, text) -> boolean". An empty result name, as for void, drops the arrow.
        std::string parameters;
        ((parameters += (parameters.empty() ? "" : ", ") + TypeName<P>()), ...);
        const std::string result = TypeName<R>();
        return "function(" + parameters + ")" + (result.empty() ? "" : " -> " + result);
    }
};
template <class R, class... P>
struct TypeNameOf<std::function<R(P...)>> : TypeNameOf<Function<R(P...)>> {};

// Only the reference page and errors name types, so the names stand apart from the tables that every call
// uses.
using TypeNamer = std::string (*)();
// Holds one namer for each parameter, in order, and none as the result until it is set.
struct Types {
    std::vector<TypeNamer> parameters;
    TypeNamer result = nullptr;  // of a property: its own
};
void SetTypes(const Method& method, Types types);
void SetTypes(const Property& property, Types types);

}  // namespace describe
}  // namespace engine
