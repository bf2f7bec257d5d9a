/*
 * Joins web pages and the game. GetWebView lays a web view over the area between two transforms
 * and sends the links it reports through ReadMessage, which splits each into a path and a value
 * for the receiver. The two functions that take a string of JSON share ForEachEvent, which walks a
 * list of entries with an "event" text. Entries and parameters of the wrong form are passed over
 * without an error.
 */
#include "app/web_pages.h"

#include <algorithm>
#include <optional>

#include "core/json/json.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/services/system_links.h"
#include "platform/services/web_view.h"
#include "platform/system/read_number.h"
#include "platform/system/url_text.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {
namespace {

constexpr const char* kScheme = "help";

// "help:jump?key=a" and "help://jump?key=a" mean the same.
void ReadMessage(const std::string& url, const PageMessage& receive) {
    std::string path = url.substr(std::min(url.find(':') + 1, url.size()));
    path = path.substr(0, path.find_first_of("?#"));
    path.erase(0, path.find_first_not_of('/'));
    while (path.ends_with('/'))
        path.pop_back();

    // "jump" carries form text, "open_url" an address in which a plus sign is one.
    std::string value;
    if (path == "jump" || path == "open_url") {
        const size_t query = url.find('?');
        std::string_view rest =
            query == std::string::npos ? std::string_view() : std::string_view(url).substr(query);
        // Each round starts at a separator, drops it and takes the text up to the next one.
        // "?x=1&key=a" gives "x=1", then "key=a", and the value is "a". The first key wins.
        while (!rest.empty()) {
            rest.remove_prefix(1);
            const std::string_view member = rest.substr(0, rest.find_first_of("&#"));
            if (member.starts_with("key=")) {
                // "a+b" becomes "a b" for "jump" and stays "a+b" for "open_url".
                value = path == "jump" ? engine::UnescapeForm(member.substr(4))
                                       : engine::UnescapeUri(member.substr(4));
                break;
            }
            rest.remove_prefix(member.size());
        }
    }
    // Other paths are passed on too, with an empty value; the receiver decides what it knows.
    receive(path, value);
}

// None for an unknown type, and for a text that is not of its type.
engine::Value ReadParameter(const std::string& type, const std::string& text) {
    if (type == "string") return text;
    if (type == "int") return engine::ReadNumber<int32_t>(text);
    if (type == "float") return engine::ReadNumber<float>(text);
    if (type != "bool") return {};
    std::string lower = text;
    // Changes only A to Z, whatever the locale, so "True" and "TRUE" are read as well. "1" is
    // neither word and gives none.
    std::transform(lower.begin(), lower.end(), lower.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; });
    return lower == "true" || lower == "false" ? engine::Value(lower == "true") : engine::Value();
}

template <class Visit>
void ForEachEvent(const std::string& args, Visit visit) {
    const JSONObject events(args, false);
    // A text that is not a JSON array leads to no visit at all.
    for (int i = 0; events.IsArray() && i < events.list_count(); ++i)
        if (events[i]["event"].IsString()) visit(events[i]["event"].str(), events[i]);
}

}  // namespace

engine::WebView* GetWebView(engine::SceneObject* object, engine::Transform* top, engine::Transform* bottom,
                            const std::string& url, PageMessage receive, PageFinished complete) {
    const engine::Camera* camera = UICameraManeger::GetInstance().GetUICamera();
    if (!object || !top || !bottom || !camera) return nullptr;
    auto* view = object->Get<engine::WebView>();
    // The handlers are added only together with the view. Adding them at each call would deliver
    // every message several times; a later call for the same object keeps the first callbacks and
    // sets just the frame, look and address.
    if (!view) {
        view = object->Add<engine::WebView>();
        view->onMessage.Add([receive](const std::string& link) { ReadMessage(link, receive); });
        view->onPageFinished.Add(
            [complete](int status, const std::string& page) { complete(status == 200, page); });
        view->onShouldClose = [] { return true; };
        view->AddScheme(kScheme);
    }
    const auto height = [&](const engine::Transform& at) {
        return static_cast<float>(static_cast<int>(camera->WorldToScreen(at.Position()).y));
    };
    const engine::Vector2 screen = engine::Screen::Size();
    // Screen heights count from the bottom, the frame from the top. On a screen 1000 high with top
    // at 900 and bottom at 100, the frame starts at 100 and is 800 high.
    view->frame = {0, screen.y - height(*top), screen.x, height(*top) - height(*bottom)};
    view->showSpinner = false;
    view->Load(url);
    view->backgroundColor = {1, 1, 1, 0};
    return view;
}

void OpenUrlByString(const std::string& args) {
    ForEachEvent(args, [](const std::string& event, const JSONObject&) {
        engine::OpenWithSystem(engine::EscapeUri(event));
    });
}

void GetMsgParamsByString(const std::string& args, const EventCallback& callback) {
    ForEachEvent(args, [&](const std::string& event, const JSONObject& entry) {
        engine::Table parameters;
        const JSONObject triples = entry["params"];
        for (int i = 0; triples.IsArray() && i < triples.list_count(); ++i) {
            const JSONObject triple = triples[i];
            if (!triple[0].IsString() || !triple[1].IsString() || !triple[2].IsString()) continue;
            // The first readable value of a name stays. One that couldn't be read was never set,
            // so a later triple of that name can still supply it.
            if (parameters.Has(triple[0].str())) continue;
            engine::Value value = ReadParameter(triple[1].str(), triple[2].str());
            if (value) parameters.Set(triple[0].str(), std::move(value));
        }
        // Called for each event, even when no parameter could be read; the table is empty then.
        callback(event, parameters);
    });
}

}  // namespace game
