/*
 * Registers the reward data and the sorting marker with the engine, so that their fields can be
 * reached by name.
 */
#include "core/describe_core.h"
#include "core/scene/reward.h"
#include "core/scene/scene_effects.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"

namespace game {

using engine::Class;

// Scripts can create a Reward and reach its fields by these strings. The spelling is part of what
// they rely on, "m_dispaly_order" included, so renaming a member here means changing the scripts
// as well.
void Describe(Class<Reward>& c) {
    c.Constructor<>()
        .Field("m_type", &Reward::m_type)
        .Field("m_id", &Reward::m_id)
        .Field("m_num", &Reward::m_num)
        .Field("m_rate", &Reward::m_rate)
        .Field("m_name", &Reward::m_name)
        .Field("m_desc", &Reward::m_desc)
        .Field("m_price", &Reward::m_price)
        .Field("m_icon_name", &Reward::m_icon_name)
        .Field("m_big_icon_name", &Reward::m_big_icon_name)
        .Field("m_dispaly_order", &Reward::m_dispaly_order)
        .Field("m_level", &Reward::m_level)
        .Field("m_quality_icon", &Reward::m_quality_icon)
        .Field("m_purple_price", &Reward::m_purple_price)
        .Field("m_is_advance", &Reward::m_is_advance)
        .Field("m_is_chest", &Reward::m_is_chest)
        .Field("m_chest_icon_name", &Reward::m_chest_icon_name)
        .Field("m_chest_quality_name", &Reward::m_chest_quality_name)
        .Field("m_show_dialog", &Reward::m_show_dialog)
        .Field("m_big_icon", &Reward::m_big_icon)
        .Field("m_special_gem", &Reward::m_special_gem)
        .ForScripts();
}

// AdjustSortingOrder reads this field from each marker that it finds. Unlike Reward, the class
// isn't opened to scripts here.
void Describe(Class<ResetSortingOrder>& c) {
    c.Base<engine::Component>().Field("m_sortorder", &ResetSortingOrder::m_sortorder);
}

// A type missing from this list stays unregistered even if it has a Describe overload.
void DescribeSceneParts() {
    engine::DescribeAll<Reward, ResetSortingOrder>();
}

}  // namespace game
