/*
 * Keeps text fields in memory and speaks the plugin's JSON protocol for them. Requests arrive as
 * text, are looked up by "msg" and handled by one method each, with the reply returned at once.
 * Typed characters come in separately, from the loop's input stage, and change the field that has
 * the focus. News of text, focus and keyboard goes the other way, posted through the dispatcher to
 * the scene object named in InitPluginMsgHandler. The focused sender's id ties these paths
 * together: messages about a field read it, so they must be sent before the focus is cleared.
 */
#include "platform/services/edit_plugin.h"

#include <algorithm>
#include <map>

#include "platform/engine/input.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene.h"
#include "platform/engine/screen.h"
#include "platform/json/json_text.h"
#include "platform/system/dispatcher.h"
#include "platform/system/utf16.h"

namespace engine {
namespace {

constexpr double kKeyboardPart = 0.4;  // of the screen's height

// A member that may be missing; one of another kind raises an error.
std::string TextIn(const Json& message, std::string_view key) {
    const Json& member = message.Get(key);
    return member.IsAny() ? member.AsString() : std::string();
}
// Gives back the caller's default when the member is absent: SetFocus takes absence as false,
// SetVisible as true.
bool FlagIn(const Json& message, std::string_view key, bool missing) {
    const Json& member = message.Get(key);
    return member.IsAny() ? member.AsBool() : missing;
}

// The stand-in shows no field, but keeps each as the device would. Typed text goes to the one that has the
// focus; Enter is the keyboard's done key.
class LocalEditPlugin : public EditPlugin {
  public:
    LocalEditPlugin() {
        Loop::At(Loop::Stage::Input, [this] {
            if (!Input::TypedText().empty()) Type(ToUtf16(Input::TypedText()));
        });
    }
    void InitPluginMsgHandler(const std::string& object) override { m_object = object; }
    std::string SendClientMsgToPlugin(int sender_id, const std::string& message) override;
    // Both parts are needed: a focused field that was hidden keeps its focus but takes no keys,
    // and OpenKeyBoard can show the keyboard with no field focused. Sender 0 stands for no focus.
    bool IsTyping() const override { return m_focus != 0 && m_is_keyboard_shown; }

  private:
    struct Field {
        std::u16string text;
        // Counted in UTF-16 units, so a character outside the basic plane takes two; 0 means no
        // limit.
        size_t limit = 0;
    };
    using Answer = Json (LocalEditPlugin::*)(int sender, const Json& message);

    Json OpenKeyBoard(int, const Json&) {
        ShowKeyboard(true);
        return Json::NewTable();
    }
    Json CreateEdit(int sender, const Json& message) {
        const Json& limit = message.Get("maxChar");
        // A negative maxChar is raised to 0 and so means no limit. Creating a field again for the
        // same sender empties it.
        m_fields[sender] = {{}, limit.IsAny() ? static_cast<size_t>(std::max(limit.AsInt(), 0)) : 0};
        return Json::NewTable();
    }
    Json RemoveEdit(int sender, const Json&) {
        // Drops the focus without a "TextEndEdit", and before the field goes, so that m_focus
        // never names an erased field.
        if (m_focus == sender) LoseFocus();
        m_fields.erase(sender);
        return Json::NewTable();
    }
    Json SetText(int sender, const Json& message) {
        m_fields.at(sender).text = ToUtf16(TextIn(message, "text"));
        return Json::NewTable();
    }
    Json GetText(int sender, const Json&) {
        return Json::NewTable({{"text", ToUtf8(m_fields.at(sender).text)}});
    }
    Json SetRect(int sender, const Json&) {
        // Looks the field up only for the exception that at() throws when the sender has none;
        // SendClientMsgToPlugin turns it into the "no field" reply.
        m_fields.at(sender);
        return Json::NewTable();
    }
    Json SetFocus(int sender, const Json& message) {
        const bool is_wanted = FlagIn(message, "isFocus", false);
        m_fields.at(sender);
        // Nothing to do if the state is already as wanted. This also keeps a sender without the
        // focus from taking it away from another by sending false.
        if (is_wanted == (m_focus == sender)) return Json::NewTable();
        // The old field ends first, while m_focus still names it. Moving from sender 1 to 2 thus
        // sends the "TextEndEdit" of 1, then the keyboard's hiding, then its showing.
        if (m_focus != 0) EndEdit();
        if (is_wanted) {
            m_focus = sender;
            ShowKeyboard(true);
        }
        return Json::NewTable();
    }
    Json SetVisible(int sender, const Json& message) {
        const bool is_visible = FlagIn(message, "isVisible", true);
        m_fields.at(sender);
        // Hiding the focused field hides only the keyboard; showing it again lets typing go on
        // where it stopped.
        if (m_focus == sender) ShowKeyboard(is_visible);
        return Json::NewTable();
    }
    Json GetKeyBoardHeight(int, const Json&) {
        // The height here is in the units of the screen, 400 for a screen of 1000, while the
        // "ShowKeyboard" message carries the bare fraction 0.4.
        return Json::NewTable({{"height", m_is_keyboard_shown ? kKeyboardPart * Screen::Height() : 0.0}});
    }
    // Here the field gets every key by itself.
    Json AndroidKeyDown(int sender, const Json&) {
        m_fields.at(sender);
        return Json::NewTable();
    }

