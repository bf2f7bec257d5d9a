/*
 * Reads lines of paths and ids, gives out the ids and puts the returned texts on the labels at
 * those paths. Init must run first, and the texts are matched to its items by position.
 */
#include "ui/text/zr_view_doc.h"

#include <algorithm>
#include <sstream>

#include "platform/engine/scene_object.h"
#include "platform/system/read_number.h"
#include "ui/api/text_calls.h"
#include "ui/text/zr_dyn_doc.h"

namespace game {

void ZRViewDoc::Init() {
    m_item_list.clear();
    std::istringstream lines(m_doc);
    for (std::string line; std::getline(lines, line);) {
        if (!line.empty() && line.back() == '\r') line.pop_back();
        // Lines without a blank or a readable number add no item, so positions count only the
        // lines kept.
        const size_t blank = line.find(' ');
        if (blank == std::string::npos) continue;
        std::string number = line.substr(blank + 1, line.find(' ', blank + 1) - blank - 1);
        // "+12" is read as 12, while "+-5" stays whole and must not turn into -5.
        if (number.starts_with('+') && !number.starts_with("+-")) number.erase(0, 1);
        const auto id = engine::ReadNumber<int>(number);
        if (!id) continue;
        Item item;
        item.m_id = *id;
        item.m_path = line.substr(0, blank);
        m_item_list.push_back(std::move(item));
    }
}

std::vector<int> ZRViewDoc::GetIdList() const {
    std::vector<int> ids;
    for (const Item& item : m_item_list)
        ids.push_back(item.m_id);
    return ids;
}

void ZRViewDoc::SetTexts(const std::vector<std::string>& txts) {
    for (size_t i = 0; i < std::min(txts.size(), m_item_list.size()); ++i) {
        Item& item = m_item_list[i];
        item.m_doc = txts[i];
        engine::Transform* place = GetTransform().Find(item.m_path);
        if (!place) continue;
        // After a change of language a label may get a text with placeholders where it had one without.
        const bool has_places = txts[i].find(ZRDynDoc::PLACE) != std::string::npos;
        auto* holder = place->Owner().Get<ZRDynDoc>();
        if (!holder && has_places) holder = place->Owner().Add<ZRDynDoc>();
        if (holder) {
            holder->m_doc = txts[i];
            holder->m_id = item.m_id;
        }
        // Such a text waits for a call of SetLocalText with the values.
        if (has_places) continue;
        // With no values, SetLocalText shows the new m_doc unchanged.
        if (holder)
            holder->SetLocalText({});
        else if (auto* label = place->Owner().Get<engine::UILabel>())
            ShowText(*label, txts[i]);
    }
}

}  // namespace game
