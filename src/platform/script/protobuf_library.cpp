// pb.load(schema[, name])      .proto text or a compiled descriptor set; raises an error when it is bad
// pb.encode(type, table)       bytes; what the message can't hold is an error
// pb.decode(type, bytes)       table with the fields that are set; repeated fields are lists, maps are tables
//
// A few bytes of a schema or a message can stand for gigabytes, and nothing can interrupt the library: so
// both are measured beforehand.

#include <google/protobuf/arena.h>
#include <google/protobuf/compiler/parser.h>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/io/tokenizer.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>

#include <algorithm>
#include <cmath>
#include <new>

#include "platform/script/held_value.h"
#include "platform/script/libraries.h"

namespace engine {
namespace {

namespace pb = google::protobuf;

// One limit for three counts: open braces in a schema, dots in one dotted name, and the levels of
// Fill, which start at 0. A count of 100 still passes, 101 is refused.
constexpr int kDeepest = 100;
constexpr size_t kLongestSchema = 512 << 10;
constexpr size_t kMostSchemas = 64 << 20;  // as measured below, all together
constexpr size_t kMostTypes = 20'000;      // types that lead to each other are followed by recursion
constexpr size_t kMostMemory = 128 << 20;  // of one message

// The parser recurses for each brace. Braces in comments and strings don't count.
bool IsTooDeep(const std::string& schema) {
    struct : pb::io::ErrorCollector {
        void AddError(int, int, const std::string&) override {}
    } errors;  // the parser will find them again
    pb::io::ArrayInputStream input(schema.data(), static_cast<int>(schema.size()));
    pb::io::Tokenizer tokens(&input, &errors);
    int depth = 0;
    int parts = 0;  // of one name
    while (tokens.Next()) {
        const std::string& token = tokens.current().text;
        if (token == "{") ++depth;
        if (token == "}") --depth;
        // Identifiers leave the count as it is and a symbol other than a dot clears it, so the
        // tokens of "a.b.c;" give 0, 1, 1, 2, 2, 0.
        parts = token == "."                                              ? parts + 1
                : tokens.current().type == pb::io::Tokenizer::TYPE_SYMBOL ? 0
                                                                          : parts;
        if (std::max(depth, parts) > kDeepest) return true;
    }
    return false;
}

// Estimates what a schema costs in time and memory: each name is stored with its full scope and looked up
// from the inside out, and ranges are compared pairwise.
class Measure {
  public:
    // Scope is the length of the enclosing name, depth the number of scopes that a lookup may have
    // to try. Nothing needs to be resolved yet, so this can run before the pool builds the file.
    void Add(const pb::FileDescriptorProto& file) {
        const size_t scope = file.package().size();
        AddAll(file.message_type(), scope, 1);
        AddAll(file.enum_type(), scope, 1);
        AddAll(file.extension(), scope, 1);
        for (const auto& service : file.service())
            AddAll(service.method(), scope + service.name().size(), 2);
    }
    size_t Cost() const { return m_cost; }
    size_t Types() const { return m_types; }

  private:
    static constexpr size_t kEach = 200;

    template <class All>
    void AddAll(const All& all, size_t scope, size_t depth) {
        for (const auto& one : all) {
            // In package "game", with scope 4, a message "Item" costs 200 + 4 + 4 * 4 = 220. Its
            // members get the scope 4 + 4 + 1 = 9, the last 1 being the dot, so a field "id" costs
            // 200 + 9 + 4 * 2 = 217 before its type is looked at.
            m_cost += kEach + scope + 4 * one.name().size();
            Add(one, scope + one.name().size() + 1, depth);
        }
    }
    void Add(const pb::DescriptorProto& type, size_t scope, size_t depth) {
        ++m_types;
        const auto ranges = static_cast<size_t>(type.extension_range_size() + type.reserved_range_size());
        // Grows with the square of the ranges: 10 ranges and 50 fields add 10 * (10 + 50) = 600,
        // but 1,000 ranges without a field add 1,000,000.
        m_cost += ranges * (ranges + static_cast<size_t>(type.field_size()));
        AddAll(type.field(), scope, depth + 1);
        AddAll(type.extension(), scope, depth + 1);
        AddAll(type.nested_type(), scope, depth + 1);
        AddAll(type.enum_type(), scope, depth + 1);
        m_cost += static_cast<size_t>(type.oneof_decl_size()) * (kEach + scope);
    }
    void Add(const pb::EnumDescriptorProto& type, size_t scope, size_t) {
        const auto ranges = static_cast<size_t>(type.reserved_range_size());
        m_cost += ranges * (ranges + static_cast<size_t>(type.value_size()));
        for (const auto& value : type.value())
            m_cost += kEach + scope + 4 * value.name().size();
    }
    void Add(const pb::FieldDescriptorProto& field, size_t scope, size_t depth) {
        m_cost += field.type_name().size() + field.default_value().size();
        // A named type is searched for scope by scope, and each step is charged with the scope's
        // length: depth 2 and scope 12 add 24. Scalar types have no name to look up and add
        // nothing here.
        if (!field.type_name().empty()) m_cost += depth * scope;
    }
    // Twice, because a method names two types, its input and its output.
    void Add(const pb::MethodDescriptorProto&, size_t scope, size_t depth) { m_cost += 2 * depth * scope; }

