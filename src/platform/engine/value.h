#pragma once

#include <cstring>
#include <functional>
#include <map>
#include <memory>
#include <new>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "platform/engine/reference.h"
#include "platform/system/error.h"

namespace engine {

class Value;
class Table;
using List = std::vector<Value>;
using Arguments = std::vector<Value>;

// A function, table or other thing of the scripts that client code holds on to. It knows whether its
// script state is still open; after that it reads as nothing, and calls do nothing but warn. Functions of the
// client travel to scripts as one too.
class ScriptValue {
  public:
    virtual ~ScriptValue() = default;
    virtual bool IsOpen() const = 0;
    virtual bool IsFunction() const = 0;
    virtual bool IsTable() const = 0;
    virtual bool Same(const ScriptValue& other) const = 0;
    virtual size_t Hash() const { return 0; }  // equal for values that are Same
    // What tells one function of the client from another; none for everything that scripts have made.
    virtual const void* ClientIdentity() const { return nullptr; }
    // Raises ScriptError when the function fails.
    virtual List Call(const Value* arguments, size_t count) = 0;
    virtual Table ToTable() const = 0;  // keys become text
    virtual List ToList() const = 0;    // 1 to n
    // The same where every item is a number, or a text that reads as one, handed over in runs; false at the
    // first that is none.
    using TakeNumbers = std::function<void(const double* run, size_t size, size_t total)>;
    virtual bool ToNumbers(const TakeNumbers& take) const = 0;
    virtual Value Get(
        std::string_view key) const = 0;  // of a table, inherited entries too; none when missing
};

// Many numbers of one kind in one piece: what a list of numbers is on its way to the scripts.
using Numbers =
    std::variant<std::vector<int32_t>, std::vector<int64_t>, std::vector<float>, std::vector<double>>;

// How a C++ type travels in a Value; specialised in convert.h and by described classes.
template <class T, class = void>
struct Convert;

// Any value: what the message bus carries, what scripts pass, what templates store. It owns what it holds,
// except while it is an argument on its way from a script into a call: that text is borrowed, and only copies
// of it own their characters.
class Value {
  public:
    enum class Kind : uint8_t {
        None,
        Bool,
        Integer,
        Number,
        BorrowedText,
        Reference,  // a scene object, component or asset
        Plain,      // a small described struct, held in place
        // From here on the value shares what it holds.
        Text,
        List,
        Numbers,
        Table,
        Instance,  // of a described class
        Script,
    };

    Value() {}
    Value(std::nullptr_t) {}
    Value(const Value& other) : m_kind(Kind::None) { Copy(other); }
    Value(Value&& other) noexcept { Take(other); }
    ~Value() {
        if (m_kind >= Kind::Text) m_shared.~shared_ptr();
    }
    Value& operator=(const Value& other) {
        Value copy(other);  // the other may be part of what this value lets go
        return *this = std::move(copy);
    }
    Value& operator=(Value&& other) noexcept {
        Value taken(std::move(other));
        this->~Value();
        Take(taken);
        return *this;
    }

    template <class T>
    requires(!std::is_same_v<std::remove_cvref_t<T>, Value> &&
             !std::is_same_v<std::remove_cvref_t<T>, std::nullptr_t>) Value(T&& value)
        : Value(Convert<std::decay_t<T>>::To(std::forward<T>(value))) {}

    static Value OfBool(bool value) {
        Value result;
        result.m_kind = Kind::Bool;
        result.m_integer = value;
        return result;
    }
    static Value OfInteger(int64_t value) {
        Value result;
        result.m_kind = Kind::Integer;
        result.m_integer = value;
        return result;
    }
    static Value OfNumber(double value) {
        Value result;
        result.m_kind = Kind::Number;
        result.m_number = value;
        return result;
    }
    static Value Borrow(std::string_view text) {
        Value result;
        result.m_kind = Kind::BorrowedText;
        result.m_text = text.data();
        result.m_length = text.size();
        return result;
    }
    static Value OfText(std::string text);
    static Value OfReference(Handle handle) {
        Value result;
        if (Object::Find(handle)) {
            result.m_kind = Kind::Reference;
            result.m_handle = handle;
        }
        return result;
    }
    static Value OfPlain(const ClassInfo& type, const void* data, size_t size) {
        Value result;
        result.m_kind = Kind::Plain;
        result.m_type = &type;
        std::memcpy(result.m_plain, data, size);
        return result;
    }
    static Value OfInstance(const ClassInfo& type, std::shared_ptr<void> instance) {
        if (!instance) return {};
        return Shared(Kind::Instance, std::move(instance), &type);
    }
    static Value OfScript(std::shared_ptr<ScriptValue> script) {
        if (!script) return {};
        return Shared(Kind::Script, std::move(script), nullptr);
    }
    static Value OfList(List list);
    static Value OfNumbers(engine::Numbers numbers);
    static Value OfTable(Table table);

