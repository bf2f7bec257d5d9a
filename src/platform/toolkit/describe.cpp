/*
 * Gives the toolkit's classes the names under which scripts and templates reach them. Each
 * Describe overload fills in one class: first its base, then the members it adds. Field takes the
 * address of a data member, so no setter of the class stands between; the accessors name a getter
 * and a setter, and ReadOnly has a getter alone. DescribeToolkit hands the classes to DescribeAll.
 * The quoted names are separate from the C++ ones: renaming a member leaves scripts as they are,
 * but changing a string changes what they must write.
 */
#include "platform/toolkit/describe.h"

#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/emoji_texture.h"
#include "platform/toolkit/hud_text.h"
#include "platform/toolkit/joystick.h"
#include "platform/toolkit/spring_position.h"
#include "platform/toolkit/typewriter_effect.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_draggable_camera.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_play_tween.h"
#include "platform/toolkit/ui_root.h"
#include "platform/toolkit/ui_scroll_view.h"
#include "platform/toolkit/ui_slider.h"
#include "platform/toolkit/ui_tweener.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {

// The size goes through SetWidth and SetHeight, while pivot and depth are bare members. The pivot
// can be reached in two ways, as the field itself and through MovePivot, which are separate
// entries. shownColor is worked out by a function of UIButtonColor, not of the widget, and can't
// be assigned.
void Describe(Class<UIWidget>& c) {
    c.Base<Component>()
        .Field("pivot", &UIWidget::pivot)
        .Field("depth", &UIWidget::depth)
        .Field("color", &UIWidget::color)
        .Field("autoResizeBoxCollider", &UIWidget::autoResizeBoxCollider)
        .StoredAccessor("width", &UIWidget::Width, &UIWidget::SetWidth)
        .StoredAccessor("height", &UIWidget::Height, &UIWidget::SetHeight)
        .Accessor("alpha", &UIWidget::Alpha, &UIWidget::SetAlpha)
        .ReadOnly("shownColor", &UIButtonColor::ShownColor)
        .ReadOnly("panel", &UIWidget::Panel)
        .Method("MovePivot", &UIWidget::MovePivot)
        .Method("SetRect", &UIWidget::SetRect)
        .Method("MakePixelPerfect", &UIWidget::MakePixelPerfect)
        .ForScripts();
}

// Of all these values only sortingLayerId passes through a setter. The others are written straight
// into the panel, so a new value runs none of its methods.
void Describe(Class<UIPanel>& c) {
    c.Base<Component>()
        .Field("alpha", &UIPanel::alpha)
        .Field("depth", &UIPanel::depth)
        .Field("sortingOrder", &UIPanel::sortingOrder)
        .Field("clipping", &UIPanel::clipping)
        .Field("baseClipRegion", &UIPanel::baseClipRegion)
        .Field("clipOffset", &UIPanel::clipOffset)
        .Field("clipSoftness", &UIPanel::clipSoftness)
        .StoredAccessor("sortingLayerId", &UIPanel::SortingLayerId, &UIPanel::SetSortingLayerId)
        .ForScripts();
}

// activeHeight comes from a function and has no setter, so scripts can read it but not assign it;
// the two manual sizes are the values they can write.
void Describe(Class<UIRoot>& c) {
    c.Base<Component>()
        .Field("manualWidth", &UIRoot::manualWidth)
        .Field("manualHeight", &UIRoot::manualHeight)
        .ReadOnly("activeHeight", &UIRoot::ActiveHeight)
        .Method("UpdateScale", &UIRoot::UpdateScale)
        .ForScripts();
}

