#include "guide/behavior_extend.h"

namespace game::BTGuide::Plot {
namespace {

struct Ended {
    BehaviorExtend::HandlerPointer handler;

    void operator()(engine::BehaviorTree* tree) const {
        if (IsAlive(handler->callback)) handler->callback(tree);
    }
    bool operator==(const Ended&) const = default;
};

}  // namespace

BehaviorExtend::HandlerPointer BehaviorExtend::AddBehaviorEnd(Tree& tree, Callback callback) {
    auto handler = std::make_shared<Handler>(Handler{std::move(callback)});
    tree.onEnded.Add(Ended{handler});
    return handler;
}

void BehaviorExtend::RemoveBehaviorEnd(Tree& tree, HandlerPointer handler) {
    tree.onEnded.Remove(Ended{std::move(handler)});
}

}  // namespace game::BTGuide::Plot
