/*
 * Describes UI components to the engine by name, from tab groups and tweens to lists, bars and the
 * joystick. Control starts in DescribeWidgets, which passes the classes to DescribeAll in groups;
 * the Describe overload for a class then fills its Class<T> with a base, or a constructor for
 * plain data, and with pairs of a string and a member pointer. An overload has no effect on its
 * own: its class must also stand in one of the groups. Nothing is kept here between calls. The
 * strings are what users of the description go by, so changing one breaks them even though the C++
 * code still compiles.
 */
#include "platform/engine/camera.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/manual.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/joystick.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"
#include "ui/describe_ui.h"
#include "ui/input/on_click_poly_handle.h"
#include "ui/widgets/animated_fill_amount.h"
#include "ui/widgets/button_animator.h"
#include "ui/widgets/color_watcher.h"
#include "ui/widgets/joystick_component.h"
#include "ui/widgets/my_font_animation.h"
#include "ui/widgets/my_offset_progress.h"
#include "ui/widgets/my_progress.h"
#include "ui/widgets/progress_animation.h"
#include "ui/widgets/render_queue.h"
#include "ui/widgets/restore_gray_color.h"
#include "ui/widgets/screen_fade_controller.h"
#include "ui/widgets/sort_layer_order.h"
#include "ui/widgets/tab_group.h"
#include "ui/widgets/ui_follow_target.h"
#include "ui/widgets/widget_offset_order.h"
#include "ui/widgets/zr_curve_move.h"
#include "ui/widgets/zr_drag.h"
#include "ui/widgets/zr_grid.h"
#include "ui/widgets/zr_list.h"
#include "ui/widgets/zr_list_base.h"
#include "ui/widgets/zr_marquee.h"
#include "ui/widgets/zr_percent.h"
#include "ui/widgets/zr_progress.h"
#include "ui/widgets/zr_progress_step_bar.h"
#include "ui/widgets/zr_reward.h"
#include "ui/widgets/zr_select.h"
#include "ui/widgets/zr_sprite_animation.h"
#include "ui/widgets/zr_tab_group.h"
#include "ui/widgets/zr_tween_label.h"
#include "ui/widgets/zr_tweener.h"

