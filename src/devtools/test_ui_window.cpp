/*
 * Previews a window by filling its widgets with their editor items and laying it out over several
 * frames. Created fills everything once. Update then builds the render tree, runs one layout pass
 * per frame until no node is dirty, and only after that refills scroll views and lists. An empty
 * m_window_trans, as in a release build or without a child, switches Update off.
 */
#include "devtools/test_ui_window.h"

#include <algorithm>
#include <typeinfo>

#include "core/settings/config_util.h"
#include "platform/engine/scene_object.h"
#include "ui/layout/render_util.h"
#include "ui/lists/zr_list_view.h"
#include "ui/widgets/zr_grid.h"
#include "ui/widgets/zr_list.h"
#include "ui/widgets/zr_marquee.h"
#include "ui/widgets/zr_tab_group.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Transform;

template <class T, class Work>
void ForEach(const SceneObject& object, Work work) {
    // The references are collected first because the work may create or destroy objects below this
    // one. An item destroyed by earlier work then reads as null and is skipped, where a plain
    // pointer would dangle.
    std::vector<engine::Ref<T>> all;
    for (T* found : object.GetAllBelow<T>(true))
        all.emplace_back(found);
    for (const auto& item : all)
        if (item) work(*item);
}

template <class Work>
void ForEachFreeTabGroup(const SceneObject& object, Work work) {
    ForEach<ZRTabGroup>(object, [&](ZRTabGroup& group) {
        // Groups under a controller are left alone, as their active tab is not chosen here.
        if (!group.m_under_controller) work(group);
    });
}

void ShowTestTabs(const SceneObject& object) {
    ForEachFreeTabGroup(object, [](ZRTabGroup& group) { group.UseEditorActiveName(); });
}

bool IsDirty(const RenderTree& tree) {
    // A tree node may have no render node of its own; its children are searched all the same.
    return (tree.m_node && tree.m_node->IsDirty()) ||
           std::any_of(tree.m_child_list.begin(), tree.m_child_list.end(),
                       [](const auto& child) { return IsDirty(*child); });
}

}  // namespace

// Constructor and destructor stand here because the header only declares RenderTree, and deleting
// it through the unique_ptr needs the full type.
TestUIWindow::TestUIWindow() = default;
TestUIWindow::~TestUIWindow() = default;

void TestUIWindow::Created() {
    DevelopmentOnly::Created();
    if (Const::IS_RELEASE) return;
    ConfigUtil::Init();
    if (GetTransform().ChildCount() == 0) return;
    m_window_trans = GetTransform().GetChild(0);
    ShowTestTabs(Owner());
    ForEach<ZRGrid>(m_window_trans->Owner(), [](ZRGrid& grid) { grid.UseEditorItems(); });
    ForEach<ZRMarquee>(Owner(), [](ZRMarquee& marquee) {
        marquee.UseEditorItems();
        marquee.UpdateView(1, -1);
    });
    FillLists();
}

void TestUIWindow::FillLists() {
    ForEach<ZRListBase>(m_window_trans->Owner(), [](ZRListBase& list) {
        list.UseEditorItems(&TestUIWindow::ListItemSetValue);
        list.UpdateView();
    });
}

void TestUIWindow::FillScrollViews() {
    const SceneObject& window = m_window_trans->Owner();
    // List views get their items before the scroll views update. The tabs come last, so that those
    // in items made by the update are set as well.
    ForEach<ZRListView>(window,
                        [](ZRListView& list) { list.UseEditorItems(&TestUIWindow::ListItemSetValue); });
    ForEach<ZRScrollView>(window, [](ZRScrollView& view) {
        view.UpdateView(true);
        ShowTestTabs(view.Owner());
    });
}

void TestUIWindow::Update() {
    if (!m_window_trans) return;
    const SceneObject& window = m_window_trans->Owner();
    if (!m_tree) {
        m_tree = RenderUtil::GenerateRenderTree(m_window_trans.Get());
        // When no tree comes back, the next frame tries again. Once there is one, it is kept and
        // this block never runs again.
        if (!m_tree) return;
        // What lists and tables hold is theirs to place.
        ForEach<RenderContainer>(window, [](RenderContainer& container) {
            container.SetDirty(!container.Owner().GetAbove<ZRListView>() &&
                               !container.Owner().GetAbove<ZRGrid>());
        });
    }
    if (IsDirty(*m_tree)) {
        RenderUtil::UpdateUI(*m_tree, true);
        // Filling waits for a frame that starts with a clean tree, so that it works with settled
        // sizes.
        return;
    }
    bool is_view_dirty = false;
    ForEach<ZRScrollView>(window, [&](ZRScrollView& view) {
        // The search also finds derived classes. Comparing the exact type leaves them out, so only
        // plain scroll views can set off a refill.
        if (typeid(view) != typeid(ZRScrollView)) return;
        ForEach<RenderContainer>(view.Owner(),
                                 [&](RenderContainer& container) { is_view_dirty |= container.IsDirty(); });
    });
    if (is_view_dirty) FillScrollViews();
    FillLists();
}

void TestUIWindow::ListItemSetValue(Transform* item, engine::Value, int index) {
    if (!item) return;
    ForEachFreeTabGroup(item->Owner(), [index](ZRTabGroup& group) {
        // Tested first, as the remainder below would divide by zero.
        if (group.m_trans_list.empty()) return;
        const Transform* tab =
            group.m_trans_list[static_cast<size_t>(index) % group.m_trans_list.size()].Get();
        if (tab) group.Active(tab->Name());
    });
}

}  // namespace game
