#pragma once

#include "core/settings/const.h"
#include "platform/engine/scene.h"

namespace game {

// A component that takes itself away in a release build, before it does anything.
template <class Base>
class DevelopmentOnly : public Base {
  public:
    void Created() override {
        if (Const::IS_RELEASE) engine::Scene::DestroyNow(this);
    }
};

}  // namespace game
