#pragma once

#include <functional>
#include <string>

namespace game {

// Whether a file of a content package can be read now. It cannot while a better copy is being fetched.
bool IsReadable(const std::string& package, const std::string& file);
// As IsReadable tells; what is missing is fetched.
bool IsReadableOrFetched(const std::string& package, const std::string& file);

// Work of all loaders that waits until a file of a content package is on the device. It ends with the
// session.
class DownloadWaits {
  public:
    using Callback = std::function<void()>;

    static void Add(const std::string& package, const std::string& file, Callback callback);
    // Takes the place of what was added to this file in the same way.
    static void Replace(const std::string& package, const std::string& file, Callback callback);

    // To be called each frame. Looks every few frames, and not before the player is in the game: until then
    // the loading screen has the content to itself.
    static void Poll();
};

}  // namespace game
