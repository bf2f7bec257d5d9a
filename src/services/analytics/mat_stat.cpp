/*
 * Compares today's UTC date with the one saved in a file, and on a new day saves it and reports
 * DAILY_FIRST_OPEN to three services. The result stays in a flag that DailyFirstLogin returns,
 * which is true until the check has run.
 */
#include "services/analytics/mat_stat.h"

#include <ctime>

#include "core/files/data_paths.h"
#include "core/files/file_util.h"
#include "platform/system/clock.h"
#include "services/analytics/adjust_util.h"
#include "services/analytics/flurry_stat.h"
#include "services/analytics/kochava_util.h"

namespace game {

namespace {

bool s_is_daily_first_login = true;

}  // namespace

void MATStat::TrackDailyFirstOpen() {
    const time_t now = engine::Time::UnixSeconds();
    tm utc = {};
    gmtime_r(&now, &utc);
    char today[64];
    std::strftime(today, sizeof today, "%A, %d %B %Y", &utc);

    const std::string path = Util::GetPersistentDataPath() + "track_info.txt";
    CFileUtil::CreateDirectory(Util::GetPersistentDataPath());
    std::string text;
    const FileRead read = CFileUtil::ReadText(path, text);
    // Only the first line of the file counts. A failed read counts as "not the first", so an
    // unreadable file can't repeat the event at each start.
    s_is_daily_first_login = read != FileRead::Failed && text.substr(0, text.find('\n')) != today;
    if (!s_is_daily_first_login) return;
    CFileUtil::SaveFile(path, today);
    // With no file before, the day is saved and the flag stays true, but no event is sent.
    if (read == FileRead::Missing) return;
    KochavaUtil::TrackAction(MATEvent::DAILY_FIRST_OPEN);
    FlurryStat::TrackFacebookEvent(MATEvent::DAILY_FIRST_OPEN);
    AdjustUtil::TrackActionName("DAILY_FIRST_OPEN");
}

bool MATStat::DailyFirstLogin() {
    return s_is_daily_first_login;
}

}  // namespace game