// The mask, acceptsEvents and camera belong to one camera object. The entries that begin with
// Static belong to the class, so the touch position, the selection and the three events are shared
// by all cameras. Assigning selectedObject runs Select.
void Describe(Class<UICamera>& c) {
    c.Base<Component>()
        .Field("eventReceiverMask", &UICamera::eventReceiverMask)
        .Field("acceptsEvents", &UICamera::acceptsEvents)
        .ReadOnly("camera", &UICamera::GetCamera)
        .Static("ReSortCamera", &UICamera::ReSortCamera)
        .StaticReadOnly("currentCamera", &UICamera::CurrentCamera)
        .StaticField("lastTouchPosition", &UICamera::lastTouchPosition)
        .StaticField("need_send_log", &UICamera::need_send_log)
        .StaticAccessor("selectedObject", &UICamera::SelectedObject, &UICamera::Select)
        .StaticEvent("onClick", &UICamera::onClick)
        .StaticEvent("onDragStart", &UICamera::onDragStart)
        .StaticEvent("onDragEnd", &UICamera::onDragEnd)
        .ForScripts();
}

// Values with a StoredAccessor run a setter of the label when they are assigned; the bare fields,
// such as alignment and the effect values, don't. mySpacingY and spacingY are two entries with
// different ways in, so one can't stand for the other. processedText and finalLineCount are
// results and have no setter.
void Describe(Class<UILabel>& c) {
    c.Base<UIWidget>()
        .Field("trueTypeFont", &UILabel::trueTypeFont)
        .Field("fontStyle", &UILabel::fontStyle)
        .Field("effectStyle", &UILabel::effectStyle)
        .Field("effectColor", &UILabel::effectColor)
        .Field("effectDistance", &UILabel::effectDistance)
        .Field("alignment", &UILabel::alignment)
        .Field("mySpacingY", &UILabel::mySpacingY)
        .StoredAccessor("fontSize", &UILabel::FontSize, &UILabel::SetFontSize)
        .StoredAccessor("spacingX", &UILabel::SpacingX, &UILabel::SetSpacingX)
        .StoredAccessor("spacingY", &UILabel::SpacingY, &UILabel::SetSpacingY)
        .StoredAccessor("multiLine", &UILabel::IsMultiLine, &UILabel::SetMultiLine)
        .StoredAccessor("maxLineCount", &UILabel::MaxLineCount, &UILabel::SetMaxLineCount)
        .StoredAccessor("overflowMethod", &UILabel::GetOverflow, &UILabel::SetOverflow)
        .StoredAccessor("usesMarks", &UILabel::UsesMarks, &UILabel::SetUsesMarks)
        .Field("emojiAlignment", &UILabel::emojiAlignment)
        .StoredAccessor("useEmojis", &UILabel::UsesEmojis, &UILabel::SetUsesEmojis)
        .StoredAccessor("text", &UILabel::Text, &UILabel::SetText)
        .ReadOnly("processedText", &UILabel::ProcessedText)
        .ReadOnly("finalLineCount", &UILabel::LineCount)
        .Method("CharacterIndex", &UILabel::CharacterIndex)
        .Method("GetUnderLineStringAtPosition",
                [](const UILabel& label, Vector3 position) {
                    // An empty string is turned into no value at all, so a script can tell that
                    // nothing was found without comparing strings. Wrapping part in std::optional
                    // gives both branches one type, which is also what the lambda returns.
                    const std::string part = label.GetUnderLineStringAtPosition(position);
                    return part.empty() ? std::nullopt : std::optional(part);
                })
        .ForScripts();
}

// What UISprite and UITexture have in common, so the fill settings are entered once. The texture
// is read-only here because each of the two has its own source for it: an atlas with a sprite
// name, or mainTexture.
void Describe(Class<UIPicture>& c) {
    c.Base<UIWidget>()
        .Field("type", &UIPicture::type)
        .Field("fillDirection", &UIPicture::fillDirection)
        .Field("fillAmount", &UIPicture::fillAmount)
        .Field("invertFill", &UIPicture::invertFill)
        .ReadOnly("texture", &UIPicture::GetTexture)
        .ForScripts();
}

// The only class here without a Base: it isn't entered as a component, but as plain data with four
// fields. It has no ForScripts either.
void Describe(Class<UIAtlasSprite>& c) {
    c.Field("name", &UIAtlasSprite::name)
        .Field("rect", &UIAtlasSprite::rect)
        .Field("border", &UIAtlasSprite::border)
        .Field("padding", &UIAtlasSprite::padding);
}