    void Type(std::u16string_view keys);
    void EndEdit();
    void LoseFocus() {
        m_focus = 0;
        ShowKeyboard(false);
    }
    void ShowKeyboard(bool shown) {
        // Only a change is announced, so repeated requests send no second message.
        if (m_is_keyboard_shown == shown) return;
        m_is_keyboard_shown = shown;
        Tell(Json::NewTable({{"msg", "ShowKeyboard"}, {"show", shown}, {"keyheight", kKeyboardPart}}));
    }
    void TellText(const char* name) {
        Tell(
            Json::NewTable({{"msg", name}, {"senderId", m_focus}, {"text", ToUtf8(m_fields[m_focus].text)}}));
    }
    void Tell(const Json& message) {
        // The object's name and the text are fixed now, but the object is looked up when the post
        // runs. If it is gone by then, the message is dropped.
        Dispatcher::Post([object = m_object, text = WriteJson(message)] {
            const Value value(text);
            if (SceneObject* target = Scene::Find(object)) target->SendMessage("OnMsgFromPlugin", &value);
        });
    }

    std::string m_object;
    std::map<int, Field> m_fields;
    int m_focus = 0;  // the sender whose field has the focus
    bool m_is_keyboard_shown = false;
};

std::string LocalEditPlugin::SendClientMsgToPlugin(int sender_id, const std::string& message) {
    static const std::map<std::string, Answer, std::less<>> s_answers{
        {"OpenKeyBoard", &LocalEditPlugin::OpenKeyBoard},
        {"CreateEdit", &LocalEditPlugin::CreateEdit},
        {"RemoveEdit", &LocalEditPlugin::RemoveEdit},
        {"SetText", &LocalEditPlugin::SetText},
        {"GetText", &LocalEditPlugin::GetText},
        {"SetRect", &LocalEditPlugin::SetRect},
        {"SetFocus", &LocalEditPlugin::SetFocus},
        {"SetVisible", &LocalEditPlugin::SetVisible},
        {"GetKeyBoardHeight", &LocalEditPlugin::GetKeyBoardHeight},
        {"AndroidKeyDown", &LocalEditPlugin::AndroidKeyDown},
    };
    const auto failed = [](const std::string& why) {
        return WriteJson(Json::NewTable({{"bError", true}, {"strError", why}}));
    };
    try {
        const Json content = ReadJson(message);
        // A request without "msg" is looked up as empty text and gets the "unknown message" reply.
        const auto answer = s_answers.find(TextIn(content, "msg"));
        if (answer == s_answers.end()) return failed("unknown message");
        return WriteJson((this->*answer->second)(sender_id, content));
    } catch (const std::out_of_range&) {
        return failed("no field");
    } catch (const Error&) {
        return failed("damaged message");  // its words may hold what was typed
    }
}

// Applies typed keys up to the first line break and drops the rest: "ab", a break and "cd" add
// "ab", then report the change, the done key and the end of the edit.
void LocalEditPlugin::Type(std::u16string_view keys) {
    const auto found = m_fields.find(m_focus);
    if (found == m_fields.end() || !IsTyping()) return;
    Field& field = found->second;
    const std::u16string before = field.text;
    const size_t done = keys.find(u'\n');
    for (const char16_t key : keys.substr(0, done)) {
        if (key == '\b') {
            // Backspace takes away a whole character: the low half of a surrogate pair goes here,
            // the high half in the next line.
            if (!field.text.empty() && IsLowSurrogate(field.text.back())) field.text.pop_back();
            if (!field.text.empty()) field.text.pop_back();
        } else if (field.limit == 0 || field.text.size() < field.limit) {
            field.text += key;
        }
    }
    // A pair that met the limit in its middle.
    if (!field.text.empty() && IsHighSurrogate(field.text.back())) field.text.pop_back();
    // Compared after the cut above, so keys without effect report nothing. With a limit of 3 and
    // the text "ab", a surrogate pair leaves its high half as the third unit, loses it again, and
    // the text is unchanged.
    if (field.text != before) TellText("TextChange");
    if (done == std::u16string_view::npos) return;
    Tell(Json::NewTable({{"msg", "KeyBoardClickDone"}, {"senderId", m_focus}}));
    EndEdit();
}

void LocalEditPlugin::EndEdit() {
    // Must precede LoseFocus, which clears the id that TellText sends and uses to find the text.
    TellText("TextEndEdit");
    LoseFocus();
}

}  // namespace

EditPlugin& EditPlugin::Get() {
    static LocalEditPlugin s_plugin;
    return s_plugin;
}

}  // namespace engine
