// Texts: parameters in object names, patterns, colour marks, dates.

#include <algorithm>

#include "core/bus/name_params.h"
#include "core/text/time_text.h"
#include "platform/engine/class_builder.h"
#include "platform/system/error.h"
#include "platform/system/pattern.h"
#include "platform/system/read_number.h"
#include "platform/system/text_search.h"
#include "ui/api/families.h"
#include "ui/api/ui_util.h"

namespace game {
namespace {

// Keeps what follows the last "]": "[1][2]icon" gives "icon", and "a[1]b" gives "b", as text
// before the bracket goes too. A name that ends in "]" gives an empty string.
std::string RemoveParams(std::string_view name) {
    return std::string(name.substr(name.rfind(']') + 1));  // npos + 1 is 0
}

// The old parameters are cut off first, so the new ones replace them instead of piling up.
std::string SetParams(std::string_view name, const std::vector<int64_t>& values) {
    return Util::AddParamList(values) + RemoveParams(name);
}

// Each "]" completes one number: "[3][ 12 ]icon" gives 3 and 12. Text after the last "]" is
// ignored, and a name without brackets gives an empty list.
std::vector<int64_t> GetParams(std::string_view name) {
    std::vector<int64_t> numbers;
    std::string text;  // since the last "["
    for (const char letter : name) {
        if (letter == '[') {
            // Drops whatever stood before the bracket, so "[1[2]" yields only 2.
            text.clear();
        } else if (letter != ']') {
            text += letter;
        } else {
            // Trims spaces only. For blank text begin is the size and end is 0, so the length
            // below is set to 0 instead of wrapping around.
            const size_t begin = std::min(text.find_first_not_of(' '), text.size());
            const size_t end = text.find_last_not_of(' ') + 1;  // npos + 1 is 0
            const auto number = engine::ReadNumber<int64_t>(
                std::string_view(text).substr(begin, end > begin ? end - begin : 0));
            // One bad parameter fails the whole call, and the numbers already read are lost with
            // it.
            if (!number) throw engine::ArgumentError("\"" + text + "\" is no whole number");
            numbers.push_back(*number);
        }
    }
    return numbers;
}

std::string Replace(std::string_view text, std::string_view from, std::string_view to) {
    // An empty text has no definite place to match, so it is refused before the search.
    if (from.empty()) throw engine::ArgumentError("nothing to replace");
    return engine::Replaced(text, from, to);
}

std::string InsertColor(const std::string& color_str, const std::string& str) {
    const engine::Color color = UiUtil::IntToColor(color_str);
    // The closing "[-]" ends the colour, so text joined on behind is not tinted.
    return UiUtil::ColorToString(color.r, color.g, color.b, color.a) + str + "[-]";
}

}  // namespace

void DescribeNameCalls(engine::Class<ZRUI>& c) {
    c.Static("RemoveParams", RemoveParams)
        .Static("SetParams", SetParams)
        .Static("GetParams", GetParams)
        .Static("Matches", [](std::string_view text,
                              std::string_view pattern) { return engine::Pattern(pattern).Matches(text); })
        .Static("StringContains",
                [](std::string_view str, std::string_view pattern) {
                    return engine::FindPart(str, pattern) != std::string_view::npos;
                })
        .Static("StringReplace", Replace)
        .Static("InsertColorForString", InsertColor)
        .Static("GetMonthDayTimeTelve", Util::GetFormatTime)
        .Static("GetTimeString", Util::GetTimeString);
}

}  // namespace game
