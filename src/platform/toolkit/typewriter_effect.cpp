#include "platform/toolkit/typewriter_effect.h"

#include <algorithm>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/utf16.h"
#include "platform/toolkit/ui_label.h"

namespace engine {

void TypewriterEffect::ResetToBeginning() {
    const auto* label = Owner().Get<UILabel>();
    if (!label) return;
    // While it runs, the label holds only a part.
    if (!m_runs) m_text = ToUtf16(label->Text());
    m_shown = 0;
    m_runs = true;
    Show();
}

void TypewriterEffect::Finish() {
    if (!m_runs) return;
    m_runs = false;
    m_shown = static_cast<float>(m_text.size());
    Show();
    onFinished.Guarded("onFinished");
}

void TypewriterEffect::Update() {
    if (!m_runs) return;
    m_shown += Time::Delta() * static_cast<float>(std::max(charsPerSecond, 1));
    if (m_shown >= static_cast<float>(m_text.size()))
        Finish();
    else
        Show();
}

void TypewriterEffect::Show() {
    auto count = static_cast<size_t>(m_shown);
    if (count < m_text.size() && IsLowSurrogate(m_text[count])) ++count;  // no half characters
    if (auto* label = Owner().Get<UILabel>())
        label->SetText(ToUtf8(std::u16string_view(m_text).substr(0, count)));
}

}  // namespace engine
