#pragma once

#include <string>

namespace engine {

// The text that the player has copied, and that others may paste.
class Clipboard {
  public:
    static std::string Text() { return s_text; }
    static void SetText(std::string text) { s_text = std::move(text); }

  private:
    static inline std::string s_text;
};

// Opens a web page, a mail or a store page in whatever handles it on this device. Other kinds of addresses
// are refused: they may come from outside. The platform settings name the program ("services": {"links":
// {"program": …}}).
bool OpenWithSystem(const std::string& url);

}  // namespace engine
