/*
 * Searches, switches and extends trees of scene objects. The searches that go level by level share
 * one queue walk, VisitLevels, and differ in their visitor: answering true ends the walk,
 * answering false lets it see the whole subtree. GetAllTrans with a single name and GetChildCount
 * recurse instead. Switching by Transform goes through its owner object; SetActive logs a null,
 * while SetActiveSelf passes over it in silence.
 */
#include "core/scene/scene_graph.h"

#include "core/logs/debuger.h"
#include "core/settings/const.h"

namespace game::Util {
namespace {

// Visits level by level until the visitor answers true; that is the result.
template <class Visit>
Transform* VisitLevels(Transform* root, Visit visit) {
    std::vector<Transform*> queue{root};
    // The queue grows during the walk, so it is read by index: an insert may invalidate iterators.
    // For A with children B and C, and D below B, the order is A, B, C, D.
    for (size_t next = 0; next < queue.size(); ++next) {
        Transform* at = queue[next];
        if (visit(*at)) return at;
        queue.insert(queue.end(), at->Children().begin(), at->Children().end());
    }
    return nullptr;
}

bool IsMissing(const Transform* root, std::string_view name) {
    if (!root) Debuger::LogError("[GetTrans error.]: " + std::string(name));
    return !root;
}

}  // namespace

Transform* GetTrans(Transform* parent, std::string_view name) {
    if (IsMissing(parent, name)) return nullptr;
    return VisitLevels(parent, [name](Transform& at) { return at.Name() == name; });
}

std::vector<Transform*> GetAllTransContains(Transform* parent, std::string_view part) {
    std::vector<Transform*> found;
    if (IsMissing(parent, part)) return found;
    VisitLevels(parent, [&](Transform& at) {
        // An empty part is found at position 0 of any name, so it collects the whole subtree.
        if (at.Name().find(part) != std::string::npos) found.push_back(&at);
        return false;
    });
    return found;
}

std::vector<Transform*> GetAllTrans(Transform* root, std::string_view name) {
    std::vector<Transform*> found;
    for (Transform* child : root->Children()) {
        // A match ends the descent on its branch. If the root has children X and Y, and each has
        // an X below it, the result is the first X and the one below Y.
        if (child->Name() == name) {
            found.push_back(child);
        } else {
            const std::vector<Transform*> below = GetAllTrans(child, name);
            found.insert(found.end(), below.begin(), below.end());
        }
    }
    return found;
}

void GetAllTrans(Transform* root, const std::vector<std::string>& names, NamedTrans& found) {
    // The set is a copy, so the caller's list stays whole while names are erased, and a name
    // listed twice is sought once.
    std::set<std::string, std::less<>> needed(names.begin(), names.end());
    GetAllNeedTrans(root, needed, found);
}

void GetAllNeedTrans(Transform* root, std::set<std::string, std::less<>>& needed, NamedTrans& found) {
    VisitLevels(root, [&](Transform& at) {
        // The erase both tests and claims the name: a later object of the same name finds nothing
        // to erase, so the entry stays with the first one met.
        if (needed.erase(at.Name()) > 0) found[at.Name()] = &at;
        return needed.empty();
    });
}

bool IsInExcludeList(const std::vector<std::string>& names, Transform* trans) {
    // A null trans gives false, but GetTrans logs an error for each name on the way.
    for (const std::string& name : names)
        if (GetTrans(trans, name)) return true;
    return false;
}

bool IsChild(const Transform* parent, const Transform* child) {
    return parent && child && child->IsChildOf(*parent);
}

int GetChildCount(const Transform* root) {
    if (!root) return 0;
    // The root counts as 1. With two children, one of which has a child of its own, the sum is 1 +
    // 1 + 2 = 4.
    int count = 1;
    for (const Transform* child : root->Children())
        count += GetChildCount(child);
    return count;
}

std::string GetHierarchy(const SceneObject& object) {
    std::string path = object.name;
    for (const Transform* at = object.GetTransform().Parent(); at; at = at->Parent())
        path = at->Name() + "/" + path;
    return "\"" + path + "\"";
}

SceneObject* UI_root() {
    static engine::Ref<SceneObject> s_root;
    // While nothing of that name is found the Ref stays empty, so each call searches the scene
    // again.
    if (!s_root) s_root = engine::Scene::Find("UI_root");
    return s_root.Get();
}

void SetActive(SceneObject* object, bool state) {
    if (!object) return Debuger::LogError("[SetActive go null].");
    object->SetTreeActive(state);
}

void SetActive(Transform* trans, bool state) {
    SetActive(trans ? &trans->Owner() : nullptr, state);
}

void SetActiveChildren(SceneObject& object, bool state) {
    // The Ref turns false if the object goes while its children are being switched, and the child
    // count is read anew on each turn.
    const engine::Ref<Transform> kept(&object.GetTransform());
    for (int i = 0; kept && i < kept->ChildCount(); ++i)
        SetActive(kept->GetChild(i), state);
}

void SetActiveSelf(SceneObject* object, bool state) {
    if (object) object->SetActive(state);
}

void SetActiveSelf(Transform* trans, bool state) {
    if (trans) trans->Owner().SetActive(state);
}

bool GetActive(const SceneObject* object) {
    return object && object->IsActive();
}

SceneObject* AddChild(SceneObject* parent) {
    SceneObject* child = SceneObject::Create({}, parent ? &parent->GetTransform() : nullptr);
    if (parent) child->layer = parent->layer;
    return child;
}

SceneObject* AddChild(SceneObject* parent, const SceneObject* original) {
    SceneObject* child = original ? engine::Scene::Instantiate(*original) : nullptr;
    if (!child || !parent) return child;
    child->GetTransform().SetParent(&parent->GetTransform());
    child->GetTransform().ResetLocal();
    child->SetLayer(parent->layer);
    SetActive(child, true);
    return child;
}

bool IsTransNull(const Transform* trans) {
    return !trans || trans->Owner().IsDying() || trans->Owner().tag == Const::TagToDestroyed;
}

void ReportNoTrans() {
    Debuger::LogError("Get one Widget trans null!!");
}

}  // namespace game::Util
