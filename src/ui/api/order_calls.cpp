// What is drawn in front of what. A subtree includes its root and what is inactive in it.
#include "platform/drawing/renderer.h"
#include "platform/engine/class_builder.h"
#include "platform/system/bounded.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/ui_panel.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"

namespace game {
namespace {

using engine::Renderer;
using engine::Transform;
using engine::UIPanel;

// A null root is simply skipped, which is why callers here pass on a target that was not found
// without testing it.
template <class T, class Work>
void ForAll(const Transform* root, Work work) {
    if (!root) return;
    // The true brings in inactive items, so they already have the right values when they are shown
    // later.
    for (T* item : root->Owner().GetAllBelow<T>(true))
        work(*item);
}

// Numbers the renderers one after another in the order the subtree yields them: with order 5,
// three renderers get 5, 6 and 7.
void SetRenderLayerOrder(int layer, int order, Transform* trans, const ZRUI::Path& path) {
    const auto* root = FindOnTarget<Transform>(trans, path, "SetRenderLayerOrder trans null", "");
    ForAll<Renderer>(root, [&](Renderer& renderer) {
        // The number serves as a name: layer 3 selects the sorting layer called "3".
        renderer.sortingLayerName = std::to_string(layer);
        renderer.sortingOrder = order;
        // The parameter itself is the counter, captured by reference. The bounded sum stands in
        // for a plain increment, whose overflow would be undefined.
        order = engine::BoundedSum(order, 1);
    });
}

void SetListRenderLayerOrder(const std::vector<int>& layer, const std::vector<int>& order,
                             const std::vector<Transform*>& trans, const std::vector<std::string>& path) {
    // The layer list sets the count; longer lists are allowed and their extra entries unused. An
    // empty path list means no paths at all. The check precedes the first change, so a refused
    // call alters nothing.
    if (order.size() < layer.size() || trans.size() < layer.size() ||
        (!path.empty() && path.size() < layer.size()))
        throw engine::ArgumentError("SetListRenderLayerOrder: lists of different lengths");
    // All targets are put in Refs before the loop, so one that disappears while an earlier one is
    // handled is not reached through a stale pointer.
    const std::vector<engine::Ref<Transform>> targets(trans.begin(), trans.end());
    for (size_t i = 0; i < layer.size(); ++i)
        SetRenderLayerOrder(layer[i], order[i], targets[i].Get(),
                            path.empty() ? std::nullopt : ZRUI::Path(path[i]));
}

}  // namespace

void DescribeOrderCalls(engine::Class<ZRUI>& c) {
    c.Static("SetSortLayer",
             [](Transform* trans, const std::string& layer) {
                 ForAll<Renderer>(trans, [&](Renderer& renderer) { renderer.sortingLayerName = layer; });
             })
        .Static("SetSortOrder",
                [](Transform* trans, int order) {
                    // Unlike SetRenderLayerOrder, this gives the same order to the whole subtree,
                    // panels included.
                    ForAll<Renderer>(trans, [&](Renderer& renderer) { renderer.sortingOrder = order; });
                    ForAll<UIPanel>(trans, [&](UIPanel& panel) { panel.sortingOrder = order; });
                })
        .Static("SetFirstChildRenderOrder",
                [](Transform* trans, int order) {
                    // Changes a single renderer, which may be the root's own, and leaves the rest
                    // alone.
                    if (auto* first = trans ? trans->Owner().GetBelow<Renderer>(true) : nullptr)
                        first->sortingOrder = order;
                })
        .Static("SetRenderLayerOrder", SetRenderLayerOrder, NoPath())
        .Static("SetListRenderLayerOrder", SetListRenderLayerOrder, NoPath())
        .Static("SetRenderQueue",
                OnTarget<"SetRenderQueue trans null">([](Transform& root, int render_queue) {
                    ForAll<Renderer>(&root, [&](Renderer& renderer) {
                        // A renderer can have empty material slots, hence the null check.
                        for (engine::Material* material : renderer.GetMaterials())
                            if (material) material->renderQueue = render_queue;
                    });
                }),
                NoPath())
        .Static("SetUIPanelSortingLayerId", OnComponent<UIPanel, "SetUIPanelSortingLayerId trans null">(
                                                [](UIPanel& panel, int id) { panel.SetSortingLayerId(id); }))
        .Static("SetCanvasSortingOrder",
                OnComponent<engine::Canvas, "">(
                    [](engine::Canvas& canvas, int order) { canvas.sortingOrder = order; }),
                NoPath());
}

}  // namespace game