// An atlas is a component like the widgets, so it sits on a scene object. UISprite refers to one
// through its atlas field.
void Describe(Class<UIAtlas>& c) {
    c.Base<Component>().Field("texture", &UIAtlas::texture).Field("sprites", &UIAtlas::sprites).ForScripts();
}

// Adds only where the picture comes from. Its size, colour and fill are entries of UIWidget and
// UIPicture, which it gets through its base.
void Describe(Class<UISprite>& c) {
    c.Base<UIPicture>()
        .Field("atlas", &UISprite::atlas)
        .Field("spriteName", &UISprite::spriteName)
        .ForScripts();
}

// The material needs functions of its own instead of a Field because what is stored may differ
// from what was assigned. The getter returns the stored one, so on a template a script may read
// back another material than it set.
void Describe(Class<UITexture>& c) {
    c.Base<UIPicture>()
        .Field("mainTexture", &UITexture::mainTexture)
        .StoredAccessor(
            "material", [](const UITexture& texture) { return texture.material.Get(); },
            [](UITexture& texture, Material* material) {
                // The test for null comes first, so clearing the material works on templates too
                // and never calls ForCopy on nothing.
                const bool is_copied = material && texture.Owner().IsTemplate();
                // Only a template takes the result of ForCopy; other objects refer to the very
                // material they were given.
                texture.material = is_copied ? material->ForCopy() : material;
            })
        .Field("shader", &UITexture::shader)
        .Field("border", &UITexture::border)
        .ForScripts();
}

// Has no entries of its own. Width and Height are virtual and overridden in this class, so the
// width and height entered for UIWidget give the overridden values here.
void Describe(Class<UIEmojiTexture>& c) {
    c.Base<UITexture>().ForScripts();
}

// Also the base of UIButton, which gets the colours and OnPress from here. ShownColor isn't listed
// in this place, since it is entered for widgets.
void Describe(Class<UIButtonColor>& c) {
    c.Base<Component>()
        .Field("tweenTarget", &UIButtonColor::tweenTarget)
        .Field("hover", &UIButtonColor::hover)
        .Field("pressed", &UIButtonColor::pressed)
        .Field("disabledColor", &UIButtonColor::disabledColor)
        .Field("duration", &UIButtonColor::duration)
        .Method("OnPress", &UIButtonColor::OnPress)
        .ForScripts();
}

// Two names differ in one capital: onClick is the event that handlers are added to, OnClick the
// method that can be called. Both spellings are needed.
void Describe(Class<UIButton>& c) {
    c.Base<UIButtonColor>()
        .Event("onClick", &UIButton::onClick)
        .Method("OnClick", &UIButton::OnClick)
        .ForScripts();
}

// value goes through SetValue, while group and optionCanBeNone are bare members, so changing those
// two runs no code of the toggle.
void Describe(Class<UIToggle>& c) {
    c.Base<Component>()
        .Field("group", &UIToggle::group)
        .Field("optionCanBeNone", &UIToggle::optionCanBeNone)
        .Field("instantTween", &UIToggle::instantTween)
        .Field("activeSprite", &UIToggle::activeSprite)
        .StoredAccessor("value", &UIToggle::Value, &UIToggle::SetValue)
        .Event("onChange", &UIToggle::onChange)
        .Method("OnClick", &UIToggle::OnClick)
        .ForScripts();
}