    size_t m_cost = 0;
    size_t m_types = 0;
};

// An arena for one message; raises an error when the message exceeds kMostMemory.
class Room {
  public:
    Room() : m_arena(Options()) {}
    // The message and its submessages belong to the arena: nobody deletes them, and they must not
    // be used after the Room has ended.
    pb::Message& New(const pb::Message& prototype) { return *prototype.New(&m_arena); }
    // Counts bytes; also called for strings, which lie outside the arena.
    static void Take(size_t bytes) {
        s_taken += bytes;
        if (s_taken > kMostMemory) throw ScriptError("the message is too large");
    }

  private:
    static pb::ArenaOptions Options() {
        s_taken = 0;  // before the arena takes its first block
        pb::ArenaOptions options;
        options.block_alloc = [](size_t size) {
            Take(size);
            return ::operator new(size);
        };
        options.block_dealloc = [](void* block, size_t) { ::operator delete(block); };
        return options;
    }
    // Static because the arena takes its callbacks as plain function pointers, which carry no
    // context. Making a Room sets the count back to 0, so there may be only one at a time; Encode
    // and Decode make one for the length of a call.
    static inline size_t s_taken = 0;
    pb::Arena m_arena;
};

// What the functions of one library table share. The factory works with the pool's descriptors, so
// it is declared after the pool and thereby destroyed before it. The totals grow with each file
// that is built, as built files stay in the pool.
struct Schemas {
    size_t cost = 0;
    size_t types = 0;
    pb::DescriptorPool pool;
    pb::DynamicMessageFactory factory{&pool};

