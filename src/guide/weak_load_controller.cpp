/*
 * Stands in for a button that it keeps hidden. When that button becomes active again, LateUpdate
 * looks for one with the same name and place, moves onto it and hides it; if there is none, the
 * object destroys itself.
 */
#include "guide/weak_load_controller.h"

#include <cmath>

#include "platform/engine/scene.h"
#include "platform/toolkit/ui_button.h"
#include "ui/api/zrui.h"

namespace game {
namespace {

bool IsSamePlace(engine::Vector3 a, engine::Vector3 b) {
    constexpr float kNear = 0.01f;
    return std::abs(a.x - b.x) <= kNear && std::abs(a.y - b.y) <= kNear && std::abs(a.z - b.z) <= kNear;
}

}  // namespace

// Cuts from the first bracket to the last: Item[3] gives Item, a[1]b[2] gives a. Without such a
// pair the name stays whole.
std::string WeakLoadController::WithoutParameter(std::string_view name) {
    const size_t open = name.find('['), close = name.rfind(']');
    std::string result(name);
    if (open != std::string_view::npos && close != std::string_view::npos && open < close)
        result.erase(open, close - open + 1);
    return result;
}

void WeakLoadController::SetButton(engine::Transform* button) {
    mButton = button;
    if (button) {
        mButtonName = WithoutParameter(button->Name());
        mButtonPosition = button->Position();
    }
    ZRUI::SetActive(false, button);
}

void WeakLoadController::LateUpdate() {
    if (!ZRUI::GetActive(mButton.Get())) return;
    engine::Transform* successor = FindSuccessor();
    if (!successor) {
        engine::Scene::Destroy(&Owner());
        return;
    }
    GetTransform().SetPosition(successor->Position());
    ZRUI::SetActive(false, successor);
    mButton = successor;
}

// Compares with the name and place noted in SetButton, which LateUpdate doesn't renew.
engine::Transform* WeakLoadController::FindSuccessor() const {
    for (const engine::UIButton* candidate : engine::Scene::All<engine::UIButton>())
        if (WithoutParameter(candidate->Name()) == mButtonName &&
            IsSamePlace(candidate->GetTransform().Position(), mButtonPosition))
            return &candidate->GetTransform();
    return nullptr;
}

void WeakLoadController::SwitchedOff() {
    engine::Scene::Destroy(&Owner());
}

void WeakLoadController::Destroyed() {
    // Gives the button back, which would otherwise stay hidden.
    ZRUI::SetActive(true, mButton.Get());
}

}  // namespace game
