/*
 * Keeps the materials of a renderer in slots and tells whether a camera has it in view.
 * GetMaterial replaces a shared material by a copy that belongs to this renderer, while
 * SharedMaterial and SharedMaterials change nothing. IsVisible takes the box from LocalBounds,
 * which mesh and sprite renderers override, and lets Sees compare it with the view of the cameras
 * that draw the object's layer.
 */
#include "platform/drawing/renderer.h"

#include <algorithm>

#include "platform/drawing/mesh.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"

namespace engine {
namespace {

bool Sees(const Camera& camera, const Bounds& bounds, const Transform& place) {
    Bounds view;
    // The three low bits of the number pick low or high on each axis: corner 5 takes high x, low y
    // and high z. The test uses the box around the projected corners, so it can say yes to
    // something slightly outside the view.
    for (int corner = 0; corner < 8; ++corner)
        view.Add(camera.WorldToViewport(place.PointToWorld({corner & 1 ? bounds.high.x : bounds.low.x,
                                                            corner & 2 ? bounds.high.y : bounds.low.y,
                                                            corner & 4 ? bounds.high.z : bounds.low.z})));
    if (view.high.z < camera.nearClip || view.low.z > camera.farClip) return false;
    // What reaches behind the eye has no outline on the screen.
    if (view.low.z <= 0 && !camera.orthographic) return true;
    return view.high.x >= 0 && view.low.x <= 1 && view.high.y >= 0 && view.low.y <= 1;
}

}  // namespace

Material* Renderer::SharedMaterial(size_t index) const {
    return index < m_slots.size() ? m_slots[index].material.Get() : nullptr;
}

Material* Renderer::GetMaterial(size_t index) {
    Material* material = SharedMaterial(index);
    if (!material || m_slots[index].own) return material;
    Material* copy = material->Copy();
    copy->endsWithUsers = true;
    // Marked as own, so that the next call returns this copy and doesn't make another.
    m_slots[index] = {copy, true};
    return copy;
}

std::vector<Material*> Renderer::GetMaterials() {
    std::vector<Material*> materials;
    for (size_t i = 0; i < m_slots.size(); ++i)
        if (Material* material = GetMaterial(i)) materials.push_back(material);
    return materials;
}

void Renderer::SetMaterial(Material* material) {
    if (m_slots.empty()) m_slots.resize(1);
    m_slots[0] = {material, false};
}

bool Renderer::IsVisible() const {
    if (!IsRunning()) return false;
    const Bounds bounds = LocalBounds();
    return std::ranges::any_of(Camera::All(), [&](const Camera* camera) {
        return camera->Draws(Owner().layer) && Sees(*camera, bounds, GetTransform());
    });
}

Bounds Renderer::LocalBounds() const {
    return {{}, {}};
}

Bounds MeshRenderer::LocalBounds() const {
    const auto* filter = Owner().Get<MeshFilter>();
    const Bounds bounds = filter && filter->mesh ? filter->mesh->LocalBounds() : Bounds();
    return bounds.IsEmpty() ? Renderer::LocalBounds() : bounds;
}

Bounds SpriteRenderer::LocalBounds() const {
    const Vector3 half = Vector3(size) * 0.5f;
    return {-half, half};
}

std::vector<Ref<Material>> Renderer::SharedMaterials() const {
    std::vector<Ref<Material>> materials;
    for (const Slot& slot : m_slots)
        materials.emplace_back(slot.material.Get());
    return materials;
}

void Renderer::SetMaterials(const std::vector<Ref<Material>>& materials) {
    // Outside of instantiation each slot becomes shared, even with a material that was this
    // renderer's own copy, so a later GetMaterial copies again.
    std::vector<Slot> slots;
    const bool is_copied = Owner().IsTemplate();  // true while an object is being instantiated
    for (const Ref<Material>& material : materials)
        slots.push_back({is_copied && material ? material->ForCopy() : material.Get(),
                         is_copied && material && material->endsWithUsers});
    m_slots = std::move(slots);
}

}  // namespace engine
