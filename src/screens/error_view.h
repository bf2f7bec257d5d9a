#pragma once

#include "platform/toolkit/ui_play_tween.h"
#include "ui/widgets/tab_group.h"
#include "ui/windows/window_base_view.h"

namespace game {

class ErrorView : public WindowBaseView {
  public:
    void view_init(const engine::Table& map) override;
    engine::Step view_open(engine::Table map) override;
    // The window's tween hides it at its end.
    engine::Step view_close(engine::Table map) override;

  private:
    engine::Ref<engine::UIPlayTween> m_play_tween;
    TabGroup m_close_tab_group;
};

}  // namespace game
