#include "platform/services/deep_links.h"

#include "platform/engine/url_text.h"
#include "platform/services/service_journal.h"

namespace engine {

DeepLink::DeepLink(std::string link) : url(std::move(link)), query(ReadQuery(url)) {}

void DeepLinks::OpenStartLink() {
    static bool s_opened = false;
    const auto url = ServiceJournal("deep_links").Setting("start").Or(std::string());
    if (!s_opened && !url.empty()) Open(url);
    s_opened = true;
}

}  // namespace engine
