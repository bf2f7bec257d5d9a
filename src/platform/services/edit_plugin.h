#pragma once

#include <string>
#include <string_view>

namespace engine {

// The device's own text field and keyboard, over the client's picture. Each client of it has an id and one
// field at most; both sides talk in JSON objects with the name of the message as "msg". What the plugin has
// to say goes as text to the method "OnMsgFromPlugin" of a scene object, at the start of a frame.
class EditPlugin {
  public:
    static EditPlugin& Get();

    virtual ~EditPlugin() = default;

    // Names the object that gets the messages.
    virtual void InitPluginMsgHandler(const std::string& object) = 0;
    // Gives the reply back; one with "bError" tells in "strError" what went wrong.
    virtual std::string SendClientMsgToPlugin(int sender_id, const std::string& message) = 0;

    // Whether the player's keys go to a field of the device.
    virtual bool IsTyping() const = 0;
};

}  // namespace engine
