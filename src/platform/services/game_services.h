#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace engine {

// The device's own place for players: who plays, scores and achievements. Answers come later, on the main
// thread. The platform settings ("services": {"game_services": {"player": ID}}) name the stand-in's player;
// without one nobody can sign in.
class GameServices {
  public:
    static GameServices& Get();

    virtual ~GameServices() = default;

    using Done = std::function<void(bool succeeded)>;
    virtual void Authenticate(Done done) = 0;
    virtual bool IsAuthenticated() const = 0;
    virtual std::string PlayerId() const = 0;
    virtual void ShowLeaderboard() = 0;
    virtual void ShowAchievements() = 0;
    virtual void ReportScore(int64_t score, const std::string& leaderboard, Done done) = 0;
    virtual void ReportProgress(const std::string& achievement, double percent, Done done) = 0;
};

}  // namespace engine
