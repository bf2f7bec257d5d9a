#pragma once

#include "platform/engine/whole_file.h"

namespace game {

using engine::AppendToFile;
using engine::FileReplacement;
using engine::ReadTextFile;
using engine::ReadWholeFile;
using engine::ReplaceWholeFile;

}  // namespace game
