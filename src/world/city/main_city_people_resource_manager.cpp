/*
 * Keeps a store of figures for each scene and lends them out. Init comes first: it starts loading
 * the models, and until it has run UpdateResource makes nothing. UpdateResource then fills a store
 * with copies of the loaded models, parked out of sight. GetModel finds a free figure, the caller
 * marks it as used, and ReuseModelItem gives it back. A model that arrives late runs the callback
 * from Init, so that the owner can ask for the missing figures again.
 */
#include "world/city/main_city_people_resource_manager.h"

#include <algorithm>

#include "core/bus/name_params.h"
#include "core/logs/debuger.h"
#include "platform/engine/collider.h"
#include "platform/engine/scene.h"
#include "platform/system/random.h"
#include "resources/res_mgr.h"
#include "world/city/people_config.h"

namespace game {
namespace {

constexpr int kSpares = 3;
constexpr int kPeopleLayer = 8;
constexpr float kModelScale = 1.15f;
const engine::Vector3 kOutOfSight{0, -50000, 0};

// The list must not be empty. Range has to leave out its upper bound: for three elements it may
// give 0, 1 or 2.
template <class T>
const T& DrawFrom(const std::vector<T>& all) {
    return all[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(all.size())))];
}

}  // namespace

void MainCityPeopleResourceManager::Init(const Kinds& kinds, engine::Transform* root,
                                         std::function<void()> model_arrived) {
    modelConfigList = &kinds;
    model_root = root;
    m_model_arrived = std::move(model_arrived);
    m_ticket = m_asked.Ask();
    LoadModels();
}

// A name whose reference is still empty is asked for again, so a load that failed gets another try
// with the next UpdateResource that needs figures.
void MainCityPeopleResourceManager::LoadModels() {
    for (const ModelConfig& kind : *modelConfigList)
        for (const std::string& name : kind.model_list)
            if (!m_models[name]) LoadModel(name);
}

void MainCityPeopleResourceManager::LoadModel(const std::string& name) {
    const ObjectPoolPro* pool = ResMgr::Pool(POOL_TYPE::WalkPeople);
    if (!pool) return;
    const std::string path = LowerCase("UI/Scene/MainCity/WalkPeople/" + name);
    // Stays false while Load is running. A model delivered within that call therefore doesn't run
    // the callback; one delivered afterwards does.
    const auto is_late = std::make_shared<bool>(false);
    ResMgr::Load(POOL_TYPE::WalkPeople, pool->PackageName(), path,
                 [this, ticket = m_ticket, name, path, is_late](engine::Object* loaded) {
                     // Must come before any member is touched, as this object may be gone when the
                     // model arrives.
                     if (!ticket) return;
                     m_models[name] = dynamic_cast<engine::SceneObject*>(loaded);
                     ResMgr::SetWalkPeopleWhiteList(path, true);
                     if (*is_late) m_model_arrived();
                 },
                 true, {});
    *is_late = true;
}

void MainCityPeopleResourceManager::UpdateResource(int scene, int count) {
    auto& items = peopleModelResourceMap[scene];
    const int known = static_cast<int>(items.size());
    if (count <= known || !modelConfigList) return;
    LoadModels();
    // With no figures yet and a count of 10 this makes 13. A later count of 12 changes nothing,
    // and 14 adds four more, up to 17. As long as no model is loaded AddItem adds nothing, so the
    // next call tries again.
    for (int i = known; i < count + kSpares; ++i)
        AddItem(scene);
}

void MainCityPeopleResourceManager::AddItem(int scene) {
    std::vector<const ModelConfig*> kinds;
    const auto is_loaded = [&](const std::string& name) { return bool(m_models[name]); };
    for (const ModelConfig& kind : *modelConfigList)
        if (std::ranges::any_of(kind.model_list, is_loaded)) kinds.push_back(&kind);
    if (kinds.empty()) return;
    // The kind is drawn before the model, so a kind doesn't come up more often because it has many
    // models.
    const ModelConfig* kind = DrawFrom(kinds);
    std::vector<std::string> names;
    std::ranges::copy_if(kind->model_list, std::back_inserter(names), is_loaded);
    const engine::SceneObject& original = *m_models[DrawFrom(names)];

    auto& items = peopleModelResourceMap[scene];
    engine::SceneObject* model = engine::Scene::Instantiate(original, model_root.Get());
    // The number after the scene is the place that the figure is about to get in the store, so it
    // has to be taken before push_back.
    model->name = original.name + Util::AddParamList(std::vector<int>{scene, static_cast<int>(items.size())});
    if (auto* collider = model->Get<engine::BoxCollider>()) collider->isTrigger = true;
    model->SetLayer(kPeopleLayer);
    model->GetTransform().SetPosition(kOutOfSight);
    model->GetTransform().SetLocalScale({kModelScale, kModelScale, kModelScale});
    items.push_back({model, kind});
}

// Doesn't mark the item: without m_used being set by the caller, a second call returns the same
// one. The pointer leads into the vector and is good until AddItem next adds to this scene.
MainCityPeopleModelItem* MainCityPeopleResourceManager::GetModel(int scene) {
    auto& items = peopleModelResourceMap[scene];
    for (MainCityPeopleModelItem& item : items)
        if (!item.m_used && item.modelObj) return &item;
    Debuger::LogError("non obj " + std::to_string(items.size()));
    return nullptr;
}

int MainCityPeopleResourceManager::GetUsedItemCount(int scene) const {
    const auto items = peopleModelResourceMap.find(scene);
    if (items == peopleModelResourceMap.end()) return 0;
    return static_cast<int>(std::ranges::count(items->second, true, &MainCityPeopleModelItem::m_used));
}

// Frees the item but leaves the figure where it stands; DeActiveUnUsedItem moves it away.
void MainCityPeopleResourceManager::ReuseModelItem(int scene, const engine::SceneObject& model) {
    for (MainCityPeopleModelItem& item : peopleModelResourceMap[scene])
        if (item.modelObj == &model) item.m_used = false;
}

void MainCityPeopleResourceManager::DeActiveUnUsedItem(int scene) const {
    const auto items = peopleModelResourceMap.find(scene);
    if (items == peopleModelResourceMap.end()) return;
    for (const MainCityPeopleModelItem& item : items->second)
        if (!item.m_used && item.modelObj) item.modelObj->GetTransform().SetPosition(kOutOfSight);
}

// The loaded models are kept, so the stores can be filled again without waiting.
void MainCityPeopleResourceManager::UnLoad() {
    for (const auto& [scene, items] : peopleModelResourceMap)
        for (const MainCityPeopleModelItem& item : items)
            engine::Scene::DestroyNow(item.modelObj.Get());
    peopleModelResourceMap.clear();
}

}  // namespace game
