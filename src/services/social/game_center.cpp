/*
 * Asks the device's game services for sign-in, scores and achievements, and takes the answers in
 * one shared callback. A request that waits for an answer first notes its kind in m_operator, with
 * any id or score to be logged later, and GameCenterCallBack reads that note to tell which answer
 * has come. OpenAchievement is the exception: it shows the page directly and leaves m_operator
 * alone.
 */
#include "services/social/game_center.h"

#include <utility>

#include "platform/engine/screen.h"
#include "platform/services/game_services.h"
#include "platform/system/log.h"

namespace game {

using engine::GameServices;
using engine::Log;

bool CGameCenter::OpenLeaderBoard() {
    m_operator = kOpenLeaderBoard;
    GameServices::Get().Authenticate(&GameCenterCallBack);
    return true;
}

bool CGameCenter::OpenAchievement() {
    if (!GameServices::Get().IsAuthenticated()) return false;
    GameServices::Get().ShowAchievements();
    return true;
}

bool CGameCenter::LogIn() {
    m_app_starting = true;
    m_operator = kLogIn;
    // Cleared before the request goes out, since IsLogInDone would otherwise still report an
    // earlier login.
    m_is_authencated = false;
    GameServices::Get().Authenticate(&GameCenterCallBack);
    return true;
}

std::string CGameCenter::GetLocalUser() {
    return GameServices::Get().PlayerId();
}

bool CGameCenter::IsUserChanged() {
    // Comparing does not update m_last_user, so a changed player is reported on every call until
    // SetLastUser or a new LogIn comes between.
    if (!std::exchange(m_app_starting, false)) return GetLocalUser() != m_last_user;
    SetLastUser();
    return false;
}

void CGameCenter::SetLastUser() {
    m_last_user = GetLocalUser();
}

bool CGameCenter::FinishAchievement(const std::string& id) {
    m_operator = kAchievement;
    m_achievement_id = id;
    GameServices::Get().ReportProgress(id, 100, &GameCenterCallBack);
    return true;
}

bool CGameCenter::ReportScore(int64_t score) {
    m_operator = kScore;
    m_leaderboard_score = score;
    GameServices::Get().ReportScore(score, m_leaderboard_id, &GameCenterCallBack);
    return true;
}

void CGameCenter::GameCenterCallBack(bool succeeded) {
    const std::string outcome = succeeded ? " ok" : " fail";
    // The note is cleared as it is read, so a further answer without a new request lands in kNone
    // and changes nothing but the rotation.
    switch (std::exchange(m_operator, kNone)) {
        case kOpenLeaderBoard:
            Log::Info("Authenticate" + outcome);
            if (succeeded) GameServices::Get().ShowLeaderboard();
            break;
        case kLogIn:
            m_is_authencated = true;
            Log::Info("Authenticate" + outcome);
            if (succeeded) Log::Info("local user id:" + GetLocalUser());
            break;
        case kAchievement:
            Log::Info("finish achievement " + m_achievement_id + outcome);
            break;
        case kScore:
            if (!succeeded) Log::Info("report score fail");
            Log::Info("report score " + std::to_string(m_leaderboard_score) + " of " + m_leaderboard_id +
                      outcome);
            break;
        case kNone:
            break;
    }
    // The services' own pages may have turned the screen.
    engine::Screen::rotation = {.portrait = true, .portrait_upside_down = true};
}

}  // namespace game
