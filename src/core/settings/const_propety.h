#pragma once

#include <string>

#include "platform/engine/component.h"

namespace game {

// Shows the build's configuration on the object that carries it.
class ConstPropety : public engine::Component {
  public:
    bool IS_RELEASE = false;
    bool LOG_CLOSE = false;
    bool WRITE_PROTOCOL = false;
    bool IS_ASSETS_RELEASE = false;
    bool IS_EDITOR_ASSETS = false;
    bool IS_EDITOR_LUA = false;
    bool IS_LOCAL_ICON = false;
    bool IS_LOCAL_DOC = false;
    bool IS_IPAD = false;
    bool EDITOR_BG_IAP = false;
    bool WITH_KOCHAVA = false;
    std::string CLIENT_VERSION;
    std::string META_VERSION;

    void SwitchedOn() override;
};

}  // namespace game
