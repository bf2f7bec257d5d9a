/*
 * Passes each measurement to the one installed sink and drops it when none is set. TrackNetwork
 * also writes its text to the client log and the behaviour log.
 */
#include "net/monitor_entry.h"

#include "core/bus/timer_manager.h"
#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "platform/system/clock.h"

namespace game {
namespace {

// Created on the first call, so it is ready even for code that runs during static initialisation.
MonitorSink& Sink() {
    static MonitorSink sink;
    return sink;
}

}  // namespace

void SetMonitorSink(MonitorSink sink) {
    Sink() = std::move(sink);
}

void SendMonitorEntry(MonitorLogType type, const std::vector<std::string>& parameters) {
    if (Sink()) Sink()(type, parameters);
}

void TrackNetwork(const std::string& channel, const std::string& text) {
    Debuger::LogError(text);
    LogManager::CBLog(CB_LOG_TYPE::OTHER, text, {}, true, false);
    SendMonitorEntry(MonitorLogType::NetTrack, {std::to_string(engine::Time::UnixSeconds()),
                                                std::to_string(TimerManager::GameTime()), channel, text});
}

}  // namespace game
