#pragma once

#include "platform/engine/asset.h"
#include "platform/engine/component.h"

namespace engine {

// What is done to a finished picture.
class PostProcessingProfile : public Asset {
  public:
    Table settings;
};

class PostProcessing : public Component {
  public:
    Ref<PostProcessingProfile> profile;
};

}  // namespace engine
