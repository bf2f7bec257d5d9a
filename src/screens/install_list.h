#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>

namespace game {

// The environments ("dev", "test", "op", "prod") for which the install server's page lists a build.
struct InstallList {
    struct Build {
        int64_t time;  // Unix seconds
        bool is_ios;
        bool is_person_version;
    };
    static std::set<std::string, std::less<>> Environments(std::string_view page, const Build& build);
};

}  // namespace game
