/*
 * Turns failures into typed errors and errors into short names. ThrowSystemError picks an
 * exception type from an errno value, and ShortNameOf names any exception, asking ShortName when
 * it is one of the engine's own.
 */
#include "platform/system/error.h"

#include <cerrno>
#include <new>
#include <system_error>

namespace engine {

const char* Error::ShortName() const {
    switch (m_kind) {
        case ErrorKind::AccessDenied:
            return "AccessDeniedError";
        case ErrorKind::InputOutput:
            return "InputOutputError";
        case ErrorKind::InvalidCast:
            return "InvalidCastError";
        case ErrorKind::NotSupported:
            return "NotSupportedError";
        case ErrorKind::OutOfRange:
            return "OutOfRangeError";
        case ErrorKind::Argument:
            return "ArgumentError";
        case ErrorKind::Script:
            return "ScriptError";
        case ErrorKind::General:
            break;
    }
    return "Error";
}

void ThrowSystemError(int error_number, std::string_view what) {
    std::string message(what);
    switch (error_number) {
        case EACCES:
        case EPERM:
        case EROFS:
            throw AccessDeniedError(message + ": access denied");
        case ENOSPC:
        case EDQUOT:
            // Still caught by handlers of InputOutputError, and it carries that kind, so its short
            // name is "InputOutputError".
            throw DiskFullError(message + ": Disk full");
        default:
            throw InputOutputError(message + ": " + std::system_category().message(error_number));
    }
}

std::string ShortNameOf(const std::exception& error) {
    // The engine's errors go by their kind, not their C++ type. Standard exceptions outside the
    // three below, such as std::system_error, end as "Error".
    if (const auto* own = dynamic_cast<const Error*>(&error)) return own->ShortName();
    if (dynamic_cast<const std::bad_alloc*>(&error)) return "OutOfMemoryError";
    if (dynamic_cast<const std::out_of_range*>(&error)) return "OutOfRangeError";
    if (dynamic_cast<const std::invalid_argument*>(&error)) return "ArgumentError";
    return "Error";
}

}  // namespace engine
