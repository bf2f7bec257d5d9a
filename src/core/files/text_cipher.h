#pragma once

#include <string>
#include <string_view>

namespace game {

// The cipher of the text files that scripts keep on the device: DES with a key of eight characters that is
// the start value too, carried as Base64. It keeps files of earlier versions readable; new formats use
// crypt_compress. A damaged text or a key of another length raises an error.
std::string EncipherText(std::string_view bytes, std::string_view key);
std::string DecipherText(std::string_view text, std::string_view key);

}  // namespace game
