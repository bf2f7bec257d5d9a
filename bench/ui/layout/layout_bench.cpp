/*
 * Times the layout of a tree of containers against Walk, a recursion over the same scene objects
 * that places each one once. Three cases follow one another: everything is dirty, one item has
 * changed, nothing has changed. The render tree is generated once from the scene and used for all
 * three.
 */
#include "platform/engine/describe.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/describe.h"
#include "ratio.h"
#include "ui/layout/render_util.h"

using namespace game;
using engine::Transform;

namespace {

RenderContainer& Add(const char* name, Transform* parent) {
    auto* node = engine::SceneObject::Create(name, parent)->Add<RenderContainer>();
    node->m_size = {100, 40};
    node->m_margin = {4, 4};
    return *node;
}

// Nothing but the way through the tree, and one place for each element.
float Walk(Transform& at, float y) {
    for (Transform* child : at.Children()) {
        const auto* node = child->Owner().Get<RenderContainer>();
        if (!node || !child->Owner().IsActive()) continue;
        // Subtracted before placing, so items 40 high land at -40, -80 and so on. Children start
        // again from 0, as their positions are relative to the parent.
        y -= node->m_size.y;
        child->SetLocalPosition({node->m_margin.x, y});
        Walk(*child, 0);
    }
    return y;
}

void RunLayout() {
    engine::DescribeEngine();
    engine::DescribeToolkit();
    RenderContainer& top = Add("top", nullptr);
    top.m_size = {1000, 1000};
    // A block with 9 rows of 10 items is 1 + 9 × 11 = 100 containers, so 20 blocks make 2,000.
    for (int i = 0; i < 20; ++i) {
        RenderContainer& block = Add("block", &top.GetTransform());
        block.m_auto_height = true;
        block.m_size.x = 500;
        for (int j = 0; j < 9; ++j) {
            RenderContainer& row = Add("row", &block.GetTransform());
            row.m_auto_height = true;
            row.m_size.x = 450;
            for (int k = 0; k < 10; ++k)
                Add("item", &row.GetTransform());
        }
    }
    const auto tree = RenderUtil::GenerateRenderTree(&top.GetTransform());
    bench::Time(
        "layout of 2,000 containers / plain walk that places them", 4,
        [&] {
            // Marked anew in each round, or every round after the first would find nothing to do.
            RenderUtil::SetRenderTreeDirty(*tree);
            RenderUtil::UpdateUI(*tree);
        },
        [&] { Walk(top.GetTransform(), 0); });

    // One item changes: its row and block are placed anew, and the others aren't even looked at.
    RenderUtil::UpdateUI(*tree);
    // The first item of the first row in the first block.
    RenderContainer& item = *tree->m_child_list[0]->m_child_list[0]->m_child_list[0]->m_node;
    bench::Time(
        "layout after one change / plain walk", 0.1,
        [&] {
            item.SetDirty();
            RenderUtil::UpdateUI(*tree);
        },
        [&] { Walk(top.GetTransform(), 0); });
    bench::Time(
        "layout without a change / walk through one row", 1, [&] { RenderUtil::UpdateUI(*tree); },
        [&] { Walk(*item.GetTransform().Parent(), 0); });
    engine::Scene::Clear();
}

bench::Suite s_layout(RunLayout);

}  // namespace
