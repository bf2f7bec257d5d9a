#pragma once

#include <nlohmann/json.hpp>
#include <string_view>

namespace standin {

// Parses a client's JSON. The result is discarded when it is invalid, or nested so deep that copying or
// printing it would overflow the stack.
inline nlohmann::ordered_json ClientJson(std::string_view text) {
    using Json = nlohmann::ordered_json;
    constexpr int kDeepest = 200;
    bool is_deep = false;
    const auto look = [&is_deep](int depth, Json::parse_event_t, Json&) {
        is_deep |= depth > kDeepest;
        return !is_deep;
    };
    Json json = Json::parse(text, look, false);
    return is_deep ? Json(Json::value_t::discarded) : json;
}

}  // namespace standin
