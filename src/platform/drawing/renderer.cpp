#include "platform/drawing/renderer.h"

#include "platform/engine/scene.h"

namespace engine {

Renderer::~Renderer() {
    for (Slot& slot : m_slots)
        Put(slot, nullptr, false);
}

// A copy ends with the last renderer that uses it.
void Renderer::Put(Slot& slot, Material* material, bool own) {
    if (material) ++material->m_users;
    if (Material* before = slot.material.Get())
        if (--before->m_users == 0 && before->m_is_copy) Scene::Destroy(before);
    slot = {material, own};
}

Material* Renderer::SharedMaterial(size_t index) const {
    return index < m_slots.size() ? m_slots[index].material.Get() : nullptr;
}

Material* Renderer::GetMaterial(size_t index) {
    Material* material = SharedMaterial(index);
    if (!material || m_slots[index].own) return material;
    Material* copy = material->Copy();
    copy->m_is_copy = true;
    Put(m_slots[index], copy, true);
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
    Put(m_slots[0], material, false);
}

std::vector<Ref<Material>> Renderer::SharedMaterials() const {
    std::vector<Ref<Material>> materials;
    for (const Slot& slot : m_slots)
        materials.push_back(slot.material);
    return materials;
}

void Renderer::SetMaterials(const std::vector<Ref<Material>>& materials) {
    for (size_t i = materials.size(); i < m_slots.size(); ++i)
        Put(m_slots[i], nullptr, false);
    m_slots.resize(materials.size());
    for (size_t i = 0; i < materials.size(); ++i)
        Put(m_slots[i], materials[i].Get(), false);
}

}  // namespace engine
