#pragma once

#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace game {

// A part of a page that scrolls. Each layout tells it how large it is.
class ScrollArea : public engine::Component {
  public:
    ScrollArea() { s_all.push_back(this); }
    ~ScrollArea() override { std::erase(s_all, this); }

    // Its corners lie around its own middle.
    virtual void SetViewSize(engine::Vector2 size) = 0;

    // The first active one, depth first. Most screens have none, so the list of all areas is checked before
    // the tree is searched.
    static ScrollArea* FindBelow(const engine::Transform& root);

  private:
    static inline std::vector<ScrollArea*> s_all;
};

}  // namespace game
