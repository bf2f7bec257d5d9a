/*
 * Hands an address to a program of the system once its scheme is on a short list and the journal
 * agrees. The journal gets a shortened copy of the address, the program the whole one.
 */
#include "platform/services/system_links.h"

#include <algorithm>
#include <string_view>

#include "platform/services/service_journal.h"
#include "platform/system/child_process.h"
#include "platform/system/log.h"

namespace engine {
namespace {

// Strips what may hold credentials: user and password before the host, the query and the fragment.
std::string WithoutSecrets(std::string_view url) {
    url = url.substr(0, url.find_first_of("?#;"));
    const size_t mark = url.find("://");
    if (mark == std::string_view::npos) return std::string(url);
    const size_t host = mark + 3;
    const size_t at = url.substr(0, url.find('/', host)).rfind('@');
    if (at == std::string_view::npos || at < host) return std::string(url);
    return std::string(url.substr(0, host)).append(url.substr(at + 1));
}

}  // namespace

bool OpenWithSystem(const std::string& url) {
    constexpr std::string_view kSchemes[] = {"http", "https", "mailto", "market"};
    std::string scheme = url.substr(0, url.find(':'));
    std::transform(scheme.begin(), scheme.end(), scheme.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; });
    const bool known = std::find(std::begin(kSchemes), std::end(kSchemes), scheme) != std::end(kSchemes);
    const ServiceJournal journal("links");
    // Without a colon, the search finds no end and the scheme is the whole text. The comparison of
    // sizes catches that, so a bare "http" is refused.
    if (!known || scheme.size() == url.size() || !journal.MayStart(url)) {
        Log::Warning("an address of kind \"" + scheme.substr(0, 16) + "\" is not opened");
        return false;
    }
    journal.Write("open", {{"url", WithoutSecrets(url)}});
    StartProgram(journal.Setting("program").Or(std::string("xdg-open")), url);
    return true;
}

}  // namespace engine
