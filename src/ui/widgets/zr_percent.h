#pragma once

#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/value.h"

namespace game {

// A strip of buttons, each as wide as its chance demands. One of them is selected.
class ZRPercent : public engine::Component {
  public:
    int m_select_index = 0;
    int m_count = 0;
    std::vector<float> m_chance_list;  // in percent

    void SetData(int count, const engine::List& chance_list, int selecct_index);
    void UpdateView();

    // For the test window; the chances as "50,30,20".
    void SetEditorData(int count, const std::string& chance_list, int select_index);
    void UseEditorData();

    int m_editor_count = 0;
    std::string m_editor_chance_list;
    int m_editor_select_index = 0;

  private:
    std::vector<int> Widths(float width) const;
};

}  // namespace game
