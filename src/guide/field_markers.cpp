/*
 * Holds what an editor shows for a field, looked up by class and field name together.
 */
#include "guide/field_markers.h"

#include <map>
#include <utility>

namespace game::BTGuide::Attribute {
namespace {

using Key = std::pair<const engine::ClassInfo*, std::string_view>;

std::map<Key, Markers>& All() {
    static std::map<Key, Markers> s_all;
    return s_all;
}

}  // namespace

void Mark(const engine::ClassInfo& type, std::string_view field, const Markers& markers) {
    // The first entry for a key stays. The key only views the name, whose text must outlive the
    // table.
    All().emplace(Key(&type, field), markers);
}

const Markers* Find(const engine::ClassInfo& type, std::string_view field) {
    auto found = All().find({&type, field});
    return found == All().end() ? nullptr : &found->second;
}

}  // namespace game::BTGuide::Attribute
