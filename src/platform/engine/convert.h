/*
 * Turns C++ values into Values and back, with one form of Convert for each kind of type. To packs
 * a value, From unpacks it or ends in one of Value's Bad calls, and Match only looks, so an
 * overload can be picked before anything is converted. Containers and wrappers hand their items to
 * the Convert of the item type, so what an item accepts also decides what its list, set or map
 * accepts. Booleans, texts, containers, object pointers and optionals read none as their empty
 * state, while numbers refuse it.
 */
#pragma once

// How C++ types travel in a Value. Included at the end of value.h.
//
// Match answers how well a value fits, so that the best of several overloads is taken: 0 not at all,
// up to 3 exactly.

#include <cmath>
#include <limits>
#include <optional>
#include <set>
#include <typeinfo>
#include <unordered_map>
#include <unordered_set>

#include "platform/engine/value.h"
#include "platform/system/number_text.h"
#include "platform/system/read_number.h"

namespace engine {

// The described instance inside a value, or none when it holds something else.
void* InstanceOf(const Value& value, const ClassInfo& type);
// Sets the fields of a described struct from a table's entries or, without names, from a list.
bool FillFields(const ClassInfo& type, void* instance, const Value& source);
const ClassInfo& DynamicClassOf(const std::type_info& type);
// Whether the values of an enumeration are more than numbers to the scripts.
bool HasNamedValues(const ClassInfo& enumeration);

// Looks the description up once for each type and keeps the reference, so a description has to
// stay where it is for the rest of the run.
template <class T>
const ClassInfo& ClassOf() {
    static const ClassInfo& info = DynamicClassOf(typeid(T));
    return info;
}

template <class T>
inline constexpr bool kShared = false;
template <class T>
inline constexpr bool kShared<std::shared_ptr<T>> = true;

// Containers, pairs and functions of the standard library have no description. Those that travel are listed
// below.
template <class T>
concept Foreign = requires {
    typename T::value_type;
}
|| requires {
    typename T::first_type;
}
|| requires {
    typename T::result_type;
};

// What is not listed below is a described struct that travels by value. Small plain ones are held in place.
template <class T, class>
struct Convert {
    static_assert(std::is_class_v<T> && !std::is_base_of_v<Object, T>, "objects travel as Ref or pointer");
    static_assert(!Foreign<T>, "no value holds this type: list its conversion here");

    // Held in place means a copy of the bare bytes, which is allowed only for trivially copyable
    // types; To puts the others behind a shared pointer.
    static constexpr bool kPlain =
        std::is_trivially_copyable_v<T> && sizeof(T) <= Value::kPlainSize && alignof(T) <= 8;

