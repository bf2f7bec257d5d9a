/*
 * Creates one copy of the template as a child and takes it through a timed cycle: hidden, shown,
 * hidden again, then waiting for a key. Created and every Update run the same Operate, which
 * decides from the timer whether the copy shows; SwitchedOn sets the timer back to 0.
 */
#include "audio_fx/motion/attach_prefab.h"

#include <algorithm>

#include "core/logs/debuger.h"
#include "platform/engine/input.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"

namespace game {
namespace {

bool WentDown(int key) {
    // A code outside 1 to 127, such as the default 0, matches no key, so the cycle then restarts
    // only by switching on.
    return key > 0 && key < 128 &&
           engine::Input::TypedText().find(static_cast<char>(key)) != std::string::npos;
}

}  // namespace

void AttachPrefab::Created() {
    delaytime = std::max(delaytime, 0.0f);
    lifetime = std::max(lifetime, 0.0f);
    Operate();
}

void AttachPrefab::SwitchedOn() {
    if (go && delaytime > 0) go->SetActive(false);
    timer = 0;
}

void AttachPrefab::Operate() {
    constexpr float kPause = 1;  // from the end of the copy's time until the key counts
    if (!prefab) return Debuger::LogError("prefab is null");
    // Its copy would hold a copy, and so on.
    if (GetTransform().IsChildOf(prefab->GetTransform()))
        return Debuger::LogError("prefab holds its own AttachPrefab: " + Name());
    // This also replaces a copy that was destroyed; the timer runs on, so the new one joins the
    // cycle where it stands.
    if (!go) PutUp();
    // With a delay of 1 and a lifetime of 2, the copy shows from second 1 to 3 and the key counts
    // after second 4.
    if (timer > delaytime + lifetime + kPause) {
        if (!WentDown(isStartKey)) return;
        timer = 0;
        go->SetActive(false);
        return;
    }
    timer += engine::Time::Delta();
    const bool is_its_time = timer >= delaytime && (lifetime == 0 || timer < delaytime + lifetime);
    if (go->IsActiveSelf() != is_its_time) go->SetActive(is_its_time);
    if (!go) return;  // a component of the copy may destroy it on activation
    go->GetTransform().SetPosition(GetTransform().Position());
    go->GetTransform().SetRotation(GetTransform().Rotation());
}

void AttachPrefab::PutUp() {
    go = engine::Scene::Instantiate(*prefab);
    engine::Transform& place = go->GetTransform();
    place.SetPosition(GetTransform().Position());
    place.SetRotation({});
    place.SetParent(&GetTransform(), true);
    go->SetActive(false);
}

}  // namespace game
