/*
 * Answers sign-in, score and progress requests from one piece of state, the player's id read from
 * the settings. Authenticate fills it, and an empty id counts as nobody signed in. The requests
 * share one helper that writes the journal line and posts the result, so scores sent before a
 * sign-in are still journaled but answered with false.
 */
#include "platform/services/game_services.h"

#include "platform/services/service_journal.h"
#include "platform/system/dispatcher.h"

namespace engine {
namespace {

class LocalGameServices : public GameServices {
  public:
    void Authenticate(Done done) override {
        // Read at each call and before Answer, which takes its result from m_player.
        m_player = m_journal.Setting("player").Or(std::string());
        Answer("authenticate", {}, std::move(done));
    }
    bool IsAuthenticated() const override { return !m_player.empty(); }
    std::string PlayerId() const override { return m_player; }
    void ShowLeaderboard() override { m_journal.Write("leaderboard"); }
    void ShowAchievements() override { m_journal.Write("achievements"); }
    void ReportScore(int64_t score, const std::string& leaderboard, Done done) override {
        Answer("score", {{"score", score}, {"leaderboard", leaderboard}}, std::move(done));
    }
    void ReportProgress(const std::string& achievement, double percent, Done done) override {
        Answer("progress", {{"achievement", achievement}, {"percent", percent}}, std::move(done));
    }

  private:
    void Answer(const char* event, const Table& fields, Done done) const {
        m_journal.Write(event, fields);
        // Success is settled now, not when the post runs, so a later Authenticate doesn't change
        // an answer under way.
        Dispatcher::Post([done = std::move(done), succeeded = IsAuthenticated()] { done(succeeded); });
    }

    ServiceJournal m_journal{"game_services"};
    std::string m_player;
};

}  // namespace

GameServices& GameServices::Get() {
    static LocalGameServices services;
    return services;
}

}  // namespace engine
