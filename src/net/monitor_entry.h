#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace game {

enum class MonitorLogType : int32_t {
    NetRspSpd = 100,
    ConnectErr = 101,
    ReqTimedOut = 102,
    FPS = 103,
    NetTrack = 104
};

// One measurement for the monitor log. Dropped while no log listens.
void SendMonitorEntry(MonitorLogType type, const std::vector<std::string>& parameters);

using MonitorSink = std::function<void(MonitorLogType, const std::vector<std::string>&)>;
void SetMonitorSink(MonitorSink sink);

// Says what happened to a channel ("all" for every one) in the three places where connection trouble is
// looked for: the client log, the behaviour log and the monitor log.
void TrackNetwork(const std::string& channel, const std::string& text);

}  // namespace game
