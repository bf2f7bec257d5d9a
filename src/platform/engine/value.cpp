/*
 * Builds, copies, names and compares the values that pass between client and scripts. Kinds from
 * Text on hold a shared pointer without a type, so the kind alone tells which type to cast back
 * to, and the factories here set both together. Small kinds lie in the value itself and are copied
 * as bytes. Conversions that fail end in the BadCast methods, which word the error with KindName
 * and Describe.
 */
#include "platform/engine/value.h"

#include <cmath>

#include "platform/engine/class.h"

namespace engine {

// make_shared remembers how to destroy a std::string, so the pointer may lose its type in Shared.
// RawText casts back to exactly this type.
Value Value::OfText(std::string text) {
    return Shared(Kind::Text, std::make_shared<std::string>(std::move(text)), nullptr);
}

Value Value::OfList(List list) {
    return Shared(Kind::List, std::make_shared<List>(std::move(list)), nullptr);
}

Value Value::OfNumbers(engine::Numbers numbers) {
    return Shared(Kind::Numbers, std::make_shared<engine::Numbers>(std::move(numbers)), nullptr);
}

// One lambda serves all four vectors of the variant; each number becomes a Value of its own.
List Value::NumbersAsList() const {
    return std::visit([](const auto& numbers) { return List(numbers.begin(), numbers.end()); }, RawNumbers());
}

Value Value::OfTable(Table table) {
    return Shared(Kind::Table, std::make_shared<Table>(std::move(table)), nullptr);
}

// Expects a value that holds nothing yet: what lies in the union is overwritten without being
// destroyed. Assignment therefore goes through a fresh copy.
void Value::Copy(const Value& other) {
    if (other.m_kind >= Kind::Text) {
        // The union's pointer is not alive yet, so it has to be constructed in place; an
        // assignment would first release whatever the bytes happen to say.
        new (&m_shared) std::shared_ptr<void>(other.m_shared);
        m_type = other.m_type;
        m_kind = other.m_kind;
    } else if (other.m_kind == Kind::BorrowedText) {
        // Borrowed characters may be gone before the copy is, so the copy becomes a Text with its
        // own.
        Value owned = OfText(std::string(other.RawText()));
        Take(owned);
    } else {
        m_kind = other.m_kind;
        m_type = other.m_type;
        std::memcpy(m_plain, other.m_plain, kPlainSize);
    }
}

const char* Value::KindName() const {
    switch (m_kind) {
        case Kind::None:
            return "nothing";
        case Kind::Bool:
            return "a boolean";
        case Kind::Integer:
        case Kind::Number:
            return "a number";
        case Kind::BorrowedText:
        case Kind::Text:
            return "a text";
        case Kind::Reference:
            return RawObject() ? RawObject()->Class().Name().c_str() : "a destroyed object";
        case Kind::Plain:
        case Kind::Instance:
            return m_type->Name().c_str();
        case Kind::List:
        case Kind::Numbers:
            return "a list";
        case Kind::Table:
            return "a table";
        case Kind::Script:
            return RawScript()->IsFunction() ? "a function" : "a table";
    }
    return "nothing";
}

// Finer than KindName: integers and other numbers get different names, and a reference whose
// target is gone reads as "none".
std::string Value::TypeName() const {
    switch (m_kind) {
        case Kind::None:
            return "none";
        case Kind::Bool:
            return "bool";
        case Kind::Integer:
            return "int";
        case Kind::Number:
            return "number";
        case Kind::BorrowedText:
        case Kind::Text:
            return "string";
        case Kind::Reference:
            return RawObject() ? RawObject()->Class().Name() : "none";
        case Kind::Plain:
        case Kind::Instance:
            return m_type->Name();
        case Kind::List:
        case Kind::Numbers:
            return "list";
        case Kind::Table:
            return "table";
        case Kind::Script:
            return RawScript()->IsFunction() ? "function" : "table";
    }
    return "none";
}

void Value::BadCast(std::string_view wanted) const {
    std::string text = "expected " + std::string(wanted) + ", got " + KindName();
    // The hint depends on the exact wording "a list". The integer 5 gives "expected a list, got a
    // number; put braces around it: {5}", and a text is put in quotes as well.
    if (wanted == "a list" && (IsText() || IsNumeric()))
        text += "; put braces around it: {" + (IsText() ? "'" + Describe() + "'" : Describe()) + "}";
    throw InvalidCastError(text);
}

void Value::BadCast(const ClassInfo& wanted) const {
    BadCast(wanted.Name());
}

void Value::BadWhole(int bits) const {
    // Fractions, infinities and NaN are no whole numbers and leave here, since BadCast throws.
    // What remains is out of range: 5000000000 for 32 bits is reported as too large.
    if (m_kind == Kind::Number && !(std::isfinite(m_number) && m_number == std::trunc(m_number)))
        BadCast("a whole number");
    throw InvalidCastError(Describe() + " is too large: a whole number of " + std::to_string(bits) +
                           " bits is expected");
}

std::string Value::Describe() const {
    switch (m_kind) {
        case Kind::Bool:
            return RawBool() ? "true" : "false";
        case Kind::Integer:
            return std::to_string(m_integer);
        case Kind::Number:
            return NumberText(m_number);
        case Kind::BorrowedText:
        case Kind::Text:
            return std::string(RawText());
        default:
            return KindName();
    }
}

bool operator==(const Value& a, const Value& b) {
    // Comes first so that a reference to a destroyed object equals nothing, and the later cases
    // see living targets only.
    if (a.IsNone() || b.IsNone()) return a.IsNone() && b.IsNone();
    if (a.IsText() && b.IsText()) return a.RawText() == b.RawText();
    if (a.IsNumeric() && b.IsNumeric()) {
        // Two integers are compared as they are: 9007199254740992 and 9007199254740993 would be
        // the same as doubles.
        if (a.m_kind == b.m_kind && a.m_kind == Value::Kind::Integer) return a.m_integer == b.m_integer;
        return a.As<double>() == b.As<double>();
    }
    auto is_list = [](const Value& value) {
        return value.m_kind == Value::Kind::List || value.m_kind == Value::Kind::Numbers;
    };
    // A List and a Numbers may hold the same items, so they are compared as lists. Other kinds
    // that differ are unequal.
    if (a.m_kind != b.m_kind) return is_list(a) && is_list(b) && a.As<List>() == b.As<List>();
    switch (a.m_kind) {
        case Value::Kind::Bool:
            return a.RawBool() == b.RawBool();
        case Value::Kind::Reference:
            return a.m_handle == b.m_handle;
        case Value::Kind::Plain:
            if (a.m_type != b.m_type) return false;
            if (const auto equality = a.m_type->GetEquality()) return equality(a.m_plain, b.m_plain);
            // Without an equality of its own, a struct is compared byte by byte over the size of
            // its class.
            return std::memcmp(a.m_plain, b.m_plain, a.m_type->Size()) == 0;
        case Value::Kind::Script:
            return a.RawScript()->Same(*b.RawScript());
        case Value::Kind::List:
            return a.RawList() == b.RawList();
        case Value::Kind::Numbers:
            return a.RawNumbers() == b.RawNumbers();
        default:
            // Tables and instances are equal only when they share the same object; two tables with
            // the same entries, made apart, differ.
            return a.m_shared == b.m_shared;
    }
}

const Value& Table::operator[](std::string_view key) const {
    // Lives until the program ends, so a reference to it for a missing key stays valid.
    static const Value none;
    auto found = m_entries.find(key);
    return found == m_entries.end() ? none : found->second;
}

// An entry that exists keeps its place in the map, so references to it stay valid and show the new
// value.
Value& Table::Set(std::string_view key, Value value) {
    auto found = m_entries.find(key);
    if (found == m_entries.end()) return m_entries.emplace(key, std::move(value)).first->second;
    return found->second = std::move(value);
}

bool Table::Remove(std::string_view key) {
    auto found = m_entries.find(key);
    if (found == m_entries.end()) return false;
    m_entries.erase(found);
    return true;
}

}  // namespace engine
