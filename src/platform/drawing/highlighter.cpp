/*
 * Registers the highlighter with the class builder for scripts: they read its mode and front
 * colour, and change them only through the three methods.
 */
#include "platform/drawing/highlighter.h"

#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"

namespace engine {

void Describe(Class<Highlighter>& c) {
    c.Base<Component>()
        .ReadOnly("mode", &Highlighter::GetMode)
        .ReadOnly("color", &Highlighter::Front)
        .Method("Off", &Highlighter::Off)
        .Method("Constant", &Highlighter::Constant)
        .Method("Flash", &Highlighter::Flash)
        .ForScripts();
}

}  // namespace engine
