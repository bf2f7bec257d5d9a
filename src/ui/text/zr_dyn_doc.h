#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/component.h"

namespace engine {
class UILabel;
}

namespace game {

// The text of a label with places for values: "STRING0", "STRING1" and so on.
class ZRDynDoc : public engine::Component {
  public:
    static constexpr std::string_view PLACE = "STRING";

    std::string m_doc;
    int m_id = 0;  // of the localized text it came from
    engine::Ref<engine::UILabel> m_label;

    // Puts in the values one after the other, so that "STRING1" also meets the front of "STRING10".
    void SetLocalText(const std::vector<std::string>& strs);
};

}  // namespace game
