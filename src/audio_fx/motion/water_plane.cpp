/*
 * Each frame, puts the vertices of a mesh at their rest positions plus a height worked out from x,
 * z and the time. Heights start from baseVertices, not from the last frame, so they never add up.
 * Without a mesh from Started, Update does nothing.
 */
#include "audio_fx/motion/water_plane.h"

#include <cmath>

#include "platform/drawing/noise.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace game {

void WaterPlane::Started() {
    auto* filter = Owner().Get<engine::MeshFilter>();
    if (!filter || !filter->mesh) return;
    const engine::Ref<engine::Mesh> shared = filter->mesh;
    engine::Mesh& own = filter->OwnMesh();
    if (shared != &own) {
        own.vertices = shared->vertices;
        own.triangles = shared->triangles;
        own.uv = shared->uv;
        own.normals = shared->normals;
    }
    if (baseVertices.empty()) baseVertices = own.vertices;
    mesh = &own;
}

float WaterPlane::Wave(float x, float z, float time) const {
    if (!isSin && !isPerlin) return 0;
    float height = scale;
    // At x = z = 0, with scale 2 and both speeds 1, a time of 1 gives 2 * 0.84 * 0.84, about 1.4.
    if (isSin) height *= std::sin(x + time * sinSpeedX) * std::sin(z + time * sinSpeedZ);
    if (isPerlin) height *= engine::PerlinNoise(x + time * perlinSpeedX, z + time * perlinSpeedZ);
    return height;
}

void WaterPlane::Update() {
    if (!mesh) return;
    const auto time = static_cast<float>(engine::Time::Now());
    mesh->vertices.resize(baseVertices.size());
    for (size_t i = 0; i < baseVertices.size(); ++i) {
        const engine::Vector3 rest = baseVertices[i];
        mesh->vertices[i] = {rest.x, rest.y + Wave(rest.x, rest.z, time), rest.z};
    }
    if (recalculateNormals) mesh->RecalculateNormals();
}

}  // namespace game
