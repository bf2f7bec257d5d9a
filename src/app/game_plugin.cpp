/*
 * Hands Manager the names of the client's built-in plugins, each with its kind.
 */
#include "app/game_plugin.h"

#include "core/bus/manager.h"
#include "core/bus/plugin.h"
#include "core/settings/const.h"

namespace game {

void GamePlugin::PluginRegister() {
    Manager::RegistPlugin("LogUtil", Plugin::SYSTEM);
    Manager::RegistPlugin("Error", Plugin::UI);
    // GameMain broadcasts "AMeau:action_open" only outside a release, so a release can do without
    // it.
    if (!Const::IS_RELEASE) Manager::RegistPlugin("AMeau", Plugin::UI);
    Manager::RegistPlugin("Loading", Plugin::UI);
    Manager::RegistPlugin("AccountLoginPop", Plugin::UI);
}

}  // namespace game
