#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Object names carry parameters in square brackets, as in "[12][3]skill".
namespace game::Util {

std::string AddParam(std::string_view value);
template <typename Integer, typename = std::enable_if_t<std::is_integral_v<Integer>>>
std::string AddParam(Integer value) {
    return AddParam(std::to_string(value));
}

template <typename Values>
std::string AddParamList(const Values& values) {
    std::string text;
    for (const auto& value : values)
        text += AddParam(value);
    return text;
}

std::vector<std::string> GetParamList(std::string_view name);
// The name without everything from its first "[" to its last "]".
std::string RemoveParamList(std::string_view name);

// The first and the second parameter as numbers; 0 when there is none.
int64_t GetIapInstantIdByItemName(std::string_view name);
int64_t GetIapProjectIdByItemName(std::string_view name);

// The name of a language of the user settings, as the text files are named. Unknown ones are English.
std::string GetCurLanguageString(int language);

}  // namespace game::Util
