#pragma once

#include <string_view>

namespace engine {

// Reports the exception that is being handled, the way every callback's failure is reported.
void LogCurrentException(std::string_view where);

// Runs one callback. An exception is logged, and the caller goes on with the next. False when there was one.
template <class Work>
bool Guarded(std::string_view where, Work&& work) {
    try {
        work();
        return true;
    } catch (...) {
        LogCurrentException(where);
        return false;
    }
}

}  // namespace engine
