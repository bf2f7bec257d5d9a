/*
 * Shows a number that rises and fades, then keeps its object for the next one. Init comes first:
 * it switches the object on, finds the manager and the label and sets the target to follow.
 * DoMotion moves that label and does nothing without it. When the move ends, the number parks
 * itself through its manager, and GetCommandNum can hand it out again.
 */
#include "battle/show/command_num.h"

#include "platform/engine/scene.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_tweener.h"
#include "platform/tween/tween.h"
#include "ui/api/zrui.h"
#include "ui/widgets/ui_follow_target.h"

namespace game {

void CommandNum::Init(int command, engine::Transform* target) {
    Owner().SetActive(true);
    m_mgr = Owner().GetAbove<CommandNumMgr>();
    m_num_lb = ZRUI::FindTrans(&GetTransform(), "command_num", true);
    if (auto* label = m_num_lb ? m_num_lb->Owner().Get<engine::UILabel>() : nullptr)
        label->SetText(std::to_string(command));
    if (auto* follower = Owner().Get<UIFollowTarget>()) follower->target = target;
}

void CommandNum::DoMotion(float move_up, float duration, float fade_delay) {
    if (!m_num_lb) return;
    engine::Tween::Kill(m_num_lb.Get());
    const engine::Vector3 start = m_num_lb->LocalPosition();
    engine::Tween::MoveLocal(m_num_lb.Get(), {start.x, move_up, start.z}, duration)
        .OnComplete([this_number = engine::Ref<CommandNum>(this)] {
            if (!this_number) return;
            // The move starts wherever the label stands, so it goes back to its origin before the
            // number is parked for its next use.
            if (this_number->m_num_lb) this_number->m_num_lb->SetLocalPosition({});
            if (this_number->m_mgr) this_number->m_mgr->FreeCommandNum(this_number.Get());
        });
    if (auto* fade = Owner().Get<engine::UITweenAlpha>()) {
        fade->Set(100);
        fade->delay = fade_delay;
        // The fade waits first and fills the rest, so both motions end together: a duration of 2
        // with a delay of 0.5 leaves 1.5 for fading. The delay must therefore stay below the
        // duration.
        fade->duration = duration - fade_delay;
        fade->Play(true);
    }
}

CommandNum* CommandNumMgr::GetCommandNum() {
    if (CommandNum* free = m_unused_command_num_list.Take()) return free;
    if (!command_num_prefab) return nullptr;
    return engine::Scene::Instantiate(*command_num_prefab, &GetTransform())->Get<CommandNum>();
}

void CommandNumMgr::FreeCommandNum(CommandNum* command_num) {
    if (command_num) m_unused_command_num_list.Park(*command_num);
}

void CommandNumMgr::Clear() {
    m_unused_command_num_list.Clear(GetTransform());
}

}  // namespace game
