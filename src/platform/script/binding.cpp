#include <cstdio>

#include "platform/drawing/material.h"
#include "platform/engine/manual.h"
#include "platform/script/held_value.h"
#include "platform/script/member_values.h"
#include "platform/script/script_state.h"
#include "platform/system/guard.h"
#include "platform/system/log.h"

namespace engine {
namespace {

constexpr size_t kMostArguments = 24;

// Arguments in place, made only as far as they are given.
class ArgumentList {
  public:
    ArgumentList(lua_State* L, int first, size_t count) : m_count(count) {
        for (size_t i = 0; i < count; ++i) {
            int index = first + static_cast<int>(i);
            if (lua_type(L, index) == LUA_TNUMBER)
                new (&At(i)) Value(Value::OfNumber(lua_tonumber(L, index)));
            else
                new (&At(i)) Value(ToArgument(L, index));
        }
    }
    ~ArgumentList() {
        for (size_t i = 0; i < m_count; ++i)
            At(i).~Value();
    }
    Value* Data() { return reinterpret_cast<Value*>(m_place); }
    Value& At(size_t index) { return Data()[index]; }

  private:
    alignas(Value) std::byte m_place[kMostArguments * sizeof(Value)];
    size_t m_count;
};

// The helpers on the path of every script call are forced inline: as separate calls they would double its
// cost.

// The pointer that the class description takes, or none when the value at the index isn't one of these.
[[gnu::always_inline]] inline void* SelfAt(lua_State* L, int index, const ClassInfo& type,
                                           const Box** found = nullptr) {
    Box* box = ToBox(L, index);
    if (found) *found = box;
    if (!box) return nullptr;
    if (box->value.GetKind() == Value::Kind::Reference) {
        Object* object = box->value.RawObject();
        if (!object) throw ArgumentError("the object has been destroyed");
        return &object->Class() == &type || object->Class().IsA(type) ? object : nullptr;
    }
    if (box->holds_for_client) HeldValue::TakeBack(L, index, *box);
    return InstanceOf(box->value, type);
}

// Runs the work and turns what it throws into an error text on the stack. Lua's own errors jump, so they
// are raised only by the caller, where nothing is left to be destroyed.
template <class Work>
[[gnu::always_inline]] inline int Guarded(lua_State* L, Work&& work) {
    try {
        CalledFrom from(L);
        return work();
    } catch (const std::exception& error) {
        luaL_where(L, 1);
        lua_pushstring(L, error.what());
        lua_concat(L, 2);
    } catch (...) {
        lua_pushliteral(L, "unknown error");
    }
    return -1;
}

void PushResult(lua_State* L, const Value& value) {
    if (value.GetKind() == Value::Kind::Number)
        lua_pushnumber(L, value.RawNumber());
    else
        PushValue(L, value);
}

// Calls that can be chained give their object back: to the script it is the one that it holds. An equal
// vector is another vector, though: what has fields is changed by itself.
bool PushSelf(lua_State* L, const Value& result) {
    const Value::Kind kind = result.GetKind();
    if (kind != Value::Kind::Instance && kind != Value::Kind::Plain) return false;
    const Box* self = ToBox(L, 1);
    if (!self || self->value.GetKind() != kind || self->value.RawType() != result.RawType()) return false;
    if (!(self->value == result)) return false;
    if (kind == Value::Kind::Plain && !result.RawType()->AllStored().empty()) return false;
    lua_pushvalue(L, 1);
    return true;
}

[[noreturn, gnu::cold]] void ThrowNoObject(const Method& method) {
    throw ArgumentError(method.owner->Name() + ":" + method.name + " needs its object in front (use \":\")");
}

// Calls the only overload of a name, or, when there are more, the one among them that fits best.
[[gnu::noinline]] int CallDescribed(lua_State* L, const Method& only, const MethodSet* overloads) {
    return Guarded(
        L, [&]() __attribute__((always_inline)) {
            void* self = nullptr;
            const Box* box = nullptr;
            int first = 1;
            if (!only.is_static) {
                self = SelfAt(L, 1, *only.owner, &box);
                if (!self) ThrowNoObject(only);
                first = 2;
            } else if (only.is_constructor) {
                first = 2;  // the class table that was called
            }
            int given = lua_gettop(L) - first + 1;
            size_t count = given > 0 ? static_cast<size_t>(given) : 0;
            if (count > kMostArguments) throw ArgumentError("too many arguments");
            ArgumentList arguments(L, first, count);
            auto choose = [&] {
                if (overloads) return overloads->Choose(arguments.Data(), count);
                return count <= only.parameters.size() && count >= only.Required() ? &only : nullptr;
            };
            const Method* method = choose();
            // Arguments left out by an explicit nil.
            while (!method && count > 0 && arguments.At(count - 1).IsNone()) {
                --count;
                method = choose();
            }
            if (!method) ThrowMisfit(only);
            Results results;
            if (box && box->origin) [[unlikely]]
                CallOnMember(*box, [&] { method->Call(self, arguments.Data(), count, results); });
            else
                method->Call(self, arguments.Data(), count, results);
            if (results.has_result && !PushSelf(L, results.result)) PushResult(L, results.result);
            for (const Value& out : results.outs)
                PushResult(L, out);
            return static_cast<int>(results.has_result + results.outs.size());
        });
}

int CallMethod(lua_State* L) {
    int count =
        CallDescribed(L, *static_cast<const Method*>(lua_touserdata(L, lua_upvalueindex(1))), nullptr);
    return count >= 0 ? count : lua_error(L);
}

int CallOverloaded(lua_State* L) {
    auto* methods = static_cast<const MethodSet*>(lua_touserdata(L, lua_upvalueindex(1)));
    int count = CallDescribed(L, *methods->overloads.front(), methods);
    return count >= 0 ? count : lua_error(L);
}

void PushMethod(lua_State* L, const MethodSet& methods) {
    const bool single = methods.overloads.size() == 1;
    lua_pushlightuserdata(L, single ? const_cast<Method*>(methods.overloads.front())
                                    : static_cast<void*>(const_cast<MethodSet*>(&methods)));
    lua_pushcclosure(L, single ? CallMethod : CallOverloaded, 1);
}

const Property* PropertyAt(lua_State* L, int key) {
    lua_pushvalue(L, key);
    lua_rawget(L, lua_upvalueindex(1));
    auto* property = static_cast<const Property*>(lua_touserdata(L, -1));
    lua_pop(L, 1);
    return property;
}

// (self, key): a property; the upvalue holds them by name.
int GetProperty(lua_State* L) {
    const Property* property = PropertyAt(L, 2);
    int count = Guarded(L, [&] {
        void* self = property->is_static ? nullptr : SelfAt(L, 1, *property->owner);
        if (!self && !property->is_static)
            throw ArgumentError(property->name + " needs an instance of " + property->owner->Name());
        PushMember(L, *property, self);
        return 1;
    });
    return count >= 0 ? count : lua_error(L);
}

// Unknown names read as nil. That is said once, since a misspelt one is hard to find.
int GetStatic(lua_State* L) {
    if (PropertyAt(L, 2)) return GetProperty(L);
    if (lua_type(L, 2) != LUA_TSTRING) return 0;
    const auto& type = *static_cast<const ClassInfo*>(lua_touserdata(L, lua_upvalueindex(2)));
    const std::string name = type.Name() + " has no member \"" + lua_tostring(L, 2) + "\"";
    if (!IsFirstTime(name)) return 0;
    const std::string place = PlaceIn(L);
    if (place.empty()) return 0;
    const std::string text = place + ": " + name + "; it reads as nil";
    Log::Warning(text);
    if (ScriptState::Warned) ScriptState::Warned(text.c_str());
    return 0;
}

int SetProperty(lua_State* L) {
    const Property* property = PropertyAt(L, 2);
    int count = Guarded(L, [&] {
        if (!property) {
            const char* name = lua_tostring(L, 2);
            lua_pushvalue(L, 2);
            lua_rawget(L, lua_upvalueindex(2));
            if (!lua_isnil(L, -1))
                throw ArgumentError(std::string("\"") + name + "\" is a constant and can't be changed");
            const auto& type = *static_cast<const ClassInfo*>(lua_touserdata(L, lua_upvalueindex(3)));
            throw ArgumentError(type.Name() + " has no member \"" + (name ? name : "?") + "\" to write");
        }
        if (!property->set) throw ArgumentError("\"" + property->name + "\" can only be read");
        void* self = property->is_static ? nullptr : SelfAt(L, 1, *property->owner);
        if (!self && !property->is_static)
            throw ArgumentError(property->name + " needs an instance of " + property->owner->Name());
        try {
            TakeMember(L, *property, self);
        } catch (const InvalidCastError& error) {
            throw InvalidCastError(property->owner->Name() + "." + property->name + ": " + error.what());
        }
        return 0;
    });
    return count >= 0 ? count : lua_error(L);
}

// "Vector3(1, 2, 0.5)", or nothing for a class without fields.
std::string FieldsText(const Value& value) {
    std::string text;
    for (const Property* field : value.RawType()->AllStored())
        text += (text.empty() ? "" : ", ") + field->get(*field, value.RawPlain()).Describe();
    return text.empty() ? text : value.RawType()->Name() + "(" + text + ")";
}

int BoxText(lua_State* L) {
    Box* box = ToBox(L, 1);
    if (!box) return 0;
    char text[160];
    const Value& value = box->value;
    if (value.GetKind() == Value::Kind::Reference && !value.RawObject()) {
        lua_pushliteral(L, "destroyed object");
        return 1;
    }
    if (value.GetKind() == Value::Kind::Plain) {
        const std::string fields = FieldsText(value);
        if (!fields.empty()) {
            lua_pushlstring(L, fields.data(), fields.size());
            return 1;
        }
    }
    std::snprintf(text, sizeof text, "%s: %p",
                  value.GetKind() == Value::Kind::Reference ? value.RawObject()->Class().Name().c_str()
                                                            : value.RawType()->Name().c_str(),
                  lua_touserdata(L, 1));
    lua_pushstring(L, text);
    return 1;
}

// __eq, by value. Objects have one userdata each, which Lua compares by address.
int AreBoxesEqual(lua_State* L) {
    const Box* a = ToBox(L, 1);
    const Box* b = ToBox(L, 2);
    bool is_equal = a && b && a->value == b->value;
    if (a && b && !is_equal && a->value.GetKind() == Value::Kind::Instance &&
        b->value.GetKind() == Value::Kind::Instance && a->value.RawType() == b->value.RawType())
        if (const auto equality = a->value.RawType()->GetEquality())
            is_equal = equality(a->value.RawShared().get(), b->value.RawShared().get());
    lua_pushboolean(L, is_equal);
    return 1;
}

// The tables that make up a class for the scripts, by their places on the stack.
struct Members {
    int methods;
    int constants;
    int properties;  // those of the class too: an instance reads them
    int statics;
};

void AddMembers(lua_State* L, const ClassInfo& type, const Members& members) {
    if (type.Base()) AddMembers(L, *type.Base(), members);
    for (const auto& set : type.Methods()) {
        lua_pushlstring(L, set->name.data(), set->name.size());
        PushMethod(L, *set);
        lua_rawset(L, members.methods);
    }
    for (const auto& property : type.Properties()) {
        for (const int table : {members.properties, members.statics}) {
            if (table == members.statics && !property->is_static) continue;
            lua_pushlstring(L, property->name.data(), property->name.size());
            lua_pushlightuserdata(L, property.get());
            lua_rawset(L, table);
        }
    }
    for (const auto& [name, value] : type.Constants()) {
        lua_pushlstring(L, name.data(), name.size());
        PushValue(L, value);
        lua_rawset(L, members.constants);
    }
}

// Methods are found without leaving Lua; only properties need the client. The class leads on to its
// constants.
constexpr char kIndex[] =
    "local methods, properties, property = ...\n"
    "return function(self, key)\n"
    "  if properties[key] then return property(self, key) end\n"
    "  return methods[key]\n"
    "end";

void PushIndex(lua_State* L, const Members& members) {
    luaL_loadbuffer(L, kIndex, sizeof kIndex - 1, "=index");
    lua_pushvalue(L, members.methods);
    lua_pushvalue(L, members.properties);
    lua_pushvalue(L, members.properties);
    lua_pushcclosure(L, GetProperty, 1);
    lua_call(L, 3, 1);
}

void PushSetter(lua_State* L, const ClassInfo& type, int properties, int constants) {
    lua_pushvalue(L, properties);
    lua_pushvalue(L, constants);
    lua_pushlightuserdata(L, const_cast<ClassInfo*>(&type));
    lua_pushcclosure(L, SetProperty, 3);
}

// Every class is a global under its bare name. One whose name has dots also stands in tables of those names.
void Publish(lua_State* L, std::string_view path, int methods) {
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    size_t dot;
    for (; (dot = path.find('.')) != std::string_view::npos; path.remove_prefix(dot + 1)) {
        lua_pushlstring(L, path.data(), dot);
        lua_rawget(L, -2);
        if (lua_istable(L, -1)) continue;
        lua_pop(L, 1);
        lua_newtable(L);
        lua_pushlstring(L, path.data(), dot);
        lua_pushvalue(L, -2);
        lua_rawset(L, -4);
    }
    for (const int table : {lua_gettop(L), LUA_GLOBALSINDEX}) {
        lua_pushlstring(L, path.data(), path.size());
        lua_pushvalue(L, methods);
        lua_rawset(L, table);
    }
}

}  // namespace

int CallClientFunction(lua_State* L) {
    int count = Guarded(L, [&] {
        const std::shared_ptr<ScriptValue> function = ToBox(L, lua_upvalueindex(1))->value.ScriptShared();
        const auto given = static_cast<size_t>(lua_gettop(L));
        if (given > kMostArguments) throw ArgumentError("too many arguments");
        ArgumentList arguments(L, 1, given);
        const List results = function->Call(arguments.Data(), given);
        for (const Value& result : results)
            PushResult(L, result);
        return static_cast<int>(results.size());
    });
    return count >= 0 ? count : lua_error(L);
}

int EndBox(lua_State* L) {
    CalledFrom from(L);
    auto* box = static_cast<Box*>(lua_touserdata(L, 1));
    // The client may have found the instance by another way, and go on to need it or its functions.
    if (box->holds_for_client) HeldValue::TakeBack(L, 1, *box);
    if (auto* material = dynamic_cast<Material*>(box->value.RawObject())) material->EndIfUnused();
    // Emptied, not ended: one of those functions may still ask for it.
    box->value = nullptr;
    box->origin.reset();
    return 0;
}

void BindClass(lua_State* L, const ClassInfo& type) {
    lua_checkstack(L, 20);
    const int top = lua_gettop(L);
    for (int i = 0; i < 4; ++i)
        lua_newtable(L);
    const Members members{top + 1, top + 2, top + 3, top + 4};
    const int methods = members.methods;  // this is the class as scripts see it
    lua_newtable(L);                      // of the instances
    const int meta = top + 5;
    // First of all, since constants may be instances.
    lua_pushlightuserdata(L, const_cast<ClassInfo*>(&type));
    lua_pushvalue(L, meta);
    lua_rawset(L, LUA_REGISTRYINDEX);
    AddMembers(L, type, members);

    PushIndex(L, members);
    lua_setfield(L, meta, "__index");
    PushSetter(L, type, members.properties, members.constants);
    lua_setfield(L, meta, "__newindex");
    lua_pushcfunction(L, BoxText);
    lua_setfield(L, meta, "__tostring");
    lua_pushliteral(L, "locked");
    lua_setfield(L, meta, "__metatable");
    if (!type.IsObject() || type.IsA(ClassOf<Material>())) {
        lua_pushcfunction(L, EndBox);
        lua_setfield(L, meta, "__gc");
        lua_pushcfunction(L, AreBoxesEqual);
        lua_setfield(L, meta, "__eq");
    }

    lua_newtable(L);  // of the constants
    lua_pushvalue(L, members.statics);
    lua_pushlightuserdata(L, const_cast<ClassInfo*>(&type));
    lua_pushcclosure(L, GetStatic, 2);
    lua_setfield(L, -2, "__index");
    lua_setmetatable(L, members.constants);

    lua_newtable(L);  // of the class itself
    lua_pushvalue(L, members.constants);
    lua_setfield(L, -2, "__index");
    PushSetter(L, type, members.statics, members.constants);
    lua_setfield(L, -2, "__newindex");
    lua_pushliteral(L, "new");
    lua_rawget(L, methods);
    lua_setfield(L, -2, "__call");
    lua_pushvalue(L, members.constants);
    lua_setfield(L, -2, "=constants");  // for pairs
    lua_setmetatable(L, methods);
    if (type.ForScripts()) Publish(L, type.Name(), methods);
    lua_settop(L, top);
}

}  // namespace engine