namespace game {

using engine::Class;
using engine::Component;
using engine::Transform;

// Both members go in as plain fields, so writing them by name runs no code of this class that
// could react to the change.
void Describe(Class<SortLayerOrder>& c) {
    c.Base<Component>()
        .Field("layer", &SortLayerOrder::layer)
        .Field("order", &SortLayerOrder::order)
        .ForScripts();
}

// The strings follow the capitals of the members: Layer and Order here, but layer and order in
// SortLayerOrder. Code that sets one of the two by name can't be reused for the other unchanged.
void Describe(Class<SortLayerOrderSetting>& c) {
    c.Base<Component>()
        .Field("IsAbsolute", &SortLayerOrderSetting::IsAbsolute)
        .Field("Layer", &SortLayerOrderSetting::Layer)
        .Field("Order", &SortLayerOrderSetting::Order)
        .ForScripts();
}

// UpdateOffset is named beside the two fields because a plain field write calls nothing: whoever
// changes offset or widgets by name has to call it separately when the change is to be applied.
void Describe(Class<WidgetOffsetOrder>& c) {
    c.Base<Component>()
        .Field("offset", &WidgetOffsetOrder::offset)
        .Field("widgets", &WidgetOffsetOrder::widgets)
        .Method("UpdateOffset", &WidgetOffsetOrder::UpdateOffset)
        .ForScripts();
}

// ActiveTabName has a getter and no setter here, so it can be read by name but not assigned.
// clickAction is registered as an event, not as a field.
void Describe(Class<ZRTabGroup>& c) {
    c.Base<Component>()
        .Field("m_trans_list", &ZRTabGroup::m_trans_list)
        .Field("m_under_controller", &ZRTabGroup::m_under_controller)
        .Field("m_editor_active_name", &ZRTabGroup::m_editor_active_name)
        .Event("clickAction", &ZRTabGroup::clickAction)
        .ReadOnly("ActiveTabName", &ZRTabGroup::ActiveTabName)
        .Method("Active", &ZRTabGroup::Active)
        .Method("ActiveSelf", &ZRTabGroup::ActiveSelf)
        .ForScripts();
}

// Click has two overloads, so &ZRButtonGroup::Click alone doesn't say which is meant. The casts
// select the one that takes a Transform and the one that takes a string. Both share the name Click
// and differ only in the type of their argument.
void Describe(Class<ZRButtonGroup>& c) {
    c.Base<Component>()
        .Field("m_trans_list", &ZRButtonGroup::m_trans_list)
        .Field("m_tab_group_list", &ZRButtonGroup::m_tab_group_list)
        .Field("sound_type", &ZRButtonGroup::sound_type)
        .Method("Click", static_cast<void (ZRButtonGroup::*)(Transform*)>(&ZRButtonGroup::Click))
        .Method("Click", static_cast<void (ZRButtonGroup::*)(const std::string&)>(&ZRButtonGroup::Click))
        .ForScripts();
}

// The two callbacks are registered with State and the distance with Field. Keep the kinds apart
// when adding a member: a callback holds code, the distance a plain setting.
void Describe(Class<ZRDrag>& c) {
    c.Base<Component>()
        .State("DragLeftCallback", &ZRDrag::DragLeftCallback)
        .State("DragRightCallback", &ZRDrag::DragRightCallback)
        .Field("CanCallBackDistance", &ZRDrag::CanCallBackDistance)
        .Method("SetCallback", &ZRDrag::SetCallback)
        .Method("OnPress", &ZRDrag::OnPress)
        .Method("OnDrag", &ZRDrag::OnDrag)
        .ForScripts();
}

void Describe(Class<UIFollowTarget>& c) {
    c.Base<Component>()
        .Field("target", &UIFollowTarget::target)
        .Field("gameCamera", &UIFollowTarget::gameCamera)
        .Field("uiCamera", &UIFollowTarget::uiCamera)
        .Field("uiPlaneDistanceFromCamera", &UIFollowTarget::uiPlaneDistanceFromCamera)
        .Field("disableIfInvisible", &UIFollowTarget::disableIfInvisible)
        .ForScripts();
}

// There is no ForScripts call here, unlike in the descriptions above: the two fields are named,
// but the class isn't marked for scripts.
void Describe(Class<ScreenFadeController>& c) {
    c.Base<Component>()
        .Field("duration", &ScreenFadeController::duration)
        .Field("fade_in", &ScreenFadeController::fade_in);
}

// The settings common to the position, rotation and scale tweens are described once, here. A
// further common field belongs in this overload and not in the three that follow.
void Describe(Class<ZRTweener>& c) {
    c.Base<Component>()
        .Field("style", &ZRTweener::style)
        .Field("animationCurve", &ZRTweener::animationCurve)
        .Field("startValue", &ZRTweener::startValue)
        .Field("endValue", &ZRTweener::endValue)
        .Field("duration", &ZRTweener::duration);
}
// Names ZRTweener instead of Component as the base and adds no member, as do the next two. Each
// still needs its own overload, because DescribeAll is given the derived types one by one.
void Describe(Class<ZRTweenPosition>& c) {
    c.Base<ZRTweener>();
}
void Describe(Class<ZRTweenRotation>& c) {
    c.Base<ZRTweener>();
}
void Describe(Class<ZRTweenScale>& c) {
    c.Base<ZRTweener>();
}

// Plain data and not a component, so it has no Base. The empty Constructor<> stands for
// construction without arguments, after which text, scale and showTime are filled in one by one.
void Describe(Class<TweenParam>& c) {
    c.Constructor<>()
        .Field("text", &TweenParam::text)
        .Field("scale", &TweenParam::scale)
        .Field("showTime", &TweenParam::showTime)
        .ForScripts();
}

// The goal goes through Goal and SetGoal, so that writing it by name runs the setter's code, which
// a plain field would pass over. Begin is registered as static and therefore isn't called on a
// label that exists already.
void Describe(Class<ZRTweenLabel>& c) {
    c.Base<Component>()
        .Field("tweenParams", &ZRTweenLabel::tweenParams)
        .StoredAccessor("goal", &ZRTweenLabel::Goal, &ZRTweenLabel::SetGoal)
        .Event("onFinished", &ZRTweenLabel::onFinished)
        .Static("Begin", &ZRTweenLabel::Begin)
        .Method("TweenNum", &ZRTweenLabel::TweenNum)
        .Method("SetOnFinished", &ZRTweenLabel::SetOnFinished)
        .ForScripts();
}

// Made without arguments like TweenParam, and likewise without a component base. Its three fields
// are set after construction.
void Describe(Class<SpriteArray>& c) {
    c.Constructor<>()
        .Field("sprites", &SpriteArray::sprites)
        .Field("loop", &SpriteArray::loop)
        .Field("fps", &SpriteArray::fps)
        .ForScripts();
}

// Speed is read and written through its two methods, whereas the clip names, sprites and default
// clip are bare fields. GetPlayingAnimation gets a wrapper of its own, since its result is changed
// on the way out.
void Describe(Class<ZRSpriteAnimation>& c) {
    c.Base<Component>()
        .Field("clipNames", &ZRSpriteAnimation::clipNames)
        .Field("allSprites", &ZRSpriteAnimation::allSprites)
        .Field("defaultClipName", &ZRSpriteAnimation::defaultClipName)
        .Accessor("speed", &ZRSpriteAnimation::Speed, &ZRSpriteAnimation::SetSpeed)
        .Method("Play", &ZRSpriteAnimation::Play)
        .Method("GetPlayingAnimation",
                [](const ZRSpriteAnimation& animation) {
                    // The reference avoids a copy for the test below; it is used only within this
                    // call.
                    const std::string& name = animation.GetPlayingAnimation();
                    // An empty name becomes nullopt, so that callers see "nothing is playing" as a
                    // missing value and not as a clip without a name. Otherwise the optional holds
                    // its own copy of the name and stays valid when the animation moves on to
                    // another clip.
                    return name.empty() ? std::nullopt : std::optional(name);
                })
        .Method("GetLength", &ZRSpriteAnimation::GetLength)
        .ForScripts();
}

// The default for Begin is a list with one default-made Value, so the braces matter: the list has
// one element and isn't empty.
void Describe(Class<ZRCurveMove>& c) {
    c.Base<Component>()
        .Method("Begin", &ZRCurveMove::Begin, engine::List{engine::Value()})
        .Method("Stop", &ZRCurveMove::Stop)
        .ForScripts();
}

// Both durations are fields of their own, one for the font and one for the texts, so setting one
// leaves the other alone. The callback animationOver is registered with State.
void Describe(Class<MyFontAnimation>& c) {
    c.Base<Component>()
        .Field("m_label", &MyFontAnimation::m_label)
        .Field("m_from_font", &MyFontAnimation::m_from_font)
        .Field("m_to_font", &MyFontAnimation::m_to_font)
        .Field("m_font_duration", &MyFontAnimation::m_font_duration)
        .Field("m_text_list", &MyFontAnimation::m_text_list)
        .Field("m_text_duration", &MyFontAnimation::m_text_duration)
        .State("animationOver", &MyFontAnimation::animationOver)
        .Method("Init", &MyFontAnimation::Init)
        .Method("Play", &MyFontAnimation::Play)
        .ForScripts();
}

// Only OnPress is named. The class isn't marked for scripts.
void Describe(Class<ButtonAnimator>& c) {
    c.Base<Component>().Method("OnPress", &ButtonAnimator::OnPress);
}

// Set JoystickExecuted before calling ActiveJoystick or BindJoystickExecuted: binding without it
// logs an error and connects nothing. BindJoystickExecuted is named separately from
// ActiveJoystick, so the callback can be connected without setting the touch area.
void Describe(Class<JoystickComponent>& c) {
    c.Base<Component>()
        .Field("JoystickScript", &JoystickComponent::JoystickScript)
        .Field("Mask1", &JoystickComponent::Mask1)
        .State("JoystickExecuted", &JoystickComponent::JoystickExecuted)
        .Method("Init", &JoystickComponent::Init)
        .Method("ShowJoystick", &JoystickComponent::ShowJoystick)
        .Method("HideJoystick", &JoystickComponent::HideJoystick)
        .Method("ActiveJoystick", &JoystickComponent::ActiveJoystick)
        .Method("DisActiveJoystick", &JoystickComponent::DisActiveJoystick)
        .Method("BindJoystickExecuted", &JoystickComponent::BindJoystickExecuted)
        .Method("FadeJoystick", &JoystickComponent::FadeJoystick)
        .Method("SetJoystickAlpha", &JoystickComponent::SetJoystickAlpha)
        .ForScripts();
}

// The colors are reached through a getter and a setter, not as a field, so a stored value passes
// through SetOwnColors when it is put back.
void Describe(Class<RestoreGrayColor>& c) {
    c.Base<engine::Component>().StoredAccessor("ownColors", &RestoreGrayColor::OwnColors,
                                               &RestoreGrayColor::SetOwnColors);
}

// States the base and nothing else: the class is known to the engine, but none of its own members
// can be reached by name.
void Describe(Class<ColorWatcher>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<RenderQueue>& c) {
    c.Base<engine::Component>().Field("num", &RenderQueue::num);
}

void Describe(Class<TabGroupGameobject>& c) {
    c.Base<engine::Component>().Field("m_tab", &TabGroupGameobject::m_tab);
}

// The common part of ZRList and ZRSelect. A member named here needs no second entry in theirs, and
// each of them calls ForScripts for itself.
void Describe(Class<ZRListBase>& c) {
    c.Base<Component>()
        .Field("m_objects_panel_trans", &ZRListBase::m_objects_panel_trans)
        .Field("m_editor_item_str_list", &ZRListBase::m_editor_item_str_list)
        .Method("AddItems", &ZRListBase::AddItems)
        .Method("UpdateView", &ZRListBase::UpdateView);
}

// Only m_auto_width is special to this class; AddItems and UpdateView are described with the base.
void Describe(Class<ZRList>& c) {
    c.Base<ZRListBase>().Field("m_auto_width", &ZRList::m_auto_width).ForScripts();
}

// Registers one of the offset lists. kNumber must be at least 1, since the lambdas subtract 1 from
// it to get the array index; 0 would wrap round to a huge index.
template <size_t kNumber>
void DescribeOffsets(Class<ZRSelect>& c) {
    using Places = std::vector<engine::Vector3>;
    // The unary plus makes function pointers of the lambdas, which works because kNumber is a
    // constant and nothing is captured. Reading gives a copy of the list. Writing replaces the
    // whole list and moves the new places in, so they are copied no further.
    c.StoredAccessor(
        "offset_list_" + std::to_string(kNumber),
        +[](ZRSelect& select) -> Places { return select.offset_lists[kNumber - 1]; },
        +[](ZRSelect& select, Places places) { select.offset_lists[kNumber - 1] = std::move(places); });
}

// SetOffsetListData and the numbered lists reach the class by separate ways: the method is named
// once, the lists are added by the loop over indices below.
void Describe(Class<ZRSelect>& c) {
    c.Base<ZRListBase>().Method("SetOffsetListData", &ZRSelect::SetOffsetListData).ForScripts();
    // The lambda exists only to give the index sequence names that can be expanded. Index 0
    // registers offset_list_1, index 1 offset_list_2 and so on up to kMostItems. Raising
    // kMostItems adds names by itself, while lowering it drops the last ones, and what refers to
    // those no longer finds them.
    [&]<size_t... kIndex>(std::index_sequence<kIndex...>) {
        (DescribeOffsets<kIndex + 1>(c), ...);
    }
    (std::make_index_sequence<ZRSelect::kMostItems>());
}

// Shares several names with ZRListBase but derives from Component here, so these entries are its
// own. A change to the list description has to be repeated here if it should hold for both.
void Describe(Class<ZRMarquee>& c) {
    c.Base<Component>()
        .Field("m_objects_panel_trans", &ZRMarquee::m_objects_panel_trans)
        .Field("m_editor_item_param", &ZRMarquee::m_editor_item_param)
        .Field("m_editor_item_str_list", &ZRMarquee::m_editor_item_str_list)
        .Field("m_editor_data", &ZRMarquee::m_editor_data)
        .Method("AddItems", &ZRMarquee::AddItems)
        .Method("UpdateView", &ZRMarquee::UpdateView)
        .Method("SetActiveIndex", &ZRMarquee::SetActiveIndex)
        .ForScripts();
}

// Like the marquee, the grid names its own AddItems and UpdateView. The null default belongs to
// AddItems only.
void Describe(Class<ZRGrid>& c) {
    c.Base<Component>()
        .Field("m_objects_panel_trans", &ZRGrid::m_objects_panel_trans)
        .Field("m_grid_root_trans", &ZRGrid::m_grid_root_trans)
        .Field("m_grid_pool_root", &ZRGrid::m_grid_pool_root)
        .Field("m_col_num", &ZRGrid::m_col_num)
        .Field("m_interlace", &ZRGrid::m_interlace)
        .Field("m_cell_tb_padding", &ZRGrid::m_cell_tb_padding)
        .Field("m_row_min_height", &ZRGrid::m_row_min_height)
        .Field("m_row_width", &ZRGrid::m_row_width)
        .Field("m_col_style", &ZRGrid::m_col_style)
        .Method("AddItems", &ZRGrid::AddItems, engine::Defaults(nullptr))
        .Method("UpdateView", &ZRGrid::UpdateView)
        .ForScripts();
}

// The alias Update spells out the longer overload, with a text and two callbacks; the second cast
// picks the overload with the text alone. Init and GetRewardSizeByType are registered as static
// and need no reward object.
void Describe(Class<ZRReward>& c) {
    using Update = void (ZRReward::*)(const std::string&, ZRReward::Callback, ZRReward::Callback);
    c.Base<Component>()
        .State("m_trans_callback", &ZRReward::m_trans_callback)
        .State("m_clk_callback", &ZRReward::m_clk_callback)
        .Field("scale", &ZRReward::scale)
        .Static("Init", &ZRReward::Init)
        .Static("GetRewardSizeByType", &ZRReward::GetRewardSizeByType)
        .Method("UpdateView", static_cast<Update>(&ZRReward::UpdateView))
        .Method("UpdateView", static_cast<void (ZRReward::*)(const std::string&)>(&ZRReward::UpdateView))
        .Method("OnHandleClick", &ZRReward::OnHandleClick)
        .ForScripts();
}

// The running values and their editor counterparts are separate members. Writing m_editor_count by
// name, for example, doesn't touch m_count.
void Describe(Class<ZRPercent>& c) {
    c.Base<Component>()
        .Field("m_select_index", &ZRPercent::m_select_index)
        .Field("m_chance_list", &ZRPercent::m_chance_list)
        .Field("m_count", &ZRPercent::m_count)
        .Field("m_editor_count", &ZRPercent::m_editor_count)
        .Field("m_editor_chance_list", &ZRPercent::m_editor_chance_list)
        .Field("m_editor_select_index", &ZRPercent::m_editor_select_index)
        .Method("SetData", &ZRPercent::SetData)
        .Method("UpdateView", &ZRPercent::UpdateView)
        .ForScripts();
}

void Describe(Class<ZRProgress>& c) {
    c.Base<Component>().Method("UpdateView", &ZRProgress::UpdateView).ForScripts();
}

// UpdateView carries a null default here, while that of ZRProgress has none.
void Describe(Class<ZRProgressStepBar>& c) {
    c.Base<Component>()
        .Method("UpdateView", &ZRProgressStepBar::UpdateView, engine::Defaults(nullptr))
        .ForScripts();
}

// InitProgress isn't named, so it can't be called through this description.
void Describe(Class<MyProgress>& c) {
    c.Base<Component>();
}

// MyOffsetProgress multiplies offset by the width and takes that off at both ends: with 0.1 and a
// width of 200 the marks spread over 160. It has to stay below 0.5 to leave them any room.
void Describe(Class<MyOffsetProgress>& c) {
    c.Base<Component>().Field("offset", &MyOffsetProgress::offset);
}

void Describe(Class<ProgressAnimation>& c) {
    c.Base<Component>().Field("m_slider", &ProgressAnimation::m_slider);
}

void Describe(Class<AnimatedFillAmount>& c) {
    c.Base<Component>().Field("fillAmount", &AnimatedFillAmount::fillAmount);
}

// Runs the whole registration: first the rules text, then the groups of classes and one
// enumeration. In each group a base such as ZRListBase or ZRTweener stands ahead of the classes
// that name it.
void DescribeWidgets() {
    // The adjacent literals join into one string, so each piece but the last ends with a space;
    // without it two words would run together.
    engine::SetRules(
        "tabs",
        "A tab group switches on all that is in the page it shows: hide again what isn't to be "
        "seen. A page that was hidden while its window was laid out is laid out as it appears, "
        "and once more at the end of that frame, unless a part slides to its place: place or move "
        "its parts in the next frame. What is hidden or shown later needs ZRUI.UpdateView.");
    engine::DescribeAll<ZRListBase, ZRList, ZRSelect, ZRMarquee, ZRGrid, ZRReward, ZRPercent, ZRProgress,
                        ZRProgressStepBar, MyProgress, MyOffsetProgress, ProgressAnimation,
                        AnimatedFillAmount>();
    engine::DescribeAll<RestoreGrayColor, ColorWatcher, RenderQueue, TabGroupGameobject>();
    engine::DescribeAll<SortLayerOrder, SortLayerOrderSetting, WidgetOffsetOrder, ZRTabGroup, ZRButtonGroup,
                        ZRDrag, UIFollowTarget, ScreenFadeController>();
    // An enumeration has no Describe overload and is registered in place. Each enumerator is
    // listed by hand, so a new one needs a line here to get a name.
    engine::Enumeration<ZRButtonGroup::ButtonSoundType>("ButtonSoundType")
        .Name("Top", ZRButtonGroup::Top)
        .Name("Side", ZRButtonGroup::Side);
    // TweenParam and SpriteArray stand among the components although they are plain data: they too
    // need an entry for their Describe to be used.
    engine::DescribeAll<ZRTweener, ZRTweenPosition, ZRTweenRotation, ZRTweenScale, TweenParam, ZRTweenLabel,
                        SpriteArray, ZRSpriteAnimation, ZRCurveMove, MyFontAnimation, ButtonAnimator,
                        JoystickComponent>();
}

}  // namespace game
