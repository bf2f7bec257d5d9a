/*
 * Builds ClassInfo descriptions of C++ classes, through which methods and fields are reached by
 * name. A Describe function receives a Class<T>, whose chained calls write methods, properties and
 * constants straight into T's ClassInfo. Methods and properties keep their C++ pointer as raw
 * bytes beside a captureless function compiled for that pointer's exact type, which reads it back.
 * Apart from the add_ and remove_ methods of events, calls run through Apply: it converts the
 * arguments with Argument<P>, makes the call, then gathers result and out-values in Results.
 * DescribeAll runs the Describe functions, once for each type.
 */
#pragma once

// For the files that describe classes. Who only reads descriptions includes class.h.

#include "platform/engine/class.h"
#include "platform/engine/function.h"
#include "platform/engine/step.h"
#include "platform/engine/type_name.h"

namespace engine {

// A step that a call by name returned begins at once on the component it was called on.
void StartReturnedStep(void* self, const ClassInfo& type, Step step);

// "invalid arguments to method: Class.Name", why, and what it takes.
[[noreturn]] void ThrowMisfit(const Method& method, const std::exception& reason);

namespace describe {

// The pointer that calls and fields take. Engine objects always travel as Object*.
template <class T>
T* Self(void* self) {
    // The way back from void* has to name the type that went in. With several bases, a T may start
    // at another address than its Object part, so a direct cast from void* to T* could point to
    // the wrong place.
    if constexpr (std::is_base_of_v<Object, T>)
        return static_cast<T*>(static_cast<Object*>(self));
    else
        return static_cast<T*>(self);
}

template <class P>
using Bare = std::remove_cvref_t<P>;

// A changeable reference to a simple value is an out-value: the caller passes anything in its place.
template <class P>
inline constexpr bool kOut = std::is_lvalue_reference_v<P> && !std::is_const_v<std::remove_reference_t<P>> &&
                             (!std::is_class_v<Bare<P>> || std::is_same_v<Bare<P>, std::string> ||
                              requires { typename Bare<P>::value_type; });

// True only where Convert<T> declares kPlain. Such a struct, taken by reference, can be handed
// over as the very instance inside a Value instead of a converted copy.
template <class T>
inline constexpr bool kStruct = std::is_class_v<T> && !std::is_base_of_v<Object, T> && requires {
    Convert<T>::kPlain;
};

// Holds one converted argument for the time of a call.
template <class P>
struct Argument {
    using T = Bare<P>;
    // Scores a value against the parameter without converting it. An out-value scores 1 for
    // anything, since what the caller passes there needn't fit.
    static int Match(const Value& value) {
        if constexpr (kOut<P>)
            return 1;
        else if constexpr (std::is_base_of_v<Object, T>)
            return Convert<T*>::Match(value);
        else
            return Convert<T>::Match(value);
    }
    explicit Argument(const Value& value) : held(Make(value)) {}
    static auto Make(const Value& value) {
        // A score of 1 or less counts as no usable input, so the out-value then starts as T{} and
        // nothing is thrown.
        if constexpr (kOut<P>) {
            // An in-out value arrives when the caller gave one.
            return Convert<T>::Match(value) > 1 ? T(Convert<T>::From(value)) : T{};
        } else if constexpr (std::is_base_of_v<Object, T>) {
            // A reference can't stand for none, so a null object is refused here. Otherwise Get
            // would dereference a null pointer.
            T* object = Convert<T*>::From(value);
            if (!object) value.BadCast(ClassOf<std::remove_const_t<T>>());
            return object;
        } else if constexpr (std::is_lvalue_reference_v<P> && kStruct<T>) {
            // The reference goes to the instance inside the value if there is one, so what the
            // callee changes through a non-const reference stays visible to the caller. Only
            // without such an instance does Held convert a copy.
            T* inside = static_cast<T*>(InstanceOf(value, ClassOf<T>()));
            return Held<T>(inside, value);
        } else {
            return Convert<T>::From(value);
        }
    }
    // Exactly one of the two is filled: inside borrows from the value, made owns a converted copy.
    // A null inside means made is the one to use. It isn't pointed at made, because the Argument
    // is moved into Apply's tuple and such a pointer would be left behind.
    template <class S>
    struct Held {
        Held(S* inside, const Value& value) : inside(inside) {
            if (!inside) made.emplace(Convert<S>::From(value));
        }
        S* inside;
        std::optional<S> made;
    };
    // References that come from here point into held or the caller's instance, so the Argument has
    // to outlive the call. A parameter taken by value is moved out, so Get is good for one call
    // only.
    P Get() {
        if constexpr (kOut<P>)
            return held;
        else if constexpr (std::is_base_of_v<Object, T>)
            return *held;
        else if constexpr (std::is_lvalue_reference_v<P> && kStruct<T>)
            return held.inside ? *held.inside : *held.made;
        else if constexpr (std::is_reference_v<P>)
            return static_cast<P>(held);
        else
            return std::move(held);
    }
    // To be run after the call, when held carries what the callee wrote. Moving it out is fine
    // then, as nothing reads it again.
    void Collect(Results& results) {
        if constexpr (kOut<P>) results.outs.emplace_back(std::move(held));
    }
    // The type follows from the branch that Make takes: a pointer for engine objects, Held for
    // structs by reference, otherwise what the conversion returns.
    decltype(Make(std::declval<const Value&>())) held;
};

// A pointer to a described struct that isn't an engine object: borrowed for the call, none allowed.
template <class T>
requires(std::is_class_v<T> && !std::is_base_of_v<Object, T>) struct Argument<T*> {
    // None scores 1 and a real instance 3, so where scores are compared an instance wins over
    // none. Anything else scores 0.
    static int Match(const Value& value) {
        return value.IsNone() ? 1 : InstanceOf(value, ClassOf<std::remove_const_t<T>>()) ? 3 : 0;
    }
    explicit Argument(const Value& value)
        : held(static_cast<T*>(InstanceOf(value, ClassOf<std::remove_const_t<T>>()))) {
        // InstanceOf gives null both for none and for a value of another kind; only the second is
        // an error.
        if (!held && !value.IsNone()) value.BadCast(ClassOf<std::remove_const_t<T>>());
    }
    T* Get() { return held; }
    void Collect(Results&) {}
    T* held;
};

template <class R>
void Store(Results& results, R&& value) {
    // A void call never gets here, so has_result stays as it was and tells "returned nothing" from
    // a result that happens to be none.
    results.result = Value(std::forward<R>(value));
    results.has_result = true;
}

// Converts the arguments, calls, and collects result and out-values. Call takes the converted parameters.
template <class R, class... P, class Call, size_t... I>
void Apply(const Method& method, void* self, const Value* arguments, size_t count, Results& results,
           Call call, std::index_sequence<I...>) {
    // Defaults belong to the last parameters. If Required() is 2 and the caller gave 2 arguments,
    // index 2 takes defaults[0]. The count must be at least Required(): below that the unsigned
    // subtraction would wrap around.
    auto argument = [&](size_t index) -> const Value& {
        return index < count ? arguments[index] : method.defaults[index - method.Required()];
    };
    (void)argument;
    // A misfit is the caller's error, told apart from what the call itself may raise.
    auto convert = [&]() -> std::tuple<Argument<P>...> {
        // Only the conversions stand inside the try. An InvalidCastError thrown by the called
        // function itself passes through unchanged. The braces convert from left to right, so the
        // first argument that doesn't fit is the one reported.
        try {
            return {Argument<P>(argument(I))...};
        } catch (const InvalidCastError& error) {
            ThrowMisfit(method, error);
        }
    };
    // All arguments are converted before the call begins, so a misfit leaves the callee untouched.
    // The tuple lives to the end of Apply because references handed out by Get, and the out-values
    // collected last, are kept in it.
    std::tuple<Argument<P>...> converted = convert();
    if constexpr (std::is_void_v<R>) {
        call(std::get<I>(converted).Get()...);
    } else if constexpr (std::is_same_v<R, Step>) {
        // The step isn't a result: it is started on self, and Results only receives the
        // out-values. For static methods self is whatever the caller passed along.
        StartReturnedStep(self, *method.owner, call(std::get<I>(converted).Get()...));
    } else if constexpr (std::is_lvalue_reference_v<R> && std::is_base_of_v<Object, Bare<R>>) {
        // An engine object returned by reference travels as its address, so the caller gets that
        // object and not a copy.
        Store(results, &call(std::get<I>(converted).Get()...));
    } else {
        // Stripping the reference makes a value of its own out of, say, a returned const
        // std::string&, before it goes into the Value.
        Store(results, Bare<R>(call(std::get<I>(converted).Get()...)));
    }
    (std::get<I>(converted).Collect(results), ...);
}

// The value type of a static variable: its own, or `Held` for a wrapper such as SessionVariable.
template <class M>
struct HeldBy {
    using Type = M;
};
template <class M>
requires requires {
    typename M::Held;
}
// Chosen whenever M has a nested type Held. StaticField then reads and converts that type, while
// the variable itself stays an M.
struct HeldBy<M> {
    using Type = typename M::Held;
};

// Collects the script functions that only this member holds.
template <class Signature>
void AddOwnScripts(const Function<Signature>& function, std::vector<ScriptValue*>& all) {
    // GetOwnScript gives null when there is nothing to report, so an empty or shared function adds
    // nothing.
    if (ScriptValue* script = function.GetOwnScript()) all.push_back(script);
}
template <class... P>
void AddOwnScripts(const Event<P...>& event, std::vector<ScriptValue*>& all) {
    // Each listener is judged by itself: one event may hold some functions alone and share others.
    event.Look([&all](const Function<void(P...)>& listener) { AddOwnScripts(listener, all); });
}
inline void AddOwnScripts(const std::shared_ptr<ScriptValue>& script, std::vector<ScriptValue*>& all) {
    // A count of 1 means that this member is the only owner. An empty pointer has count 0 and is
    // left out by the same test.
    if (script.use_count() == 1) all.push_back(script.get());
}
inline void AddOwnScripts(const Value& value, std::vector<ScriptValue*>& all) {
    // The raw pointer is tested first, so the count is only asked of a value that does hold a
    // script.
    if (value.RawScript() && value.RawShared().use_count() == 1) all.push_back(value.RawScript());
}
// Types for which this is true need a matching AddOwnScripts overload, since NoteScripts generates
// a call to it for them.
template <class M>
inline constexpr bool kHoldsScripts =
    std::is_same_v<M, Value> || std::is_same_v<M, std::shared_ptr<ScriptValue>>;
template <class Signature>
inline constexpr bool kHoldsScripts<Function<Signature>> = true;
template <class... P>
inline constexpr bool kHoldsScripts<Event<P...>> = true;

// Stores a pointer of whatever kind as bytes, so that methods of all signatures share one layout.
// Sixteen bytes are enough for a pointer to a member function on common 64-bit platforms, where it
// may be twice as wide as a plain pointer. A wider one fails to compile.
template <class T>
void Keep(std::byte (&place)[16], const T& value) {
    static_assert(sizeof(T) <= sizeof place && std::is_trivially_copyable_v<T>);
    std::memcpy(place, &value, sizeof value);
}
// T must be the very type given to Keep, const and signature included: the bytes carry no type to
// check against.
template <class T>
T Kept(const std::byte (&place)[16]) {
    T value;
    std::memcpy(&value, place, sizeof value);
    return value;
}

// Pairs each parameter's Match with its out flag, in the order of declaration. Match is only
// pointed to here, so values can be scored later without knowing P.
template <class... P>
std::vector<Method::Parameter> Parameters() {
    return {Method::Parameter{&Argument<P>::Match, kOut<P>}...};
}

}  // namespace describe

// Trailing arguments that a caller may leave out.
template <class... T>
List Defaults(T... values) {
    // The last value goes with the last parameter: for f(a, b, c), Defaults(5, 6) stands in for b
    // and c.
    return List{Value(std::move(values))...};
}

// Writes the description of T. Every function returns the description again.
template <class T>
class Class {
  public:
    // The builder holds a reference to the ClassInfo of T, so every call takes effect at once and
    // nothing has to be finished at the end.
    Class() : m_info(ClassInfo::OfType(typeid(T))) { SetUpClass<T>(); }