    const pb::Message& Prototype(const std::string& type) {
        const pb::Descriptor* descriptor = pool.FindMessageTypeByName(type);
        if (!descriptor) throw ScriptError("no message type \"" + type + "\"");
        return *factory.GetPrototype(descriptor);
    }
};

class Errors : public pb::io::ErrorCollector, public pb::DescriptorPool::ErrorCollector {
  public:
    void AddError(int line, int column, const std::string& message) override {
        text += (text.empty() ? "" : "; ") + std::to_string(line + 1) + ":" + std::to_string(column + 1) +
                ": " + message;
    }
    void AddError(const std::string&, const std::string& element, const pb::Message*, ErrorLocation,
                  const std::string& message) override {
        text += (text.empty() ? "" : "; ") + element + ": " + message;
    }
    std::string text;
};

// Brings both forms of schema into a FileDescriptorSet first, so that one loop measures and builds
// them. If a file of a set fails, those built before it stay in the pool with their cost counted,
// and a second attempt skips them.
void Load(Schemas& schemas, std::string_view source, const std::string& name) {
    if (source.size() > kLongestSchema) throw ScriptError("schema too long");
    Errors errors;
    pb::FileDescriptorSet set;
    // A descriptor set may contain these words as names, so its first byte is looked at too. A
    // text that starts with a line break is therefore tried as a set first, and goes on to the
    // parser when that fails.
    bool text =
        source.find("message") != std::string_view::npos || source.find("enum") != std::string_view::npos;
    // A descriptor set begins with the tag and length of its first file.
    if (!text || source.substr(0, 1) == "\n") {
        // A failed parse can leave some files behind; clearing them sends the source on to the
        // text branch below.
        if (!set.ParseFromArray(source.data(), static_cast<int>(source.size()))) set.Clear();
    }
    if (set.file_size() == 0) {
        // Scripts write the older syntax, mostly without saying so.
        std::string schema(source);
        // Put in without a line break, so that the line numbers in error messages still match the
        // script's text.
        if (schema.find("syntax") == std::string::npos) schema.insert(0, "syntax = \"proto2\"; ");
        if (IsTooDeep(schema)) throw ScriptError("schema nested too deep");
        pb::io::ArrayInputStream input(schema.data(), static_cast<int>(schema.size()));
        pb::io::Tokenizer tokenizer(&input, &errors);
        pb::compiler::Parser parser;
        parser.RecordErrorsTo(&errors);
        if (!parser.Parse(&tokenizer, set.add_file()) || !errors.text.empty())
            throw ScriptError("schema: " + errors.text);
        // The parser sets no name, but the pool files a schema under it, and imports refer to it.
        set.mutable_file(0)->set_name(name);
    }
    // The pool wants a file's imports to be there already, so a set has to list imported files
    // first, and a text schema has to be loaded after what it imports.
    for (const pb::FileDescriptorProto& file : set.file()) {
        // The name alone decides: other contents under a loaded name are skipped without an error,
        // so a changed schema needs a new name.
        if (schemas.pool.FindFileByName(file.name())) continue;  // loaded before
        Measure measure;
        measure.Add(file);
        // Has to come before the build, which is the costly step, and includes what earlier loads
        // have cost.
        if (schemas.cost + measure.Cost() > kMostSchemas || schemas.types + measure.Types() > kMostTypes)
            throw ScriptError("schemas too large");
        if (!schemas.pool.BuildFileCollectingErrors(file, &errors))
            throw ScriptError("schema: " + errors.text);
        // Charged after a successful build, so that a rejected schema doesn't use up the limits.
        schemas.cost += measure.Cost();
        schemas.types += measure.Types();
    }
}

[[noreturn]] void Misfit(const pb::FieldDescriptor& field, const Value& value) {
    throw ScriptError("field \"" + field.full_name() + "\" can't hold " + value.KindName());
}

void Fill(pb::Message& message, const Value& source, int depth);

void SetField(pb::Message& message, const pb::FieldDescriptor& field, const Value& value, int depth) {
    const pb::Reflection& reflection = *message.GetReflection();
    bool many = field.is_repeated();
    auto put = [&](auto set, auto add, auto item) {
        many ? (reflection.*add)(&message, &field, item) : (reflection.*set)(&message, &field, item);
    };
    try {
        switch (field.cpp_type()) {
            using Field = pb::FieldDescriptor;
            using R = pb::Reflection;
            case Field::CPPTYPE_INT32:
                put(&R::SetInt32, &R::AddInt32, value.As<int32_t>());
                break;
            case Field::CPPTYPE_INT64:
                put(&R::SetInt64, &R::AddInt64, value.As<int64_t>());
                break;
            case Field::CPPTYPE_UINT32:
                put(&R::SetUInt32, &R::AddUInt32, value.As<uint32_t>());
                break;
            case Field::CPPTYPE_UINT64:
                put(&R::SetUInt64, &R::AddUInt64, value.As<uint64_t>());
                break;
            case Field::CPPTYPE_DOUBLE:
                put(&R::SetDouble, &R::AddDouble, value.As<double>());
                break;
            case Field::CPPTYPE_FLOAT:
                put(&R::SetFloat, &R::AddFloat, value.As<float>());
                break;
            case Field::CPPTYPE_BOOL:
                put(&R::SetBool, &R::AddBool, value.As<bool>());
                break;
            case Field::CPPTYPE_ENUM: {
                const pb::EnumValueDescriptor* named =
                    value.IsText() ? field.enum_type()->FindValueByName(value.As<std::string>())
                                   : field.enum_type()->FindValueByNumber(value.As<int>());
                // Unknown numbers are kept where the message type allows them, as in proto3. An
                // unknown name stays an error, since it gives no number to store.
                if (!named && !value.IsText() && reflection.SupportsUnknownEnumValues()) {
                    put(&R::SetEnumValue, &R::AddEnumValue, value.As<int>());
                    break;
                }
                if (!named) Misfit(field, value);
                put(&R::SetEnum, &R::AddEnum, named);
                break;
            }
            case Field::CPPTYPE_STRING: {
                if (!value.IsText()) Misfit(field, value);
                // Covers fields of type string and bytes. Counting first means that a text beyond
                // the limit is refused before it is copied.
                Room::Take(value.RawText().size());
                std::string text(value.RawText());
                many ? reflection.AddString(&message, &field, text)
                     : reflection.SetString(&message, &field, text);
                break;
            }
            case Field::CPPTYPE_MESSAGE:
                // Asking for the submessage already marks it as set, so an empty table gives a
                // message that is present but empty.
                Fill(many ? *reflection.AddMessage(&message, &field)
                          : *reflection.MutableMessage(&message, &field),
                     value, depth + 1);
                break;
        }
    } catch (const InvalidCastError&) {
        Misfit(field, value);
    }
}

using Entries = std::vector<std::pair<Value, Value>>;

// Every entry of a script's table, whatever its key is.
std::optional<Entries> EntriesOf(const Value& table) {
    auto* held = dynamic_cast<HeldValue*>(table.RawScript());
    if (!held || !held->IsTable()) return std::nullopt;
    return held->Entries();
}

// Lists are tables whose keys are 1 to n.
void FillList(pb::Message& message, const pb::FieldDescriptor& field, Entries entries, int depth) {
    const auto place = [](const auto& entry) {
        return entry.first.GetKind() == Value::Kind::Number ? entry.first.RawNumber() : 0;
    };
    std::sort(entries.begin(), entries.end(),
              [&](const auto& a, const auto& b) { return place(a) < place(b); });
    for (size_t i = 0; i < entries.size(); ++i) {
        if (place(entries[i]) != static_cast<double>(i + 1))
            throw ScriptError("field \"" + field.full_name() + "\" needs a list; there is a key \"" +
                              entries[i].first.Describe() + "\" where " + std::to_string(i + 1) +
                              " is expected");
        SetField(message, field, entries[i].second, depth);
    }
}

// Decoding gives integer keys beyond 2^53 as texts, so keys are accepted as texts.
Value KeyOf(const Value& key, const pb::FieldDescriptor& field) {
    // Work is needed only for a text where the field isn't a string: "42" becomes the integer 42
    // for an integer key, "true" the boolean for a bool key. What can't be read is returned
    // unchanged, and SetField judges it.
    if (!key.IsText() || field.cpp_type() == pb::FieldDescriptor::CPPTYPE_STRING) return key;
    if (field.cpp_type() == pb::FieldDescriptor::CPPTYPE_BOOL) {
        if (key.RawText() == "true") return Value(true);
        if (key.RawText() == "false") return Value(false);
        return key;
    }
    const auto number = ReadNumber<int64_t>(key.RawText());
    return number ? Value::OfInteger(*number) : key;
}

// Reflection shows a map as a repeated field of entry messages, each with a key and a value. The
// entry takes a level of its own: below a message at depth 3, message values of a map are filled
// at depth 5, those of a list at depth 4.
void FillMap(pb::Message& message, const pb::FieldDescriptor& field, const Entries& entries, int depth) {
    const pb::FieldDescriptor& key_field = *field.message_type()->map_key();
    for (const auto& [key, value] : entries) {
        pb::Message& entry = *message.GetReflection()->AddMessage(&message, &field);
        SetField(entry, key_field, KeyOf(key, key_field), depth + 1);
        SetField(entry, *field.message_type()->map_value(), value, depth + 1);
    }
}

void Fill(pb::Message& message, const Value& source, int depth) {
    // Also stops a table that contains itself, which a recursive message type would otherwise
    // follow without end.
    if (depth > kDeepest) throw ScriptError("message nested too deep");
    const auto entries = EntriesOf(source);
    if (!entries) throw ScriptError(message.GetTypeName() + " needs a table");
    for (const auto& [name, value] : *entries) {
        const pb::FieldDescriptor* field =
            name.IsText() ? message.GetDescriptor()->FindFieldByName(std::string(name.RawText())) : nullptr;
        if (!field) throw ScriptError(message.GetTypeName() + " has no field \"" + name.Describe() + "\"");
        if (!field->is_repeated()) {
            SetField(message, *field, value, depth);
            continue;
        }
        auto items = EntriesOf(value);
        if (!items) Misfit(*field, value);
        if (field->is_map())
            FillMap(message, *field, *items, depth);
        else
            FillList(message, *field, std::move(*items), depth);
    }
}

Value Read(lua_State* L, const pb::Message& message);

// A negative index reads a singular field, others an item of a repeated one. A singular field that
// isn't set reads as its default, so a map entry that lacks its key or value still yields one.
Value FieldOf(lua_State* L, const pb::Message& message, const pb::FieldDescriptor& field, int index) {
    const pb::Reflection& reflection = *message.GetReflection();
    auto take = [&](auto get, auto get_at) {
        return index < 0 ? Value((reflection.*get)(message, &field))
                         : Value((reflection.*get_at)(message, &field, index));
    };
    switch (field.cpp_type()) {
        using Field = pb::FieldDescriptor;
        using R = pb::Reflection;
        case Field::CPPTYPE_INT32:
            return take(&R::GetInt32, &R::GetRepeatedInt32);
        case Field::CPPTYPE_INT64:
            return take(&R::GetInt64, &R::GetRepeatedInt64);
        case Field::CPPTYPE_UINT32:
            return take(&R::GetUInt32, &R::GetRepeatedUInt32);
        case Field::CPPTYPE_UINT64:
            return take(&R::GetUInt64, &R::GetRepeatedUInt64);
        case Field::CPPTYPE_DOUBLE:
            return take(&R::GetDouble, &R::GetRepeatedDouble);
        case Field::CPPTYPE_FLOAT:
            return take(&R::GetFloat, &R::GetRepeatedFloat);
        case Field::CPPTYPE_BOOL:
            return take(&R::GetBool, &R::GetRepeatedBool);
        // Gives the number, not the name, which also works for numbers that the enum doesn't
        // define. SetField accepts numbers as well as names.
        case Field::CPPTYPE_ENUM:
            return take(&R::GetEnumValue, &R::GetRepeatedEnumValue);
        case Field::CPPTYPE_STRING:
            return take(&R::GetString, &R::GetRepeatedString);
        case Field::CPPTYPE_MESSAGE:
            return Read(L, index < 0 ? reflection.GetMessage(message, &field)
                                     : reflection.GetRepeatedMessage(message, &field, index));
    }
    return {};
}

// The client's own tables have no keys that are booleans, so this one is the script's from the start.
Value ReadSwitches(lua_State* L, const pb::Message& message, const pb::FieldDescriptor& field) {
    lua_newtable(L);
    for (int i = 0; i < message.GetReflection()->FieldSize(message, &field); ++i) {
        const pb::Message& entry = message.GetReflection()->GetRepeatedMessage(message, &field, i);
        PushValue(L, FieldOf(L, entry, *field.message_type()->map_key(), -1));
        PushValue(L, FieldOf(L, entry, *field.message_type()->map_value(), -1));
        lua_rawset(L, -3);
    }
    // Has to be taken before the pop, while the stack still keeps the table from the collector.
    Value table = ToValue(L, -1);
    lua_pop(L, 1);
    return table;
}

Value ReadMap(lua_State* L, const pb::Message& message, const pb::FieldDescriptor& field) {
    const pb::FieldDescriptor& key_field = *field.message_type()->map_key();
    if (key_field.cpp_type() == pb::FieldDescriptor::CPPTYPE_BOOL) return ReadSwitches(L, message, field);
    Table table;
    if (key_field.cpp_type() != pb::FieldDescriptor::CPPTYPE_STRING) table.SetNumberKeys();
    for (int i = 0; i < message.GetReflection()->FieldSize(message, &field); ++i) {
        const pb::Message& entry = message.GetReflection()->GetRepeatedMessage(message, &field, i);
        table.Set(FieldOf(L, entry, key_field, -1).Describe(),
                  FieldOf(L, entry, *field.message_type()->map_value(), -1));
    }
    return Value(std::move(table));
}

// Repeated fields and maps appear even when empty, so scripts can loop over them without asking; a
// singular field that isn't set is left out. The recursion has no count of its own: protobuf's
// parser, which Decode runs first, refuses messages nested beyond its own limit.
Value Read(lua_State* L, const pb::Message& message) {
    Table table;
    const pb::Reflection& reflection = *message.GetReflection();
    for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
        const pb::FieldDescriptor& field = *message.GetDescriptor()->field(i);
        // Has to be asked first, because a map counts as repeated too.
        if (field.is_map()) {
            table.Set(field.name(), ReadMap(L, message, field));
        } else if (field.is_repeated()) {
            List list;
            for (int j = 0; j < reflection.FieldSize(message, &field); ++j)
                list.push_back(FieldOf(L, message, field, j));
            table.Set(field.name(), std::move(list));
        } else if (reflection.HasField(message, &field)) {
            table.Set(field.name(), FieldOf(L, message, field, -1));
        }
    }
    return Value(std::move(table));
}

Schemas& SchemasOf(lua_State* L) {
    return **static_cast<Schemas**>(lua_touserdata(L, lua_upvalueindex(1)));
}

// The work may raise anything; Lua's error is raised where nothing is left to end.
template <class Work>
int Run(lua_State* L, Work work) {
    try {
        CalledFrom from(L);
        PushValue(L, work(SchemasOf(L)));
        return 1;
    } catch (const std::exception& error) {
        lua_pushstring(L, error.what());
    }
    return -1;
}

// The view points into Lua's own string and holds while the argument stays on the stack. A number
// is turned into a text in place, and zero bytes count as content, which encoded messages need.
std::string_view TextAt(lua_State* L, int index) {
    size_t length = 0;
    const char* text = lua_tolstring(L, index, &length);
    if (!text) throw ScriptError("argument " + std::to_string(index) + " must be a string");
    return {text, length};
}

int LoadSchema(lua_State* L) {
    int count = Run(L, [&](Schemas& schemas) {
        // Without a name, the length and hash of the text make one. Loading the same text again
        // then finds it in the pool and builds nothing.
        std::string name = lua_isnoneornil(L, 2)
                               ? "schema" + std::to_string(lua_objlen(L, 1)) + "_" +
                                     std::to_string(std::hash<std::string_view>()(TextAt(L, 1)))
                               : std::string(TextAt(L, 2));
        Load(schemas, TextAt(L, 1), name);
        return Value(true);
    });
    return count >= 0 ? count : lua_error(L);
}

int Encode(lua_State* L) {
    int count = Run(L, [&](Schemas& schemas) {
        // Declared before the message, which lies in it, and alive until the bytes are in the
        // result.
        Room room;
        pb::Message& message = room.New(schemas.Prototype(std::string(TextAt(L, 1))));
        Fill(message, ToValue(L, 2), 0);
        if (!message.IsInitialized())
            throw ScriptError("missing fields: " + message.InitializationErrorString());
        return Value(message.SerializeAsString());
    });
    return count >= 0 ? count : lua_error(L);
}

int Decode(lua_State* L) {
    int count = Run(L, [&](Schemas& schemas) {
        Room room;
        pb::Message& message = room.New(schemas.Prototype(std::string(TextAt(L, 1))));
        std::string_view bytes = TextAt(L, 2);
        // Accepts a message that lacks required fields, which Encode refuses; the table just
        // doesn't have them.
        if (!message.ParsePartialFromArray(bytes.data(), static_cast<int>(bytes.size())))
            throw ScriptError("the bytes are no " + message.GetTypeName());
        return Read(L, message);
    });
    return count >= 0 ? count : lua_error(L);
}

}  // namespace

int OpenProtobuf(lua_State* L) {
    lua_newtable(L);
    // Lua owns the memory of the pointer, while the Schemas live on the C++ heap until __gc
    // deletes them. The pointer is stored before the metatable is set, so the finalizer can't meet
    // an unset one.
    auto** schemas = static_cast<Schemas**>(lua_newuserdata(L, sizeof(Schemas*)));
    *schemas = new Schemas;
    lua_newtable(L);
    lua_pushcfunction(L, [](lua_State* state) {
        delete *static_cast<Schemas**>(lua_touserdata(state, 1));
        return 0;
    });
    lua_setfield(L, -2, "__gc");
    lua_setmetatable(L, -2);
    static const luaL_Reg kFunctions[] = {{"load", LoadSchema}, {"encode", Encode}, {"decode", Decode}};
    for (const luaL_Reg& function : kFunctions) {
        // The functions share this one userdata as their upvalue: encode and decode see what load
        // adds, and the schemas last as long as one of the functions does. With the closure on
        // top, the library table lies at -3.
        lua_pushvalue(L, -1);
        lua_pushcclosure(L, function.func, 1);
        lua_setfield(L, -3, function.name);
    }
    lua_pop(L, 1);
    return 1;
}

}  // namespace engine