// UISlider and UIScrollBar build on this, so an entry changed here changes for both. value and
// numberOfSteps run setters. The ends of the range can be written singly as fields, or together
// through SetProgressValueRange.
void Describe(Class<UIProgressBar>& c) {
    c.Base<Component>()
        .Field("foregroundWidget", &UIProgressBar::foregroundWidget)
        .Field("backgroundWidget", &UIProgressBar::backgroundWidget)
        .Field("thumb", &UIProgressBar::thumb)
        .Field("fillDirection", &UIProgressBar::fillDirection)
        .Field("minProgressValue", &UIProgressBar::minProgressValue)
        .Field("maxProgressValue", &UIProgressBar::maxProgressValue)
        .StoredAccessor("numberOfSteps", &UIProgressBar::NumberOfSteps, &UIProgressBar::SetNumberOfSteps)
        .StoredAccessor("value", &UIProgressBar::Value, &UIProgressBar::SetValue)
        .Event("onChange", &UIProgressBar::onChange)
        .Method("SetProgressValueRange", &UIProgressBar::SetProgressValueRange)
        .ForScripts();
}

// SetOnAllChange is static and belongs to no single slider, unlike the submit callbacks.
// RemoveSubmitCallback goes through a lambda that takes the callback by value, so it lives until
// the call is over.
void Describe(Class<UISlider>& c) {
    c.Base<UIProgressBar>()
        .Event("onSubmit", &UISlider::onSubmit)
        .Event("onDragFinished", &UISlider::onDragFinished)
        .Method("SetSubmitCallback", &UISlider::SetSubmitCallback)
        .Method("RemoveSubmitCallback",
                [](UISlider& slider, Function<void()> callback) { slider.RemoveSubmitCallback(callback); })
        .Static("SetOnAllChange", &UISlider::SetOnAllChange)
        .Method("OnPress", &UISlider::OnPress)
        .Method("OnDrag", &UISlider::OnDrag)
        .ForScripts();
}

// Offers nothing but the two input methods and has no ForScripts, unlike the slider, which enters
// methods of the same names.
void Describe(Class<UISliderGrip>& c) {
    c.Base<Component>().Method("OnPress", &UISliderGrip::OnPress).Method("OnDrag", &UISliderGrip::OnDrag);
}

// Assigning value, defaultText or isSelected runs a setter; the other settings are bare members.
// onSelect is the event and OnSelect the method, so the capital matters.
void Describe(Class<UIInput>& c) {
    c.Base<Component>()
        .Field("label", &UIInput::label)
        .Field("validation", &UIInput::validation)
        .Field("inputType", &UIInput::inputType)
        .Field("keyboardType", &UIInput::keyboardType)
        .Field("characterLimit", &UIInput::characterLimit)
        .Field("selectAllTextOnFocus", &UIInput::selectAllTextOnFocus)
        .Field("userHideInput", &UIInput::userHideInput)
        .Field("edit_box", &UIInput::edit_box)
        .StoredAccessor("defaultText", &UIInput::DefaultText, &UIInput::SetDefaultText)
        .StoredAccessor("value", &UIInput::Value, &UIInput::SetValue)
        .Accessor("isSelected", &UIInput::IsSelected, &UIInput::SetSelected)
        .Event("onChange", &UIInput::onChange)
        .Event("onSubmit", &UIInput::onSubmit)
        .Event("onCancel", &UIInput::onCancel)
        .Event("onTouch", &UIInput::onTouch)
        .Event("onSelect", &UIInput::onSelect)
        .Method("OnClick", &UIInput::OnClick)
        .Method("OnSelect", &UIInput::OnSelect)
        .ForScripts();
}

// IsDraging and IsPressing are functions in C++ but are entered as read-only values, so scripts
// read them without a call. The spelling of IsDraging is part of the name that scripts use.
// onPress and onDrag are events, OnPress and OnDrag methods.
void Describe(Class<UIDraggableCamera>& c) {
    c.Base<Component>()
        .Field("rootForBounds", &UIDraggableCamera::rootForBounds)
        .Field("scale", &UIDraggableCamera::scale)
        .Field("dragEffect", &UIDraggableCamera::dragEffect)
        .Field("smoothDragStart", &UIDraggableCamera::smoothDragStart)
        .Field("momentumAmount", &UIDraggableCamera::momentumAmount)
        .Event("onPress", &UIDraggableCamera::onPress)
        .Event("onDrag", &UIDraggableCamera::onDrag)
        .ReadOnly("IsDraging", &UIDraggableCamera::IsDraging)
        .ReadOnly("IsPressing", &UIDraggableCamera::IsPressing)
        .Method("GetCameraOffset", &UIDraggableCamera::GetCameraOffset)
        .Method("ConstrainToBounds", &UIDraggableCamera::ConstrainToBounds)
        .Method("OnPress", &UIDraggableCamera::OnPress)
        .Method("OnDrag", &UIDraggableCamera::OnDrag)
        .ForScripts();
}