    template <class B>
    Class& Base() {
        static_assert(std::is_base_of_v<B, T>);
        // Only the address is kept, so what B's own description adds later can be seen through it
        // as well. The order in which base and derived class are described doesn't matter here.
        m_info.m_base = &ClassInfo::OfType(typeid(B));
        return *this;
    }
    // Another name than that of the type itself.
    Class& Named(std::string_view name);
    Class& ForScripts() {
        m_info.m_for_scripts = true;
        return *this;
    }

    // A member function, or a captureless function whose first parameter is T& (for what the class itself
    // doesn't offer).
    template <class R, class O, class... P>
    Class& Method(std::string_view name, R (O::*member)(P...), List defaults = {}) {
        // O may be a base of T. The pointer is stored with its own type and applied to a T* later,
        // so inherited members need no wrapper.
        return AddMember<R (O::*)(P...), R, P...>(name, member, std::move(defaults));
    }
    template <class R, class O, class... P>
    Class& Method(std::string_view name, R (O::*member)(P...) const, List defaults = {}) {
        return AddMember<R (O::*)(P...) const, R, P...>(name, member, std::move(defaults));
    }
    template <class F>
    requires(!std::is_member_function_pointer_v<F>) Class& Method(std::string_view name, F function,
                                                                  List defaults = {}) {
        // The unary plus turns a captureless lambda into a plain function pointer, from which
        // AddFree can deduce the signature. A lambda with captures doesn't compile here.
        return AddFree(name, +function, std::move(defaults));
    }

