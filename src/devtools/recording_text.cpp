/*
 * Turns recorded input into lines of a test program, and the parameters of requests into text for
 * a log. Names that end up inside code go through Quoted and names that end up in a comment go
 * through OneLine, so a quote or line break in a name cannot end either one early. Numbers all
 * pass through Seconds, coordinates included. For the log, Parameters parses the request, lets
 * Mask overwrite secrets in the parsed value and writes the result as a string literal. Nothing is
 * kept between calls.
 */
#include "devtools/recording_text.h"

#include <algorithm>
#include <cstdio>

#include "core/text/numbers.h"
#include "platform/json/json_text.h"

namespace game::RecordingText {
namespace {

using engine::Json;
using engine::ReadJsonOrNone;
using engine::WriteJson;

// The cast matters where char is signed: the bytes of UTF-8 text from 0x80 up would be negative
// there and count as control characters.
bool IsControl(char c) {
    return static_cast<unsigned char>(c) < 0x20 || c == 0x7f;
}

// Object names may hold anything; they must not run as a part of the program.
std::string Quoted(std::string_view text) {
    std::string quoted = "\"";
    for (const char c : text) {
        if (IsControl(c)) {
            // An escape such as \x0a takes four characters and the closing zero, so it fits.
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
    // A line break would end the comment, and the rest of the name would run as code.
    std::replace_if(text.begin(), text.end(), IsControl, ' ');
    return text;
}

std::string Point(engine::Vector2 point) {
    return "[" + Seconds(point.x) + ", " + Seconds(point.y) + "]";
}

bool IsSecret(std::string_view command, std::string_view key) {
    if (command == "login" || command == "forget_passwd") return key == "key0" || key == "key1";
    // The ending is enough for tokens: "access_token" matches as well as "token".
    return key == "passwd" || key == "password" || key == "email" || key.ends_with("token");
}

// True when there was something to hide.
bool Mask(std::string_view command, Json value) {
    // The value is a handle: its copies share one content, so what Set changes here shows in the
    // caller's value, on which Parameters relies.
    bool is_masked = false;
    if (value.IsArray())
        for (const Json& item : value.AsArray())
            is_masked |= Mask(command, item);
    if (!value.IsTable()) return is_masked;
    for (const auto& [key, item] : value.AsTable()) {
        const bool is_secret = IsSecret(command, key);
        if (is_secret) value.Set(key, Json::NewString("***"));  // in its place: the loop goes on
        // A secret is not searched further, since all of it has been replaced.
        is_masked |= is_secret || Mask(command, item);
    }
    return is_masked;
}

}  // namespace

std::string Seconds(double seconds) {
    return Util::FixedToString(seconds, 3);
}

std::string Joined(const std::vector<std::string>& path) {
    std::string text;
    // The first name is known by its address, so an empty one still counts: {"", "b"} gives "/b",
    // and {"a", "b"} gives "a/b".
    for (const std::string& name : path)
        text += (text.empty() && &name == path.data() ? "" : "/") + name;
    return text;
}

std::string Sleep(double seconds) {
    return "sleep(" + Seconds(seconds) + ")\n";
}

std::string ClickPath(const std::vector<std::string>& path) {
    // The path must hold at least one name. {"A", "B"} becomes poco("A").child("B").click().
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
    const Json parsed = ReadJsonOrNone(json);
    // The text is written anew only when something was masked; otherwise it keeps its own spacing.
    if (Mask(command, parsed)) shown = WriteJson(parsed);
    return WriteJson(Json::NewString(shown));
}

}  // namespace game::RecordingText
