/*
 * Converts between script values and JSON nodes. Going in, NodeOf walks a script value recursively
 * and picks a node kind for each part, passing down the depth and one shared node count as limits;
 * ToJson starts both at zero. Going out, the engine converts the node.
 */
#include "core/json/json_value.h"

#include <cmath>
#include <limits>

#include "platform/engine/class_builder.h"
#include "platform/engine/json_value.h"

namespace game {
namespace {

using engine::Value;
using TinyJSON::Node;

// A small script table that contains the same tables many times can expand beyond the memory.
constexpr size_t kMostNodes = 3'000'000;

Node NodeOf(const Value& value, int depth, size_t& nodes) {
    // A table that holds itself would recurse until the stack runs out, so the depth ends it.
    if (depth > engine::kDeepestJson) throw engine::ArgumentError("a table this deep must hold itself");
    if (++nodes > kMostNodes) throw engine::ArgumentError("a table with too many entries");
    const auto array = [&](const engine::List& list) {
        Node node = Node::NewArray();
        for (size_t i = 0; i < list.size(); ++i)
            node.Set(static_cast<int64_t>(i), NodeOf(list[i], depth + 1, nodes));
        return node;
    };
    switch (value.GetKind()) {
        case Value::Kind::None:
            return Node::NewNull();
        case Value::Kind::Bool:
            return Node::NewBool(value.RawBool());
        case Value::Kind::Integer:
            return JSONObject(value.RawInteger()).node();
        case Value::Kind::Number: {
            const double number = value.RawNumber();
            // A whole number stays one for those who ask for it.
            if (number == std::trunc(number) && std::abs(number) <= std::numeric_limits<int32_t>::max())
                return Node::NewInt(static_cast<int32_t>(number));
            // Up to 2^53 a double holds each whole number exactly: 3.0 became an INT above, and
            // 5e9 becomes a LONG here. Infinity passes the first test but not the bound, and NaN
            // fails the first, so both stay doubles.
            if (number == std::trunc(number) && std::abs(number) <= 9007199254740992.0)
                return Node::NewLong(static_cast<int64_t>(number));
            return Node::NewNumber(number);
        }
        case Value::Kind::Text:
        case Value::Kind::BorrowedText:
            return Node::NewString(value.RawText());
        case Value::Kind::List:
            return array(value.RawList());
        case Value::Kind::Numbers:
            return array(value.NumbersAsList());
        default:
            break;
    }
    // Wrapped JSON gives its node directly, without a walk through its contents.
    if (const void* json = InstanceOf(value, engine::ClassOf<JSONObject>()))
        return static_cast<const JSONObject*>(json)->node();
    if (!value.Is<engine::Table>()) value.BadCast("a table, text, number or boolean");
    // An empty list must fall through, or an empty table would become an array.
    if (value.RawScript())
        if (const engine::List list = value.RawScript()->ToList(); !list.empty()) return array(list);
    Node node = Node::NewTable();
    for (const auto& [key, item] : value.As<engine::Table>())
        node.Set(key, NodeOf(item, depth + 1, nodes));
    return node;
}

}  // namespace

Value ToValue(const JSONObject& json) {
    return engine::ToValue(json.node());
}

JSONObject ToJson(const Value& value) {
    size_t nodes = 0;
    return NodeOf(value, 0, nodes);
}

void Describe(engine::Class<JSONObject>& c) {
    c.AsPlainValue<ToValue, ToJson>();
}

}  // namespace game
