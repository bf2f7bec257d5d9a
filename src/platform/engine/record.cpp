/*
 * Turns described structs into JSON text and back. For writing, WriteFields and Write call each
 * other down through nested structs, lists and tables, all appending to one string. For reading,
 * the text is parsed to Json, ToValue turns that into a Value tree, and FillFields moves the tree
 * into the record.
 */
#include "platform/engine/record.h"

#include <charconv>

#include "platform/engine/json_value.h"

namespace engine {
namespace {

void Write(const Value& value, std::string& out, int depth);

void WriteText(std::string_view text, std::string& out) {
    out += WriteJson(Json::NewString(text));
}

void WriteNumber(double number, std::string& out) {
    if (!std::isfinite(number)) number = 0;  // JSON has no other numbers
    char digits[40];
    // A float is written as short as a float can be.
    auto narrow = static_cast<float>(number);
    // A float 0.1 widened to double is 0.10000000149011612; it survives the way back to float
    // unchanged, so it is written as 0.1. A double that would lose digits as a float keeps all it
    // needs.
    auto end = narrow == number ? std::to_chars(digits, std::end(digits), narrow)
                                : std::to_chars(digits, std::end(digits), number);
    out.append(digits, end.ptr);
}

void WriteFields(const ClassInfo& type, const void* record, std::string& out, int depth) {
    out += '{';
    for (const Property* field : type.AllStored()) {
        // A comma is due unless the brace was just opened. This test is enough because no written
        // value ends in an opening brace: even a text ends in its quote.
        if (out.back() != '{') out += ',';
        WriteText(field->name, out);
        out += ':';
        Write(field->get(*field, record), out, depth);
    }
    out += '}';
}

void Write(const Value& value, std::string& out, int depth) {
    // A record that reaches itself again would otherwise recurse until the stack ran out.
    if (depth > kDeepestJson) throw ArgumentError("a record this deep must hold itself");
    switch (value.GetKind()) {
        case Value::Kind::Bool:
            out += value.RawBool() ? "true" : "false";
            break;
        case Value::Kind::Integer:
            out += std::to_string(value.RawInteger());
            break;
        case Value::Kind::Number:
            WriteNumber(value.RawNumber(), out);
            break;
        case Value::Kind::Text:
        case Value::Kind::BorrowedText:
            WriteText(value.RawText(), out);
            break;
        case Value::Kind::Plain:
        case Value::Kind::Instance:
            WriteFields(*value.RawType(), InstanceOf(value, *value.RawType()), out, depth + 1);
            break;
        case Value::Kind::List:
            out += '[';
            for (const Value& item : value.RawList()) {
                if (out.back() != '[') out += ',';
                Write(item, out, depth + 1);
            }
            out += ']';
            break;
        case Value::Kind::Numbers:
            // The same depth is passed on, since this only changes the form of the list; the List
            // case counts the level.
            Write(Value::OfList(value.NumbersAsList()), out, depth);
            break;
        case Value::Kind::Table:
            out += '{';
            for (const auto& [key, item] : value.RawTable()) {
                if (out.back() != '{') out += ',';
                WriteText(key, out);
                out += ':';
                Write(item, out, depth + 1);
            }
            out += '}';
            break;
        default:
            out += "null";
    }
}

}  // namespace

std::string WriteRecord(const ClassInfo& type, const void* record) {
    std::string text;
    WriteFields(type, record, text, 0);
    return text;
}

void ReadRecord(const ClassInfo& type, void* record, std::string_view text) {
    Json json;
    try {
        // Parsing and conversion are over before FillFields begins, so text that fails in either
        // leaves the record untouched. The type's name is put in front to tell which record the
        // bad text was meant for.
        json = ReadJson(text);
    } catch (const InputOutputError& error) {
        throw InputOutputError(type.Name() + ": " + error.what());
    }
    if (!json.IsTable()) throw InputOutputError(type.Name() + ": no JSON object");
    FillFields(type, record, ToValue(json));
}

Value ToValue(const Json& json, const JsonSpecial& special, int depth) {
    if (depth > kDeepestJson) throw InputOutputError("too deep");
    using TinyJSON::Kind;
    switch (json.GetKind()) {
        case Kind::NONE:
        case Kind::NIL:
            return {};
        case Kind::BOOLEAN:
            return json.AsBool();
        case Kind::DOUBLE:
            return json.AsNumber();
        case Kind::STRING:
            return json.AsString();
        case Kind::ARRAY: {
            List list;
            for (const Json& item : json.AsArray())
                list.push_back(ToValue(item, special, depth + 1));
            return list;
        }
        case Kind::TABLE: {
            // The hook sees each table before its content is converted. If it returns a value,
            // that stands for the whole table and nothing inside is visited; otherwise the table
            // is converted as usual.
            if (special)
                if (std::optional<Value> value = special(json)) return *value;
            Table table;
            for (const auto& [key, item] : json.AsTable())
                table.Set(key, ToValue(item, special, depth + 1));
            return table;
        }
        default:
            return json.AsLong();
    }
}

}  // namespace engine
