/*
 * Lists the fields of TextMesh under fixed names, on top of what its base Component describes, so
 * that they can be found by name.
 */
#include "platform/drawing/text_mesh.h"

#include "platform/engine/class_builder.h"

namespace engine {

void Describe(Class<TextMesh>& c) {
    c.Base<Component>()
        .Field("text", &TextMesh::text)
        .Field("anchor", &TextMesh::anchor)
        .Field("fontStyle", &TextMesh::fontStyle)
        .Field("characterSize", &TextMesh::characterSize)
        .Field("fontSize", &TextMesh::fontSize);
}

void DescribeTextMesh() {
    DescribeAll<TextMesh>();
}

}  // namespace engine