    template <class F>
    Class& Static(std::string_view name, F function, List defaults = {}) {
        AddStatic(name, +function, std::move(defaults), false);
        return *this;
    }

    // Makes an instance that scripts own together with the client: T(P...), called as the class itself.
    template <class... P>
    Class& Constructor(List defaults = {}) {
        // The instance is returned as a shared_ptr, which is what lets several owners hold it. P
        // has to be spelled out by the caller, as nothing else tells which constructor is meant.
        AddStatic(
            "new", +[](P... p) { return std::make_shared<T>(std::forward<P>(p)...); }, std::move(defaults),
            true);
        return *this;
    }
    // Or as the function makes it.
    template <class F>
    Class& ConstructorBy(F function, List defaults = {}) {
        AddStatic("new", +function, std::move(defaults), true);
        return *this;
    }

    // Readable, writable, and part of templates, copies and saved records.
    template <class M, class O>
    Class& Field(std::string_view name, M O::*member) {
        Property& property = AddProperty(name, member, true);
        // AddProperty only supplies the getter; without this line the field would be read-only.
        property.set = SetField<M, O>;
        return *this;
    }
    // Readable and writable, but never stored.
    template <class M, class O>
    Class& State(std::string_view name, M O::*member) {
        AddProperty(name, member, false).set = SetField<M, O>;
        return *this;
    }
    // A member without a name of its own that holds what methods get from scripts: so rings through it end.
    template <class M, class O>
    Class& KeepsScripts(M O::*member) {
        static_assert(describe::kHoldsScripts<M>);
        // Adds no property, so the member stays unreachable by name and only its scripts are
        // reported.
        NoteScripts(member);
        return *this;
    }
    // M O::* also matches pointers to member functions, with M as the function type. The
    // constraint sends those to the getter overload below.
    template <class M, class O>
    requires(!std::is_function_v<M>) Class& ReadOnly(std::string_view name, M O::*member) {
        AddProperty(name, member, false);
        return *this;
    }

