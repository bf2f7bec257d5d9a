#pragma once

#include "platform/toolkit/ui_picture.h"

namespace engine {

class UILabel;

// The pictures in the text of the label above it, and as large as that.
class UIEmojiTexture : public UITexture {
  public:
    int Width() const override;
    int Height() const override;

  private:
    const UILabel* Label() const;
};

}  // namespace engine
