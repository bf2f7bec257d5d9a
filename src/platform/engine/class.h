#pragma once

#include <array>
#include <concepts>
#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <tuple>
#include <typeindex>
#include <typeinfo>
#include <vector>

#include "platform/engine/value.h"

namespace engine {

class ClassInfo;

// What a call gives back: its result first, then the out-values in the order of the parameters.
struct Results {
    Value result;
    bool has_result = false;
    List outs;
};

// One overload of a described method.
struct Method {
    struct Parameter {
        int (*match)(const Value&);
        bool out;
    };

    std::string name;
    const ClassInfo* owner = nullptr;
    std::vector<Parameter> parameters;
    List defaults;  // of the last parameters
    bool is_static = false;
    bool is_constructor = false;

    // Arguments must be between the two counts; missing ones take their defaults.
    size_t Required() const { return parameters.size() - defaults.size(); }
    void Call(void* self, const Value* arguments, size_t count, Results& results) const {
        call(*this, self, arguments, count, results);
    }

    alignas(std::max_align_t) std::byte target[16] = {};
    void (*call)(const Method&, void* self, const Value* arguments, size_t count, Results& results) = nullptr;
};

// All overloads of one name.
struct MethodSet {
    std::string name;
    std::vector<const Method*> overloads;

    // The overload that fits best, or none. One that fits in count alone is taken without a look at kinds
    // when it has no rival: its conversions then say what is wrong. A number stands for a text only where the
    // arguments aren't the exact beginning of a longer overload: then the rest was forgotten.
    const Method* Choose(const Value* arguments, size_t count) const;

  private:
    bool IsBeginning(const Value* arguments, size_t count) const;
};

struct Property {
    std::string name;
    const ClassInfo* owner = nullptr;
    bool is_static = false;
    bool stored = false;  // travels in templates and copies, and in saved records
    Value (*get)(const Property&, const void* self) = nullptr;
    void (*set)(const Property&, void* self, const Value& value) = nullptr;  // none: read-only
    alignas(std::max_align_t) std::byte getter[16];
    alignas(std::max_align_t) std::byte setter[16];
};

// A member that holds functions or tables of scripts.
struct ScriptsMember {
    // Adds those that nobody else holds.
    void (*add_own)(const ScriptsMember&, const void* self, std::vector<ScriptValue*>& all);
    alignas(std::max_align_t) std::byte member[16];
};

// All that is known of a class by name: one table for scripts, templates, messages, steps started by
// name and saved records. Filled once, by the Describe function beside the class.
class ClassInfo {
  public:
    static ClassInfo& OfType(const std::type_info& type);
    static const ClassInfo* Find(std::string_view name);
    static std::vector<const ClassInfo*> All();

    const std::string& Name() const { return m_name; }
    const ClassInfo* Base() const { return m_base; }
    bool IsA(const ClassInfo& other) const {
        for (const ClassInfo* type = this; type; type = type->m_base)
            if (type == &other) return true;
        return false;
    }
    size_t Size() const { return m_size; }
    bool IsObject() const { return m_is_object; }
    bool ForScripts() const { return m_for_scripts; }
    // True for an enumeration whose values scripts get as values of this class, not as numbers.
    bool HasNamedValues() const { return m_has_named_values; }
    // For classes that compare by value. Without it an instance equals only itself.
    using Equality = bool (*)(const void* a, const void* b);
    Equality GetEquality() const { return m_equality; }
    bool HoldsScripts() const { return !m_scripts_members.empty() || (m_base && m_base->HoldsScripts()); }
    // Its own, without those of its base.
    const std::vector<ScriptsMember>& ScriptsMembers() const { return m_scripts_members; }
    // How scripts see an instance as a plain value: a table, a text, a number.
    struct PlainForm {
        Value (*open)(const void* instance);
        void (*fill)(void* instance, const Value& value);
    };
    const std::optional<PlainForm>& GetPlainForm() const { return m_plain_form; }

    // Looked for in this class, then in its bases.
    const MethodSet* FindMethod(std::string_view name) const;
    const Property* FindProperty(std::string_view name) const;