    // Getter and setter: members, or functions taking T&.
    template <class G>
    Class& ReadOnly(std::string_view name, G getter) {
        AddGetter(name, Plus(getter));
        return *this;
    }
    template <class G, class S>
    Class& Accessor(std::string_view name, G getter, S setter) {
        // The reference stays good while further properties are added, since each Property is
        // allocated on its own.
        Property& property = AddGetter(name, Plus(getter));
        AddSetter(property, Plus(setter));
        return *this;
    }
    // An accessor that templates, copies and records keep.
    template <class G, class S>
    Class& StoredAccessor(std::string_view name, G getter, S setter) {
        Accessor(name, getter, setter);
        // Accessor adds exactly one property, at the end, so back() is the one just made. Adding
        // anything after it there would mark the wrong property.
        m_info.m_properties.back()->stored = true;
        return *this;
    }

    template <class M>
    Class& StaticField(std::string_view name, M* variable) {
        using Held = typename describe::HeldBy<M>::Type;
        Property& property = NewProperty<Held>(name);
        property.is_static = true;
        // The address of the variable itself is kept, and both get and set read it from getter.
        // The variable must live as long as the description.
        describe::Keep(property.getter, variable);
        property.get = [](const Property& p, const void*) {
            const Held& held = *describe::Kept<M*>(p.getter);
            return Value(Copy(held));
        };
        // For a const variable set isn't assigned at all, as the assignment wouldn't compile.
        if constexpr (!std::is_const_v<M>)
            property.set = [](const Property& p, void*, const Value& value) {
                *describe::Kept<M*>(p.getter) = Convert<Held>::From(value);
            };
        return *this;
    }
    template <class R>
    Class& StaticReadOnly(std::string_view name, R (*getter)()) {
        Property& property = NewProperty<R>(name);
        property.is_static = true;
        describe::Keep(property.getter, getter);
        property.get = [](const Property& p, const void*) {
            return Value(describe::Bare<R>(describe::Kept<R (*)()>(p.getter)()));
        };
        return *this;
    }
    template <class R, class P>
    Class& StaticAccessor(std::string_view name, R (*getter)(), void (*setter)(P)) {
        StaticReadOnly(name, getter);
        // Relies on StaticReadOnly having put its property last.
        Property& property = *m_info.m_properties.back();
        describe::Keep(property.setter, setter);
        property.set = [](const Property& p, void*, const Value& value) {
            // The Argument is a named local, so a reference given to the setter stays valid until
            // the setter returns.
            describe::Argument<P> argument(value);
            describe::Kept<void (*)(P)>(p.setter)(argument.Get());
        };
        return *this;
    }

