/*
 * Attaches a copy of the floating text prefab to a transform and keeps its text in the shared
 * hudText. A call that returns early leaves hudText as it was, so it may still refer to the text
 * of another parent.
 */
#include "ui/widgets/hud_text_control.h"

#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "platform/toolkit/ui_panel.h"
#include "resources/resource_manager.h"
#include "ui/api/zrui.h"

namespace game {

void HudTextControl::InitHudText(engine::Transform* parent, engine::Vector2 textOffset, bool needPanel,
                                 int sortingId) {
    if (!parent) return Debuger::LogError("Error:partent cant null");
    // Keeps a second call for the same parent from stacking another root on it.
    if (Util::GetTrans(parent, "HudTextRoot")) return;
    engine::SceneObject* root = ResourceManager::LoadInstantiate(m_hudtextroot_path);
    if (!root) root = ResourceManager::LoadInstantiate(m_hudtextroot_path);
    if (!root) return;
    ZRUI::SetChild(parent, &root->GetTransform());
    if (engine::Transform* target = Util::GetTrans(&root->GetTransform(), "target")) {
        // Moves by x and y only; the depth is then set to 0.
        target->MoveLocal({textOffset.x, textOffset.y});
        target->SetLocalZ(0);
    }
    engine::Transform* text = Util::GetTrans(&root->GetTransform(), "hudtext");
    if (!text) return;
    if (needPanel) text->Owner().GetOrAdd<engine::UIPanel>()->SetSortingLayerId(sortingId);
    hudText = text->Owner().Get<engine::HudText>();
}

}  // namespace game