    // Own members in the order of description. Bases first where they matter: see AllStored.
    const std::vector<std::unique_ptr<MethodSet>>& Methods() const { return m_methods; }
    const std::vector<std::unique_ptr<Property>>& Properties() const { return m_properties; }
    const std::vector<std::pair<std::string, Value>>& Constants() const { return m_constants; }
    std::vector<const Property*> AllStored() const;

    // A new object, or none for a class that can't be made. Only components are made this way.
    Object* Create() const { return m_create ? m_create() : nullptr; }

    // Calls the best overload; raises ArgumentError when none fits.
    static Results Invoke(const MethodSet& methods, void* self, const Value* arguments, size_t count);

    // Per-frame work that the class overrides, so that the frame loop calls no empty function.
    struct Hooks {
        bool update = false;
        bool late_update = false;
        bool fixed_update = false;
    };
    const Hooks& GetHooks() const { return m_hooks; }

  private:
    template <class T>
    friend class Class;
    friend class ClassSetup;

    explicit ClassInfo(const std::type_info& type);
    Method& AddMethod(std::string_view name, Method method);

    std::string m_name;
    const ClassInfo* m_base = nullptr;
    size_t m_size = 0;
    bool m_is_object = false;
    bool m_for_scripts = false;
    bool m_has_named_values = false;
    Equality m_equality = nullptr;
    std::optional<PlainForm> m_plain_form;
    Hooks m_hooks;
    Object* (*m_create)() = nullptr;
    std::vector<std::unique_ptr<Method>> m_all_methods;
    std::vector<std::unique_ptr<MethodSet>> m_methods;
    std::vector<std::unique_ptr<Property>> m_properties;
    std::vector<ScriptsMember> m_scripts_members;
    std::vector<std::pair<std::string, Value>> m_constants;
    std::unordered_map<std::string_view, const MethodSet*> m_method_names;
    std::unordered_map<std::string_view, const Property*> m_property_names;
};

class Component;

class ClassSetup {
  public:
    static void Rename(ClassInfo& info, std::string_view name);
    static void SetSize(ClassInfo& info, size_t size) { info.m_size = size; }
    static void SetEquality(ClassInfo& info, ClassInfo::Equality equality) { info.m_equality = equality; }
    static void SetNamedValues(ClassInfo& info) { info.m_has_named_values = true; }
    static void SetObject(ClassInfo& info, Object* (*create)(), ClassInfo::Hooks hooks) {
        info.m_is_object = true;
        info.m_create = create;
        info.m_hooks = hooks;
    }
};

// What is known of a class without its description: how to make one, and which per-frame work it has.
template <class T>
const ClassInfo& SetUpClass() {
    ClassInfo& info = ClassInfo::OfType(typeid(T));
    ClassSetup::SetSize(info, sizeof(T));
    if constexpr (std::is_base_of_v<Object, T>) {
        Object* (*create)() = nullptr;
        if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
            create = []() -> Object* { return new T; };
        ClassInfo::Hooks hooks;
        if constexpr (std::is_base_of_v<Component, T>) {
            // An overloaded name has no single address: it is visited to be safe.
            hooks = {true, true, true};
            if constexpr (requires { &T::Update; })
                hooks.update = !std::is_same_v<decltype(&T::Update), void (Component::*)()>;
            if constexpr (requires { &T::LateUpdate; })
                hooks.late_update = !std::is_same_v<decltype(&T::LateUpdate), void (Component::*)()>;
            if constexpr (requires { &T::FixedUpdate; })
                hooks.fixed_update = !std::is_same_v<decltype(&T::FixedUpdate), void (Component::*)()>;
        }
        ClassSetup::SetObject(info, create, hooks);
    } else if constexpr (std::equality_comparable<T>) {
        ClassSetup::SetEquality(info, [](const void* a, const void* b) {
            return *static_cast<const T*>(a) == *static_cast<const T*>(b);
        });
    }
    return info;
}

}  // namespace engine