    // Scripts write `x.name = f` to set the only listener, none to clear, and call x.add_name(f) and
    // x.remove_name(f) for more.
    template <class... P>
    Class& StaticEvent(std::string_view name, engine::Event<P...>* event) {
        // Described as a single function, not as an event, because reading and assigning by name
        // deal with one listener. The list of listeners is reached through the two methods added
        // below.
        Property& property = NewProperty<Function<void(P...)>>(name);
        property.is_static = true;
        describe::Keep(property.getter, event);
        property.get = [](const Property& p, const void*) {
            return Value(describe::Kept<engine::Event<P...>*>(p.getter)->AsOne());
        };
        property.set = [](const Property& p, void*, const Value& value) {
            describe::Kept<engine::Event<P...>*>(p.getter)->Set(value.As<Function<void(P...)>>());
        };
        using Listener = Function<void(P...)>;
        AddBound(
            "add_" + std::string(name), event,
            +[](engine::Event<P...>* e, Listener f) { e->Add(std::move(f)); });
        AddBound(
            "remove_" + std::string(name), event, +[](engine::Event<P...>* e, Listener f) { e->Remove(f); });
        return *this;
    }
    template <class O, class... P>
    Class& Event(std::string_view name, engine::Event<P...> O::*event) {
        Property& property = NewProperty<Function<void(P...)>>(name);
        describe::Keep(property.getter, event);
        // Noted here but not for a StaticEvent: the scripts of a member are collected from an
        // instance, and a static event has none.
        NoteScripts(event);
        property.get = [](const Property& p, const void* self) {
            return Value((Mine(self)->*describe::Kept<engine::Event<P...> O::*>(p.getter)).AsOne());
        };
        property.set = [](const Property& p, void* self, const Value& value) {
            (Mine(self)->*describe::Kept<engine::Event<P...> O::*>(p.getter))
                .Set(value.As<Function<void(P...)>>());
        };
        using Listener = Function<void(P...)>;
        AddBoundMember(
            "add_" + std::string(name), event,
            +[](engine::Event<P...>& e, Listener f) { e.Add(std::move(f)); });
        AddBoundMember(
            "remove_" + std::string(name), event, +[](engine::Event<P...>& e, Listener f) { e.Remove(f); });
        return *this;
    }

