/*
 * Registers ZRIcon with its base class and fields when DescribeUi calls DescribeIcons.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "ui/describe_ui.h"
#include "ui/icons/zr_icon.h"

namespace game {

using engine::Class;

void Describe(Class<ZRIcon>& c) {
    // The strings are the names the fields are known by outside C++, so a member can be renamed
    // without changing its string. A new member needs its own entry here.
    c.Base<engine::Component>()
        .Field("m_icon_name", &ZRIcon::m_icon_name)
        .Field("m_default_icon_name", &ZRIcon::m_default_icon_name)
        .Field("m_is_static", &ZRIcon::m_is_static)
        .Field("m_need_merge", &ZRIcon::m_need_merge)
        .Field("m_limit_width", &ZRIcon::m_limit_width)
        .Field("m_limit_height", &ZRIcon::m_limit_height)
        .Field("m_tex_border", &ZRIcon::m_tex_border)
        .Field("m_tex_type", &ZRIcon::m_tex_type)
        .Field("m_has_init", &ZRIcon::m_has_init)
        .Field("m_is_coming", &ZRIcon::m_is_coming);
}

void DescribeIcons() {
    engine::DescribeAll<ZRIcon>();
}

}  // namespace game
