/*
 * Fills numbered placeholders in a text and shows the result on the label of its object.
 */
#include "ui/text/zr_dyn_doc.h"

#include "platform/engine/scene_object.h"
#include "platform/system/text_search.h"
#include "platform/toolkit/ui_label.h"

namespace game {

void ZRDynDoc::SetLocalText(const std::vector<std::string>& strs) {
    // A copy, so m_doc keeps its placeholders for the next call.
    std::string text = m_doc;
    for (size_t i = 0; i < strs.size(); ++i)
        text = engine::Replaced(text, std::string(PLACE) + std::to_string(i), strs[i]);
    if (!m_label) m_label = Owner().Get<engine::UILabel>();
    if (m_label) m_label->SetText(std::move(text));
}

}  // namespace game