    // Scripts know a T only as the value that open makes of it, and may give any such value for one.
    template <Value (*open)(const T&), T (*make)(const Value&)>
    Class& AsPlainValue() {
        // open and make are template arguments, so the lambdas need no captures. The second one
        // assigns over an instance that already exists, so T has to be assignable and the instance
        // constructed.
        m_info.m_plain_form = {
            [](const void* instance) { return open(*static_cast<const T*>(instance)); },
            [](void* instance, const Value& value) { *static_cast<T*>(instance) = make(value); }};
        return *this;
    }

    Class& Constant(std::string_view name, Value value) {
        m_info.m_constants.emplace_back(name, std::move(value));
        return *this;
    }

  private:
    // Getters receive a const void* and setters a plain one. Dropping const here lets both share
    // the cast in Self.
    static T* Mine(const void* self) { return describe::Self<T>(const_cast<void*>(self)); }
    template <class M>
    static M Copy(const M& value) {
        // Returns by value, so a getter wraps a copy of the field and not a reference into the
        // object.
        return value;
    }
    template <class F>
    static auto Plus(F function) {
        // Unary plus isn't defined for pointers to members, so those pass through as they are.
        if constexpr (std::is_member_function_pointer_v<F>)
            return function;
        else
            return +function;
    }

    // Written as engine::Method because inside this class Method names the builder function. The
    // entry isn't callable yet when it is returned: the caller still has to fill in target and
    // call.
    engine::Method& NewMethod(std::string_view name, List defaults,
                              std::vector<engine::Method::Parameter> parameters, describe::Types types) {
        engine::Method method;
        method.name = name;
        method.owner = &m_info;
        method.parameters = std::move(parameters);
        method.defaults = std::move(defaults);
        engine::Method& added = m_info.AddMethod(name, std::move(method));
        // The types go to the stored method, as the local one has been moved from by now.
        describe::SetTypes(added, std::move(types));
        return added;
    }

    template <class M, class R, class... P>
    Class& AddMember(std::string_view name, M member, List defaults) {
        engine::Method& method = NewMethod(name, std::move(defaults), describe::Parameters<P...>(),
                                           {{&describe::TypeName<P>...}, &describe::TypeName<R>});
        describe::Keep(method.target, member);
        // Captures nothing: the member pointer comes from m.target, and its type from the template
        // arguments that Keep was used with.
        method.call = [](const engine::Method& m, void* self, const Value* arguments, size_t count,
                         Results& results) {
            auto member = describe::Kept<M>(m.target);
            T* object = Mine(self);
            // The explicit R matters: a lambda without it would return a reference as a copy, and
            // Apply could no longer take the address of a returned object.
            describe::Apply<R, P...>(
                m, self, arguments, count, results,
                [&](P... p) -> R { return (object->*member)(std::forward<P>(p)...); },
                std::index_sequence_for<P...>());
        };
        return *this;
    }

    template <class R, class S, class... P>
    Class& AddFree(std::string_view name, R (*function)(S, P...), List defaults) {
        // The object isn't counted among the parameters. A function taking (T&, int, float) is
        // described with two.
        static_assert(std::is_same_v<S, T&> || std::is_same_v<S, const T&>, "first parameter: the object");
        engine::Method& method = NewMethod(name, std::move(defaults), describe::Parameters<P...>(),
                                           {{&describe::TypeName<P>...}, &describe::TypeName<R>});
        describe::Keep(method.target, function);
        method.call = [](const engine::Method& m, void* self, const Value* arguments, size_t count,
                         Results& results) {
            auto function = describe::Kept<R (*)(S, P...)>(m.target);
            T* object = Mine(self);
            describe::Apply<R, P...>(
                m, self, arguments, count, results,
                [&](P... p) -> R { return function(*object, std::forward<P>(p)...); },
                std::index_sequence_for<P...>());
        };
        return *this;
    }

