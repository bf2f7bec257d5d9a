#include "app/later_services.h"

#include <set>
#include <string>

#include "platform/engine/log.h"

namespace game {
namespace {

void SwitchedOff(const char* service) {
    static std::set<std::string> told;
    if (told.insert(service).second) engine::Log::Info(std::string(service) + " are switched off in this build");
}

}  // namespace

void LaterServices::InitPurchases() { SwitchedOff("purchases"); }
void LaterServices::UnInitPurchases() {}
void LaterServices::InitSupport() { SwitchedOff("adverts, attribution and customer support"); }
void LaterServices::ResetBadgeNumber() {}
void LaterServices::UnInitAttribution() {}

}  // namespace game
