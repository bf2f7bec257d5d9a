#pragma once

#include <string>

#include "platform/engine/component.h"

namespace game {

// On a template with the children "h" and "m": weak devices do without the finest details, the weakest
// without both.
class LeveledAsset : public engine::Component {
  public:
    void Created() override;
};

// Gives its renderer a material that is loaded by name.
class LoadMaterial : public engine::Component {
  public:
    std::string materialName;

    void Created() override;
};

}  // namespace game
