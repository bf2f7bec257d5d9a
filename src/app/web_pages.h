#pragma once

#include <string>

#include "platform/engine/function.h"
#include "platform/engine/value.h"

namespace engine {
class SceneObject;
class Transform;
class WebView;
}  // namespace engine

// Web pages inside windows, and lists of links that the game server sends to the scripts.
namespace game {

// A page speaks to the game by links like "help:jump?key=…"; the receiver gets what follows "help:" and the
// decoded key.
using PageMessage = engine::Function<void(const std::string& path, const std::string& value)>;
using PageFinished = engine::Function<void(bool success, const std::string& url)>;

// Puts a page between two markers of a window. The object's first call decides who is told of messages.
engine::WebView* GetWebView(engine::SceneObject* object, engine::Transform* top, engine::Transform* bottom,
                            const std::string& url, PageMessage receive, PageFinished complete);

// [{"event": address}, …]: opens each.
void OpenUrlByString(const std::string& args);

// [{"event": name, "params": [[name, type, value], …]}, …]: one call for each event. Entries that cannot be
// read are left out.
using EventCallback = engine::Function<void(const std::string& event, const engine::Table& parameters)>;
void GetMsgParamsByString(const std::string& args, const EventCallback& callback);

}  // namespace game