// Has the same OnPress and OnDrag as UIDraggableCamera, along with a reference to one, so a sender
// of these messages needs no other names for it.
void Describe(Class<UIDragRelay>& c) {
    c.Base<Component>()
        .Field("draggableCamera", &UIDragRelay::draggableCamera)
        .Method("OnPress", &UIDragRelay::OnPress)
        .Method("OnDrag", &UIDragRelay::OnDrag)
        .ForScripts();
}

// Only the size of the bar is new. The value, the steps and onChange come from UIProgressBar.
void Describe(Class<UIScrollBar>& c) {
    c.Base<UIProgressBar>()
        .StoredAccessor("barSize", &UIScrollBar::BarSize, &UIScrollBar::SetBarSize)
        .ForScripts();
}

void Describe(Class<UIScrollView>& c) {
    // A pointer to a method carries no default arguments, so Defaults supplies them for
    // RestrictWithinBounds: both are true when a script leaves them out.
    c.Base<Component>()
        .Field("movement", &UIScrollView::movement)
        .Field("horizontalScrollBar", &UIScrollView::horizontalScrollBar)
        .Field("verticalScrollBar", &UIScrollView::verticalScrollBar)
        .Field("momentumAmount", &UIScrollView::momentumAmount)
        .Method("MoveRelative", &UIScrollView::MoveRelative)
        .Method("DisableSpring", &UIScrollView::DisableSpring)
        .Method("InvalidateBounds", &UIScrollView::InvalidateBounds)
        .Method("RestrictWithinBounds", &UIScrollView::RestrictWithinBounds, Defaults(true, true))
        .Method("UpdateScrollbars", &UIScrollView::UpdateScrollbars)
        .Method("OnPress", &UIScrollView::OnPress)
        .Method("OnDrag", &UIScrollView::OnDrag)
        .ForScripts();
}

// The counterpart of UIDragRelay for scroll views: the same two methods, with a reference to a
// UIScrollView.
void Describe(Class<UIScrollRelay>& c) {
    c.Base<Component>()
        .Field("scrollView", &UIScrollRelay::scrollView)
        .Method("OnPress", &UIScrollRelay::OnPress)
        .Method("OnDrag", &UIScrollRelay::OnDrag)
        .ForScripts();
}

// onFinished is entered as State here, whereas UITweener, UIPlayTween and TypewriterEffect enter
// theirs as Event. The same name is therefore not the same kind of entry.
void Describe(Class<SpringPosition>& c) {
    c.Base<Component>()
        .Field("target", &SpringPosition::target)
        .Field("strength", &SpringPosition::strength)
        .Field("worldSpace", &SpringPosition::worldSpace)
        .Field("ignoreTimeScale", &SpringPosition::ignoreTimeScale)
        .State("onFinished", &SpringPosition::onFinished)
        .ForScripts();
}

// Adds no entries; target, strength and the rest are those of SpringPosition.
void Describe(Class<SpringPanel>& c) {
    c.Base<SpringPosition>().ForScripts();
}

// Holds what all tweeners share. from and to are missing because their type depends on what is
// animated; DescribeTweener adds them for each class.
void Describe(Class<UITweener>& c) {
    c.Base<Component>()
        .Field("style", &UITweener::style)
        .Field("curve", &UITweener::curve)
        .Field("duration", &UITweener::duration)
        .Field("delay", &UITweener::delay)
        .Field("tweenGroup", &UITweener::tweenGroup)
        .Field("ignoreTimeScale", &UITweener::ignoreTimeScale)
        .Event("onFinished", &UITweener::onFinished)
        .Method("Play", &UITweener::Play)
        .Method("Toggle", &UITweener::Toggle)
        .Method("ResetToBeginning", &UITweener::ResetToBeginning)
        .ForScripts();
}

