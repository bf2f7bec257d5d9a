// The widgets of generated screens, as scripts reach them.
#include "platform/engine/class_builder.h"
#include "platform/toolkit/ui_label.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/widgets/zr_drag.h"
#include "ui/widgets/zr_reward.h"
#include "ui/widgets/zr_tab_group.h"
#include "ui/widgets/zr_tween_label.h"

namespace game {
namespace {

using engine::Transform;
using Path = ZRUI::Path;

// Returns null after reporting, so callers still have to check. The path is added only if one was
// given, as in "SetTabGroup trans null,path:a/b".
Transform* FindOrReport(const std::string& report, Transform* trans, const Path& path) {
    Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) ZRUI::ReportError(report + (path ? ",path:" + *path : ""));
    return target;
}

// Gives null for a null target, for one without a parent and for a parent without such a group, so
// callers need a single check.
template <class Group>
Group* GroupAbove(const Transform* target) {
    const Transform* parent = target ? target->Parent() : nullptr;
    return parent ? parent->Owner().Get<Group>() : nullptr;
}

// The target is a tab, and its parent the group.
template <void (ZRTabGroup::*kActive)(std::string_view)>
void SetTab(Transform* trans, const Path& path) {
    const Transform* tab = FindOrReport("SetTabGroup trans null", trans, path);
    // A group is found only if the tab exists, so its name can be read here. The template argument
    // decides which method of the group gets that name.
    if (auto* group = GroupAbove<ZRTabGroup>(tab)) (group->*kActive)(tab->Name());
}

// Here the target is the group itself, not one of its tabs as in SetTab. A missing target is
// reported, a missing group is not, and both give an empty string.
std::string GetTabActiveName(Transform* trans, const Path& path) {
    const Transform* target = FindOrReport("GetTabActiveName trans null", trans, path);
    const auto* group = target ? target->Owner().Get<ZRTabGroup>() : nullptr;
    return group ? group->ActiveTabName() : "";
}

}  // namespace

// Binds the names that scripts call to the functions above and to short lambdas. Most look up a
// component and pass the arguments on; where that component is missing, the lambdas written out
// here do nothing.
void DescribeScriptWidgetCalls(engine::Class<ZRUI>& c) {
    c.Static("SetTab", SetTab<&ZRTabGroup::Active>, NoPath())
        .Static("SetTabSelf", SetTab<&ZRTabGroup::ActiveSelf>, NoPath())
        .Static("GetTabActiveName", GetTabActiveName, NoPath())
        .Static("SetBtn", OnTarget<"SetButtonGroup trans null">([](Transform& button) {
                    // The group is looked up on the button's parent and is told the button by its
                    // name, so buttons of one group need different names to be told apart.
                    if (auto* group = GroupAbove<ZRButtonGroup>(&button)) group->Click(button.Name());
                }),
                NoPath())
        .Static("SetReward",
                OnComponent<ZRReward, "SetReward trans null">([](ZRReward& reward, const std::string& type,
                                                                 ZRReward::Callback trans_callback,
                                                                 ZRReward::Callback clk_callback) {
                    reward.UpdateView(type, std::move(trans_callback), std::move(clk_callback));
                }),
                NoPath())
        .Static("SetStrReward",
                OnComponent<ZRReward, "SetStrReward trans null">(
                    [](ZRReward& reward, const std::string& icon) { reward.UpdateView(icon); }),
                NoPath())
        .Static("TweenLabel",
                [](engine::SceneObject& object, int from_num, int to_num, float scale, float show_time) {
                    // The component is added on the first call and used again by later ones, so an
                    // object doesn't collect several of them.
                    object.GetOrAdd<ZRTweenLabel>()->TweenNum(&object, from_num, to_num, scale, show_time);
                })
        .Static("SetDragCallback",
                [](Transform* trans, ZRDrag::Callback dragLeft, ZRDrag::Callback dragRight,
                   float can_call_back_distance) {
                    // Unlike the calls that go through FindOrReport, a null object or one without
                    // a ZRDrag is passed over without a report.
                    auto* drag = trans ? trans->Owner().Get<ZRDrag>() : nullptr;
                    if (drag)
                        drag->SetCallback(std::move(dragLeft), std::move(dragRight), can_call_back_distance);
                })
        .Static("SetUseEmoji", [](bool active, Transform* trans, const std::string& path) {
            // The path is looked up directly below the given object. A null object, an unknown
            // path or a target without a label changes nothing and reports nothing.
            const Transform* target = trans ? trans->Find(path) : nullptr;
            auto* label = target ? target->Owner().Get<engine::UILabel>() : nullptr;
            if (label) label->SetUsesEmojis(active);
        });
}

}  // namespace game
