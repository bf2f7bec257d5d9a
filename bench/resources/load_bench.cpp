// What a load costs whose object is in its pool, beside one look-up in a hash table of the same paths.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/engine/describe.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/whole_file.h"
#include "ratio.h"
#include "resources/res_mgr.h"
#include "temporary_folder.h"

namespace game {
namespace {

// Loads 50 prefabs once, which puts them in the pool and in the table, then times repeated loads
// against plain look-ups. A work covers 2,000 rounds of 50 paths, or 100,000 loads.
bench::Suite s_loads([] {
    const TemporaryFolder folder;
    engine::DescribeEngine();
    engine::Device::Change([&](engine::DeviceFacts& facts) { facts.builtin_folder = folder.Path(); });
    ResMgr::StaticInit();

    std::vector<std::string> paths;
    std::unordered_map<std::string, engine::Ref<engine::Object>> table;
    std::filesystem::create_directories(folder / "prefab/ui/window");
    for (int i = 0; i < 50; ++i) {
        paths.push_back("prefab/ui/window/list_item_" + std::to_string(i));
        engine::ReplaceWholeFile(folder / (paths.back() + ".template.json"), "{}");
        // The callback reads paths.back() only when it is called, so that has to happen before the
        // next path is added. Otherwise an entry would be missing, and look_up doesn't check for
        // that.
        ResMgr::LoadObject(
            paths.back(), [&](engine::Object* object) { table[paths.back()] = object; }, "");
    }

    constexpr int kRounds = 2000;
    size_t found = 0;
    const auto look_up = [&] {
        for (int round = 0; round < kRounds; ++round)
            for (const std::string& path : paths)
                found += static_cast<bool>(table.find(path)->second);
    };
    // Made once outside the timed loops, so that building the handler isn't measured as part of a
    // load.
    const ResMgr::ObjectHandler count = [&found](const engine::Object* object) {
        found += object != nullptr;
    };
    bench::Time(
        "load of a pooled object", 5,
        [&] {
            for (int round = 0; round < kRounds; ++round)
                for (const std::string& path : paths)
                    ResMgr::Load(POOL_TYPE::Prefab, "ui", path, count, true, {});
        },
        look_up);
    bench::Time(
        "LoadObject of a pooled object", 5,
        [&] {
            for (int round = 0; round < kRounds; ++round)
                for (const std::string& path : paths)
                    ResMgr::LoadObject(path, count, {});
        },
        look_up);
    // Every work adds 100,000 to found if all its objects were there. A single null leaves a
    // remainder, and the program aborts.
    if (found % (kRounds * paths.size()) != 0) std::abort();
});

// A pool whose entries are all in use isn't scanned at every first load.
bench::Suite s_full_pools([] {
    engine::DescribeEngine();
    ResMgr::StaticInit();
    ObjectPoolPro* pool = ResMgr::Pool(POOL_TYPE::Prefab);
    engine::SceneObject* const original = engine::Scene::CreateTemplate("original");
    int count = 0;
    const auto fill = [&](int size) {
        // count lives on between calls, so fill only adds what is missing up to size, and no path
        // is used twice.
        for (; count < size; ++count) {
            const std::string path = std::to_string(count);
            pool->UpdateAbObjHash(path, path);
            pool->AddObject(path, original);
            pool->AddTrans(path, engine::SceneObject::Create(path));
        }
    };
    // A full pool is scanned each time it has grown by an eighth. Wherever they begin, six such periods hold
    // six scans.
    const auto seconds_per_load = [&](int size) {
        // Filling up to size isn't timed. Six growths by an eighth multiply the size by about
        // 2.03, so from 1,000 the loads up to 2,027 are timed, and from 16,000 those up to 32,436.
        fill(size);
        const auto end = static_cast<int>(size * std::pow(9.0 / 8, 6));
        const double start = engine::Time::RealSinceStart();
        fill(end);
        return (engine::Time::RealSinceStart() - start) / (end - size);
    };
    constexpr int kFew = 1000;
    // The small size must come first, as the pool only grows: after 16,000 there would be nothing
    // left to add for 1,000.
    const double few = seconds_per_load(kFew);
    bench::Limit("first loads beside 16 times as many prefabs in use", 4, seconds_per_load(16 * kFew) / few);
});

}  // namespace
}  // namespace game
