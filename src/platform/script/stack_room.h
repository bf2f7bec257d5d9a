#pragma once

namespace engine {

// The machine's own stack, which native functions that call back into scripts fill. Main thread.
class StackRoom {
  public:
    // To be called once the stack has its size.
    static void Measure();

    static double Left();  // in bytes
    // Whether a coroutine may begin to run: it can take this much by itself before the virtual machine stops
    // it.
    static bool HoldsCoroutine();
};

}  // namespace engine