    template <class R, class... P>
    void AddStatic(std::string_view name, R (*function)(P...), List defaults, bool constructor) {
        engine::Method& method = NewMethod(name, std::move(defaults), describe::Parameters<P...>(),
                                           {{&describe::TypeName<P>...}, &describe::TypeName<R>});
        method.is_static = true;
        method.is_constructor = constructor;
        describe::Keep(method.target, function);
        method.call = [](const engine::Method& m, void* self, const Value* arguments, size_t count,
                         Results& results) {
            // The function gets no object; self is handed on to Apply only for a returned Step,
            // which needs something to run on.
            auto function = describe::Kept<R (*)(P...)>(m.target);
            describe::Apply<R, P...>(
                m, self, arguments, count, results,
                [&](P... p) -> R { return function(std::forward<P>(p)...); },
                std::index_sequence_for<P...>());
        };
    }

    // Packs two pointers into one target: the event in front, the work function from byte 8. With
    // pointers of 8 bytes they fill the 16 exactly. Reader and writer must agree on this layout.
    template <class E, class L>
    void AddBound(const std::string& name, E* event, void (*work)(E*, L)) {
        engine::Method& method = NewMethod(name, {}, describe::Parameters<L>(), {{&describe::TypeName<L>}});
        method.is_static = true;
        std::memcpy(method.target, &event, sizeof event);
        std::memcpy(method.target + 8, &work, sizeof work);
        method.call = [](const engine::Method& m, void*, const Value* arguments, size_t, Results&) {
            E* event;
            void (*work)(E*, L);
            std::memcpy(&event, m.target, sizeof event);
            std::memcpy(&work, m.target + 8, sizeof work);
            // Doesn't go through Apply, so the count isn't looked at and no default steps in: the
            // caller must pass one argument.
            work(event, arguments[0].As<L>());
        };
    }
    template <class E, class O, class L>
    void AddBoundMember(const std::string& name, E O::*event, void (*work)(E&, L)) {
        // Like AddBound, but the first half holds a pointer to a member. It means something only
        // together with an object, so the method isn't static.
        engine::Method& method = NewMethod(name, {}, describe::Parameters<L>(), {{&describe::TypeName<L>}});
        std::memcpy(method.target, &event, sizeof event);
        std::memcpy(method.target + 8, &work, sizeof work);
        method.call = [](const engine::Method& m, void* self, const Value* arguments, size_t, Results&) {
            E O::*event;
            void (*work)(E&, L);
            std::memcpy(&event, m.target, sizeof event);
            std::memcpy(&work, m.target + 8, sizeof work);
            work(Mine(self)->*event, arguments[0].As<L>());
        };
    }

    template <class V>
    Property& NewProperty(std::string_view name) {
        // Allocated one by one so that the address survives growth of m_properties: the name table
        // and the builder functions hold on to it.
        auto property = std::make_unique<Property>();
        property->name = name;
        property->owner = &m_info;
        Property& result = *property;
        m_info.m_properties.push_back(std::move(property));
        // If a name is described twice, the table leads to the later property, while both remain
        // in m_properties.
        m_info.m_property_names[result.name] = &result;
        describe::SetTypes(result, {{}, &describe::TypeName<V>});
        return result;
    }
    template <class M, class O>
    Property& AddProperty(std::string_view name, M O::*member, bool stored) {
        Property& property = NewProperty<M>(name);
        property.stored = stored;
        describe::Keep(property.getter, member);
        NoteScripts(member);
        property.get = [](const Property& p, const void* self) {
            return Value(Copy(Mine(self)->*describe::Kept<M O::*>(p.getter)));
        };
        return property;
    }
    template <class M, class O>
    void NoteScripts(M O::*member) {
        // For other member types this compiles to nothing, so AddProperty can call it for each
        // field.
        if constexpr (describe::kHoldsScripts<M>) {
            ScriptsMember& scripts = m_info.m_scripts_members.emplace_back();
            describe::Keep(scripts.member, member);
            scripts.add_own = [](const ScriptsMember& kept, const void* self,
                                 std::vector<ScriptValue*>& all) {
                describe::AddOwnScripts(Mine(self)->*describe::Kept<M O::*>(kept.member), all);
            };
        }
    }
    template <class M, class O>
    static void SetField(const Property& p, void* self, const Value& value) {
        // The conversion runs before the assignment, so if it throws, the field keeps its old
        // value.
        Mine(self)->*describe::Kept<M O::*>(p.getter) = Convert<M>::From(value);
    }

