/*
 * Tells the engine's class builder under which names the fields and methods of the layout
 * components can be reached, and opens the container to scripts.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "ui/describe_ui.h"
#include "ui/layout/generated.h"
#include "ui/layout/render_container.h"

namespace game {

using engine::Class;

// Setting a field doesn't mark the container dirty; it takes effect when the container is next placed.
template <auto kField>
void DescribeField(Class<RenderContainer>& c, const char* name) {
    using T = std::decay_t<decltype(std::declval<RenderContainer&>().*kField)>;
    // The field is a template argument, so the lambdas need no captures.
    c.StoredAccessor(
        name, [](const RenderContainer& node) { return node.*kField; },
        [](RenderContainer& node, T value) {
            node.*kField = std::move(value);
            // Without this a pass could skip the whole subtree. A container that is reached but
            // not dirty is still placed only if a child has changed or its size follows its own
            // widgets.
            node.AskForLook();
        });
}

void Describe(Class<RenderContainer>& c) {
    // Writing m_is_dirty goes through SetDirty, so that true also asks the containers above for a
    // look.
    c.Base<engine::Component>()
        .Accessor("m_is_dirty", &RenderContainer::IsDirty, &RenderContainer::SetDirty)
        .Method("ForceRefresh", &RenderContainer::ForceRefresh)
        .ForScripts();
    DescribeField<&RenderContainer::m_name>(c, "m_name");
    DescribeField<&RenderContainer::m_id>(c, "m_id");
    DescribeField<&RenderContainer::m_margin>(c, "m_margin");
    DescribeField<&RenderContainer::m_size>(c, "m_size");
    DescribeField<&RenderContainer::m_auto_width>(c, "m_auto_width");
    DescribeField<&RenderContainer::m_auto_height>(c, "m_auto_height");
    DescribeField<&RenderContainer::m_layout_type>(c, "m_layout_type");
    DescribeField<&RenderContainer::m_border>(c, "m_border");
    DescribeField<&RenderContainer::m_align>(c, "m_align");
    DescribeField<&RenderContainer::m_pivot>(c, "m_pivot");
    DescribeField<&RenderContainer::m_is_size_ingore_margin>(c, "m_is_size_ingore_margin");
    DescribeField<&RenderContainer::m_is_child_ignore>(c, "m_is_child_ignore");
    DescribeField<&RenderContainer::m_padding>(c, "m_padding");
}

void Describe(Class<ZRImgDepth>& c) {
    c.Base<engine::Component>().Field("m_depthType", &ZRImgDepth::depthType);
}

void DescribeLayout() {
    engine::DescribeAll<RenderContainer, ZRImgDepth>();
}

}  // namespace game