    static Value To(T value) {
        if constexpr (kPlain)
            return Value::OfPlain(ClassOf<T>(), &value, sizeof value);
        else
            return Value::OfInstance(ClassOf<T>(), std::make_shared<T>(std::move(value)));
    }
    // A value that holds a T gives a copy of it. Otherwise a new T is filled from the value's
    // fields, if T can be made without arguments. Nothing is returned after BadCast, so that call
    // must not come back.
    static T From(const Value& value) {
        if (void* instance = InstanceOf(value, ClassOf<T>())) return *static_cast<T*>(instance);
        if constexpr (std::is_default_constructible_v<T>) {
            T result{};
            if (FillFields(ClassOf<T>(), &result, value)) return result;
        }
        value.BadCast(ClassOf<T>());
    }
    // A table or list scores only 1 and its entries aren't tried here, so From can still fail on
    // it.
    static int Match(const Value& value) {
        if (InstanceOf(value, ClassOf<T>())) return 3;
        bool fields = value.GetKind() == Value::Kind::Table || value.GetKind() == Value::Kind::List ||
                      (value.RawScript() && value.RawScript()->IsTable());
        return fields && std::is_default_constructible_v<T> ? 1 : 0;
    }
};

template <>
struct Convert<Value> {
    static Value To(Value value) { return value; }
    static const Value& From(const Value& value) { return value; }
    // Takes whatever comes, but scores only 1, so an overload that fits better goes first.
    static int Match(const Value&) { return 1; }
};

template <>
struct Convert<bool> {
    static Value To(bool value) { return Value::OfBool(value); }
    static bool From(const Value& value) {
        if (value.IsNone()) return false;  // as in a condition of a script
        if (value.GetKind() != Value::Kind::Bool) value.BadCast("a boolean");
        return value.RawBool();
    }
    // None scores 0 here although From reads it as false, so it doesn't speak for a boolean when
    // overloads are compared.
    static int Match(const Value& value) { return value.GetKind() == Value::Kind::Bool ? 3 : 0; }
};

template <class T>
struct Convert<T, std::enable_if_t<std::is_integral_v<T> && !std::is_same_v<T, bool>>> {
    static constexpr int kBits = 8 * sizeof(T);
    // An unsigned 64-bit number above the signed range turns negative here, and the cast in
    // FromInteger turns it back: 2^64 - 1 travels as -1.
    static Value To(T value) { return Value::OfInteger(static_cast<int64_t>(value)); }
    static T From(const Value& value) {
        if (value.GetKind() == Value::Kind::Integer) return FromInteger(value);
        if (value.GetKind() != Value::Kind::Number) value.BadCast("a whole number");
        return FromNumber(value.RawNumber());
    }
    // Bit masks may come with or without a sign.
    static T FromInteger(const Value& value) {
        const int64_t number = value.RawInteger();
        if constexpr (sizeof(T) < 8) {
            // The range goes from the lowest signed to the highest unsigned number of this size.
            // With 8 bits kLowest is -128 and the end is 256, so -1 and 255 both pass and give the
            // same bits.
            constexpr int64_t kLowest = -(int64_t{1} << (kBits - 1));
            if (number < kLowest || number >= -2 * kLowest) value.BadWhole(kBits);
        }
        return static_cast<T>(number);
    }
    static T FromNumber(double number) {
        if constexpr (sizeof(T) == 4)  // the usual case, in few instructions
            if (number > -2147483648.0 && number < 2147483648.0)
                return static_cast<T>(static_cast<int32_t>(number));
        // Ids and time stamps must arrive as they were; smaller numbers lose their fraction.
        constexpr double kLowest = -static_cast<double>(uint64_t{1} << (kBits - 1));
        // The range test is negated so that NaN fails it too. 2.7 becomes 2 in an int32_t but is
        // refused for an int64_t; 3000000000 passes for 32 bits and becomes -1294967296 in an
        // int32_t.
        if (!(number >= kLowest && number < -2 * kLowest) || (sizeof(T) == 8 && number != std::trunc(number)))
            Value::OfNumber(number).BadWhole(kBits);
        // From 2^63 on a double no longer fits an int64_t and the cast below would be undefined,
        // so it goes through uint64_t. Only 64-bit types get this far with such a number.
        if (number >= 9223372036854775808.0) return static_cast<T>(static_cast<uint64_t>(number));
        return static_cast<T>(static_cast<int64_t>(number));
    }
    // A fraction still fits, but badly: 2.5 scores 1 here and 2 as floating point, while 2.0
    // scores 3 here. Whether the number is in range is left to From.
    static int Match(const Value& value) {
        if (value.GetKind() == Value::Kind::Integer) return 3;
        if (value.GetKind() != Value::Kind::Number) return 0;
        return value.RawNumber() == std::trunc(value.RawNumber()) ? 3 : 1;
    }
};

template <class T>
struct Convert<T, std::enable_if_t<std::is_floating_point_v<T>>> {
    static Value To(T value) { return Value::OfNumber(value); }
    static T From(const Value& value) {
        if (value.GetKind() == Value::Kind::Number) return static_cast<T>(value.RawNumber());
        if (value.GetKind() != Value::Kind::Integer) value.BadCast("a number");
        return static_cast<T>(value.RawInteger());
    }
    // Lists of numbers call this for the doubles they take straight from a script table.
    static T FromNumber(double number) { return static_cast<T>(number); }
    static int Match(const Value& value) { return value.IsNumeric() ? 2 : 0; }
};

// An enumeration travels as its number. One that is described by a NamedEnumeration also takes the values
// that scripts have of it; numbers then fit less well.
template <class T>
struct Convert<T, std::enable_if_t<std::is_enum_v<T>>> {
    using Number = std::underlying_type_t<T>;
    static Value To(T value) { return Value::OfInteger(static_cast<int64_t>(value)); }
    static T From(const Value& value) {
        // The scripts' own values of the enumeration are held in place and unwrapped here. A plain
        // value of another type falls through to the conversion of numbers, which refuses it.
        if (value.GetKind() == Value::Kind::Plain)
            if (const void* named = InstanceOf(value, ClassOf<T>())) return *static_cast<const T*>(named);
        return static_cast<T>(Convert<Number>::From(value));
    }
    static int Match(const Value& value) {
        if (value.GetKind() == Value::Kind::Plain) return InstanceOf(value, ClassOf<T>()) ? 3 : 0;
        const int match = Convert<Number>::Match(value);
        // With named values a bare number scores 1, so an overload for integers, where a whole
        // number scores 3, is preferred.
        return match && HasNamedValues(ClassOf<T>()) ? 1 : match;
    }
};

template <>
struct Convert<std::string> {
    static Value To(std::string value) { return Value::OfText(std::move(value)); }
    static std::string From(const Value& value) {
        if (value.IsNone()) return {};
        // Scripts may give a number, as to Lua's own functions.
        if (value.GetKind() == Value::Kind::Number) return NumberText(value.RawNumber());
        if (value.GetKind() == Value::Kind::Integer) return std::to_string(value.RawInteger());
        if (!value.IsText()) value.BadCast("a text");
        return std::string(value.RawText());
    }
    // A whole number scores 1 as text, 2 as floating point and 3 as an integer, so text gets it
    // only when no number is asked for.
    static int Match(const Value& value) {
        if (value.IsText()) return 3;
        return value.IsNone() || value.IsNumeric();
    }
};

template <>
struct Convert<std::string_view> {
    static Value To(std::string_view value) { return Value::OfText(std::string(value)); }
    static std::string_view From(const Value& value) {
        if (value.IsNone()) return {};
        // A number isn't accepted as it is for std::string: its text would be made here and be
        // gone once the view is returned.
        if (!value.IsText()) value.BadCast("a text");
        return value.RawText();
    }
    static int Match(const Value& value) { return value.IsText() ? 3 : value.IsNone(); }
};

template <>
struct Convert<const char*> {
    static Value To(const char* value) { return value ? Value::OfText(value) : Value(); }
};
template <>
struct Convert<char*> : Convert<const char*> {};

template <class T>
struct Convert<std::optional<T>> {
    static Value To(std::optional<T> value) { return value ? Value(std::move(*value)) : Value(); }
    // None is checked before the inner conversion, which may read it in its own way: an optional
    // boolean stays empty where a plain one becomes false.
    static std::optional<T> From(const Value& value) {
        return value.IsNone() ? std::nullopt : std::optional<T>(Convert<T>::From(value));
    }
    static int Match(const Value& value) { return value.IsNone() ? 1 : Convert<T>::Match(value); }
};

// Pointers and references to engine objects. A destroyed one reads as none.
template <class T>
struct Convert<T*, std::enable_if_t<std::is_base_of_v<Object, std::remove_const_t<T>>>> {
    static Value To(T* value) { return value ? Value::OfReference(value->GetHandle()) : Value(); }
    // Null comes back only for none; an object of another class is an error, so a caller can't
    // mistake one for the other.
    static T* From(const Value& value) {
        if (value.IsNone()) return nullptr;
        T* object = Cast(value);
        if (!object) value.BadCast(ClassOf<std::remove_const_t<T>>());
        return object;
    }
    static int Match(const Value& value) { return value.IsNone() ? 1 : Cast(value) ? 3 : 0; }

