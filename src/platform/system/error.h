#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

// What callers tell apart. The crash queue keys its limits on the short name.
enum class ErrorKind {
    General,
    AccessDenied,
    InputOutput,
    InvalidCast,
    NotSupported,
    OutOfRange,
    Argument,
    Script
};

class Error : public std::runtime_error {
  public:
    Error(ErrorKind kind, const std::string& message) : std::runtime_error(message), m_kind(kind) {}
    ErrorKind Kind() const { return m_kind; }
    const char* ShortName() const;

  private:
    ErrorKind m_kind;
};

template <ErrorKind kKind>
class ErrorOf : public Error {
  public:
    explicit ErrorOf(const std::string& message) : Error(kKind, message) {}
};

using AccessDeniedError = ErrorOf<ErrorKind::AccessDenied>;
using InputOutputError = ErrorOf<ErrorKind::InputOutput>;
using InvalidCastError = ErrorOf<ErrorKind::InvalidCast>;
using NotSupportedError = ErrorOf<ErrorKind::NotSupported>;
using OutOfRangeError = ErrorOf<ErrorKind::OutOfRange>;
using ArgumentError = ErrorOf<ErrorKind::Argument>;
using ScriptError = ErrorOf<ErrorKind::Script>;

struct DiskFullError : InputOutputError {
    using InputOutputError::InputOutputError;
};

// Raises what an errno value means.
[[noreturn]] void ThrowSystemError(int error_number, std::string_view what);

// The short type name of any exception, "std::exception" kinds included.
std::string ShortNameOf(const std::exception& error);

}  // namespace engine
