#pragma once

#include <string>

#include "platform/engine/function.h"
#include "platform/toolkit/ui_picture.h"
#include "resources/icon_holder.h"

namespace game {

// Names the icon that a widget shows. It loads the icon when the widget appears, and unloads large ones when
// the widget is hidden.
class ZRIcon : public IconHolder {
  public:
    using WidgetHandler = engine::Function<void(engine::UIWidget*)>;

    // Set in the screens' templates.
    std::string m_icon_name;
    std::string m_default_icon_name;  // shown while the icon loads; empty: IconUtil's default
    bool m_is_static = true;          // loaded when the widget appears, as icons of large widgets always are
    bool m_need_merge = false;        // fitted into a box
    int m_limit_width = 0;
    int m_limit_height = 0;
    engine::Vector4 m_tex_border;  // border and type as designed; loading an icon changes those of the widget
    engine::UIPicture::Type m_tex_type = engine::UIPicture::Type::Simple;
    bool m_has_init = false;   // border and type are stored
    bool m_is_coming = false;  // the icon is loading; a copy of the widget must load it itself

    const std::string& IconName() const override { return m_icon_name; }
    // An empty name changes nothing.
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
    void RestoreDesign();
    void FitWhenLoaded();
    void StartWait();
    engine::Step WaitLoaded();
    bool ShowsIcon(const engine::UIPicture& picture) const;

    WidgetHandler LoadedCallback;
    engine::StepHandle m_wait;
    bool m_waits = false;      // a loaded callback is due, also while the widget is hidden
    bool m_has_asked = false;  // a load was started; it is repeated if the icon has been unloaded since
    bool is_syn = false;
};

}  // namespace game
