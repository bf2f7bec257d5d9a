/*
 * Splits a link into its address and query, and announces the configured start link at most once
 * in a run.
 */
#include "platform/services/deep_links.h"

#include "platform/services/service_journal.h"
#include "platform/system/url_text.h"

namespace engine {

// The query is read from the member, so url must stay declared before query.
DeepLink::DeepLink(std::string link) : url(std::move(link)), query(ReadQuery(url)) {}

void DeepLinks::OpenStartLink() {
    static bool s_opened = false;
    const auto url = ServiceJournal("deep_links").Setting("start").Or(std::string());
    if (!s_opened && !url.empty()) Open(url);
    // Set even when no link was found, so a later call opens nothing.
    s_opened = true;
}

}  // namespace engine
