#pragma once

#include <nlohmann/json.hpp>
#include <string_view>

namespace standin {

// JSON that a client has sent; discarded where it is none. So is what is nested deeper than anything sound:
// to copy or write it would exhaust the stack.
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
