#pragma once

#include <memory>

#include "devtools/development_only.h"
#include "platform/engine/component.h"
#include "platform/engine/transform.h"
#include "platform/engine/value.h"

namespace game {

struct RenderTree;

// Shows a window, its first child, as it looks with content: lists, tables and tabs are filled with what
// their makers left in them for that.
class TestUIWindow : public DevelopmentOnly<engine::Component> {
  public:
    TestUIWindow();
    ~TestUIWindow() override;

    void Created() override;
    void Update() override;

  private:
    void FillLists();
    void FillScrollViews();
    // Items of a list take turns with the states of their tabs.
    static void ListItemSetValue(engine::Transform* item, engine::Value data, int index);

    engine::Ref<engine::Transform> m_window_trans;
    std::unique_ptr<RenderTree> m_tree;
};

}  // namespace game
