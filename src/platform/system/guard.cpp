/*
 * Throws the current exception again to learn its type, then logs it. Call it only while one is
 * being handled: a bare throw elsewhere terminates the process.
 */
#include "platform/system/guard.h"

#include <exception>
#include <string>

#include "platform/system/error.h"
#include "platform/system/log.h"

namespace engine {

void LogCurrentException(std::string_view where) {
    std::string text(where);
    try {
        throw;
    } catch (const std::exception& error) {
        text += ": " + ShortNameOf(error) + ": " + error.what();
    } catch (...) {
        text += ": unknown exception";
    }
    Log::Write(LogLevel::Exception, text);
}

}  // namespace engine
