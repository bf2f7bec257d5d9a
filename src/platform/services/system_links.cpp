#include "platform/services/system_links.h"

#include <algorithm>
#include <string_view>

#include "platform/services/service_journal.h"
#include "platform/system/child_process.h"
#include "platform/system/log.h"

namespace engine {

bool OpenWithSystem(const std::string& url) {
    constexpr std::string_view kSchemes[] = {"http", "https", "mailto", "market"};
    std::string scheme = url.substr(0, url.find(':'));
    std::transform(scheme.begin(), scheme.end(), scheme.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; });
    const bool known = std::find(std::begin(kSchemes), std::end(kSchemes), scheme) != std::end(kSchemes);
    const ServiceJournal journal("links");
    if (!known || scheme.size() == url.size() || !journal.MayStart(url)) {
        Log::Warning("an address of kind \"" + scheme.substr(0, 16) + "\" is not opened");
        return false;
    }
    // What follows may log somebody in.
    journal.Write("open", {{"url", url.substr(0, url.find_first_of("?#"))}});
    StartProgram(journal.Setting("program").Or(std::string("xdg-open")), url);
    return true;
}

}  // namespace engine
