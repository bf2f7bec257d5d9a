/*
 * Copies the build's configuration into the component's own fields when it is switched on. Later
 * changes in Const don't show until SwitchedOn runs again.
 */
#include "core/settings/const_propety.h"

#include "core/settings/const.h"

namespace game {

void ConstPropety::SwitchedOn() {
    // Must come first, or the copies would show values from before the configuration was loaded.
    Const::SetContent();
    IS_RELEASE = Const::IS_RELEASE;
    LOG_CLOSE = Const::LOG_CLOSE;
    WRITE_PROTOCOL = Const::WRITE_PROTOCOL;
    IS_ASSETS_RELEASE = Const::IS_ASSETS_RELEASE;
    IS_EDITOR_ASSETS = Const::IS_EDITOR_ASSETS;
    IS_EDITOR_LUA = Const::IS_EDITOR_LUA;
    IS_LOCAL_ICON = Const::IS_LOCAL_ICON;
    IS_LOCAL_DOC = Const::IS_LOCAL_DOC;
    IS_IPAD = Const::IS_IPAD;
    EDITOR_BG_IAP = Const::EDITOR_BG_IAP;
    WITH_KOCHAVA = Const::WITH_KOCHAVA;
    CLIENT_VERSION = Const::VersionText();
    META_VERSION = Const::META_VERSION;
}

}  // namespace game