// The tweeners differ only in what they animate.
template <class Tweener>
void DescribeTweener(Class<Tweener>& c) {
    // The word template is needed because the type of c depends on Tweener; without it the
    // compiler would read the angle bracket as a comparison. from and to are taken from Tweener
    // itself, so each class must have members with these names.
    c.template Base<UITweener>().Field("from", &Tweener::from).Field("to", &Tweener::to).ForScripts();
}

void Describe(Class<UITweenAlpha>& c) {
    DescribeTweener(c);
}
void Describe(Class<UITweenScale>& c) {
    DescribeTweener(c);
}
// The extra field is added after DescribeTweener has already called ForScripts, so that call need
// not come last.
void Describe(Class<UITweenPosition>& c) {
    DescribeTweener(c);
    c.Field("worldSpace", &UITweenPosition::worldSpace);
}
void Describe(Class<UITweenColor>& c) {
    DescribeTweener(c);
}
// Like the position tweener, it adds one field of its own to the shared ones.
void Describe(Class<UITweenVolume>& c) {
    DescribeTweener(c);
    c.Field("source", &UITweenVolume::source);
}

// Rests on Component and not on UITweener, so it has no duration, delay or curve of its own. Its
// tweenGroup is a separate member from the one in UITweener.
void Describe(Class<UIPlayTween>& c) {
    c.Base<Component>()
        .Field("tweenTarget", &UIPlayTween::tweenTarget)
        .Field("tweenGroup", &UIPlayTween::tweenGroup)
        .Field("includeChildren", &UIPlayTween::includeChildren)
        .Field("playDirection", &UIPlayTween::playDirection)
        .Field("resetOnPlay", &UIPlayTween::resetOnPlay)
        .Field("resetIfDisabled", &UIPlayTween::resetIfDisabled)
        .Field("ifDisabledOnPlay", &UIPlayTween::ifDisabledOnPlay)
        .Field("disableWhenFinished", &UIPlayTween::disableWhenFinished)
        .Event("onFinished", &UIPlayTween::onFinished)
        .Method("Play", &UIPlayTween::Play)
        .ForScripts();
}

void Describe(Class<Canvas>& c) {
    c.Base<Component>().Field("sortingOrder", &Canvas::sortingOrder).ForScripts();
}

// CountVisible reads sizeDelta at each call, so a size set by a script counts from the next call
// on. A text without this component is measured against the default of 100 by 100.
void Describe(Class<CanvasRectangle>& c) {
    c.Base<Component>().Field("sizeDelta", &CanvasRectangle::sizeDelta).ForScripts();
}

// The class has no members, so its base is all there is to enter; what counts is that an object
// has the component.
void Describe(Class<CanvasOutline>& c) {
    c.Base<Component>();
}

// A bare field with no setter to limit it, so whoever writes it has to keep between 0 and 1.
void Describe(Class<CanvasSlider>& c) {
    c.Base<Component>().Field("value", &CanvasSlider::value).ForScripts();
}

// The speed is a bare field, while starting over and finishing early are methods.
void Describe(Class<TypewriterEffect>& c) {
    c.Base<Component>()
        .Field("charsPerSecond", &TypewriterEffect::charsPerSecond)
        .Event("onFinished", &TypewriterEffect::onFinished)
        .Method("ResetToBeginning", &TypewriterEffect::ResetToBeginning)
        .Method("Finish", &TypewriterEffect::Finish)
        .ForScripts();
}

