/*
 * Chooses the address of the game server: a local port from the settings comes first, then the
 * entry for release or for the selected back end. The result goes into the host and port in Const.
 */
#include "core/settings/url_replace_model.h"

#include <string>

#include "core/settings/build_settings.h"
#include "core/settings/config_asset.h"
#include "core/settings/const.h"
#include "platform/system/read_number.h"

namespace game {

std::string_view UrlReplaceModel::SelectedName() {
    // A negative value turns into a huge index here and fails the range check as well.
    const auto index = static_cast<size_t>(BACKSTAGE_SELECT);
    return index < std::size(kBackstageNames) ? kBackstageNames[index] : std::string_view();
}

void UrlReplaceModel::StartReplaceUrl() {
    const JSONObject config = LoadConfigAsset("Config/UrlReplaceJson");
    const JSONObject place = Const::IS_RELEASE ? config["release"] : config["debug"][SelectedName()];
    const std::string local_port = Const::Setting(setting::kGamePort);
    const std::string url = local_port.empty() ? place.GetString("socket_url") : "127.0.0.1:" + local_port;
    if (url.empty()) return;  // the address of the build stays

    const size_t colon = url.find(':');
    Const::s_init_host = url.substr(0, colon);
    // Cleared first, so an address without a port doesn't keep the old one. "host:9000:x" gives
    // host and 9000.
    Const::s_init_port = 0;
    if (colon == std::string::npos) return;
    // Anything after a second colon is ignored.
    const std::string port = url.substr(colon + 1, url.find(':', colon + 1) - colon - 1);
    Const::s_init_port = engine::ReadNumber<int32_t>(port).value_or(0);
}

}  // namespace game
