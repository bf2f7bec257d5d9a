#pragma once

#include "platform/engine/zip_archive.h"

namespace game {

using engine::IsSafeRelativePath;
using engine::ZipReader;
using engine::ZipWriter;

}  // namespace game
