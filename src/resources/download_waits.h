#pragma once

#include <functional>
#include <string>
#include <vector>

#include "resources/named_queue.h"

namespace game {

// Whether a file of a content package can be read now. It cannot while a better copy is being fetched.
bool IsReadable(const std::string& package, const std::string& file);

// Work that waits until a file of a content package is on the device.
class DownloadWaits {
  public:
    using Callback = std::function<void()>;

    void Add(const std::string& package, const std::string& file, Callback callback);
    // In place of all that waits for the file.
    void Replace(const std::string& package, const std::string& file, Callback callback);
    void Clear() { m_waits = {}; }

    // To be called each frame. Looks every few frames, and not before the player is in the game: until then
    // the loading screen has the content to itself.
    void Poll();

  private:
    struct Wait {
        std::string package;
        std::string file;
        std::vector<Callback> callbacks;
    };
    std::vector<Callback>& CallbacksFor(const std::string& package, const std::string& file);

    NamedQueue<Wait> m_waits;  // by package and file
};

}  // namespace game
