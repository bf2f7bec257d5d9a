#include "devtools/recording_text.h"

#include <algorithm>
#include <cstdio>

#include "core/text/numbers.h"
#include "platform/engine/json_value.h"

namespace game::RecordingText {
namespace {

using engine::Json;

bool IsControl(char c) {
    return static_cast<unsigned char>(c) < 0x20 || c == 0x7f;
}

// Object names may hold anything; they must not run as a part of the program.
std::string Quoted(std::string_view text) {
    std::string quoted = "\"";
    for (const char c : text) {
        if (IsControl(c)) {
            char escape[8];
            std::snprintf(escape, sizeof escape, "\\x%02x", static_cast<unsigned char>(c));
            quoted += escape;
        } else {
            if (c == '"' || c == '\\') quoted += '\\';
            quoted += c;
        }
    }
    return quoted + '"';
}

std::string OneLine(std::string text) {
    std::replace_if(text.begin(), text.end(), IsControl, ' ');
    return text;
}

std::string Point(engine::Vector2 point) {
    return "[" + Seconds(point.x) + ", " + Seconds(point.y) + "]";
}

bool IsSecret(std::string_view command, std::string_view key) {
    if (command == "login" || command == "forget_passwd") return key == "key0" || key == "key1";
    return key == "passwd" || key == "password" || key == "email" || key.ends_with("token");
}

bool Mask(std::string_view command, Json& value) {
    bool is_masked = false;
    if (!value.is_structured()) return false;
    for (const auto& [key, item] : value.items()) {
        if (value.is_object() && IsSecret(command, key)) {
            item = "***";
            is_masked = true;
        } else if (Mask(command, item)) {
            is_masked = true;
        }
    }
    return is_masked;
}

}  // namespace

std::string Seconds(double seconds) {
    return Util::FixedToString(seconds, 3);
}

std::string Joined(const std::vector<std::string>& path) {
    std::string text;
    for (const std::string& name : path)
        text += (text.empty() && &name == path.data() ? "" : "/") + name;
    return text;
}

std::string Sleep(double seconds) {
    return "sleep(" + Seconds(seconds) + ")\n";
}

std::string ClickPath(const std::vector<std::string>& path) {
    std::string line = "poco(" + Quoted(path.front()) + ")";
    for (size_t i = 1; i < path.size(); ++i)
        line += ".child(" + Quoted(path[i]) + ")";
    return line + ".click()\n";
}

std::string ClickPoint(const std::vector<std::string>& path, engine::Vector2 point) {
    return "#" + OneLine(Joined(path)) + "\npoco.click(" + Point(point) + ")\n";
}

std::string DragComment(const std::vector<std::string>& path) {
    return "#drag:" + OneLine(Joined(path)) + "\n";
}

std::string Swipe(engine::Vector2 from, engine::Vector2 to, double seconds) {
    return "poco.swipe(" + Point(from) + ", " + Point(to) + ", duration=" + Seconds(seconds) + ")\n";
}

std::string Parameters(std::string_view command, const std::string& json) {
    if (json.empty()) return "null";
    std::string shown = json;
    Json parsed = Json::parse(json, nullptr, false);
    if (Mask(command, parsed)) shown = parsed.dump(-1, ' ', false, Json::error_handler_t::replace);
    return Json(shown).dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace game::RecordingText
