#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/engine/last_asked.h"
#include "platform/engine/reference.h"

namespace engine {
class SceneObject;
class Transform;
}  // namespace engine

namespace game {

struct ModelConfig;

// A figure that one person after the other can have.
struct MainCityPeopleModelItem {
    engine::Ref<engine::SceneObject> modelObj;
    const ModelConfig* modelConfig = nullptr;
    bool m_used = false;
};

// The figures of the people, a store for each scene of the main city.
class MainCityPeopleResourceManager {
  public:
    using Kinds = std::vector<ModelConfig>;

    // The kinds must outlive this. Figures are made under the root. The callback runs when a model arrives
    // late.
    void Init(const Kinds& kinds, engine::Transform* model_root, std::function<void()> model_arrived);

    // Makes figures when there are fewer than wanted, and some to spare.
    void UpdateResource(int scene, int count);
    // A free one; none, with a log line, when all are in use.
    MainCityPeopleModelItem* GetModel(int scene);
    int GetUsedItemCount(int scene) const;
    void ReuseModelItem(int scene, const engine::SceneObject& model);  // is free again
    void DeActiveUnUsedItem(int scene) const;                          // out of sight
    void UnLoad();

  private:
    void LoadModels();
    void LoadModel(const std::string& name);
    void AddItem(int scene);

    const Kinds* modelConfigList = nullptr;
    engine::Ref<engine::Transform> model_root;
    std::map<std::string, engine::Ref<engine::SceneObject>> m_models;  // that could be loaded
    std::function<void()> m_model_arrived;
    engine::LastAsked m_asked;
    engine::LastAsked::Ticket m_ticket;  // invalid once this is destroyed
    std::map<int, std::vector<MainCityPeopleModelItem>> peopleModelResourceMap;
};

}  // namespace game
