/*
 * Finds, switches, places, creates and destroys scene objects on behalf of scripts, and registers
 * these calls along with those of the other families. A call with a path first resolves it to one
 * transform and then acts on the object that owns it. Failures go to ReportError, whose reaction
 * depends on one error level shared by all callers. The name searches and GetComponentList share
 * one breadth-first walk and differ in the visitor they pass. Higher layers have to fill HandedIn
 * before LoadMainSceneFinish is called, or its empty default runs.
 */
#include "ui/api/zrui.h"

#include "core/bus/msg_manager.h"
#include "core/scene/scene_graph.h"
#include "core/scripts/script_mistake.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/rigid_body.h"
#include "platform/engine/scene.h"
#include "platform/engine/screen.h"
#include "platform/toolkit/ui_widget.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/windows/window_names.h"

namespace game {

using engine::Component;
using engine::Scene;
using engine::SceneObject;

namespace {

// Level by level, parents in order. The visitor ends the search with true.
template <class Visit>
ZRUI::Transform* SearchBreadthFirst(ZRUI::Transform* start, Visit visit) {
    // The vector is a queue whose head is the index next; nothing is taken out. For a start A with
    // children B and C, and D below B, the order is A, B, C, D. The vector grows inside the loop
    // and may move, so an index is used and size() is read at each turn. It holds plain pointers,
    // so a visitor must not destroy what is still queued.
    std::vector<ZRUI::Transform*> queue{start};
    for (size_t next = 0; next < queue.size(); ++next) {
        if (visit(*queue[next])) return queue[next];
        const auto& children = queue[next]->Children();
        queue.insert(queue.end(), children.begin(), children.end());
    }
    // Also the result of a visitor that returns false throughout, as in GetComponentList, which
    // just wants the full walk.
    return nullptr;
}

// Warns of an unknown class name.
const engine::ClassInfo* FindClass(std::string_view name) {
    const engine::ClassInfo* type = engine::ClassInfo::Find(name);
    if (!type) LogScriptMistake("there is no component class \"" + std::string(name) + "\"");
    return type;
}

// With the path "a/b", "SetActive trans null" becomes "SetActive trans null,path:a/b". A path that
// is given but empty still adds ",path:".
std::string WithPath(const char* text, const ZRUI::Path& path) {
    return path ? std::string(text) + ",path:" + *path : text;
}

}  // namespace

// At level Exception this does not return, so code after a report runs at the other levels only.
// At level Error a null transform can be logged twice, once by GetTrans and once by its caller, as
// in SetActive.
void ZRUI::ReportError(const std::string& error) {
    const std::string text = "[ZRUI Error]:" + error;
    if (sErrorLevel == Error)
        LogScriptMistake(text);
    else if (sErrorLevel == Exception)
        throw engine::Error(engine::ErrorKind::General, text);
}

// A null transform is reported here, but a path that leads nowhere gives null without a report.
// Callers therefore test the result and add their own message.
ZRUI::Transform* ZRUI::GetTrans(Transform* trans, const Path& path) {
    if (!trans) {
        ReportError("GetTrans trans null : path is " + path.value_or(""));
        return nullptr;
    }
    return path ? trans->Find(*path) : trans;
}

// The match nearest to the start wins over a deeper one, and the start itself can match. An
// inactive object that is refused does not cut off the search, as its children are still queued.
ZRUI::Transform* ZRUI::FindTrans(Transform* par_trans, std::string_view name, bool include_unactive) {
    if (!par_trans) {
        ReportError("FindTrans par_trans null");
        return nullptr;
    }
    return SearchBreadthFirst(par_trans, [&](Transform& item) {
        return item.Name() == name && (include_unactive || item.Owner().IsActive());
    });
}

ZRUI::Transform* ZRUI::FindTransByEndName(Transform* par_trans, std::string_view name,
                                          bool include_unactive) {
    if (!par_trans) {
        ReportError("FindTransByEndName par_trans null");
        return nullptr;
    }
    // Every string ends with the empty one, so an empty name matches the first object that passes
    // the activity test.
    return SearchBreadthFirst(par_trans, [&](Transform& item) {
        return item.Name().ends_with(name) && (include_unactive || item.Owner().IsActive());
    });
}

std::vector<ZRUI::Transform*> ZRUI::GetAllTrans(Transform* root, std::string_view tran_name) {
    // A null root gives an empty list without a report; HideOrShowView relies on this to do
    // nothing for a null view.
    return root ? Util::GetAllTrans(root, tran_name) : std::vector<Transform*>();
}

std::string ZRUI::GetTransViewNames(Transform* trans, const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) {
        ReportError("GetTransViewNames trans null");
        return {};
    }
    // Starts at the parent, so the target's own name does not count. Of nested windows the
    // innermost wins, and its name is returned without the ending.
    for (Transform* at = target->Parent(); at; at = at->Parent())
        if (at->Name().ends_with(WINDOW_END)) return WithoutWindowEnd(at->Name());
    // Empty when no ancestor is a window, the same result as for a missing target.
    return {};
}

