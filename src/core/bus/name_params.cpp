/*
 * Splits the bracketed parameters of object names into texts or numbers, strips them off, and
 * turns a language index into its name. Both number getters go through NumberParam, which parses
 * the whole name again on each call.
 */
#include "core/bus/name_params.h"

#include <iterator>

#include "platform/system/read_number.h"

namespace game::Util {
namespace {

// A missing parameter and one that cannot be read both give 0, so callers cannot tell them from a
// real 0.
int64_t NumberParam(std::string_view name, size_t index) {
    const std::vector<std::string> params = GetParamList(name);
    if (index >= params.size()) return 0;
    return engine::ReadNumber<int64_t>(params[index]).value_or(0);
}

}  // namespace

std::string AddParam(std::string_view value) {
    return "[" + std::string(value) + "]";
}

std::vector<std::string> GetParamList(std::string_view name) {
    std::vector<std::string> params;
    size_t start = std::string_view::npos;
    for (size_t i = 0; i < name.size(); ++i) {
        // A further "[" starts over: "[a[b]" gives only "b".
        if (name[i] == '[') {
            start = i + 1;
        } else if (name[i] == ']' && start != std::string_view::npos) {
            // Empty brackets are skipped and take no index, so in "[][7]" the first parameter is
            // "7".
            if (i > start) params.emplace_back(name.substr(start, i - start));
        }
    }
    return params;
}

std::string RemoveParamList(std::string_view name) {
    const size_t first = name.find('[');
    const size_t last = name.rfind(']');
    std::string rest(name);
    // Names without a bracket pair in this order, such as "]x[", are returned unchanged.
    if (first != std::string_view::npos && last != std::string_view::npos && first < last) {
        rest.erase(first, last - first + 1);
    }
    return rest;
}

int64_t GetIapInstantIdByItemName(std::string_view name) {
    return NumberParam(name, 0);
}
int64_t GetIapProjectIdByItemName(std::string_view name) {
    return NumberParam(name, 1);
}

std::string GetCurLanguageString(int language) {
    static constexpr const char* kNames[] = {"english",    "german",     "french",  "portugal",
                                             "spain",      "russian",    "chinese", "traditional_chinese",
                                             "indonesian", "vietnamese", "thai",    "ukrainian",
                                             "korean",     "turkish",    "italian", "japanese",
                                             "malay",      "polish",     "dutch",   "romanian",
                                             "czech"};
    // The position in the list is the language's number, so entries must keep their order: 20 is
    // "czech", while 21 and -1 give "english".
    return kNames[language >= 0 && language < static_cast<int>(std::size(kNames)) ? language : 0];
}

}  // namespace game::Util
