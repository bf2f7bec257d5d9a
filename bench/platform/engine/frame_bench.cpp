/*
 * Measures what the engine adds to a frame and to a reference. A scene of 5,000 objects with 100
 * components is run against a bare loop over the same components, and then references to them are
 * read against raw pointers. Last, it prints how often a search by name allocates, which has no
 * limit. The three parts share one scene, so it is cleared only at the end.
 */
#include <cstdio>

#include "allocations.h"
#include "platform/engine/describe.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "ratio.h"

using namespace engine;

namespace {

struct Worker : Component {
    int turns = 0;
    void Update() override { ++turns; }
};
// A second kind keeps the compiler from guessing whose Update is called.
struct OtherWorker : Worker {
    void Update() override { turns += 2; }
};

// Keeps the compiler from knowing what a pointer points at.
template <class T>
void Use(const T& value) {
    // The empty assembly claims to read the value and to change memory, so the compiler must
    // produce the value and load again whatever it had read before.
    asm volatile("" : : "r,m"(value) : "memory");
}

void RunFrames() {
    DescribeEngine();
    ManualClock clock;
    std::vector<Worker*> workers;
    std::vector<Ref<Worker>> references;
    // 50 groups with 99 children each make 5,000 objects, and two workers in each group make 100.
    for (int i = 0; i < 50; ++i) {
        SceneObject* group = SceneObject::Create("group" + std::to_string(i));
        for (int j = 0; j < 99; ++j) {
            SceneObject* object = SceneObject::Create("object" + std::to_string(i) + "_" + std::to_string(j),
                                                      &group->GetTransform());
            if (j < 2) {
                workers.push_back(j == 0 ? object->Add<Worker>() : object->Add<OtherWorker>());
                references.emplace_back(workers.back());
            }
        }
    }
    // One frame before measuring, so that work done only in the first frame stays out of the time.
    Loop::RunFrame();

    constexpr int kRounds = 20000;
    bench::Time(
        "frame: 5,000 objects, 100 update / loop over 100 virtual calls", 3,
        [] {
            for (int i = 0; i < kRounds; ++i)
                Loop::RunFrame();
        },
        [&] {
            for (int i = 0; i < kRounds; ++i)
                for (Worker* worker : workers) {
                    Component* component = worker;
                    Use(component);
                    component->Update();
                }
        });

    bench::Time(
        "reference: resolve and read / raw pointer read", 2,
        [&] {
            long sum = 0;
            for (int i = 0; i < kRounds; ++i)
                for (const auto& reference : references) {
                    // Handing over the address of the reference forces it to be read anew in each
                    // turn; otherwise the compiler could keep the result of an earlier round.
                    const Ref<Worker>* place = &reference;
                    Use(place);
                    sum += (*place)->turns;
                }
            Use(sum);
        },
        [&] {
            long sum = 0;
            for (int i = 0; i < kRounds; ++i)
                for (Worker* const& worker : workers) {
                    Worker* const* place = &worker;
                    Use(place);
                    sum += (*place)->turns;
                }
            Use(sum);
        });

    long before = s_allocations;
    // The last object created: group 49, child 98.
    SceneObject* found = Scene::Find("object49_98");
    std::printf("search of 5,000 objects by name: %ld allocations%s\n", s_allocations - before,
                found ? "" : ", not found");
    Scene::Clear();
}

bench::Suite s_frames(RunFrames);

}  // namespace
