#pragma once

#include <charconv>
#include <concepts>
#include <optional>
#include <string_view>
#include <system_error>

namespace engine {

// The number that a text begins with: digits, after a minus if it is negative, and for a floating type a
// point and an exponent. None when there are none, or more than the type holds.
template <class Number>
std::optional<Number> ReadLeadingNumber(std::string_view text) {
    Number number{};
    const auto [stop, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() ? std::optional(number) : std::nullopt;
}

// The number that is the whole text.
template <class Number>
std::optional<Number> ReadNumber(std::string_view text) {
    Number number{};
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

// The whole number, in any base and without a prefix, that is the whole text.
template <std::integral Number>
std::optional<Number> ReadNumber(std::string_view text, int base) {
    Number number{};
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number, base);
    return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

}  // namespace engine