bool ZRUI::GetActive(Transform* trans, const Path& path) {
    if (Transform* target = GetTrans(trans, path)) return target->Owner().IsActive();
    ReportError("GetActive trans null");
    return false;
}

// Unlike GetActive, this adds no report of its own when the path finds nothing.
bool ZRUI::GetActiveSelf(Transform* trans, const Path& path) {
    Transform* target = GetTrans(trans, path);
    return target && target->Owner().IsActiveSelf();
}

void ZRUI::SetActive(bool active, Transform* trans, const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) return ReportError(WithPath("SetActive trans null", path));
    // Switching off ends here, without the steps that waking up needs.
    if (!active) return target->Owner().SetActive(false);
    const engine::Ref<Transform> kept(target);  // what wakes up may end it
    Util::SetActive(target, true);
    // Without this test, the loop below would reach into a target that its own waking code has
    // destroyed.
    if (!kept) return;
    for (auto* widget : target->Owner().GetAllBelow<engine::UIWidget>(true))
        widget->Panel();
}

void ZRUI::SetActiveSelf(bool active, Transform* trans, const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) return ReportError(WithPath("SetActiveself trans null", path));
    target->Owner().SetActive(active);
}

// The view's own object stays as it is, and all objects found under either name are switched.
void ZRUI::HideOrShowView(Transform* trans, bool show) {
    for (const char* name : {"UICamera", "view_camera"})
        for (Transform* camera : GetAllTrans(trans, name))
            camera->Owner().SetActive(show);
}

void ZRUI::SetLayer(int layer, Transform* trans, const Path& path) {
    if (auto* target = FindOnTarget<Transform>(trans, path, "", "")) target->Owner().SetLayer(layer);
}

// Null has three causes: a missing target, which is reported; an unknown class, which FindClass
// logs whatever the error level; and an object without that component, which passes silently.
Component* ZRUI::GetComponent(std::string_view comp, Transform* trans, const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) {
        ReportError("GetTrans trans null:");
        return nullptr;
    }
    const engine::ClassInfo* type = FindClass(comp);
    return type ? target->Owner().Get(*type) : nullptr;
}

// An empty optional means that the target is missing, while an empty list means that the class is
// unknown or nothing was found. The list is in breadth-first order and begins with the target's
// own component, if it has one.
std::optional<std::vector<Component*>> ZRUI::GetComponentList(std::string_view comp, Transform* trans,
                                                              const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) {
        ReportError("GetComponentList trans null");
        return std::nullopt;
    }
    std::vector<Component*> list;
    if (const engine::ClassInfo* type = FindClass(comp))
        SearchBreadthFirst(target, [&](Transform& item) {
            // Get yields one component, so an object adds at most one entry.
            if (Component* found = item.Owner().Get(*type)) list.push_back(found);
            return false;
        });
    return list;
}

Component* ZRUI::AddComponent(std::string_view comp, Transform* trans, const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) {
        ReportError("GetTrans trans null");
        return nullptr;
    }
    return target->Owner().Add(comp);
}

