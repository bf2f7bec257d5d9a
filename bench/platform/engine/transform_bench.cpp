/*
 * Measures what it costs to read positions through transforms, against the same coordinates in a
 * plain struct. Both sides run one generic search for the nearest of 40 others for each of 80
 * units, so they differ only in how a distance is obtained. The 120 units are children of one
 * field object.
 */
#include <cmath>
#include <vector>

#include "platform/engine/describe.h"
#include "platform/engine/scene.h"
#include "ratio.h"

using namespace engine;

namespace {

// Units of a battle that look for the nearest enemy.
void RunTransforms() {
    DescribeEngine();
    SceneObject* field = SceneObject::Create("field");
    struct Plain {
        float x, y, z;
    };
    std::vector<const Transform*> units;
    std::vector<Plain> plain;
    for (int i = 0; i < 120; ++i) {
        SceneObject* unit = SceneObject::Create("unit", &field->GetTransform());
        const float place = static_cast<float>(i);
        unit->GetTransform().SetLocalPosition({place, 0, std::sin(place) * 50});
        units.push_back(&unit->GetTransform());
        plain.push_back({place, 0, std::sin(place) * 50});
    }
    float sum = 0;
    // One call works out 50 x 80 x 40 = 160,000 distances. Units 0 to 79 search among 80 to 119.
    auto nearest = [&](const auto& all, auto distance) {
        for (int round = 0; round < 50; ++round)
            for (size_t i = 0; i < 80; ++i) {
                // Larger than any distance here: x differs by at most 119 and z by at most 100, so
                // none reaches 156.
                float best = 1e9f;
                for (size_t j = 80; j < 120; ++j)
                    best = std::min(best, distance(all[i], all[j]));
                sum += best;
            }
        // Makes the sum count as used, so that the loops can't be removed.
        asm volatile("" : : "r,m"(sum) : "memory");
    };
    bench::Time(
        "distances of 80 units to 40 others: transforms / plain fields", 5,
        [&] {
            nearest(units, [](const Transform* a, const Transform* b) {
                return Vector3::Distance(a->Position(), b->Position());
            });
        },
        [&] {
            nearest(plain, [](const Plain& a, const Plain& b) {
                const float x = a.x - b.x, y = a.y - b.y, z = a.z - b.z;
                return std::sqrt(x * x + y * y + z * z);
            });
        });
    Scene::Clear();
}

bench::Suite s_transforms(RunTransforms);

}  // namespace
