#pragma once

#include <atomic>
#include <string>
#include <thread>

#include "standin/journal.h"

namespace standin {

class LogStore;

// Takes the client's telemetry datagrams: one text each, never answered.
class TelemetryServer {
  public:
    // Port 0 takes a free one.
    explicit TelemetryServer(int port = 0, LogStore* logs = nullptr);
    ~TelemetryServer();

    int Port() const { return m_port; }
    const Journal<std::string>& Texts() const { return m_texts; }
    void Stop();

  private:
    void Receive();

    int m_socket;
    int m_port = 0;
    std::atomic<bool> m_stopping = false;
    LogStore* m_logs;
    Journal<std::string> m_texts;
    std::thread m_thread;
};

}  // namespace standin
