/*
 * Finds the names of the environments under which a given build is listed on a web page. ListIn
 * cuts the JSON text out of the page, and Environments compares its entries with the build's
 * platform and its time to the minute.
 */
#include "screens/install_list.h"

#include <algorithm>
#include <ctime>

#include "core/json/json.h"
#include "core/logs/debuger.h"
#include "core/text/time_text.h"

namespace game {
namespace {

// The list stands in hidden paragraphs, which may be cut into several.
std::string ListIn(std::string_view page) {
    constexpr std::string_view kBegin = "<p hidden>[", kEnd = "]</p>";
    const size_t begin = page.find(kBegin);
    if (begin == std::string_view::npos) return {};
    std::string text(page.substr(begin));
    // Taking out the later start marks joins the pieces into one text.
    for (size_t at = text.find(kBegin); at != std::string::npos; at = text.find(kBegin, at))
        text.erase(at, kBegin.size());
    // Without an end mark find gives npos, where erase would throw; size() removes nothing
    // instead.
    text.erase(std::min(text.find(kEnd), text.size()));
    std::erase(text, ' ');
    return text;
}

}  // namespace

std::set<std::string, std::less<>> InstallList::Environments(std::string_view page, const Build& build) {
    const std::string text = ListIn(page);
    Debuger::LogError("text:" + text);

    const std::tm date = Util::UnixTimeToDateTime(build.time);
    char date_key[16];
    // 2 January, 03:04 becomes 0102-0304, or 0102_0304 on iOS.
    std::strftime(date_key, sizeof date_key, build.is_ios ? "%m%d_%H%M" : "%m%d-%H%M", &date);
    const char* platform_key = !build.is_ios ? "_ad" : build.is_person_version ? "_ios_per" : "_ios_com";

    std::set<std::string, std::less<>> environments;
    const JSONObject list(text, false);
    if (!JSONObject::IsObject(list)) return environments;
    // On Android an entry dev_ad whose text holds the date key yields dev, the part before the
    // first underscore.
    for (const std::string_view name : list.keys())
        if (name.find(platform_key) != std::string_view::npos &&
            list.GetString(name).find(date_key) != std::string::npos)
            environments.emplace(name.substr(0, name.find('_')));
    return environments;
}

}  // namespace game
