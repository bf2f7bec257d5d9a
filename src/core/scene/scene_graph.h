#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/scene.h"

// Finding, switching and adding things in the tree of scene objects. A subtree includes its root. Unless said
// otherwise, inactive objects count like others, and none is an answer, not an error.
namespace game::Util {

using engine::SceneObject;
using engine::Transform;

// Level by level, children in order: the first match is the nearest to the root.
Transform* GetTrans(Transform* parent, std::string_view name);
std::vector<Transform*> GetAllTransContains(Transform* parent, std::string_view part);
// Below the root only, and not below another match.
std::vector<Transform*> GetAllTrans(Transform* root, std::string_view name);
// The nearest match of each name. Names that were found leave the set.
using NamedTrans = std::map<std::string, Transform*, std::less<>>;
void GetAllTrans(Transform* root, const std::vector<std::string>& names, NamedTrans& found);
void GetAllNeedTrans(Transform* root, std::set<std::string, std::less<>>& needed, NamedTrans& found);

bool IsInExcludeList(const std::vector<std::string>& names, Transform* trans);
bool IsChild(const Transform* parent, const Transform* child);  // or the same
int GetChildCount(const Transform* root);                       // the root too
std::string GetHierarchy(const SceneObject& object);            // "top/middle/object" in quotes

// The object of that name. It is looked up again when it has gone.
SceneObject* UI_root();

// On, with everything below, also what was off by itself; or off in the same way.
void SetActive(SceneObject* object, bool state);
void SetActive(Transform* trans, bool state);
void SetActiveChildren(SceneObject& object, bool state);
void SetActiveSelf(SceneObject* object, bool state);
void SetActiveSelf(Transform* trans, bool state);
bool GetActive(const SceneObject* object);  // with all its ancestors

// The new child has the parent's layer and its local values at rest. Without a parent it is left as it comes.
SceneObject* AddChild(SceneObject* parent);
SceneObject* AddChild(SceneObject* parent, const SceneObject* original);

// Gone, or about to go at the end of the frame.
bool IsTransNull(const Transform* trans);

void ReportNoTrans();

// The first of its kind: on the object, then below it.
template <class T>
T* GetOneWidget(Transform* trans) {
    if (trans) return trans->Owner().GetBelow<T>(true);
    ReportNoTrans();
    return nullptr;
}

// One for each object, parents before children.
template <class T>
void GetAllWidget(Transform* trans, std::vector<T*>& widgets) {
    if (T* widget = trans->Owner().template Get<T>()) widgets.push_back(widget);
    for (Transform* child : trans->Children())
        GetAllWidget(child, widgets);
}

template <class T>
T* FindInParents(SceneObject* object) {
    return object ? object->GetAbove<T>() : nullptr;
}

// On the object, else below its nearest ancestor that has one anywhere.
template <class T>
T* FindInBrother(SceneObject* object) {
    if (!object) return nullptr;
    if (T* own = object->Get<T>()) return own;
    for (Transform* at = object->GetTransform().Parent(); at; at = at->Parent())
        if (T* found = at->Owner().template GetBelow<T>(true)) return found;
    return nullptr;
}

template <class T>
std::string GetName() {
    const std::string& name = engine::ClassOf<T>().Name();
    return name.starts_with("UI") ? name.substr(2) : name;
}

template <class T>
T* AddChild(SceneObject* parent) {
    SceneObject* child = AddChild(parent);
    child->name = GetName<T>();
    return child->Add<T>();
}

}  // namespace game::Util