  private:
    static T* Cast(const Value& value) {
        Object* object = value.RawObject();
        if constexpr (std::is_same_v<std::remove_const_t<T>, Object>)
            return object;
        else
            return dynamic_cast<T*>(object);
    }
};

template <class T>
struct Convert<Ref<T>> {
    static Value To(const Ref<T>& value) { return Value::OfReference(value.GetHandle()); }
    static Ref<T> From(const Value& value) { return Convert<T*>::From(value); }
    static int Match(const Value& value) { return Convert<T*>::Match(value); }
};

template <class T>
struct Convert<std::vector<T>> {
    // Numbers travel in one piece.
    static constexpr bool kNumbers = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;

    static Value To(std::vector<T> value) {
        if constexpr (std::is_same_v<T, Value>) {
            return Value::OfList(std::move(value));
        } else if constexpr (kNumbers) {
            using Item = std::conditional_t<
                std::is_floating_point_v<T>, T,
                std::conditional_t<(sizeof(T) > 4 || std::is_same_v<T, uint32_t>), int64_t, int32_t>>;
            // Vectors of int32_t, int64_t, float and double are moved over whole. Narrower
            // integers widen to int32_t, while uint32_t needs int64_t, since 4294967295 doesn't
            // fit 32 signed bits.
            if constexpr (std::is_same_v<T, Item>)
                return Value::OfNumbers(std::move(value));
            else
                return Value::OfNumbers(std::vector<Item>(value.begin(), value.end()));
        } else {
            List list;
            list.reserve(value.size());
            // Goes by index and through T(), since std::vector<bool> hands out proxies, not
            // booleans.
            for (size_t i = 0; i < value.size(); ++i)
                list.emplace_back(T(value[i]));
            return Value::OfList(std::move(list));
        }
    }
    static std::vector<T> From(const Value& value) {
        if (value.IsNone()) return {};
        if (value.GetKind() == Value::Kind::List) return FromList(value.RawList());
        if (value.GetKind() == Value::Kind::Numbers) return FromList(value.NumbersAsList());
        // After this line the value is a script table: none and both kinds of list are dealt with
        // above, and Match lets nothing else through.
        if (!Match(value)) value.BadCast("a list");
        if constexpr (kNumbers) {
            std::vector<T> result;
            size_t taken = 0;
            // Receives the numbers in runs, the first of which sizes the result for all. With runs
            // of 3 and 2 out of a total of 5, places 0 to 2 are filled, then 3 and 4. The runs
            // together must not exceed the total.
            const auto take = [&](const double* run, size_t size, size_t total) {
                if (taken == 0) result.resize(total);
                T* next = result.data() + taken;
                for (size_t i = 0; i < size; ++i)
                    next[i] = Convert<T>::FromNumber(run[i]);
                taken += size;
            };
            // When this returns false, the numbers taken so far are dropped and the items are
            // converted one by one from a list.
            if (value.RawScript()->ToNumbers(std::ref(take))) return result;
        }
        return FromList(value.RawScript()->ToList());
    }
    // Goes by the kind of the value and not by its items, so one unsuitable item can make From
    // fail after a match of 3.
    static int Match(const Value& value) {
        if (value.IsNone()) return 1;
        if (value.GetKind() == Value::Kind::List || value.GetKind() == Value::Kind::Numbers) return 3;
        return value.RawScript() && value.RawScript()->IsTable() ? 2 : 0;
    }

