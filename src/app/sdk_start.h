#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The scripts decide which outside services run, and which events those are told of.
namespace game {

// Known names: bugly, max_sdk, kochava, facebook, firebase, ai_help, audience_network, google_ad. The order
// of the list does not matter.
void InitSdk(const std::vector<std::string>& names);

// Tells the crash reports who plays, and against what.
void BuglyInitParam();

// Passes an event of the game (MATEvent) to the services that count its kind.
void TrackMATAction(int32_t mat_event_type);

}  // namespace game