    // Const and non-const getters need separate overloads because const is part of the pointer's
    // type, and Kept must name the same type as Keep.
    template <class R, class O>
    Property& AddGetter(std::string_view name, R (O::*getter)() const) {
        Property& property = NewProperty<R>(name);
        describe::Keep(property.getter, getter);
        property.get = [](const Property& p, const void* self) {
            return Value(describe::Bare<R>((Mine(self)->*describe::Kept<R (O::*)() const>(p.getter))()));
        };
        return property;
    }
    template <class R, class O>
    Property& AddGetter(std::string_view name, R (O::*getter)()) {
        Property& property = NewProperty<R>(name);
        describe::Keep(property.getter, getter);
        property.get = [](const Property& p, const void* self) {
            return Value(describe::Bare<R>((Mine(self)->*describe::Kept<R (O::*)()>(p.getter))()));
        };
        return property;
    }
    template <class R, class S>
    Property& AddGetter(std::string_view name, R (*getter)(S)) {
        Property& property = NewProperty<R>(name);
        describe::Keep(property.getter, getter);
        property.get = [](const Property& p, const void* self) {
            return Value(describe::Bare<R>(describe::Kept<R (*)(S)>(p.getter)(*Mine(self))));
        };
        return property;
    }
    // A value returned by the setter is dropped, so setters that return a reference for chaining
    // can be used too. Unlike in Apply, a failed conversion leaves as the InvalidCastError that it
    // is.
    template <class R, class O, class P>
    void AddSetter(Property& property, R (O::*setter)(P)) {
        describe::Keep(property.setter, setter);
        property.set = [](const Property& p, void* self, const Value& value) {
            describe::Argument<P> argument(value);
            (Mine(self)->*describe::Kept<R (O::*)(P)>(p.setter))(argument.Get());
        };
    }
    template <class R, class S, class P>
    void AddSetter(Property& property, R (*setter)(S, P)) {
        describe::Keep(property.setter, setter);
        property.set = [](const Property& p, void* self, const Value& value) {
            describe::Argument<P> argument(value);
            describe::Kept<R (*)(S, P)>(p.setter)(*Mine(self), argument.Get());
        };
    }

    ClassInfo& m_info;
};

// The numbers of an enumeration under their names, as a table of the scripts.
template <class E>
class Enumeration {
  public:
    explicit Enumeration(std::string_view name) { m_class.Named(name).ForScripts(); }
    Enumeration& Name(std::string_view name, E value) {
        // Scripts get a plain integer, which no longer tells which enumeration it came from.
        m_class.Constant(name, static_cast<int64_t>(value));
        return *this;
    }

  private:
    // Nested in the template, so each E has a Names type of its own and with it a separate
    // ClassInfo.
    struct Names {};
    Class<Names> m_class;
};

// An enumeration whose values calls have to tell from other numbers: scripts get values of a kind of their
// own.
template <class E>
class NamedEnumeration {
  public:
    explicit NamedEnumeration(std::string_view name) {
        m_class.Named(name).ForScripts();
        // Marks the same ClassInfo that m_class writes to, as that one is a Class<E>.
        ClassSetup::SetNamedValues(ClassInfo::OfType(typeid(E)));
    }
    NamedEnumeration& Name(std::string_view name, E value) {
        // The value carries the class of E along with its bytes, so it can be told from a number
        // or from another enumeration's value.
        m_class.Constant(name, Value::OfPlain(ClassOf<E>(), &value, sizeof value));
        return *this;
    }

  private:
    Class<E> m_class;
};

// A local static is initialized once, even if several threads arrive together. If Describe throws,
// it doesn't count as done and the next call starts again. Describe must not lead back to
// DescribeOnce for the same T, since entering the initialization again is undefined.
template <class T>
void DescribeOnce() {
    static const bool done = [] {
        Class<T> description;
        Describe(description);
        return true;
    }();
    (void)done;
}

// Fills in the descriptions of the given classes by their Describe functions, each only once.
template <class... T>
void DescribeAll() {
    (DescribeOnce<T>(), ...);
}

template <class T>
Class<T>& Class<T>::Named(std::string_view name) {
    ClassSetup::Rename(m_info, name);
    return *this;
}

}  // namespace engine
