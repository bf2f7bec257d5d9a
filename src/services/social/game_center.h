#pragma once

#include <cstdint>
#include <string>

namespace game {

// The player at the device's game services. One request at a time: a later one takes the place of an earlier
// one whose answer is still to come.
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

// How long loading took. Times in seconds since the start of the application.
class StatModel {
  public:
    static void SetLoadBeginTime(float time) { m_begin_time = time; }
    static void SetLoadEndTime(float time) { m_end_time = time; }
    static void SetValidLoad(bool valid) { m_is_valid_load = valid; }
    // In ms. Of a valid load that has not ended, the time so far; of one that doesn't count, below 0.
    static int32_t GetLoadTotalTime();

  private:
    static inline float m_begin_time = 0;
    static inline float m_end_time = 0;
    static inline bool m_is_valid_load = false;
};

}  // namespace game
