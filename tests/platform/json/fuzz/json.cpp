// Any bytes as text, as the binary form and as a change set. The first byte chooses.
#include <cstdlib>
#include <string_view>

#include "platform/json/json_reference.h"
#include "platform/json/parser.h"
#include "platform/json/printer.h"
#include "platform/system/error.h"

using engine::TinyJSON::Node;
using engine::TinyJSON::Parser;
using engine::TinyJSON::Printer;

namespace {

Parser s_parser;
Printer s_printer;
Printer s_pretty(true);
Printer s_escaping(false, true);

void Check(bool is_good) {
    if (!is_good) std::abort();
}

// What is printed reads back as what was printed, in either layout.
void CheckRoundTrip(const Node& node) {
    const std::string text = s_printer.String(node);
    const Node again = s_parser.Load(text);
    Check(again.IsAny());
    Check(s_printer.String(again) == text);
    const std::string pretty = s_pretty.String(node);
    Check(pretty.empty() || s_printer.String(s_parser.Load(pretty)) == text);
    Check(s_parser.Load(s_escaping.String(node)).IsAny());
}

// Reading text holds the largest integers and doubles at the limits of its own; what it gives then stays.
void CheckLimitedRoundTrip(const Node& node) {
    CheckRoundTrip(s_parser.Load(s_printer.String(node)));
}

void CheckText(std::string_view text) {
    const auto normal = JsonReference::Normalize(text);
    const Node node = s_parser.Load(text);
    Check(node.IsAny() == (normal && !normal->empty()));
    if (!node.IsAny()) return;
    CheckLimitedRoundTrip(node);
    Check(s_printer.String(s_parser.Load(*normal)) == s_printer.String(node));
}

void CheckBinary(std::string_view bytes, bool is_change) {
    try {
        Node root = s_parser.Load(R"({"a":{"b":1,"c":[2]},"b":"text","c":{"a":{"a":3}}})");
        root = is_change ? s_parser.LoadBinary(bytes, root) : s_parser.LoadBinary(bytes);
        CheckLimitedRoundTrip(root);
    } catch (const engine::Error&) {
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const std::string_view rest(reinterpret_cast<const char*>(data) + 1, size - 1);
    switch (data[0] % 4) {
        case 0:
            CheckBinary(rest, false);
            break;
        case 1:
            CheckBinary(rest, true);
            break;
        default:
            CheckText(rest);
    }
    return 0;
}