void ZRUI::SetComponentEnable(std::string_view comp_name, bool enable, Transform* trans, const Path& path) {
    // The path is used up by GetTrans, so none is passed on; passing "a" again would look for a
    // further "a" below the first.
    Component* component = GetComponent(comp_name, GetTrans(trans, path), std::nullopt);
    if (!component) return;
    // These two kinds are refused by an exception at any error level, not through ReportError.
    if (dynamic_cast<Transform*>(component) || dynamic_cast<engine::RigidBody*>(component))
        throw engine::ArgumentError(std::string(comp_name) + " cannot be switched");
    component->SetEnabled(enable);
}

void ZRUI::SetAllRigidbodyIsKinematic(bool isKinematic, Transform* trans, const Path& path) {
    auto* target = FindOnTarget<Transform>(trans, path, "", "");
    if (!target) return;
    for (auto* body : target->Owner().GetAllBelow<engine::RigidBody>(true))
        body->isKinematic = isKinematic;
}

// With a parent, the copy takes on the parent's layer and a reset local placement through
// SetChild. Without one, SetChild is left out and the copy stays as Instantiate made it.
SceneObject* ZRUI::AddChild(Transform* parent, const SceneObject* original) {
    if (!original) return nullptr;
    SceneObject* child = Scene::Instantiate(*original, parent);
    if (parent) SetChild(parent, &child->GetTransform());
    return child;
}

void ZRUI::SetChild(Transform* parent, Transform* child) {
    if (!IsGiven(parent) || !IsGiven(child)) return;
    child->SetParent(parent);
    // Follows SetParent, so that the reset values hold relative to the new parent.
    child->ResetLocal();
    child->Owner().SetLayer(parent->Owner().layer);
}

void ZRUI::DestroyAllChilds(Transform* parent) {
    if (!parent) return ReportError("Destroy child, but parent is null");
    // A child that is being destroyed already, because its own callback led here, is left out.
    for (int first = 0; first < parent->ChildCount();) {
        // After DestroyNow the index stays, as the loop counts on the next child moving into the
        // free place. With A dying and B and C alive, A is skipped, B goes from place 1, then C
        // from the same place.
        SceneObject& child = parent->GetChild(first)->Owner();
        if (child.IsDying())
            ++first;
        else
            Scene::DestroyNow(&child);
    }
}

void ZRUI::DestroyChildrenWhenFrameEnd(Transform* parent) {
    if (!parent) return ReportError("Destroy child, but parent is null");
    // The loop needs the child list to stay unchanged, so it rests on Destroy not taking children
    // out at once; DestroyNow would alter the list under it.
    for (Transform* child : parent->Children())
        Scene::Destroy(&child->Owner());
}

// Null is ignored without a report, unlike in the two calls above.
void ZRUI::DestroySelf(Transform* trans) {
    if (trans) Scene::DestroyNow(&trans->Owner());
}

void ZRUI::SetTransPos(float x, float y, float z, Transform* trans, const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) return ReportError("SetTransPos trans null");
    target->SetLocalPosition({x, y, z});
}

void ZRUI::SetTransWorldPos(float x, float y, float z, Transform* trans, const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) return ReportError("SetTransWorldPos trans null");
    target->SetPosition({x, y, z});
}

void ZRUI::SetTransAngles(float x, float y, float z, Transform* trans, const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) return ReportError("SetTransAngles trans null");
    target->SetAngles({x, y, z});
}

void ZRUI::SetLocalScale(float x, float y, float z, Transform* trans, const Path& path) {
    if (auto* target = FindOnTarget<Transform>(trans, path, "", "")) target->SetLocalScale({x, y, z});
}

void ZRUI::SendMessage(std::string_view msg, Transform* trans, const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) return ReportError("SendMessage trans null");
    target->Owner().SendMessage(msg);
}

void ZRUI::SendMessageWithParam(std::string_view msg, engine::Value value, Transform* trans,
                                const Path& path) {
    Transform* target = GetTrans(trans, path);
    if (!target) return ReportError("SendMessageWithParam trans null");
    // The pointer leads to this call's own parameter, so a receiver must not keep it beyond the
    // call.
    target->Owner().SendMessage(msg, &value);
}

void ZRUI::Reload() {
    MsgManager::Broadcast("system:reload");
}

