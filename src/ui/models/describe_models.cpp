/*
 * Gives the engine names for the model components and their members. Each Describe overload lists
 * the base, fields and methods of one class, and DescribeModels passes the four classes to
 * DescribeAll together.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "ui/describe_ui.h"
#include "ui/models/model_controller.h"
#include "ui/models/scale_controller.h"
#include "ui/models/zr_animator_event.h"

namespace game {

using engine::Class;
using engine::Component;

// Lists the settings and the drag handler; what SetModel fills in, such as model, camera and
// initialScale, is left out.
void Describe(Class<ModelController>& c) {
    c.Base<Component>()
        .Field("rotateSpeed", &ModelController::rotateSpeed)
        .Field("rotateLimitUp", &ModelController::rotateLimitUp)
        .Field("rotateLimitDown", &ModelController::rotateLimitDown)
        .Field("angleToScaleRatio", &ModelController::angleToScaleRatio)
        .Field("layer", &ModelController::layer)
        .Field("radius", &ModelController::radius)
        .Method("OnDrag", &ModelController::OnDrag);
}

void Describe(Class<ScaleController>& c) {
    c.Base<Component>()
        .Field("Scale", &ScaleController::Scale)
        .Method("SetScale", &ScaleController::SetScale);
}

// SetAnimCallback belongs to the class and not to an object, hence Static.
void Describe(Class<ZRAnimatorEvent>& c) {
    c.Base<Component>()
        .Field("animator", &ZRAnimatorEvent::animator)
        .Static("SetAnimCallback", &ZRAnimatorEvent::SetAnimCallback)
        .Method("TriggerEvent", &ZRAnimatorEvent::TriggerEvent)
        .ForScripts();
}

void Describe(Class<ZRNativeAnimatorEvent>& c) {
    c.Base<Component>()
        .Field("animator", &ZRNativeAnimatorEvent::animator)
        .Method("TriggerEvent", &ZRNativeAnimatorEvent::TriggerEvent);
}

// A further component needs both an overload above and a place in this list.
void DescribeModels() {
    engine::DescribeAll<ModelController, ScaleController, ZRAnimatorEvent, ZRNativeAnimatorEvent>();
}

}  // namespace game
