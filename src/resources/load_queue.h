#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/bundle.h"
#include "resources/named_queue.h"

namespace game {

// Background loads of one kind: a few at a time, first come first served. Who asks for what is already under
// way joins the others who wait for it.
class LoadQueue {
  public:
    using Callback = std::function<void()>;
    struct Job {
        std::string path;
        std::string package;
        std::function<engine::AssetRequest()> start;
        engine::AssetRequest request;
        std::vector<Callback> waiting;
        engine::Ref<engine::Bundle> source;  // what it is loaded from, when that is a bundle
    };

    void Add(Job job, Callback callback);
    bool Has(std::string_view path) const;

    void StartDue(int limit);
    // Paths of the loads that are over, in the order in which they were started. Each stays until it is
    // taken.
    std::vector<std::string> Finished() const;
    Job Take(std::string_view path);

  private:
    NamedQueue<Job> m_running;
    NamedQueue<Job> m_due;
};

}  // namespace game
