#pragma once

#include <cstdint>
#include <string>

namespace game {

// The player at the device's game services. One request at a time: a later one takes the place of an earlier
// one whose answer is still to come.
//
// For a screen of scores and achievements; the client has none yet.
class CGameCenter {
  public:
    static bool OpenLeaderBoard();
    static bool OpenAchievement();  // false while nobody is signed in
    static bool LogIn();
    static bool IsLogInDone() { return m_is_authencated; }  // whether or not it went well
    static std::string GetLocalUser();
    // Since the last SetLastUser. The first question after a login only takes note.
    static bool IsUserChanged();
    static void SetLastUser();
    static bool FinishAchievement(const std::string& id);
    static bool ReportScore(int64_t score);
    static bool ResetAchiement() { return true; }

  private:
    enum Operation : int32_t { kOpenLeaderBoard = 0, kLogIn = 2, kAchievement = 3, kScore = 4, kNone = 5 };
    static void GameCenterCallBack(bool succeeded);

    static inline Operation m_operator = kNone;
    static inline std::string m_achievement_id;
    static inline int64_t m_leaderboard_score = 0;
    static inline bool m_is_authencated = false;
    static inline std::string m_last_user;
    static inline bool m_app_starting = true;
    static constexpr const char* m_leaderboard_id = "Vornk8";
};

}  // namespace game
