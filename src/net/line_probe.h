#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace game {

// Measures how fast servers connect and answer, one after another on a thread of its own.
class LineProbe {
  public:
    struct Task {
        struct Line {
            std::string host;
            int port;
        };
        std::vector<Line> lines;
        std::vector<uint8_t> frame;  // sent by each probe; any answer will do
        int count;                   // of probes for each line
        int pause = 1000;            // milliseconds after each probe
        int limit = 5000;            // milliseconds that a server may take to connect, and to answer
    };
    struct Times {  // milliseconds, of all probes together
        float connect = 0;
        float send = 0;
    };
    struct Outcome {
        bool has_address = false;
        std::optional<Times> times;  // none when any probe failed
    };

    // `done` gets an outcome for each line, on the main thread, unless the object is gone by then.
    LineProbe(Task task, std::function<void(const std::vector<Outcome>&)> done);
    ~LineProbe();
    LineProbe(const LineProbe&) = delete;
    LineProbe& operator=(const LineProbe&) = delete;

  private:
    struct Run;
    std::shared_ptr<Run> m_run;
};

}  // namespace game
