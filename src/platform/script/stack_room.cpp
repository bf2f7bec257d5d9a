#include "platform/script/stack_room.h"

#include <pthread.h>

#include <algorithm>
#include <cstdint>

namespace engine {
namespace {

// The system may set no limit to the stack.
constexpr uintptr_t kMostStack = 120 << 20;
// Some 9,350 callbacks of the string library, one inside the other, take 80 MB.
constexpr double kOneCoroutine = 88 << 20;

uintptr_t s_end = 0;
double s_size = 0;

}  // namespace

void StackRoom::Measure() {
    pthread_attr_t attributes;
    if (pthread_getattr_np(pthread_self(), &attributes) != 0) return;
    void* lowest = nullptr;
    size_t size = 0;
    pthread_attr_getstack(&attributes, &lowest, &size);
    pthread_attr_destroy(&attributes);
    const auto here = reinterpret_cast<uintptr_t>(__builtin_frame_address(0));
    s_end = std::max(reinterpret_cast<uintptr_t>(lowest), here - kMostStack);
    s_size = static_cast<double>(here - s_end);
}

double StackRoom::Left() {
    return static_cast<double>(reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) - s_end);
}

bool StackRoom::HoldsCoroutine() {
    // On a small stack, one coroutine can't be given all that it could take.
    return Left() > std::min(kOneCoroutine, s_size * 3 / 4);
}

}  // namespace engine
