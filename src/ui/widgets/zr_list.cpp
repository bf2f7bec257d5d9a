#include "ui/widgets/zr_list.h"

#include "platform/engine/scene_object.h"
#include "platform/system/read_number.h"
#include "platform/toolkit/ui_widget.h"
#include "ui/layout/render_util.h"

namespace game {

using engine::Vector2;
using engine::Vector3;

void ZRListBase::UpdateView() {
    m_items.Show(m_objects_panel_trans.Get(), true);
    if (!m_objects_panel_trans) return;
    const auto tree = RenderUtil::GenerateRenderTree(m_objects_panel_trans.Get());
    if (!tree) return;
    RenderUtil::SetRenderTreeDirty(*tree);
    RenderUtil::UpdateUI(*tree, true);
    if (!tree->m_node) return;
    if (m_items.Shown().empty()) tree->m_node->m_size = EmptySize(tree->m_node->m_size);
    const Vector2 size = tree->m_node->m_size;
    auto* own = Owner().Get<RenderContainer>();
    if (own) {
        own->SetDirty(!(own->m_size == size));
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

void ZRList::Arrange(RenderContainer* own, Vector2 size) {
    if (!m_auto_width) return;
    const Vector3 needed = engine::UIWidget::RelativeBounds(*m_objects_panel_trans).Size();
    if (own) {
        own->m_size = {needed.x, needed.y};
        own->SetDirty(!(own->m_size == size));
    }
    m_objects_panel_trans->SetLocalPosition({(size.x - needed.x) * 0.5f, 0, 0});
}

void ZRSelect::SetOffsetListData(int num, const std::string& offset) {
    if (num < 1 || num > kMostItems) return;
    auto& places = offset_lists[static_cast<size_t>(num - 1)];
    places.clear();
    for (const std::string& entry : SplitText(offset, ',')) {
        const std::vector<std::string> parts = SplitText(entry, ':');
        if (parts.size() != 3) continue;
        const auto x = engine::ReadNumber<int>(parts[0]), y = engine::ReadNumber<int>(parts[1]),
                   z = engine::ReadNumber<int>(parts[2]);
        if (x && y && z)
            places.push_back({static_cast<float>(*x), static_cast<float>(*y), static_cast<float>(*z)});
    }
}

void ZRSelect::Arrange(RenderContainer*, Vector2) {
    const auto& items = m_items.Shown();
    static const std::vector<Vector3> s_nowhere;
    const auto& places =
        items.empty() || items.size() > offset_lists.size() ? s_nowhere : offset_lists[items.size() - 1];
    for (size_t i = 0; i < items.size(); ++i)
        if (items[i].m_trans) items[i].m_trans->SetLocalPosition(i < places.size() ? places[i] : Vector3());
}

}  // namespace game
