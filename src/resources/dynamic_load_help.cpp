#include "resources/dynamic_load_help.h"

#include <set>
#include <utility>

#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "resources/res_mgr.h"

namespace game {
namespace {

struct Waiting {
    DownloadWaits downloads;
    std::set<std::string> icons;  // shown no more
};

Waiting& S() {
    static auto* s_waiting = new Waiting;
    return *s_waiting;
}

}  // namespace

void DynamicLoadHelp::Init() {
    S() = {};
}

void DynamicLoadHelp::DownLoadPrefabPath(const std::string& package, const std::string& file,
                                         DownloadWaits::Callback callback) {
    S().downloads.Add(package, file, std::move(callback));
}

void DynamicLoadHelp::AddUnloadIcon(const std::string& icon) {
    S().icons.insert(icon);
}

void DynamicLoadHelp::Update() {
    constexpr int kFramesBetweenReleases = 10;
    S().downloads.Poll();
    if (engine::Time::FrameCount() % kFramesBetweenReleases == 0)
        for (const std::string& icon : std::exchange(S().icons, {}))
            engine::Guarded(icon, [&] { ResMgr::UnLoadIcon(icon); });
    // A callback may start the client anew, with other pools.
    for (size_t i = 0; i < ResMgr::Pools().size(); ++i) {
        const ResMgr::PoolPtr pool = ResMgr::Pools()[i];
        pool->UpdateLoads(ResMgr::m_max_load_num);
    }
}

}  // namespace game
