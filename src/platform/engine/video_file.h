#pragma once

#include <string>

#include "platform/engine/asset.h"

namespace engine {

// Size, number of pictures and speed of an MP4 file, without its pictures. False for anything else.
bool ReadVideoFile(const std::string& path, VideoClip& clip);

}  // namespace engine
