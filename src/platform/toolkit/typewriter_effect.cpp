#include "platform/toolkit/typewriter_effect.h"

#include <algorithm>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/utf16.h"
#include "platform/toolkit/ui_label.h"

namespace engine {

namespace {

constexpr Member<UILabel, std::string> kText{
    "text", [](UILabel& label) { return label.Text(); },
    [](UILabel& label, std::string text) { label.SetText(std::move(text)); }};

}  // namespace

void TypewriterEffect::ResetToBeginning() {
    auto* label = Owner().Get<UILabel>();
    if (!label) return;
    // While it runs, the label holds only a part, unless it was given another text.
    if (!m_runs || IsReplaced()) {
        m_way.reset();
        m_text = ToUtf16(AtRest(*label, kText));
    }
    m_shown = 0;
    m_runs = true;
    m_is_last = LastAsked::For(label, "running text");
    m_way.emplace(label, kText, ToUtf8(m_text));
    Show();
}

void TypewriterEffect::Finish() {
    if (!m_runs) return;
    m_runs = false;
    m_way.reset();
    m_shown = static_cast<float>(m_text.size());
    if (!IsReplaced()) Show();
    onFinished.Guarded("onFinished");
}

void TypewriterEffect::Update() {
    if (!m_runs) return;
    m_shown += Time::UnscaledDelta() * static_cast<float>(std::max(charsPerSecond, 1));
    if (m_shown >= static_cast<float>(m_text.size()) || IsReplaced())
        Finish();
    else
        Show();
}

void TypewriterEffect::Show() {
    auto* label = Owner().Get<UILabel>();
    if (!label) return;
    // No half characters, and no half marks.
    size_t count = 0;
    for (const auto most = static_cast<size_t>(m_shown); count < m_text.size();) {
        const size_t mark = label->MarkLength(m_text, count);
        if (count >= most && mark == 0) break;
        count += mark > 0 ? mark : IsHighSurrogate(m_text[count]) ? 2 : 1;
    }
    label->SetText(ToUtf8(std::u16string_view(m_text).substr(0, count)));
    m_times_written = label->TimesWritten();
}

bool TypewriterEffect::IsReplaced() const {
    const auto* label = Owner().Get<UILabel>();
    return label && (!m_is_last || label->TimesWritten() != m_times_written);
}

}  // namespace engine
