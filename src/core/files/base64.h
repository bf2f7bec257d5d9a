#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace game {

enum class Base64Form {
    Padded,  // '+', '/' and '=' at the end
    Url,     // '-', '_' and no padding: goes into URLs, JSON and file names as it is
};

std::string Base64Encode(std::string_view bytes, Base64Form form = Base64Form::Padded);

// White space is skipped. Anything else that the encoder would not have written gives none, unused bits in
// the last letter included, so that a changed letter never goes unnoticed.
std::optional<std::string> Base64Decode(std::string_view text, Base64Form form = Base64Form::Padded);

}  // namespace game