// color and the fade are independent: CrossFadeAlpha leaves color as it is. renderedAlpha can't be
// assigned, but a fade with a duration of 0 sets it at once: after CrossFadeAlpha(0.5, 0) it reads
// 0.5.
void Describe(Class<CanvasGraphic>& c) {
    c.Base<Component>()
        .Field("color", &CanvasGraphic::color)
        .ReadOnly("renderedAlpha", &CanvasGraphic::RenderedAlpha)
        .Method("CrossFadeAlpha", &CanvasGraphic::CrossFadeAlpha)
        .ForScripts();
}

// PreferredSize and CountVisible are not entered, so this description offers the text and its
// style but no measuring.
void Describe(Class<CanvasText>& c) {
    c.Base<CanvasGraphic>()
        .Field("text", &CanvasText::text)
        .Field("font", &CanvasText::font)
        .Field("fontSize", &CanvasText::fontSize)
        .Field("fontStyle", &CanvasText::fontStyle)
        .Field("alignment", &CanvasText::alignment)
        .ForScripts();
}

// text has no setter, so assigning it doesn't itself raise onValueChanged. textComponent and
// placeholder refer to separate CanvasText components, which have texts of their own.
void Describe(Class<CanvasInput>& c) {
    c.Base<Component>()
        .Field("textComponent", &CanvasInput::textComponent)
        .Field("placeholder", &CanvasInput::placeholder)
        .Field("text", &CanvasInput::text)
        .Field("contentType", &CanvasInput::contentType)
        .Field("multiLine", &CanvasInput::multiLine)
        .Event("onValueChanged", &CanvasInput::onValueChanged)
        .Event("onEndEdit", &CanvasInput::onEndEdit)
        .ForScripts();
}

// The colour and the fade come from CanvasGraphic; only the sprite is new.
void Describe(Class<CanvasImage>& c) {
    c.Base<CanvasGraphic>().Field("sprite", &CanvasImage::sprite).ForScripts();
}

// Differs from CanvasImage in holding a whole Texture where that has a Sprite.
void Describe(Class<CanvasRawImage>& c) {
    c.Base<CanvasGraphic>().Field("texture", &CanvasRawImage::texture).ForScripts();
}

// All three entries are bare fields; there are no methods or events to enter for it.
void Describe(Class<Joystick>& c) {
    c.Base<Component>()
        .Field("backgroundImage", &Joystick::backgroundImage)
        .Field("knobImage", &Joystick::knobImage)
        .Field("reach", &Joystick::reach)
        .ForScripts();
}

// Add copies these settings into each new label, so a change made by a script shows in later texts
// and not in those already rising.
void Describe(Class<HudText>& c) {
    c.Base<Component>()
        .Field("trueTypeFont", &HudText::trueTypeFont)
        .Field("fontSize", &HudText::fontSize)
        .Field("effectStyle", &HudText::effectStyle)
        .Field("height", &HudText::height)
        .Field("duration", &HudText::duration)
        .Method("Add", &HudText::Add)
        .ForScripts();
}

// A class with a new Describe overload has to be named in one of these lists too, since nothing
// else here passes it on. Within the lists a base stands before the classes that build on it, as
// UIWidget does before UILabel.
void DescribeToolkit() {
    DescribeAll<UIWidget, UIPanel, UIRoot, UICamera, UILabel, UIPicture, UIAtlasSprite, UIAtlas, UISprite,
                UITexture, UIEmojiTexture>();
    DescribeAll<UIButtonColor, UIButton, UIToggle, UIProgressBar, UISlider, UISliderGrip, UIInput,
                UIDraggableCamera, UIDragRelay, UIScrollBar, UIScrollView, UIScrollRelay, SpringPosition,
                SpringPanel>();
    DescribeAll<UITweener, UITweenAlpha, UITweenScale, UITweenPosition, UITweenColor, UITweenVolume,
                UIPlayTween, TypewriterEffect, HudText, Joystick>();
    DescribeAll<Canvas, CanvasRectangle, CanvasGraphic, CanvasText, CanvasInput, CanvasImage, CanvasRawImage,
                CanvasOutline, CanvasSlider>();
}

}  // namespace engine
