#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

// Small values kept across runs, in one file of the persistent folder. A value of another kind than the
// one asked for counts as missing.
class PlayerSettings {
  public:
    static bool Has(std::string_view name);
    static int64_t GetInt(std::string_view name, int64_t missing = 0);
    static double GetFloat(std::string_view name, double missing = 0);
    static std::string GetText(std::string_view name, std::string_view missing = "");

    static void SetInt(std::string_view name, int64_t value);
    static void SetFloat(std::string_view name, double value);
    static void SetText(std::string_view name, std::string_view value);
    static void Remove(std::string_view name);
};

}  // namespace engine
