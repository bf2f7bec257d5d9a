/*
 * Registers the line renderer's fields with the class builder, on top of the Renderer base, so
 * that scripts can reach its points, colours, width and loop flag.
 */
#include "platform/drawing/line_renderer.h"

#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"

namespace engine {

void Describe(Class<LineRenderer>& c) {
    c.Base<Renderer>()
        .Field("positions", &LineRenderer::positions)
        .Field("startColor", &LineRenderer::startColor)
        .Field("endColor", &LineRenderer::endColor)
        .Field("widthMultiplier", &LineRenderer::widthMultiplier)
        .Field("loop", &LineRenderer::loop)
        .ForScripts();
}

}  // namespace engine