  private:
    static std::vector<T> FromList(const List& list) {
        std::vector<T> result;
        result.reserve(list.size());
        for (const Value& item : list) {
            result.push_back(Convert<T>::From(item));
            // A reference shows whether its target is gone. Bare pointers in a list are promised to be there.
            if constexpr (std::is_pointer_v<T> || kShared<T>)
                if (!result.back()) item.BadCast("an object in the list");
        }
        return result;
    }
};

// Sets are lists to the scripts.
template <class Set>
struct ConvertSet {
    using T = typename Set::value_type;
    static Value To(const Set& value) { return std::vector<T>(value.begin(), value.end()); }
    // Goes through a vector, so the items follow its rules. Duplicates fall together: a list of 3,
    // 1, 3 gives a set of two.
    static Set From(const Value& value) {
        std::vector<T> items = Convert<std::vector<T>>::From(value);
        return Set(items.begin(), items.end());
    }
    static int Match(const Value& value) { return Convert<std::vector<T>>::Match(value); }
};
template <class T, class Less>
struct Convert<std::set<T, Less>> : ConvertSet<std::set<T, Less>> {};
template <class T>
struct Convert<std::unordered_set<T>> : ConvertSet<std::unordered_set<T>> {};

template <>
struct Convert<Table> {
    static Value To(Table value) { return Value::OfTable(std::move(value)); }
    static Table From(const Value& value) {
        if (value.IsNone()) return {};
        if (value.GetKind() == Value::Kind::Table) return value.RawTable();
        if (!Match(value)) value.BadCast("a table");
        return value.RawScript()->ToTable();
    }
    static int Match(const Value& value) {
        if (value.IsNone()) return 1;
        if (value.GetKind() == Value::Kind::Table) return 3;
        return value.RawScript() && value.RawScript()->IsTable() ? 2 : 0;
    }
};

// Keys are texts or whole numbers.
template <class Map>
struct ConvertMap {
    using Key = typename Map::key_type;
    using T = typename Map::mapped_type;
    static constexpr bool kNumberKeys = std::is_integral_v<Key>;
    static_assert(kNumberKeys || std::is_same_v<Key, std::string>,
                  "scripts know keys that are texts or whole numbers");

