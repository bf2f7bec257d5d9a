// Texts on the screen.
#include "ui/api/text_calls.h"

#include <algorithm>

#include "core/settings/config_util.h"
#include "platform/engine/class_builder.h"
#include "platform/system/utf16.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/hud_text.h"
#include "platform/toolkit/typewriter_effect.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/text/zr_dyn_doc.h"

namespace game {
namespace {

using engine::CanvasText;
using engine::Transform;
using engine::UILabel;
using Path = ZRUI::Path;
using Texts = std::vector<std::string>;

// Lets scripts write, measure and style the texts of labels, canvas texts and HUD texts.
// DescribeTextCalls binds each call by name. Where one component is enough, OnComponent or
// OnTarget does the lookup and a small lambda the work; SetText, GetTextLength and a few others
// look things up themselves, because they choose between components or report more. SetText ends
// in ShowText, which other code can call as well, so a label gets the same treatment of bold type
// either way. Lengths and cuts are counted in UTF-16 units, not in bytes.
constexpr int kChinese = 6;

// Counts UTF-16 units, so "é" is 1 although it takes two bytes in UTF-8, and an emoji outside the
// basic plane is 2.
int CountUnits(const std::string& text) {
    return static_cast<int>(engine::ToUtf16(text).size());
}

// Detects an id that Lua's .. has shortened to the form 1.2345678901235e+15.
bool HoldsShortened(std::string_view text) {
    // In 1.2345678901235e+15 the "e" is at index 15, so the ten characters from index 5,
    // "5678901235", are tested and are all digits. In 1.5e+15 the "e" is at index 3: too few
    // digits for any to have been lost. The test that exponent is above kDigits also keeps the
    // subtraction from wrapping below zero.
    constexpr size_t kDigits = 10;
    const size_t exponent = text.find("e+1");
    return exponent != std::string_view::npos && exponent > kDigits &&
           text.substr(exponent - kDigits, kDigits).find_first_not_of("0123456789") == std::string_view::npos;
}

// Shows the first text; on a label with placeholders, all texts fill them.
void SetText(const engine::Value& strs, Transform* trans, const Path& path) {
    // The lookup is done by hand instead of through FindOnTarget, because two kinds of component
    // are tried and the report names the path and the type of the value.
    Transform* target = ZRUI::GetTrans(trans, path);
    if (!target)
        return ZRUI::ReportError("SetText trans null" + (path ? ",path:" + *path : "") +
                                 ",str:" + strs.TypeName());
    const auto texts = strs.As<Texts>();
    // This is only a warning: the text is still shown as it came.
    if (std::ranges::any_of(texts, HoldsShortened))
        engine::ScriptState::Warn(
            "a long number has lost digits on its way into the text: join tostring(id)");
    // A ZRDynDoc goes before a label on the same object and takes the whole list; a plain label
    // uses the first text alone.
    if (auto* doc = target->Owner().Get<ZRDynDoc>()) return doc->SetLocalText(texts);
    auto* label = target->Owner().Get<UILabel>();
    if (!label) return ZRUI::ReportError("Text lbl null：" + target->Name());
    // An empty list clears the label after the report, so that the previous text doesn't stay on
    // the screen.
    if (texts.empty()) {
        ZRUI::ReportError("doc param null:" + path.value_or(""));
        return label->SetText("");
    }
    ShowText(*label, texts[0]);
}

// An input field is asked first, so its value counts and not what a label on the same object
// shows. A target with neither gives 0 without a report.
int GetTextLength(Transform* trans, const Path& path) {
    const auto* target = FindOnTarget<Transform>(trans, path, "Text trans null", "");
    if (!target) return 0;
    if (const auto* input = target->Owner().Get<engine::UIInput>()) return CountUnits(input->Value());
    const auto* label = target->Owner().Get<UILabel>();
    return label ? CountUnits(label->Text()) : 0;
}

// The underlined part that was touched last.
std::optional<std::string> GetUnderLineString(Transform* trans) {
    // A missing transform is reported and still returns a string. None is kept for the other case:
    // no label, or no underlined part where the last touch hit.
    if (!trans) {
        ZRUI::ReportError("Text trans null");
        return "";
    }
    const auto* label = trans->Owner().Get<UILabel>();
    const std::string part =
        label ? label->GetUnderLineStringAtPosition(engine::UICamera::lastHit.point) : std::string();
    return part.empty() ? std::nullopt : std::optional(part);
}

void SetTextBold(UILabel& label, bool bold) {
    using Style = UILabel::FontStyle;
    // Bold and italic share one value, so the italic half has to be carried over: BoldAndItalic
    // with bold off becomes Italic, and Normal with bold on becomes Bold.
    const bool is_italic = label.fontStyle == Style::Italic || label.fontStyle == Style::BoldAndItalic;
    label.fontStyle = is_italic ? bold ? Style::BoldAndItalic : Style::Italic
                      : bold    ? Style::Bold
                                : Style::Normal;
}

void SetTextShadow(bool shadow, Transform* trans, const Path& path) {
    // FindOnTarget takes plain character pointers, so the text is built into a local that lives
    // until the lookup is done.
    const std::string report = "SetTextShadow trans null,path:" + path.value_or("");
    if (auto* label = FindOnTarget<UILabel>(trans, path, report.c_str(), "Text lbl null"))
        label->effectStyle = shadow ? UILabel::Effect::Shadow : UILabel::Effect::None;
}

// Text that doesn't fit is cut off with an ellipsis.
void SetWithEllipsis(CanvasText& label, const std::string& value) {
    const std::u16string units = engine::ToUtf16(value);
    // The count is compared with UTF-16 units, so the cut below is made in units as well.
    const size_t visible = label.CountVisible(value);
    if (visible >= units.size()) {
        label.text = value;
        return;
    }
    // Three units make room for the ellipsis: with 10 visible of 14, the first 7 are kept. With 3
    // or fewer visible only the ellipsis is left, and the unsigned subtraction can't wrap.
    size_t length = visible > 3 ? visible - 3 : 0;
    // A cut between the two halves of a surrogate pair would leave half a character, so the first
    // half goes as well.
    if (length > 0 && engine::IsHighSurrogate(units[length - 1])) --length;
    label.text = engine::ToUtf8(std::u16string_view(units).substr(0, length)) + "…";
}

// Off means no effect at all, so it also clears a shadow.
UILabel::Effect Outline(bool enable) {
    return enable ? UILabel::Effect::Outline8 : UILabel::Effect::None;
}

}  // namespace

void ShowText(UILabel& label, const std::string& text) {
    // The device's bold font has no bold letters of its own for Chinese.
    if (ConfigUtil::GetIntField(ConfigType::LanguageId) != kChinese || !label.trueTypeFont ||
        label.trueTypeFont->name != "Helvetica Bold")
        return label.SetText(text);
    // The weight now comes from the [b] tags, so the font's own style is set back to Normal; the
    // label must also use marks, as its text holds tags.
    label.fontStyle = UILabel::FontStyle::Normal;
    label.SetText("[b]" + text + "[/b]");
    label.SetUsesMarks(true);
}

// Scripts pass the lambda's own arguments first, then the transform, then the path: SetTextSpace
// is called with x, y, trans, path. NoPath() makes the path optional. GetTextFont and
// GetClickCharacterIndex give -1 when the target or the label is missing.
void DescribeTextCalls(engine::Class<ZRUI>& c) {
    c.Static("SetText", SetText, NoPath())
        .Static("SetCanvasText",
                OnComponent<CanvasText, "SetCanvasText trans null">([](CanvasText& label, const Texts& strs) {
                    // An empty list leaves the canvas text as it is, whereas SetText clears its
                    // label.
                    if (!strs.empty()) label.text = strs[0];
                }),
                NoPath())
        .Static("GetText", OnComponent<UILabel, "Text trans null", "Text lbl null">([](UILabel& label) {
                    return label.Text();
                }),
                NoPath())
        .Static("GetTextFont",
                OnComponent<UILabel, "Text trans null", "Text lbl null", -1>(
                    [](UILabel& label) { return label.FontSize(); }),
                NoPath())
        .Static("GetTextLength", GetTextLength, NoPath())
        .Static(
            "GetClickCharacterIndex",
            OnComponent<UILabel, "GetClickCharacterIndex trans null", "GetClickCharacterIndex lbl null", -1>(
                [](UILabel& label, engine::Vector2 pos) { return label.CharacterIndex(pos); }),
            NoPath())
        .Static("GetUnderLineString", GetUnderLineString)
        .Static("GetUILabelProcessedText",
                OnComponent<UILabel, "GetUILabelProcessedText Get trans null">(
                    [](UILabel& label) { return std::optional(label.ProcessedText()); }),
                NoPath())
        .Static("CalculateLabelHeight",
                OnComponent<UILabel, "">([](UILabel& label) { return label.Height(); }))
        .Static("SetTextShadow", SetTextShadow, NoPath())
        .Static("SetTextSpace",
                OnComponent<UILabel, "Text trans null", "Text lbl null">([](UILabel& label, int x, int y) {
                    label.SetSpacingX(x);
                    label.SetSpacingY(y);
                }),
                NoPath())
        .Static("SetTextBold",
                OnComponent<UILabel, "SetTextBold trans null", "SetTextBold UILabel null">(
                    [](UILabel& label, bool bold) { SetTextBold(label, bold); }),
                NoPath())
        .Static("SetUILabelOutline8", OnTarget<"">([](Transform& root, bool enable) {
                    // The true takes in inactive objects too, so labels that are still hidden have
                    // the right outline once they appear.
                    for (UILabel* label : root.Owner().GetAllBelow<UILabel>(true))
                        label->effectStyle = Outline(enable);
                }),
                NoPath())
        .Static("SetCanvasTextOutline8Enable", OnTarget<"">([](Transform& root, bool enable) {
                    // On canvas texts the outline is a component of its own: this switches
                    // existing ones and adds none.
                    for (auto* outline : root.Owner().GetAllBelow<engine::CanvasOutline>(true))
                        outline->SetEnabled(enable);
                }),
                NoPath())
        .Static("SetHudTextOutline8Enable",
                OnComponent<engine::HudText, "">(
                    [](engine::HudText& text, bool enable) { text.effectStyle = Outline(enable); }),
                NoPath())
        .Static("GetCanvasTextPreferredSize",
                OnComponent<CanvasText, "">([](CanvasText& label) { return label.PreferredSize(); }),
                NoPath())
        .Static("SetCanvasTextWithEllipsis",
                OnComponent<CanvasText, "">(
                    [](CanvasText& label, const std::string& value) { SetWithEllipsis(label, value); }),
                NoPath())
        .Static("ResetTypeWriterEffect",
                OnComponent<engine::TypewriterEffect, "ResetTypeWriterEffect trans null">(
                    [](engine::TypewriterEffect& effect) { effect.ResetToBeginning(); }))
        .Static("FinishTypeWriterEffect",
                OnComponent<engine::TypewriterEffect, "FinishTypeWriterEffect trans null">(
                    [](engine::TypewriterEffect& effect) { effect.Finish(); }));
}

}  // namespace game