ZRUI::FromAbove& ZRUI::HandedIn() {
    // Made on first use and not deleted, so it can still be used while other statics are torn down
    // at exit.
    static auto* s_handed_in = new FromAbove;
    return *s_handed_in;
}

void ZRUI::LoadMainSceneFinish() {
    // The default handler does nothing. Assigning an empty std::function instead would make this
    // call throw.
    HandedIn().finish_main_scene();
}

bool ZRUI::IsPad() {
    // The cast keeps the fraction. 2048 by 1536 gives about 1.33 and counts as a pad; 1920 by 1080
    // gives about 1.78 and does not, nor does a ratio of exactly 1.6.
    return static_cast<double>(engine::Screen::Width()) / engine::Screen::Height() < 1.6;
}

void Describe(engine::Class<ZRUI>& c) {
    // A function pointer does not carry C++ default arguments, so the defaults declared in zrui.h
    // are given again here and have to be kept in step with it.
    const engine::Value none;
    auto no_path = [&] { return engine::List{none}; };
    c.Static("SetErrorLevel", &ZRUI::SetErrorLevel)
        .Static("GetTrans", &ZRUI::GetTrans)
        .Static("FindTrans", &ZRUI::FindTrans, engine::Defaults(true))
        .Static("FindTransByEndName", &ZRUI::FindTransByEndName, engine::Defaults(true))
        .Static("GetAllTrans", &ZRUI::GetAllTrans)
        .Static("GetTransViewNames", &ZRUI::GetTransViewNames, no_path())
        .Static("GetActive", &ZRUI::GetActive, no_path())
        .Static("GetActiveSelf", &ZRUI::GetActiveSelf, no_path())
        .Static("SetActive", &ZRUI::SetActive, no_path())
        .Static("SetActiveSelf", &ZRUI::SetActiveSelf, no_path())
        .Static("HideOrShowView", &ZRUI::HideOrShowView)
        .Static("SetLayer", &ZRUI::SetLayer, no_path())
        .Static("GetComponent", &ZRUI::GetComponent, no_path())
        .Static("GetComponentList", &ZRUI::GetComponentList, no_path())
        .Static("AddComponent", &ZRUI::AddComponent, no_path())
        .Static("SetComponentEnable", &ZRUI::SetComponentEnable, no_path())
        .Static("SetAllRigidbodyIsKinematic", &ZRUI::SetAllRigidbodyIsKinematic, no_path())
        .Static("AddChild", &ZRUI::AddChild)
        .Static("SetChild", &ZRUI::SetChild)
        .Static("DestroyAllChilds", &ZRUI::DestroyAllChilds)
        .Static("DestroyChildrenWhenFrameEnd", &ZRUI::DestroyChildrenWhenFrameEnd)
        .Static("DestroySelf", &ZRUI::DestroySelf)
        .Static("SetTransPos", &ZRUI::SetTransPos, no_path())
        .Static("SetTransWorldPos", &ZRUI::SetTransWorldPos, no_path())
        .Static("SetTransAngles", &ZRUI::SetTransAngles, no_path())
        .Static("SetLocalScale", &ZRUI::SetLocalScale, no_path())
        .Static("SendMessage", &ZRUI::SendMessage, no_path())
        .Static("SendMessageWithParam", &ZRUI::SendMessageWithParam, no_path())
        .Static("Reload", &ZRUI::Reload)
        .Static("LoadMainSceneFinish", &ZRUI::LoadMainSceneFinish)
        .Static("IsPad", &ZRUI::IsPad)
        .ForScripts();
    // The families add their calls to the same class, so a new one has to join this list to be
    // registered here.
    for (auto* family :
         {DescribeNameCalls, DescribeOrderCalls, DescribeTouchCalls, DescribeTextCalls, DescribeInputCalls,
          DescribePictureCalls, DescribeWidgetCalls, DescribeScriptWidgetCalls, DescribeLayoutCalls,
          DescribeTweenCalls, DescribeEffectCalls, DescribeCameraCalls, DescribeMaterialCalls,
          DescribeParticleCalls, DescribeModelCalls})
        family(c);
}

void DescribeZRUI() {
    engine::DescribeAll<ZRUI>();
}

}  // namespace game
