#pragma once

#include <type_traits>

#include "platform/engine/object.h"

namespace engine {

// A reference that reads as none once its target is gone. The owner of the target is always someone else.
template <class T>
class Ref {
  public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(const T* target) : m_handle(target ? static_cast<const Object*>(target)->GetHandle() : Handle{}) {}
    template <class U>
    requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>) Ref(const Ref<U>& other)
        : m_handle(other.GetHandle()) {}

    T* Get() const { return static_cast<T*>(Object::Find(m_handle)); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    Handle GetHandle() const { return m_handle; }

    // Two references are the same when they read the same: all that are gone equal none.
    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

  private:
    Handle m_handle;
};

}  // namespace engine

// Keyed by handle, so an entry whose target died keeps its place until it is removed.
template <class T>
struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& ref) const noexcept {
        return std::hash<engine::Handle>()(ref.GetHandle());
    }
};
