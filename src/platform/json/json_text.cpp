/*
 * Reads and writes JSON text with the parser and printer under the exact rules, turning failures
 * into exceptions or an empty value.
 */
#include "platform/json/json_text.h"

#include "platform/json/parser.h"
#include "platform/json/printer.h"
#include "platform/system/error.h"

namespace engine {

using TinyJSON::Rules;

Json ReadJson(std::string_view text) {
    return TinyJSON::Parser(Rules::EXACT).Load(text);
}

Json ReadJsonOrNone(std::string_view text) {
    try {
        return ReadJson(text);
    } catch (const InputOutputError&) {
        return {};
    }
}

std::string WriteJson(const Json& json, bool is_indented) {
    std::string text = TinyJSON::Printer(is_indented, false, Rules::EXACT).String(json);
    // Even an empty string is written as two quotes, so empty output can only mean failure.
    if (text.empty()) throw ArgumentError("no JSON can be written: no value, or one that is there twice");
    return text;
}

}  // namespace engine
