// Widgets that are made of others, and what holds them.
#include "platform/engine/class_builder.h"
#include "platform/engine/motion.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/running_text.h"
#include "platform/toolkit/spring_position.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_draggable_camera.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_slider.h"
#include "platform/tween/tween.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/api/tween_values.h"
#include "ui/lists/zr_list_view.h"
#include "ui/widgets/restore_gray_color.h"

namespace game {
namespace {

using engine::RunningText;
using engine::SpringPanel;
using engine::Transform;
using engine::Tween;
using engine::UIButton;
using engine::UILabel;
using engine::UIPanel;
using engine::UISlider;
using engine::UIToggle;
using engine::UIWidget;
using engine::Vector2;
using engine::Vector3;
using Path = ZRUI::Path;
using Callback = engine::Function<void()>;

// The same array is a function argument in SetCheckBox and a template argument of OnComponent
// below, and the latter needs a compile-time constant.
constexpr char kNoToggle[] = "UIToggle component is null";
constexpr char kNoSlider[] = "UISlider component is null";

// ---- Buttons

void SetBtnGray(Transform* root_trans, bool set) {
    if (!IsGiven(root_trans)) return;
    for (auto* tree : root_trans->Owner().GetAllBelow<RestoreGrayColor>())
        set ? tree->SetGray() : tree->Reset();
}

// The white goes to the widget on the object that a button names as its tweenTarget, which need
// not be the button's own object. A button without a target, or whose target has no UIWidget, is
// passed over.
void ResetAllUIButtonColor(Transform* trans) {
    if (!trans) return ZRUI::ReportError("ResetAllUIButtonColor trans null");
    for (const UIButton* button : trans->Owner().GetAllBelow<UIButton>(true))
        if (auto* widget = button->tweenTarget ? button->tweenTarget->Get<UIWidget>() : nullptr)
            SetAtOnce(*widget, kColor<UIWidget>, engine::Color::White());
}

// ---- Check boxes

void SetCheckBox(bool status, Transform* trans, const Path& path, bool instant, bool ignore_group) {
    auto* toggle = FindOnTarget<UIToggle>(trans, path, kNoToggle, kNoToggle);
    if (!toggle) return;
    // The toggle's callbacks may throw.
    struct Restore {
        // Runs when SetCheckBox ends, also while an exception passes through it. The Ref is tested
        // because a callback of SetValue may have destroyed the toggle. instantTween goes back to
        // false whatever it was before, but group goes back to the number stored on entry, which
        // also overwrites a group that a callback set meanwhile.
        ~Restore() {
            if (!toggle) return;
            toggle->instantTween = false;
            toggle->group = group;
        }
        engine::Ref<UIToggle> toggle;
        int group;
    } restore{toggle, toggle->group};
    // Has to come after restore has copied the group. With ignore_group, a toggle of group 3 has
    // group 0 while SetValue runs and 3 again on return.
    if (ignore_group) toggle->group = 0;
    toggle->instantTween = instant;
    // Comes last, so that the change and its callbacks run under the two settings above.
    toggle->SetValue(status);
}

// ---- Progress bars

void SetRange(UISlider& slider, float minValue, float maxValue) {
    // A reversed pair is reported and leaves the slider's range alone. Otherwise a bound outside 0
    // to 1 is replaced by the end of its own side, not by the nearest end: -2 and 0.5 give 0 to
    // 0.5, while 2 and 3 give 0 to 1. NaN fails the comparisons and is replaced in the same way.
    if (minValue > maxValue) return ZRUI::ReportError("UISlider minValue is larger than maxValue");
    const auto is_allowed = [](float value) { return value >= 0 && value <= 1; };
    slider.SetProgressValueRange(is_allowed(minValue) ? minValue : 0, is_allowed(maxValue) ? maxValue : 1);
}

// Shared by SetProgressBar and TweenProgressBar, so that both change the bar through SetValue.
constexpr engine::Member<UISlider, float> kBarValue{"value", [](UISlider& bar) { return bar.Value(); },
                                                    [](UISlider& bar, float value) { bar.SetValue(value); }};

// Gives no tween when the slider is not found. end_value goes to the tween as it stands, whereas
// SetProgressBar clamps its value to 0 to 1 first.
std::optional<Tween> TweenProgressBar(float end_value, float duration, engine::Ease ease, Transform* trans,
                                      const Path& path) {
    const engine::Ref<UISlider> slider =
        FindOnTarget<UISlider>(trans, path, "UISlider trans is null", kNoSlider);
    if (!slider) return std::nullopt;
    return UiTween::To(slider.Get(), kBarValue, end_value, duration).SetEase(ease);
}

void SetProgressBarCanvas(float value, Transform* trans, const Path& path) {
    // A null transform ends the call quietly here, while a target without a CanvasSlider is
    // reported below.
    auto* target = trans ? FindOnTarget<Transform>(trans, path, "", "") : nullptr;
    if (!target) return;
    if (auto* slider = target->Owner().Get<engine::CanvasSlider>())
        slider->value = engine::Clamp01(value);
    else
        ZRUI::ReportError("Slider component is null");
}

float GetProgressBarCanvas(Transform* trans, const Path& path) {
    // The test comes first because GetTrans reports a null transform, which this getter avoids.
    // The 0 for a missing target or slider looks the same as that of an empty bar.
    const Transform* target = trans ? ZRUI::GetTrans(trans, path) : nullptr;
    const auto* slider = target ? target->Owner().Get<engine::CanvasSlider>() : nullptr;
    return slider ? slider->value : 0;
}

// ---- Numbers that count

// Each step goes to the callback, or else to the label, while its RunningText holds. On a hidden label it
// completes at once; one that shows something else now hears no more of it.
std::optional<Tween> TweenNumber(Transform* text_trans, double from_num, double to_num, float duration,
                                 engine::Ease ease, engine::Function<void(double)> value_callback) {
    if (!text_trans) {
        ZRUI::ReportError("TweenNumber trans is null");
        return std::nullopt;
    }
    const engine::Ref<UILabel> label = text_trans->Owner().Get<UILabel>();
    if (!label) {
        ZRUI::ReportError("TweenNumber UILabel is null");
        return std::nullopt;
    }
    // The cast cuts the fraction off towards zero: 12.9 shows as 12 and -3.7 as -3.
    const auto text_of = [](double number) { return std::to_string(static_cast<int64_t>(number)); };
    // When the label itself counts, RunningText is also told the final text, for instance 250 for
    // a to_num of 250.8. With a callback that text is up to the callback, so just the label is
    // given.
    const auto text = value_callback ? std::make_shared<RunningText>(label.Get())
                                     : std::make_shared<RunningText>(label.Get(), text_of(to_num));
    // The step below has to reach its own tween, which does not exist until FromTo returns. It
    // therefore captures this shared holder, which the assignment fills afterwards.
    const auto tween = std::make_shared<Tween>();
    *tween = UiTween::FromTo<double>(
                 from_num, to_num,
                 [=](double number) {
                     if (!value_callback)
                         text->Show(text_of(number));
                     else if (text->MayWrite())
                         value_callback(number);
                     // An empty function takes this step's place, so the numbers that follow reach
                     // neither the callback nor the label.
                     if (!text->MayWrite()) tween->OnUpdate({});  // it may write to the label, too
                     // The Ref is tested again, because the callback may have destroyed the label.
                     if (label && !label->Owner().IsActive()) tween->Complete();
                 },
                 duration, [text] { text->End(); })
                 .SetEase(ease)
                 .SetTarget(label.Get());
    return *tween;
}

// Drags on the content, or on what lies below a root, move the view.
void SetScrollViewDragCamera(const ZRScrollView* scroll_view, Transform* root) {
    if (!scroll_view) return;
    // Without a root, the view's own m_objects_panel_trans is taken; if that is missing as well,
    // nothing changes.
    if (!root) root = scroll_view->m_objects_panel_trans.Get();
    if (!root) return;
    for (auto* relay : root->Owner().GetAllBelow<engine::UIDragRelay>(true))
        relay->draggableCamera = scroll_view->GetDraggableCamera();
}

// A missing list gives 0, which a caller cannot tell from the index 0.
int GetZRListViewMaxIdxInScreen(const ZRListView* list_view, engine::Vector2 border) {
    return list_view ? list_view->GetMaxIdxInScreen(border) : 0;
}

}  // namespace

// Describe in zrui.cpp runs this as one of its families, on the class that already carries the
// core calls. The lambdas wrapped in OnComponent work on the component itself, and the texts
// beside its type are error messages. The strings are the names scripts call by, so renaming one
// breaks its callers.
void DescribeWidgetCalls(engine::Class<ZRUI>& c) {
    c.Static("SetBtnGray", SetBtnGray)
        .Static("ResetAllUIButtonColor", ResetAllUIButtonColor)
        .Static("SetUIButtonTweenTarget",
                OnComponent<UIButton, "GetTrans trans null">([](UIButton& button, Transform* target) {
                    // A null target clears the field, and ResetAllUIButtonColor then skips this
                    // button.
                    button.tweenTarget = target ? &target->Owner() : nullptr;
                }))
        .Static("SetUIButtonHoverPressedColor",
                OnComponent<UIButton, "GetTrans trans null">(
                    [](UIButton& button, engine::Color color) { button.hover = button.pressed = color; }));

    // The defaults belong to the last three parameters: no path, not instant, and the group
    // respected.
    c.Static("SetCheckBox", SetCheckBox, engine::Defaults(engine::Value(), false, false))
        .Static("SetCheckBoxGroup",
                OnComponent<UIToggle, kNoToggle, kNoToggle>(
                    [](UIToggle& toggle, int group) { toggle.group = group; }),
                NoPath())
        .Static("GetCheckBox",
                OnComponent<UIToggle, kNoToggle, kNoToggle>([](UIToggle& toggle) { return toggle.Value(); }),
                NoPath());

    // Clamped first, so 1.4 sets a full bar and -0.2 an empty one.
    c.Static("SetProgressBar", OnComponent<UISlider, kNoSlider, kNoSlider>([](UISlider& slider, float value) {
                 SetAtOnce(slider, kBarValue, engine::Clamp01(value));
             }),
             NoPath())
        .Static("GetProgressBar",
                OnComponent<UISlider, kNoSlider, kNoSlider>([](UISlider& slider) { return slider.Value(); }),
                NoPath())
        .Static("SetProgressBarCallback",
                OnComponent<UISlider, kNoSlider, kNoSlider>(
                    [](UISlider& slider, Callback callback) { slider.onChange.Set(std::move(callback)); }),
                NoPath())
        .Static(
            "SetProgressBarSubmitCallback",
            OnComponent<UISlider, "SetProgressBarSubmitCallback trans null", kNoSlider>(
                [](UISlider& slider, Callback callback) { slider.SetSubmitCallback(std::move(callback)); }),
            NoPath())
        .Static("SetProgressBarStep",
                OnComponent<UISlider, kNoSlider, kNoSlider>(
                    [](UISlider& slider, int step) { slider.SetNumberOfSteps(step); }),
                NoPath())
        .Static("SetProgressBarValueRange",
                OnComponent<UISlider, kNoSlider, kNoSlider>(
                    [](UISlider& slider, float low, float high) { SetRange(slider, low, high); }),
                NoPath())
        .Static("TweenProgressBar", TweenProgressBar, NoPath())
        .Static("SetProgressBarCanvas", SetProgressBarCanvas, NoPath())
        .Static("GetProgressBarCanvas", GetProgressBarCanvas, NoPath())
        .Static("TweenNumber", TweenNumber, engine::Defaults(1, engine::Ease::Linear, engine::Value()));

    c.Static("GetWidgetSize", OnComponent<UIWidget, "GetWidgetSize trans null">([](UIWidget& widget) {
                 return Vector2{static_cast<float>(widget.Width()), static_cast<float>(widget.Height())};
             }),
             NoPath())
        .Static("SetWidgetSize",
                OnComponent<UIWidget, "SetWidgetSize trans null">(
                    [](UIWidget& widget, int width, int height) { widget.SetSize(width, height); }),
                NoPath())
        .Static("GetWidgetDepth",
                OnComponent<UIWidget, "trans null">([](UIWidget& widget) { return widget.depth; }))
        .Static("SetWidgetDepth",
                OnComponent<UIWidget, "SetWidgetDepth trans null">(
                    [](UIWidget& widget, int depth) { widget.depth = depth; }),
                NoPath())
        .Static("SetPanelDepth",
                OnComponent<UIPanel, "SetPanelDepth trans null">(
                    [](UIPanel& panel, int depth) { panel.depth = depth; }),
                NoPath())
        .Static("SetPanelClipOffset", OnComponent<UIPanel, "">([](UIPanel& panel, Vector2 offset) {
                    SetAtOnce(panel, kClipOffset, offset);
                }),
                NoPath())
        // Nothing is drawn ahead of time: a panel is always up to date.
        .Static("RefreshUIPanel",
                [](Transform* trans) {
                    if (!trans)
                        ZRUI::ReportError("RefreshUIPanel trans null");
                    else if (!trans->Owner().Get<UIPanel>())
                        ZRUI::ReportError("RefreshUIPanel UIPanel null");
                })
        .Static("RebuildPanelDrawcalls", [](UIPanel* panel) {})
        .Static("SetSpringPanelTarget", OnComponent<SpringPanel, "">([](SpringPanel& spring, Vector3 target) {
                    spring.target = target;
                }),
                NoPath())
        .Static("GetSpringPanelTarget",
                OnComponent<SpringPanel, "">([](SpringPanel& spring) { return spring.target; }), NoPath())
        .Static("GetZRListViewMaxIdxInScreen", GetZRListViewMaxIdxInScreen)
        .Static("SetScrollViewDragCamera", SetScrollViewDragCamera)
        .Static("GetDraggableCamera", [](Transform* trans) {
            // A null transform gives null without a report.
            return trans ? trans->Owner().GetBelow<engine::UIDraggableCamera>() : nullptr;
        });
}

}  // namespace game
