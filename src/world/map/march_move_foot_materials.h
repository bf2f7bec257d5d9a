#pragma once

#include <vector>

#include "platform/drawing/material.h"
#include "platform/engine/component.h"

namespace game {

// Ready-made materials for footprints, so that roads of the same kind are drawn together.
class MarchMoveFootMaterials : public engine::Component {
  public:
    // For a strip that is the whole road, at the speeds -1 and -3; then for the ends of a long road: those
    // with the fade direction 0 at both speeds, and those with 1.
    std::vector<engine::Ref<engine::Material>> Materials;

    static inline engine::Ref<MarchMoveFootMaterials> Instance;
    // None where there is no ready one.
    static engine::Material* GetMoveFootMaterial(bool single, int speed, int fade_dir);

    void Created() override { Instance = this; }
    void Destroyed() override {
        if (Instance == this) Instance = nullptr;
    }
};

}  // namespace game
