#pragma once

#include <string_view>

#include "guide/editor_config.h"
#include "platform/engine/class.h"

namespace game::BTGuide::Attribute {

// The label under which an editor shows a field.
struct EditorAliasAttribute {
    std::string_view Alias;
};

// The choices for a whole-number field, or for each number of a list. None: any number.
struct IntEnumAttribute {
    Editor::Config::Members EnumType;
};

struct Markers {
    EditorAliasAttribute alias;
    IntEnumAttribute numbers;
};

void Mark(const engine::ClassInfo& type, std::string_view field, const Markers& markers);
// Knows only the class's own fields; none where the field has no label.
const Markers* Find(const engine::ClassInfo& type, std::string_view field);

// Describes fields together with what an editor shows for them.
template <class T>
class Fields {
  public:
    explicit Fields(engine::Class<T>& description) : m_description(description) {}

    template <class M, class O>
    Fields& Add(std::string_view name, M O::*member, std::string_view alias,
                Editor::Config::Members numbers = {}) {
        m_description.Field(name, member);
        Mark(engine::ClassOf<T>(), name, {{alias}, {numbers}});
        return *this;
    }

  private:
    engine::Class<T>& m_description;
};

}  // namespace game::BTGuide::Attribute