    static Value To(const Map& value) {
        Table table;
        for (const auto& [key, item] : value) {
            if constexpr (kNumberKeys)
                table.Set(std::to_string(key), item);
            else
                table.Set(key, item);
        }
        // The entries went in under texts, the number 7 as "7", so the table has to be told that
        // its keys stand for numbers.
        if (kNumberKeys) table.SetNumberKeys();
        return Value::OfTable(std::move(table));
    }
    static Map From(const Value& value) {
        Map result;
        for (const auto& [key, item] : Convert<Table>::From(value)) {
            if constexpr (kNumberKeys) {
                // A single key that can't be read as a Key refuses the whole table. If two texts
                // read as the same number, emplace keeps the first.
                const auto number = ReadNumber<Key>(key);
                if (!number) value.BadCast("a table with whole numbers as keys");
                result.emplace(*number, Convert<T>::From(item));
            } else {
                result.emplace(key, Convert<T>::From(item));
            }
        }
        return result;
    }
    static int Match(const Value& value) { return Convert<Table>::Match(value); }
};
template <class K, class T, class Less>
struct Convert<std::map<K, T, Less>> : ConvertMap<std::map<K, T, Less>> {};
template <class K, class T>
struct Convert<std::unordered_map<K, T>> : ConvertMap<std::unordered_map<K, T>> {};

template <>
struct Convert<std::shared_ptr<ScriptValue>> {
    static Value To(std::shared_ptr<ScriptValue> value) { return Value::OfScript(std::move(value)); }
    static std::shared_ptr<ScriptValue> From(const Value& value) {
        if (!Match(value)) value.BadCast("a script value");
        return value.ScriptShared();
    }
    static int Match(const Value& value) { return value.IsNone() ? 1 : value.RawScript() ? 3 : 0; }
};

// Instances of described classes that are shared with the scripts.
template <class T>
struct Convert<std::shared_ptr<T>, std::enable_if_t<!std::is_base_of_v<ScriptValue, T>>> {
    static Value To(std::shared_ptr<T> value) {
        // Null has to leave before typeid below, which throws when it is given the target of a
        // null pointer.
        if (!value) return {};
        const ClassInfo* type = &ClassOf<T>();
        // A derived object behind a pointer to its base travels under the description of its own
        // class, not that of T.
        if constexpr (std::is_polymorphic_v<T>) type = &DynamicClassOf(typeid(*value));
        return Value::OfInstance(*type, std::move(value));
    }
    static std::shared_ptr<T> From(const Value& value) {
        if (value.IsNone()) return nullptr;
        if (!Match(value)) value.BadCast(ClassOf<std::remove_const_t<T>>());
        return std::static_pointer_cast<T>(value.RawShared());
    }
    static int Match(const Value& value) {
        if (value.IsNone()) return 1;
        // A struct held in place as Plain doesn't fit, since no shared pointer owns it that From
        // could hand out.
        return value.GetKind() == Value::Kind::Instance && InstanceOf(value, ClassOf<T>()) ? 3 : 0;
    }
};

}  // namespace engine
