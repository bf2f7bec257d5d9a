#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/json/node.h"

namespace engine::TinyJSON {

// Room that any number needs as text.
inline constexpr size_t kNumberLength = 32;

// Each writes the number as JSON text and returns the end.
char* WriteInteger(char* out, int64_t l);
char* WriteInteger(char* out, uint64_t ul);
// Up to 15 significant digits, scientific below 1E-04 and from 1E+15 up. Infinity comes out as a number that
// reads back as infinity, what is no number as null.
char* WriteDouble(char* out, double d);
// As many digits as it takes to read the same double, always with a point or an exponent. What is not finite
// comes out as null.
char* WriteExactDouble(char* out, double d);
// A node that is a number.
char* WriteNumber(char* out, const Node& number);

}  // namespace engine::TinyJSON
