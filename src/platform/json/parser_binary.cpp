#include <bit>
#include <cstring>
#include <string>

#include "platform/json/parser.h"
#include "platform/system/error.h"

// The binary form: a type byte, then the value as it lies in the memory of a little-endian machine. Texts
// have their length before them, containers the number of their elements or entries.

namespace engine::TinyJSON {

namespace {

static_assert(std::endian::native == std::endian::little);

enum TypeFlag : uint8_t {
    TYPE_INT8,
    TYPE_UINT8,
    TYPE_INT16,
    TYPE_UINT16,
    TYPE_INT32,
    TYPE_UINT32,
    TYPE_INT64,
    TYPE_UINT64,
    TYPE_FLOAT,  // never written by any peer, and refused
    TYPE_DOUBLE,
    TYPE_TRUE,
    TYPE_FALSE,
    TYPE_NULL,
    TYPE_STRING,
    TYPE_ARRAY,
    TYPE_TABLE
};

}  // namespace

Node Parser::LoadBinary(std::string_view input) {
    if (input.size() > kLongest) throw engine::InputOutputError("binary JSON is too long");
    m_rest = input;
    try {
        ReadBinary();
    } catch (...) {
        Reset();
        throw;
    }
    Node root = std::move(m_nodes.nodes[0]);
    Reset();
    return root;
}

Node Parser::LoadBinary(std::string_view input, const Node& root) {
    Node delta = LoadBinary(input);
    if (!delta.IsTable()) return delta;
    if (!root.IsTable()) throw engine::ArgumentError("a JSON change set needs an object to change");

    struct Change {
        Node target;
        Node members;
    };
    std::vector<Change> changes{{root, delta}};
    for (size_t i = 0; i < changes.size(); ++i) {
        auto [target, members] = changes[i];
        for (const auto& [key, value] : members.AsTable()) {
            const Node& present = target.Get(key);
            if (present.IsTable() && value.IsTable())
                changes.push_back({present, value});
            else if (value.IsNull())
                target.Remove(key);
            else
                target.Set(key, value);
        }
    }
    return root;
}

void Parser::ReadBinary() {
    do {
        // One item, after its key when it has one; then all containers close that have got their last.
        if (!m_open.empty()) {
            --m_open.back().missing;
            if (m_open.back().is_table) {
                if (Take<uint8_t>() != TYPE_STRING)
                    throw engine::ArgumentError("binary JSON: a key is no string");
                ReadBinaryText();
            }
        }
        ReadBinaryItem();
        while (!m_open.empty() && !m_open.back().missing)
            CloseContainer();
    } while (!m_open.empty());
}

void Parser::ReadBinaryItem() {
    switch (const auto type = Take<uint8_t>()) {
        case TYPE_INT8:
            return m_nodes.Append(Node::NewInt(Take<int8_t>()));
        case TYPE_UINT8:
            return m_nodes.Append(Node::NewUInt(Take<uint8_t>()));
        case TYPE_INT16:
            return m_nodes.Append(Node::NewInt(Take<int16_t>()));
        case TYPE_UINT16:
            return m_nodes.Append(Node::NewUInt(Take<uint16_t>()));
        case TYPE_INT32:
            return m_nodes.Append(Node::NewInt(Take<int32_t>()));
        case TYPE_UINT32:
            return m_nodes.Append(Node::NewUInt(Take<uint32_t>()));
        case TYPE_INT64:
            return m_nodes.Append(Node::NewLong(Take<int64_t>()));
        case TYPE_UINT64:
            return m_nodes.Append(Node::NewULong(Take<uint64_t>()));
        case TYPE_DOUBLE:
            return m_nodes.Append(Node::NewNumber(Take<double>()));
        case TYPE_TRUE:
            return m_nodes.Append(Node::NewBool(true));
        case TYPE_FALSE:
            return m_nodes.Append(Node::NewBool(false));
        case TYPE_NULL:
            return m_nodes.Append(Node::NewNull());
        case TYPE_STRING:
            return ReadBinaryText();
        case TYPE_ARRAY:
        case TYPE_TABLE: {
            // Peers read the count as signed and take a negative one for none. Nothing is set aside for a
            // count: a false one runs into the end of the input.
            const auto count = Take<int32_t>();
            return OpenContainer(type == TYPE_TABLE, count > 0 ? static_cast<uint32_t>(count) : 0);
        }
        default:
            throw engine::ArgumentError("binary JSON: unknown type " + std::to_string(type));
    }
}

void Parser::ReadBinaryText() {
    const auto length = Take<int32_t>();
    if (length < 0) throw engine::OutOfRangeError("binary JSON: a text of negative length");
    PushText(TakeBytes(static_cast<size_t>(length)));
}

std::string_view Parser::TakeBytes(size_t count) {
    if (count > m_rest.size()) throw engine::OutOfRangeError("binary JSON ends too early");
    const std::string_view bytes = m_rest.substr(0, count);
    m_rest.remove_prefix(count);
    return bytes;
}

template <class T>
T Parser::Take() {
    T value;
    std::memcpy(&value, TakeBytes(sizeof value).data(), sizeof value);
    return value;
}

}  // namespace engine::TinyJSON
