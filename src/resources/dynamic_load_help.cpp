/*
 * Collects icon names during the session and releases them in batches from the per-frame update,
 * which then moves the pools' loads forward.
 */
#include "resources/dynamic_load_help.h"

#include <set>
#include <utility>

#include "core/bus/session.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "resources/res_mgr.h"

namespace game {
namespace {

SessionPart<std::set<std::string>> s_icons;  // shown no more

}  // namespace

void DynamicLoadHelp::AddUnloadIcon(const std::string& icon) {
    s_icons->insert(icon);
}

void DynamicLoadHelp::Update() {
    constexpr int kFramesBetweenReleases = 10;
    // The set is emptied before the loop, so an icon added during a release waits for the next
    // batch.
    if (engine::Time::FrameCount() % kFramesBetweenReleases == 0)
        for (const std::string& icon : std::exchange(*s_icons, {}))
            engine::Guarded(icon, [&] { ResMgr::UnLoadIcon(icon); });
    // A callback may start the client anew, with other pools.
    for (size_t i = 0; i < ResMgr::Pools().size(); ++i) {
        // Held by value, as a callback may change the list during the call.
        const ResMgr::PoolPtr pool = ResMgr::Pools()[i];
        pool->UpdateLoads(ResMgr::m_max_load_num);
    }
}

}  // namespace game
