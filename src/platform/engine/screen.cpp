/*
 * Reads and writes the window's size through the device's facts and keeps no copy of it here.
 */
#include "platform/engine/screen.h"

#include "platform/system/device.h"
#include "platform/system/error.h"

namespace engine {

int Screen::Width() {
    return Device::Facts()->screen_width;
}

int Screen::Height() {
    return Device::Facts()->screen_height;
}

void Screen::SetResolution(int width, int height, bool full_screen) {
    // Checked first, so that a refused size leaves the facts unchanged.
    if (width <= 0 || height <= 0) throw ArgumentError("a screen needs a size");
    Device::Change([&](DeviceFacts& facts) {
        facts.screen_width = width;
        facts.screen_height = height;
        facts.full_screen = full_screen;
    });
}

}  // namespace engine
