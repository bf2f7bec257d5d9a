// Fields that the player types into.
#include <algorithm>

#include "platform/engine/class_builder.h"
#include "platform/engine/collider.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_tweener.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/layout/render_container.h"

namespace game {
namespace {

using engine::Transform;
using engine::UIInput;
using Path = ZRUI::Path;
using Callback = engine::Function<void()>;

// A constexpr array, because the text is used as a template argument of OnComponent and also as an
// ordinary argument of FindOnTarget.
constexpr char kNoInput[] = "Input null";

// The member pointer picks the event at compile time, so the registrations below differ only in
// the event and in the text for a missing target.
template <engine::Event<> UIInput::*kEvent, CallText kNoTarget>
auto SetCallback() {
    return OnComponent<UIInput, kNoTarget, kNoInput>(
        [](UIInput& input, Callback callback) { (input.*kEvent).Set(std::move(callback)); });
}

// Opens the field for typing behind the prefix.
void InputActive(Transform* trans, const std::string& prefix) {
    // Held as a Ref, because setting the value, selecting and clicking can run callbacks that
    // destroy the field. Hence the new check before each further step.
    const engine::Ref<UIInput> input = IsGiven(trans) ? trans->Owner().Get<UIInput>() : nullptr;
    if (!input) return;
    // The prefix goes in before the field is selected and clicked, so it is already there when
    // typing begins.
    input->SetValue(prefix);
    if (input) engine::UICamera::Select(&input->Owner());
    if (input) input->OnClick();
    if (input) input->KeepValue();
}

// The box of the chat grows with its text.
void UpdateChatInputSize(Transform* trans, int min_height, int height) {
    if (!trans) return;
    const engine::SceneObject& object = trans->Owner();
    auto* node = object.Get<RenderContainer>();
    auto* background = object.Get<engine::UISprite>();
    auto* label = object.GetBelow<engine::UILabel>(true);
    auto* box = object.Get<engine::BoxCollider>();
    // Everything is looked up before the first change, so a box that lacks one of the parts is
    // left as it was and not half resized.
    if (!node || !background || !label || !box) return;
    label->pivot = engine::UIWidget::Pivot::Top;
    // Whole-number division: a height of 45 puts the label at 22. The text's real height counts
    // here, not the minimum.
    label->GetTransform().SetLocalY(static_cast<float>(height / 2));
    // With height 50, minimum 36 and borders of 6 and 6, the box is 62 high; with height 20 the
    // minimum applies and it is 48. Rounding comes first, so that background, collider and node
    // agree on one whole number.
    const float full = engine::RoundHalfEven(static_cast<float>(std::max(height, min_height)) +
                                             node->m_border.z + node->m_border.w);
    background->SetHeight(static_cast<int>(full));
    // The touch area follows the background in height and keeps its width.
    box->size = {box->size.x, full, 0};
    node->m_size.y = full;
    // The size is a plain field, so the node has to be told that it changed.
    node->SetDirty();
}

// Gives the reverse of the search order. A null object yields an empty list, which is why the two
// callers below need no check of their own.
template <class T>
std::vector<T*> LastFirst(const Transform* trans) {
    auto all = trans ? trans->Owner().GetAllBelow<T>() : std::vector<T*>();
    std::ranges::reverse(all);
    return all;
}

void TweenBeginChatNewMessage(Transform* trans, float duration) {
    for (engine::UIWidget* widget : LastFirst<engine::UIWidget>(trans)) {
        if (engine::UIToggle::IsOffMark(*widget)) continue;
        auto* tweener = engine::BeginTweener<engine::UITweenAlpha>(widget->Owner(), duration, 1.0f);
        // Set after BeginTweener, so that the blinking spans 0 to 1 whatever alpha the widget has
        // at the moment. PingPong then repeats it back and forth until TweenEndChatNewMessage
        // stops it.
        tweener->from = 0;
        tweener->style = engine::UITweener::Style::PingPong;
        tweener->SetEnabled(true);
        tweener->Play(true);
    }
}

// Also stops alpha tweeners below the object that TweenBeginChatNewMessage did not start.
void TweenEndChatNewMessage(Transform* trans) {
    for (engine::UITweenAlpha* tweener : LastFirst<engine::UITweenAlpha>(trans)) {
        const auto* widget = tweener->Owner().Get<engine::UIWidget>();
        if (widget && engine::UIToggle::IsOffMark(*widget)) continue;
        // Brought to the far end before it is switched off, or the widget would stay at the alpha
        // the blinking had just reached. The tweener itself remains on the object.
        tweener->Set(1);
        tweener->SetEnabled(false);
    }
}

void SetInputText(const std::string& str, Transform* trans, const Path& path, bool ignore_callback,
                  bool updateNativeInput) {
    const engine::Ref<UIInput> input = FindOnTarget<UIInput>(trans, path, "Text trans null", kNoInput);
    if (!input) return;
    // The callbacks are restored also after an exception.
    struct Silence {
        // Nothing is put back when the field is gone, or when callbacks were not to be ignored. In
        // the latter case the list held here is empty and would wipe out the real ones.
        ~Silence() {
            if (input && ignore) input->onChange = std::move(callbacks);
        }
        // The order of the three members has to match the braces that initialise them.
        engine::Ref<UIInput> input;
        bool ignore;
        engine::Event<> callbacks;
    } silence{input, ignore_callback, {}};
    // The swap leaves onChange empty, so setting the value finds nobody to call. The callbacks
    // wait in silence until the function is left.
    if (ignore_callback) std::swap(silence.callbacks, input->onChange);
    input->SetValue(str);
    // Still within the silence, which lasts to the end of the function. The field is checked again
    // because SetValue may have ended it.
    if (input && updateNativeInput) input->SetNativeInputText(str);
}

}  // namespace

// The defaults of SetInputText belong to its last three arguments: without them there is no path,
// the change callbacks run and the native field is not updated.
void DescribeInputCalls(engine::Class<ZRUI>& c) {
    c.Static("GetInputText", OnComponent<UIInput, "GetInputText trans null", kNoInput>([](UIInput& input) {
                 return input.Value();
             }),
             NoPath())
        .Static("SetInputText", SetInputText, engine::Defaults(engine::Value(), false, false))
        .Static("SetInputDefaultText",
                OnComponent<UIInput, "Text trans null", kNoInput>(
                    [](UIInput& input, const std::string& str) { input.SetDefaultText(str); }),
                NoPath())
        .Static("SetInputValidateInt", OnComponent<UIInput, "Text trans null", kNoInput>([](UIInput& input) {
                    // Sets the rule only; the text already in the field is not touched here.
                    input.validation = UIInput::Validation::Integer;
                }),
                NoPath())
        .Static("SetInputSelected",
                OnComponent<UIInput, "Text trans null", kNoInput>(
                    [](UIInput& input, bool selected) { input.SetSelected(selected); }),
                NoPath())
        .Static("SetInputCharacterLimit",
                OnComponent<UIInput, "SetInputCharacterLimit trans null", kNoInput>(
                    [](UIInput& input, int limit) { input.characterLimit = limit; }),
                NoPath())
        .Static("SetInputChangeCallback",
                SetCallback<&UIInput::onChange, "SetInputChangeCallback trans null">(), NoPath())
        .Static("SetInputSubmitCallback",
                SetCallback<&UIInput::onSubmit, "SetInputSubmitCallback trans null">(), NoPath())
        .Static("SetInputCancelCallback",
                SetCallback<&UIInput::onCancel, "SetInputCancelCallback trans null">(), NoPath())
        .Static("SetInputTouchCallback", SetCallback<&UIInput::onTouch, "SetInputTouchCallback trans null">(),
                NoPath())
        .Static("SetInputSelectCallback",
                SetCallback<&UIInput::onSelect, "SetInputSelectCallback trans null">(), NoPath())
        .Static("SetInputAllTextOnFocus", OnComponent<UIInput, "SetInputAllTextOnFocus trans null", kNoInput>(
                                              [](UIInput& field, bool on_focus) {
                                                  // A Ref again, since selecting can run callbacks
                                                  // that remove the field before the flag is written.
                                                  const engine::Ref<UIInput> input = &field;
                                                  engine::UICamera::Select(&input->Owner());
                                                  if (input) input->selectAllTextOnFocus = on_focus;
                                              }))
        .Static("SetInputHide", OnComponent<UIInput, "SetInputHide trans null">([](UIInput& input) {
                    // Works one way: no call in this family sets the flag back to false.
                    input.userHideInput = true;
                }),
                NoPath())
        .Static("InputActive", InputActive)
        .Static("UpdateChatInputSize", UpdateChatInputSize)
        .Static("TweenBeginChatNewMessage", TweenBeginChatNewMessage)
        .Static("TweenEndChatNewMessage", TweenEndChatNewMessage);
}

}  // namespace game
