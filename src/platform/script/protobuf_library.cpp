// pb.load(schema[, name])      .proto text or a compiled descriptor set; raises an error when it is bad
// pb.encode(type, table)       bytes; unknown entries are an error
// pb.decode(type, bytes)       table with the fields that are set; repeated fields are lists

#include <google/protobuf/compiler/parser.h>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/io/tokenizer.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>

#include "platform/script/libraries.h"
#include "platform/script/marshal.h"

namespace engine {
namespace {

namespace pb = google::protobuf;

constexpr int kDeepest = 100;

// Schemas are read by functions that call themselves for each brace.
bool IsTooDeep(std::string_view schema) {
    int depth = 0;
    for (char letter : schema) {
        if (letter == '{' && ++depth > kDeepest) return true;
        if (letter == '}') --depth;
    }
    return false;
}

struct Schemas {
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

void Load(Schemas& schemas, std::string_view source, const std::string& name) {
    Errors errors;
    pb::FileDescriptorSet set;
    bool text =
        source.find("message") != std::string_view::npos || source.find("enum") != std::string_view::npos;
    // A descriptor set begins with the tag and length of its first file.
    if (!text || source.substr(0, 1) == "\n") {
        if (!set.ParseFromArray(source.data(), static_cast<int>(source.size()))) set.Clear();
    }
    if (set.file_size() == 0) {
        if (IsTooDeep(source)) throw ScriptError("schema nested too deep");
        // Scripts write the older syntax, mostly without saying so.
        std::string schema(source);
        if (schema.find("syntax") == std::string::npos) schema.insert(0, "syntax = \"proto2\"; ");
        pb::io::ArrayInputStream input(schema.data(), static_cast<int>(schema.size()));
        pb::io::Tokenizer tokenizer(&input, &errors);
        pb::compiler::Parser parser;
        parser.RecordErrorsTo(&errors);
        if (!parser.Parse(&tokenizer, set.add_file()) || !errors.text.empty())
            throw ScriptError("schema: " + errors.text);
        set.mutable_file(0)->set_name(name);
    }
    for (const pb::FileDescriptorProto& file : set.file()) {
        if (schemas.pool.FindFileByName(file.name())) continue;  // loaded before
        if (!schemas.pool.BuildFileCollectingErrors(file, &errors))
            throw ScriptError("schema: " + errors.text);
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
                if (!named) Misfit(field, value);
                put(&R::SetEnum, &R::AddEnum, named);
                break;
            }
            case Field::CPPTYPE_STRING: {
                if (!value.IsText()) Misfit(field, value);
                std::string text(value.RawText());
                many ? reflection.AddString(&message, &field, text)
                     : reflection.SetString(&message, &field, text);
                break;
            }
            case Field::CPPTYPE_MESSAGE:
                Fill(many ? *reflection.AddMessage(&message, &field)
                          : *reflection.MutableMessage(&message, &field),
                     value, depth + 1);
                break;
        }
    } catch (const InvalidCastError&) {
        Misfit(field, value);
    }
}

void Fill(pb::Message& message, const Value& source, int depth) {
    if (depth > kDeepest) throw ScriptError("message nested too deep");
    if (!source.Is<Table>() || source.IsNone()) throw ScriptError(message.GetTypeName() + " needs a table");
    for (const auto& [name, value] : source.As<Table>()) {
        const pb::FieldDescriptor* field = message.GetDescriptor()->FindFieldByName(name);
        if (!field) throw ScriptError(message.GetTypeName() + " has no field \"" + name + "\"");
        if (!field->is_repeated()) {
            SetField(message, *field, value, depth);
            continue;
        }
        if (!value.Is<List>() || value.IsNone()) Misfit(*field, value);
        for (const Value& item : value.As<List>())
            SetField(message, *field, item, depth);
    }
}

Value Read(const pb::Message& message);

Value FieldOf(const pb::Message& message, const pb::FieldDescriptor& field, int index) {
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
        case Field::CPPTYPE_ENUM:
            return take(&R::GetEnumValue, &R::GetRepeatedEnumValue);
        case Field::CPPTYPE_STRING:
            return take(&R::GetString, &R::GetRepeatedString);
        case Field::CPPTYPE_MESSAGE:
            return Read(index < 0 ? reflection.GetMessage(message, &field)
                                  : reflection.GetRepeatedMessage(message, &field, index));
    }
    return {};
}

Value Read(const pb::Message& message) {
    Table table;
    const pb::Reflection& reflection = *message.GetReflection();
    for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
        const pb::FieldDescriptor& field = *message.GetDescriptor()->field(i);
        if (field.is_repeated()) {
            List list;
            for (int j = 0; j < reflection.FieldSize(message, &field); ++j)
                list.push_back(FieldOf(message, field, j));
            table.Set(field.name(), std::move(list));
        } else if (reflection.HasField(message, &field)) {
            table.Set(field.name(), FieldOf(message, field, -1));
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

std::string_view TextAt(lua_State* L, int index) {
    size_t length = 0;
    const char* text = lua_tolstring(L, index, &length);
    if (!text) throw ScriptError("argument " + std::to_string(index) + " must be a string");
    return {text, length};
}

int LoadSchema(lua_State* L) {
    int count = Run(L, [&](Schemas& schemas) {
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
        std::unique_ptr<pb::Message> message(schemas.Prototype(std::string(TextAt(L, 1))).New());
        Fill(*message, ToValue(L, 2), 0);
        std::string bytes;
        if (!message->IsInitialized())
            throw ScriptError("missing fields: " + message->InitializationErrorString());
        message->SerializeToString(&bytes);
        return Value(std::move(bytes));
    });
    return count >= 0 ? count : lua_error(L);
}

int Decode(lua_State* L) {
    int count = Run(L, [&](Schemas& schemas) {
        std::unique_ptr<pb::Message> message(schemas.Prototype(std::string(TextAt(L, 1))).New());
        std::string_view bytes = TextAt(L, 2);
        if (!message->ParsePartialFromArray(bytes.data(), static_cast<int>(bytes.size())))
            throw ScriptError("the bytes are no " + message->GetTypeName());
        return Read(*message);
    });
    return count >= 0 ? count : lua_error(L);
}

}  // namespace

int OpenProtobuf(lua_State* L) {
    lua_newtable(L);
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
        lua_pushvalue(L, -1);
        lua_pushcclosure(L, function.func, 1);
        lua_setfield(L, -3, function.name);
    }
    lua_pop(L, 1);
    return 1;
}

}  // namespace engine
