#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>

namespace engine {

class ClassInfo;
class Object;
template <class T>
class Class;

// Names one object for ever: a slot is used again, but never with the same generation.
struct Handle {
    uint32_t slot = 0;
    uint32_t generation = 0;
    friend bool operator==(Handle a, Handle b) = default;
};

// Everything a Ref can point at: scene objects, components, assets. Main thread only.
class Object {
  public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    Handle GetHandle() const { return m_handle; }
    const ClassInfo& Class() const;

    // A number that no other living object has.
    int InstanceId() const { return static_cast<int>(m_handle.slot); }

    // The living object behind a handle, or none.
    static Object* Find(Handle handle) {
        const Slot& slot = s_slots[handle.slot];
        // Nearly all references are alive: predicting that lets the read go on at once.
        return __builtin_expect(slot.generation == handle.generation, 1) ? slot.target : nullptr;
    }

  protected:
    // From here on every reference to this object reads as none.
    void Forget();
    bool IsForgotten() const { return Find(m_handle) != this; }

  private:
    struct Slot {
        Object* target;
        uint32_t generation;
    };
    friend class Scene;

    // At a fixed place, so that finding one is a single step. Memory is used only as far as objects exist.
    static constexpr uint32_t kMostObjects = 1u << 20;
    static Slot s_slots[kMostObjects];
    Handle m_handle;
    mutable const ClassInfo* m_class = nullptr;
};

}  // namespace engine

template <>
struct std::hash<engine::Handle> {
    size_t operator()(engine::Handle handle) const noexcept {
        return std::hash<uint64_t>()(uint64_t{handle.generation} << 32 | handle.slot);
    }
};
