#pragma once

#include <string>
#include <vector>

#include "platform/engine/component.h"

namespace game {

// Which labels of a screen show which localized texts: a line "path id" for each. A script takes the ids,
// looks the texts up and hands them back in the same order.
class ZRViewDoc : public engine::Component {
  public:
    struct Item {
        int m_id = 0;
        std::string m_doc;
        std::string m_path;
    };
    std::string m_doc;

    void Init();
    std::vector<int> GetIdList() const;
    void SetTexts(const std::vector<std::string>& txts);

  private:
    std::vector<Item> m_item_list;
};

}  // namespace game
