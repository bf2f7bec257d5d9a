#include "platform/services/deep_links.h"

#include "platform/engine/url_text.h"
#include "platform/services/service_journal.h"

namespace engine {

DeepLink::DeepLink(std::string link) : url(std::move(link)), query(ReadQuery(url)) {}

std::string DeepLinks::StartLink() {
    return ServiceJournal("deep_links").Setting("start").Or(std::string());
}

}  // namespace engine
