/*
 * Registers callbacks for the end of a behavior tree and removes them again, with a freshly made
 * handler as the identity of each registration.
 */
#include "guide/behavior_extend.h"

namespace game::BTGuide::Plot {
namespace {

struct Ended {
    BehaviorExtend::HandlerPointer handler;
    BehaviorExtend::Callback callback;

    void operator()(engine::BehaviorTree* tree) const {
        // The callback's target may have gone since it was registered.
        if (IsAlive(callback)) callback(tree);
    }
    // Callbacks are not compared, so RemoveBehaviorEnd can search with an empty one.
    bool operator==(const Ended& other) const { return handler == other.handler; }
};

}  // namespace

BehaviorExtend::HandlerPointer BehaviorExtend::AddBehaviorEnd(Tree& tree, Callback callback) {
    auto handler = std::make_shared<Handler>();
    tree.onEnded.Add(Ended{handler, std::move(callback)});
    return handler;
}

void BehaviorExtend::RemoveBehaviorEnd(Tree& tree, HandlerPointer handler) {
    tree.onEnded.Remove(Ended{std::move(handler), {}});
}

}  // namespace game::BTGuide::Plot
