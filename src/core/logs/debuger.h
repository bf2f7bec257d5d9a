#pragma once

#include <concepts>
#include <exception>
#include <string>
#include <string_view>
#include <type_traits>

namespace game {

// The client's own log, and the one way in which the game's code writes to it. Each level has its switch; a
// line that is switched off costs no more than the test. Callable from any thread.
//
// engine::Log can't be switched off. Above the platform it only takes the words of others: the scripts' own
// lines, those of the outside services that src/services speaks with, and, with LogLevel::Exception, what
// players and writers of scripts have to see, because the terminal prints it.
class Debuger {
  public:
    static inline bool s_log_close = false;
    static inline bool s_logwarning_close = false;
    static inline bool s_logerror_close = false;
    // To the engine's log; otherwise to the file console.log in the persistent folder.
    static inline bool s_log_console = true;

    // val: text, a number, an exception, or anything with a ToString.
    static void Log(const auto& val) {
        if (!s_log_close) Write(Level::Info, TextOf(val));
    }
    static void LogWarning(const auto& val) {
        if (!s_logwarning_close) Write(Level::Warning, TextOf(val));
    }
    static void LogError(const auto& val) {
        if (!s_logerror_close) Write(Level::Error, TextOf(val));
    }
    static void SaveLog(const auto& val) { AppendToFile(TextOf(val)); }

  private:
    enum class Level { Info, Warning, Error };

    template <class T>
    static std::string TextOf(const T& val) {
        if constexpr (std::is_convertible_v<const T&, std::string_view>)
            return std::string(std::string_view(val));
        else if constexpr (std::same_as<T, bool>)
            return val ? "True" : "False";
        else if constexpr (std::integral<T>)
            return std::to_string(val);
        else if constexpr (std::floating_point<T>)
            return TextOfNumber(val);
        else if constexpr (std::derived_from<T, std::exception>)
            return val.what();
        else
            return val.ToString();
    }
    static std::string TextOfNumber(double number);
    static std::string TextOfNumber(float number);

    static void Write(Level level, const std::string& text);
    static void AppendToFile(const std::string& text);
};

}  // namespace game
