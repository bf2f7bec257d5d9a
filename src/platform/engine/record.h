#pragma once

#include <string>
#include <string_view>

#include "platform/engine/class.h"

namespace engine {

// Described structs as JSON text: their stored fields in the order of description, structs and lists inside
// them too. Reading leaves fields that the text does not name as they are, passes over what it names besides,
// and raises an error for bad JSON or a value of another kind.
std::string WriteRecord(const ClassInfo& type, const void* record);
void ReadRecord(const ClassInfo& type, void* record, std::string_view text);

// A record may have BeforeWriting() and AfterReading().
template <class T>
std::string ToJson(T record) {
    if constexpr (requires { record.BeforeWriting(); }) record.BeforeWriting();
    return WriteRecord(ClassOf<T>(), &record);
}
template <class T>
T FromJson(std::string_view text) {
    T record{};
    ReadRecord(ClassOf<T>(), &record, text);
    if constexpr (requires { record.AfterReading(); }) record.AfterReading();
    return record;
}

}  // namespace engine
