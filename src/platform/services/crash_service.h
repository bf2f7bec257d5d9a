#pragma once

#include <string>
#include <string_view>

namespace engine {

// Reports crashes and caught exceptions to the developers, with the player and the state of the game.
class CrashService {
  public:
    static CrashService& Get();

    virtual ~CrashService() = default;

    // Before Start.
    virtual void SetDebugMode(bool on) = 0;
    virtual void SetQuitAfterReport(bool on) = 0;
    virtual void SetDefaults(const std::string& channel, const std::string& version, const std::string& user,
                             int delay) = 0;
    virtual void SetReportExceptionsOnly() = 0;
    virtual void Start(const std::string& app_id) = 0;
    virtual void SetHandler(bool on) = 0;

    // Ignored until started.
    virtual void SetUser(const std::string& id) = 0;
    virtual void AddSceneData(const std::string& key, const std::string& value) = 0;
    virtual void LogWarning(std::string_view text) = 0;
    virtual void Report(const std::string& exception_type, const std::string& message,
                        const std::string& remark) = 0;
};

}  // namespace engine
