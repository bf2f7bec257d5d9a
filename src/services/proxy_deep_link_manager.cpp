/*
 * Turns an activated link into a JSON message and broadcasts it to the scripts. The query entry
 * "action" names what to do, and the other entries travel as its parameters. Links are handled
 * from OnGameLoadFinished until UnInit.
 */
#include "services/proxy_deep_link_manager.h"

#include <algorithm>
#include <string>

#include "core/bus/msg_manager.h"
#include "core/json/json.h"
#include "platform/services/deep_links.h"
#include "platform/system/log.h"

namespace game {

using engine::Log;

namespace {

constexpr const char* kLinkTag = "DeepLink.Manager : ";

// The query may hold secrets.
std::string Shown(const engine::DeepLink& link) {
    // Without a '?', find gives npos and the whole address is kept.
    return link.url.substr(0, link.url.find('?'));
}

}  // namespace

void ProxyDeepLinkManager::OnGameLoadFinished() {
    // Set before the start link is opened, so that link finds its handler.
    engine::DeepLinks::onActivated.Set(&InstanceLinkActivated);
    engine::DeepLinks::OpenStartLink();
}

void ProxyDeepLinkManager::UnInit() {
    engine::DeepLinks::onActivated.Clear();
}

void ProxyDeepLinkManager::InstanceLinkActivated(const engine::DeepLink& link) {
    // Takes the first entry with exactly this name; the loop below leaves out each of them.
    const auto action = std::find_if(link.query.begin(), link.query.end(),
                                     [](const auto& member) { return member.first == "action"; });
    if (action == link.query.end())
        return Log::Warning(kLinkTag + ("action is null in link : " + Shown(link)));
    if (action->second.empty()) return Log::Error("action is empty in link : " + Shown(link));
    JSONObject parameters(JSONObject::Type::OBJECT);
    for (const auto& [name, value] : link.query)
        if (name != "action") parameters.SetField(name, JSONObject::StringJson(value));
    JSONObject message(JSONObject::Type::OBJECT);
    message.AddField("action", JSONObject::StringJson(action->second));
    // The query action=open&id=5 gives the action "open" and a msg_param with id "5". With action
    // alone there is no msg_param.
    if (parameters.keys_count() > 0) message.AddField("msg_param", parameters);
    try {
        MsgManager::BroadcastToLua("user:action_deep_link_received", message.print());
    } catch (const std::exception& error) {
        Log::Error(kLinkTag + std::string(error.what()));
    }
}

}  // namespace game
