/*
 * Shows the queued items, lays out the panel and passes its size on to the list's own container,
 * then lets the subclass finish in Arrange. When nothing is shown, the panel shrinks to EmptySize,
 * and its laid-out size is kept for the next update.
 */
#include "ui/widgets/zr_list_base.h"

#include <utility>

#include "platform/engine/scene_object.h"
#include "ui/layout/render_util.h"

namespace game {

void ZRListBase::UpdateView() {
    m_items.Show(m_objects_panel_trans.Get(), true);
    if (!m_objects_panel_trans) return;
    const auto tree = RenderUtil::GenerateRenderTree(m_objects_panel_trans.Get());
    if (!tree) return;
    // The corner stays: an empty list is a line at its top, and opens from there.
    const auto resize = [&](engine::Vector2 size) {
        // Moving by half the difference holds the corner: from 100 high to 0, the middle goes up
        // by 50.
        const engine::Vector2 before = std::exchange(tree->m_node->m_size, size);
        if (BeginsAtCorner())
            m_objects_panel_trans->MoveLocal({(size.x - before.x) / 2, (before.y - size.y) / 2});
    };
    // The full size has to be back before the layout runs, or new items would be laid out in the
    // shrunken panel.
    if (m_panel_size) resize(*std::exchange(m_panel_size, std::nullopt));
    RenderUtil::SetRenderTreeDirty(*tree);
    RenderUtil::UpdateUI(*tree, true);
    if (!tree->m_node) return;
    if (m_items.Shown().empty()) {
        m_panel_size = tree->m_node->m_size;
        resize(EmptySize(*m_panel_size));
    }
    const engine::Vector2 size = tree->m_node->m_size;
    auto* own = Owner().Get<RenderContainer>();
    if (own) {
        // The container is compared before it is overwritten, so an unchanged size doesn't mark it
        // dirty.
        if (!(own->m_size == size)) own->SetDirty();
        own->m_size = size;
    }
    Arrange(own, size);
}

void ZRListBase::SetEditorItems(const std::string& items) {
    m_editor_item_str_list = items.empty() ? ItemBatch::OneOfEach(m_objects_panel_trans.Get()) : items;
}

void ZRListBase::UseEditorItems(const ItemBatch::SetValue& call_back) {
    m_items.Clear();
    m_items.AddTestItems(m_objects_panel_trans.Get(), m_editor_item_str_list, call_back);
}

}  // namespace game
