/*
 * Tells the engine how the guide records are built, so that editors and scripts can work with
 * them. DescribeRecords passes the record types to the engine, and the Describe overloads add
 * their fields, labels and constructors. Condition, Dialog and Focus also get a table of rules,
 * which AddRules turns into read-only properties computed from the record's present values. The
 * labels don't stay here: Fields files them in the marker table, under the class and the field
 * name.
 */
#include "guide/records.h"

#include "guide/field_markers.h"
#include "platform/engine/class_builder.h"

namespace game::BTGuide::Plot {

using Attribute::Fields;
using engine::Class;
namespace Config = Editor::Config;

namespace {

// When an editor shows a field. The rules are there to be read; they change no data.
template <class T>
struct Rule {
    const char* name;
    // A plain function pointer, so only lambdas without captures fit; that also lets the tables be
    // constexpr.
    bool (*holds)(const T&);
};

// Type 0, the default, stands for no condition, so neither ID nor Num has a meaning yet.
constexpr auto kHasCondition = [](const Condition& c) { return c.Type != 0; };
constexpr Rule<Condition> kConditionRules[] = {{"EnableID", kHasCondition}, {"EnableNum", kHasCondition}};

// Needs both a place and a character. With RoleStyle 1 and no RoleId, EnableRoleId holds but the
// rules built on this one don't, so the character is chosen first.
constexpr auto kHasRole = [](const Dialog& d) { return d.RoleStyle != 0 && !d.RoleId.empty(); };
// A new Dialog already has one entry in Descriptions, so EnableButtonStatus holds from the start.
// Its ButtonStatus is 1, so EnableCircleWaitTime doesn't, until the status becomes 2 or 5.
// EnableEffectExtend looks at the time alone: -1 fails, 0 holds.
constexpr Rule<Dialog> kDialogRules[] = {
    {"EnableRoleId", [](const Dialog& d) { return d.RoleStyle != 0; }},
    {"EnableRoleShowRhythm", kHasRole},
    {"EnableRoleHideRhythm", kHasRole},
    {"EnableRoleRotation", kHasRole},
    {"EnableShowMirror", kHasRole},
    {"EnableButtonStatus", [](const Dialog& d) { return !d.Descriptions.empty(); }},
    {"EnableCircleWaitTime",
     [](const Dialog& d) { return !d.Descriptions.empty() && (d.ButtonStatus == 2 || d.ButtonStatus == 5); }},
    {"EnableEffectExtend", [](const Dialog& d) { return d.CircleWaitTime >= 0; }},
};

// A target needs a window and exactly one of NodeName and FuncName. With both filled in, or
// neither, the rules built on this fail together.
constexpr auto kHasTarget = [](const Focus& f) { return f.HasTarget(); };
constexpr auto kHasArrow = [](const Focus& f) { return f.HasTarget() && f.ShowArrow; };
constexpr auto kHasHint = [](const Focus& f) { return f.HasTarget() && f.ShowHint; };
// EnableNodeName and EnableFuncName shut each other out. With only a window given both hold; once
// NodeName is filled in, EnableFuncName fails and EnablePaths begins to hold. Clearing NodeName
// opens the other way again. EnableGetDocParamFun asks for a window and a hint but not for a
// target, so it can hold before the element is chosen.
constexpr Rule<Focus> kFocusRules[] = {
    {"EnableEffectExtend", [](const Focus& f) { return f.FocusType == 2; }},
    {"EnableNodeName", [](const Focus& f) { return !f.ViewName.empty() && f.FuncName.empty(); }},
    {"EnablePaths", [](const Focus& f) { return f.IsNodeNamed(); }},
    {"EnableFuncName", [](const Focus& f) { return !f.ViewName.empty() && f.NodeName.empty(); }},
    {"EnableFuncParams", [](const Focus& f) { return f.IsFunctionNamed(); }},
    {"EnableCanClick", kHasTarget},
    {"EnableCanPress", kHasTarget},
    {"EnableCanDrag", kHasTarget},
    {"EnableShowArrow", kHasTarget},
    {"EnableShowHint", kHasTarget},
    {"EnableArrowTrackAnim", kHasArrow},
    {"EnableArrowDirection", kHasArrow},
    {"EnableArrowOffset", kHasArrow},
    {"EnableSizeArrow", kHasArrow},
    {"EnableArrowTrackDuration", [](const Focus& f) { return kHasArrow(f) && f.ArrowTrackAnim; }},
    {"EnableHintLocation", kHasHint},
    {"EnableHintOffset", kHasHint},
    {"EnableHintDocId", kHasHint},
    {"EnableGetDocParamFun", [](const Focus& f) { return !f.ViewName.empty() && f.ShowHint; }},
    {"EnableDocFuncParams",
     [](const Focus& f) { return !f.ViewName.empty() && f.ShowHint && !f.GetDocParamFun.empty(); }},
};

// The array is taken by reference so that its length is deduced; a new row in a table needs no
// other change.
template <class T, size_t kCount>
void AddRules(Class<T>& c, const Rule<T> (&rules)[kCount]) {
    for (const Rule<T>& rule : rules)
        c.ReadOnly(rule.name, rule.holds);
}

}  // namespace

void Describe(Class<KeyValuePair>& c) {
    Fields(c).Add("Key", &KeyValuePair::Key, "Key").Add("Value", &KeyValuePair::Value, "Value");
    c.Constructor<>().ForScripts();
}

// Reverse is only carried along. PlotCondition and TriggerCondition hand the whole record to
// OnCheck and take the answer as it comes, so the answering script has to apply the negation.
void Describe(Class<Condition>& c) {
    Fields(c)
        .Add("Type", &Condition::Type, "Condition", Config::ConditionType)
        .Add("ID", &Condition::ID, "Id")
        .Add("Num", &Condition::Num, "Compared with")
        .Add("Reverse", &Condition::Reverse, "Negated");
    AddRules(c, kConditionRules);
    c.Constructor<>().ForScripts();
}

void Describe(Class<Dialog>& c) {
    // RoleShowRhythm and RoleHideRhythm both start at 2, but that number is looked up in two
    // different lists, so the two defaults needn't mean the same.
    Fields(c)
        .Add("RoleStyle", &Dialog::RoleStyle, "Place of the character", Config::DialogCharacterStyle)
        .Add("RoleId", &Dialog::RoleId, "Character")
        .Add("RoleShowRhythm", &Dialog::RoleShowRhythm, "Comes in by", Config::ModelShowRhythm)
        .Add("RoleHideRhythm", &Dialog::RoleHideRhythm, "Leaves by", Config::ModelHideRhythm)
        .Add("RoleRotation", &Dialog::RoleRotation, "Rotation")
        .Add("ShowMirror", &Dialog::ShowMirror, "Mirrored")
        .Add("Descriptions", &Dialog::Descriptions, "Text ids")
        .Add("ButtonStatus", &Dialog::ButtonStatus, "Buttons", Config::DialogButtonStatus)
        .Add("CircleWaitTime", &Dialog::CircleWaitTime, "Seconds of the waiting circle")
        .Add("EffectExtend", &Dialog::EffectExtend, "Size of the circle")
        .Add("IsBlackBackground", &Dialog::IsBlackBackground, "Black curtain");
    AddRules(c, kDialogRules);
    c.Constructor<>().ForScripts();
}

void Describe(Class<Focus>& c) {
    // FuncParams and DocFuncParams share a label. That is no clash, as markers are found by field
    // name. The first belongs to FuncName, the second to GetDocParamFun.
    Fields(c)
        .Add("MaskType", &Focus::MaskType, "Curtain", Config::MaskType)
        .Add("FocusType", &Focus::FocusType, "Frame", Config::FocusType)
        .Add("ClickType", &Focus::ClickType, "Clicks count", Config::ClickType)
        .Add("SizeCenter", &Focus::SizeCenter, "Offset of the centre")
        .Add("SizeExtend", &Focus::SizeExtend, "Extra size")
        .Add("EffectExtend", &Focus::EffectExtend, "Size of the effect")
        .Add("ViewName", &Focus::ViewName, "Window")
        .Add("NodeName", &Focus::NodeName, "Element")
        .Add("Paths", &Focus::Paths, "Elements on the way to it")
        .Add("FuncName", &Focus::FuncName, "Function that finds the element")
        .Add("FuncParams", &Focus::FuncParams, "Its parameters")
        .Add("CanClick", &Focus::CanClick, "Can be clicked")
        .Add("CanPress", &Focus::CanPress, "Can be pressed")
        .Add("CanDrag", &Focus::CanDrag, "Can be dragged")
        .Add("ShowArrow", &Focus::ShowArrow, "Arrow")
        .Add("ArrowTrackAnim", &Focus::ArrowTrackAnim, "Arrow travels there")
        .Add("ArrowTrackAnimDuration", &Focus::ArrowTrackAnimDuration, "Seconds of its travel")
        .Add("ArrowDirection", &Focus::ArrowDirection, "Arrow points", Config::ArrowTowardsType)
        .Add("ArrowOffset", &Focus::ArrowOffset, "Offset of the arrow")
        .Add("SizeArrow", &Focus::SizeArrow, "Size of the arrow")
        .Add("ShowHint", &Focus::ShowHint, "Hint")
        .Add("HintLocation", &Focus::HintLocation, "Side of the hint", Config::HintPositionType)
        .Add("HintOffset", &Focus::HintOffset, "Offset of the hint")
        .Add("HintDocId", &Focus::HintDocId, "Text id of the hint")
        .Add("GetDocParamFun", &Focus::GetDocParamFun, "Function that fills in the hint")
        .Add("DocFuncParams", &Focus::DocFuncParams, "Its parameters");
    // Dialog has a rule named EnableEffectExtend too. The rules are added to separate classes, so
    // each keeps its own test: here the frame type, there the waiting time.
    AddRules(c, kFocusRules);
    c.Constructor<>().ForScripts();
}

void Describe(Class<MessageHead>& c) {
    Fields(c).Add("Key1", &MessageHead::Key1, "First key").Add("Key2", &MessageHead::Key2, "Second key");
    c.Constructor<>().ForScripts();
}

void Describe(Class<MessageBody>& c) {
    Fields(c).Add("Params", &MessageBody::Params, "Parameters");
    c.Constructor<>().ForScripts();
}

void Describe(Class<Message>& c) {
    // Head and Body are records of their own, with their own labels under MessageHead and
    // MessageBody; only the three fields named here are filed under Message.
    Fields(c)
        .Add("IsLua", &Message::IsLua, "For scripts")
        .Add("Head", &Message::Head, "Keys")
        .Add("Body", &Message::Body, "Content");
    c.Constructor<>().ForScripts();
}

void DescribeRecords() {
    // Parts stand before the records that hold them: KeyValuePair before Focus and MessageBody,
    // and both message parts before Message. A new record needs a Describe overload and a place in
    // this list.
    engine::DescribeAll<KeyValuePair, Condition, Dialog, Focus, MessageHead, MessageBody, Message>();
}

}  // namespace game::BTGuide::Plot
