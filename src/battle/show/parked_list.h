#pragma once

#include <algorithm>
#include <list>

#include "platform/engine/motion.h"
#include "platform/engine/scene.h"

namespace game {

// Components whose objects wait, switched off, to be used again: the one that waited longest first.
template <class T>
class ParkedList {
  public:
    T* Take() {
        while (!m_parked.empty()) {
            const engine::Ref<T> first = m_parked.front();
            m_parked.pop_front();
            if (!first) continue;
            engine::Motion::Settle(first->Owner());
            return first.Get();
        }
        return nullptr;
    }
    void Park(T& component) {
        component.Owner().SetActive(false);
        if (std::find(m_parked.begin(), m_parked.end(), &component) == m_parked.end())
            m_parked.emplace_back(&component);
    }
    // Ends all children of the owner but the first, which is not one of them.
    void Clear(engine::Transform& owner) {
        for (int i = owner.ChildCount() - 1; i > 0; --i)
            engine::Scene::Destroy(&owner.GetChild(i)->Owner());
        m_parked.clear();
    }

  private:
    std::list<engine::Ref<T>> m_parked;
};

}  // namespace game