    Kind GetKind() const { return m_kind; }
    // None, or a reference whose target is gone.
    bool IsNone() const {
        return m_kind == Kind::None || (m_kind == Kind::Reference && !Object::Find(m_handle));
    }
    explicit operator bool() const { return !IsNone(); }
    bool IsText() const { return m_kind == Kind::Text || m_kind == Kind::BorrowedText; }
    bool IsNumeric() const { return m_kind == Kind::Integer || m_kind == Kind::Number; }

    // The named type, or InvalidCastError. None gives "nothing" where the type has one.
    template <class T>
    T As() const {
        return Convert<T>::From(*this);
    }
    template <class T>
    bool Is() const {
        return Convert<T>::Match(*this) > 0;
    }
    template <class T>
    T Or(T fallback) const {
        return Is<T>() && !IsNone() ? As<T>() : fallback;
    }

    // What a log line shows.
    std::string Describe() const;
    const char* KindName() const;
    // The name of the type alone: "bool", "int", "number", "string", "list", "table", "function", or the
    // class.
    std::string TypeName() const;
    [[noreturn]] void BadCast(std::string_view wanted) const;
    [[noreturn]] void BadCast(const ClassInfo& wanted) const;
    // For a number where a whole number of so many bits is wanted.
    [[noreturn]] void BadWhole(int bits) const;

    friend bool operator==(const Value& a, const Value& b);

    // For conversions. Each is valid only for its kind.
    bool RawBool() const { return m_integer != 0; }
    int64_t RawInteger() const { return m_integer; }
    double RawNumber() const { return m_number; }
    std::string_view RawText() const {
        if (m_kind == Kind::BorrowedText) return {m_text, m_length};
        return *static_cast<const std::string*>(m_shared.get());
    }
    Handle RawHandle() const { return m_handle; }
    Object* RawObject() const { return m_kind == Kind::Reference ? Object::Find(m_handle) : nullptr; }
    const ClassInfo* RawType() const { return m_type; }
    void* RawPlain() const { return const_cast<unsigned char*>(m_plain); }
    const std::shared_ptr<void>& RawShared() const { return m_shared; }
    ScriptValue* RawScript() const {
        return m_kind == Kind::Script ? static_cast<ScriptValue*>(m_shared.get()) : nullptr;
    }
    std::shared_ptr<ScriptValue> ScriptShared() const {
        return m_kind == Kind::Script ? std::static_pointer_cast<ScriptValue>(m_shared) : nullptr;
    }
    const engine::Numbers& RawNumbers() const { return *static_cast<const engine::Numbers*>(m_shared.get()); }
    List NumbersAsList() const;
    const List& RawList() const { return *static_cast<const List*>(m_shared.get()); }
    const Table& RawTable() const { return *static_cast<const Table*>(m_shared.get()); }

    static constexpr size_t kPlainSize = 16;

  private:
    static Value Shared(Kind kind, std::shared_ptr<void> shared, const ClassInfo* type) {
        Value result;
        new (&result.m_shared) std::shared_ptr<void>(std::move(shared));
        result.m_kind = kind;
        result.m_type = type;
        return result;
    }
    void Copy(const Value& other);
    void Take(Value& other) noexcept {
        m_kind = other.m_kind;
        m_type = other.m_type;
        if (m_kind >= Kind::Text) {
            new (&m_shared) std::shared_ptr<void>(std::move(other.m_shared));
            other.m_shared.~shared_ptr();
            other.m_kind = Kind::None;
        } else {
            std::memcpy(m_plain, other.m_plain, kPlainSize);
        }
    }

    Kind m_kind = Kind::None;
    union {
        const ClassInfo* m_type = nullptr;
        size_t m_length;
    };
    union {
        int64_t m_integer = 0;
        double m_number;
        const char* m_text;
        Handle m_handle;
        std::shared_ptr<void> m_shared;
        alignas(8) unsigned char m_plain[kPlainSize];
    };
};

// Named values: bus payloads, parameters of steps. A missing key reads as none.
class Table {
  public:
    Table() = default;
    Table(std::initializer_list<std::pair<const std::string, Value>> entries) : m_entries(entries) {}

    const Value& operator[](std::string_view key) const;
    Value& Set(std::string_view key, Value value);
    bool Has(std::string_view key) const { return m_entries.find(key) != m_entries.end(); }
    bool Remove(std::string_view key);
    void Clear() { m_entries.clear(); }
    // Scripts get and give the keys as numbers.
    bool HasNumberKeys() const { return m_number_keys; }
    void SetNumberKeys() { m_number_keys = true; }
    size_t Size() const { return m_entries.size(); }
    bool Empty() const { return m_entries.empty(); }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

    // The entry as T; InvalidCastError, naming the key, when it is another kind.
    template <class T>
    T Get(std::string_view key) const {
        const Value& value = (*this)[key];
        if (!value.Is<T>()) throw InvalidCastError("\"" + std::string(key) + "\" holds " + value.KindName());
        return value.As<T>();
    }

  private:
    std::map<std::string, Value, std::less<>> m_entries;
    bool m_number_keys = false;
};

}  // namespace engine

#include "platform/engine/convert.h"
