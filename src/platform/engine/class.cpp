/*
 * Keeps one ClassInfo for each C++ type asked for, indexed by type and by name, and uses it to
 * find members, choose overloads and fill instances from script values. Entries are created on
 * first request and stay in place, so pointers to them can be kept. The lock guards the registry
 * but not the contents of a ClassInfo, so a class has to be described before other threads look up
 * its members. A call runs from Invoke through Choose to the method's own function pointer.
 */
#include "platform/engine/class.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>
#include <mutex>

#include "platform/engine/manual.h"

namespace engine {
namespace {

struct Registry {
    std::mutex lock;  // descriptions are looked up by worker threads too
    std::unordered_map<std::type_index, std::unique_ptr<ClassInfo>> by_type;
    std::unordered_map<std::string, ClassInfo*> by_name;
    std::vector<const ClassInfo*> order;
};

Registry& TheRegistry() {
    static Registry* registry = new Registry;
    return *registry;
}

std::string PlainName(const std::type_info& type) {
    int status = 0;
    char* text = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string name = text ? text : type.name();
    std::free(text);
    size_t arguments = name.find('<');
    // The search runs backwards from the first "<", so namespaces inside template arguments don't
    // count: "engine::Ref<engine::Texture>" becomes "Ref<engine::Texture>". Without a "<" it
    // starts at the end of the name.
    size_t colon = name.rfind("::", arguments);
    return colon == std::string::npos ? name : name.substr(colon + 2);
}

}  // namespace

ClassInfo::ClassInfo(const std::type_info& type) : m_name(PlainName(type)) {}

ClassInfo& ClassInfo::OfType(const std::type_info& type) {
    Registry& registry = TheRegistry();
    std::lock_guard hold(registry.lock);
    std::unique_ptr<ClassInfo>& info = registry.by_type[type];
    if (!info) {
        info.reset(new ClassInfo(type));
        // Names carry no namespace, so two types can share one. The later one then takes the
        // entry, while both can still be found by type.
        registry.by_name[info->m_name] = info.get();
        registry.order.push_back(info.get());
    }
    return *info;
}

void ClassSetup::Rename(ClassInfo& info, std::string_view name) {
    Registry& registry = TheRegistry();
    std::lock_guard hold(registry.lock);
    auto old = registry.by_name.find(info.m_name);
    // Another class of the same name may hold the entry by now, and that one must stay.
    if (old != registry.by_name.end() && old->second == &info) registry.by_name.erase(old);
    info.m_name = name;
    registry.by_name[info.m_name] = &info;
}

const ClassInfo* ClassInfo::Find(std::string_view name) {
    Registry& registry = TheRegistry();
    std::lock_guard hold(registry.lock);
    auto found = registry.by_name.find(std::string(name));
    return found == registry.by_name.end() ? nullptr : found->second;
}

std::vector<const ClassInfo*> ClassInfo::All() {
    Registry& registry = TheRegistry();
    std::lock_guard hold(registry.lock);
    // Returns a copy, as the list can grow once the lock is released.
    return registry.order;
}

const ClassInfo& DynamicClassOf(const std::type_info& type) {
    return ClassInfo::OfType(type);
}

Method& ClassInfo::AddMethod(std::string_view name, Method method) {
    m_all_methods.push_back(std::make_unique<Method>(std::move(method)));
    Method* added = m_all_methods.back().get();
    auto found = m_method_names.find(name);
    if (found == m_method_names.end()) {
        m_methods.push_back(std::make_unique<MethodSet>());
        m_methods.back()->name = name;
        // The map's keys are views, so the key must be the text inside the set and not the
        // caller's. The set lies on the heap and doesn't move when m_methods grows.
        found = m_method_names.emplace(m_methods.back()->name, m_methods.back().get()).first;
    }
    const_cast<MethodSet*>(found->second)->overloads.push_back(added);
    return *added;
}

// The nearest class that has the name supplies the whole set: overloads of that name in its bases
// are hidden, not merged.
const MethodSet* ClassInfo::FindMethod(std::string_view name) const {
    for (const ClassInfo* type = this; type; type = type->m_base) {
        auto found = type->m_method_names.find(name);
        if (found != type->m_method_names.end()) return found->second;
    }
    return nullptr;
}

const Property* ClassInfo::FindProperty(std::string_view name) const {
    for (const ClassInfo* type = this; type; type = type->m_base) {
        auto found = type->m_property_names.find(name);
        if (found != type->m_property_names.end()) return found->second;
    }
    return nullptr;
}

std::vector<const Property*> ClassInfo::AllStored() const {
    std::vector<const Property*> result;
    // Fields of the base come first. FillFields assigns lists by position, so this order decides
    // which value goes where.
    if (m_base) result = m_base->AllStored();
    for (const auto& property : m_properties)
        if (property->stored) result.push_back(property.get());
    return result;
}

bool HasNamedValues(const ClassInfo& enumeration) {
    return enumeration.HasNamedValues();
}

// True when some overload needs more arguments than were given and rates each given one at 3, the
// score of an exact match.
bool MethodSet::IsBeginning(const Value* arguments, size_t count) const {
    return std::ranges::any_of(overloads, [&](const Method* method) {
        if (method->Required() <= count) return false;
        for (size_t i = 0; i < count; ++i)
            if (method->parameters[i].match(arguments[i]) < 3) return false;
        return true;
    });
}

const Method* MethodSet::Choose(const Value* arguments, size_t count) const {
    const Method* best = nullptr;
    int best_score = -1;
    for (const Method* method : overloads) {
        if (count > method->parameters.size() || count < method->Required()) continue;
        if (overloads.size() == 1) return method;
        int score = 0;
        for (size_t i = 0; i < count && score >= 0; ++i) {
            int match = method->parameters[i].match(arguments[i]);
            // One argument that can't be converted rules the overload out, whatever the others
            // score.
            score = match ? score + match : -1;
        }
        // Among equals, the one that leaves fewer arguments to defaults wins.
        if (score > best_score ||
            (score == best_score && score >= 0 && method->parameters.size() < best->parameters.size())) {
            best = method;
            best_score = score;
        }
    }
    static const Value some_text = Value::Borrow("text");
    // A score below 3 for each argument means that some match was inexact. A parameter that rates
    // a number 1 and the sample text 3 is taken for a text. Given f(text) and f(number, text), the
    // call f(5) picks the first with a score of 1; but 5 also begins the second exactly, so the
    // answer is none.
    for (size_t i = 0; best && best_score < static_cast<int>(3 * count) && i < count; ++i) {
        const auto match = best->parameters[i].match;
        if (arguments[i].IsNumeric() && match(arguments[i]) == 1 && match(some_text) == 3)
            return IsBeginning(arguments, count) ? nullptr : best;
    }
    return best;
}

Results ClassInfo::Invoke(const MethodSet& methods, void* self, const Value* arguments, size_t count) {
    const Method* method = methods.Choose(arguments, count);
    // There is a first overload to report, since AddMethod puts one into each set it creates.
    if (!method) ThrowMisfit(*methods.overloads.front());
    Results results;
    method->Call(self, arguments, count, results);
    return results;
}

void* InstanceOf(const Value& value, const ClassInfo& type) {
    if (value.GetKind() == Value::Kind::Plain) return value.RawType()->IsA(type) ? value.RawPlain() : nullptr;
    if (value.GetKind() == Value::Kind::Instance)
        return value.RawType()->IsA(type) ? value.RawShared().get() : nullptr;
    // The pointers returned above hold no share of the instance, so the caller must keep it alive
    // while using them.
    return nullptr;
}

// Tries the class's plain form first, then fields by name from a table, then fields by position
// from a list. Returns false when the source has none of these shapes or the class has no stored
// fields.
bool FillFields(const ClassInfo& type, void* instance, const Value& source) {
    // A table of the scripts can hold itself.
    static thread_local int s_depth = 0;
    struct Nested {
        // The destructor also runs when a setter throws, so the thread's depth returns to its
        // former value.
        Nested() { ++s_depth; }
        ~Nested() { --s_depth; }
    } nested;
    if (s_depth > 100) throw ArgumentError("tables nested too deep for " + type.Name());
    if (const auto& form = type.GetPlainForm()) {
        form->fill(instance, source);
        return true;
    }
    std::vector<const Property*> fields = type.AllStored();
    if (fields.empty()) return false;
    ScriptValue* script = source.RawScript();
    if (source.GetKind() == Value::Kind::Table || (script && script->IsTable())) {
        if (script && script->IsTable()) {
            List list = script->ToList();
            // A script table with a list part is filled by position, and its named entries are
            // ignored. This second call counts as one more level of depth.
            if (!list.empty()) return FillFields(type, instance, Value::OfList(std::move(list)));
        }
        Table table = source.As<Table>();
        // A field that the table doesn't name keeps its value. The setter is called without a
        // check, so a stored property must have one.
        for (const Property* field : fields)
            if (table.Has(field->name)) field->set(*field, instance, table[field->name]);
        return true;
    }
    if (source.GetKind() == Value::Kind::Numbers)
        return FillFields(type, instance, Value::OfList(source.NumbersAsList()));
    if (source.GetKind() != Value::Kind::List) return false;
    const List& list = source.RawList();
    // Lengths may differ: two values for three fields leave the third as it was, and surplus
    // values are dropped.
    for (size_t i = 0; i < fields.size() && i < list.size(); ++i)
        fields[i]->set(*fields[i], instance, list[i]);
    return true;
}

}  // namespace engine
