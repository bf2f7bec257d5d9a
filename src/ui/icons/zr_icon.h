#pragma once

#include <string>

#include "platform/engine/function.h"
#include "platform/toolkit/ui_picture.h"
#include "resources/icon_holder.h"

namespace game {

// Which icon a widget shows. It loads the icon when the widget appears, and lets large ones go when it is
// hidden.
class ZRIcon : public IconHolder {
  public:
    using WidgetHandler = engine::Function<void(engine::UIWidget*)>;

    // Screens come with these.
    std::string m_icon_name;
    std::string m_default_icon_name;  // seen until the icon is there; empty: the client's own
    bool m_is_static = true;          // loaded without being told, as those of large widgets are
    bool m_need_merge = false;        // fitted into a box
    int m_limit_width = 0;
    int m_limit_height = 0;
    engine::Vector4 m_tex_border;  // the widget's own, as loads change them
    engine::UIPicture::Type m_tex_type = engine::UIPicture::Type::Simple;
    bool m_has_init = false;  // the two are known

    const std::string& IconName() const override { return m_icon_name; }
    // No name leaves all as it is.
    void SetIconName(const std::string& name, bool is_static, bool is_editor);
    void CleanIcon();
    // Called once the widget shows the icon of that name.
    void SetLoadedCallback(WidgetHandler callback);
    void SetLoadMergeSize(bool need_merge, int width, int height);
    void SetDefaultIconName(const std::string& name) { m_default_icon_name = name; }
    void UnInit();

    void SwitchedOn() override;
    void SwitchedOff() override { UnInit(); }

  private:
    void InitTexRef();
    void Load();
    void FitWhenLoaded();
    void StartWait();
    engine::Step WaitLoaded();
    bool ShowsIcon(const engine::UIPicture& picture) const;

    WidgetHandler LoadedCallback;
    engine::StepHandle m_wait;
    bool m_waits = false;      // also while it is hidden
    bool m_gave_icon = false;  // when it was hidden
    bool is_syn = false;
};

}  // namespace game
