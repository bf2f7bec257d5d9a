#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/component.h"

namespace engine {
class UILabel;
}

namespace game {

// The text of a label with the placeholders "STRING0", "STRING1" and so on.
class ZRDynDoc : public engine::Component {
  public:
    static constexpr std::string_view PLACE = "STRING";

    std::string m_doc;
    int m_id = 0;  // of the localized text it came from
    engine::Ref<engine::UILabel> m_label;

    // Fills the placeholders in rising order. With more than ten, "STRING1" also replaces the front of
    // "STRING10".
    void SetLocalText(const std::vector<std::string>& strs);
};

}  // namespace game
