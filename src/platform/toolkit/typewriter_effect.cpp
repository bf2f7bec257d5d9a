#include "platform/toolkit/typewriter_effect.h"

#include <algorithm>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/utf16.h"
#include "platform/toolkit/ui_label.h"

namespace engine {

void TypewriterEffect::Started() {
    if (!m_text.empty()) return;  // a script has begun already
    // A count goes on. Only from another typewriter does this one take over by itself.
    const auto* label = Owner().Get<UILabel>();
    if (label && Owner().Get<TypewriterEffect>() == this && RunningText::IsWriting(*label)) return;
    ResetToBeginning();
}

void TypewriterEffect::ResetToBeginning() {
    auto* label = Owner().Get<UILabel>();
    if (!label) return;
    // While it types, the label holds only a part of m_text, so the label is read only if it has a new text.
    if (IsReplaced()) {
        m_running.reset();
        m_text = ToUtf16(RunningText::LastText(*label));
    }
    m_shown = 0;
    m_running.emplace(label, ToUtf8(m_text));
    Show();
}

void TypewriterEffect::Finish() {
    if (!m_running) return;
    m_shown = static_cast<float>(m_text.size());
    if (!IsReplaced()) Show();
    m_running.reset();
    onFinished.Guarded("onFinished");
}

void TypewriterEffect::Update() {
    if (!m_running) return;
    m_shown += Time::UnscaledDelta() * static_cast<float>(std::max(charsPerSecond, 1));
    if (m_shown >= static_cast<float>(m_text.size()) || IsReplaced())
        Finish();
    else
        Show();
}

void TypewriterEffect::Show() {
    auto* label = Owner().Get<UILabel>();
    if (!label) return;
    // Never cuts a surrogate pair or a colour mark.
    size_t count = 0;
    for (const auto most = static_cast<size_t>(m_shown); count < m_text.size();) {
        const size_t mark = label->MarkLength(m_text, count);
        if (count >= most && mark == 0) break;
        count += mark > 0 ? mark : IsHighSurrogate(m_text[count]) ? 2 : 1;
    }
    m_running->Show(ToUtf8(std::u16string_view(m_text).substr(0, count)));
    m_part = label->Text();
}

bool TypewriterEffect::IsReplaced() {
    const auto* label = Owner().Get<UILabel>();
    return !label || !m_running || !m_running->MayWrite() || label->Text() != m_part;
}

}  // namespace engine
