/*
 * Builds the trees of objects, switches them on and off, copies them and ends them. A new object
 * comes from Make, and UpdateActive then carries its state down the tree while Refresh brings the
 * components in line. Ending runs through End, EndComponent and Bury, which switch off, tell,
 * detach and forget; what has ended moves to a list of dead that FreeDead empties later, so
 * pointers still in use further up the stack stay valid. Callbacks may change the tree under a
 * running loop, so loops that call them go over copies, mostly of Refs, and look again after a
 * call.
 */
#include "platform/engine/scene.h"

#include <algorithm>
#include <unordered_map>

#include "platform/engine/motion.h"
#include "platform/engine/scene_lists.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "platform/system/log.h"

namespace engine {
namespace {

// Holds a handle and no pointer: the target may be gone by another way before its time comes, and
// the lookup then finds nothing.
struct PendingEnd {
    Handle target;
    double due;
};

// Ending something can end more, within reason: the rest waits for the next frame.
constexpr int kMostRounds = 100;

// The dead are owned here until FreeDead. Free-standing objects are keyed by their own address, so
// that DestroyNow can find the owner from a plain pointer.
struct State {
    std::vector<PendingEnd> ends;
    std::vector<std::unique_ptr<Object>> dead;
    std::unordered_map<Object*, std::unique_ptr<Object>> free_standing;
};

// Made at first use and never deleted, so it is still there for what runs while the program's
// static objects go.
State& TheScene() {
    static State* state = new State;
    return *state;
}

// A snapshot: callbacks may add, move or end children while the caller goes through them, and a
// Ref to one that has ended reads as empty.
std::vector<Ref<SceneObject>> ChildrenOf(const Transform& transform) {
    std::vector<Ref<SceneObject>> result;
    result.reserve(transform.Children().size());
    for (Transform* child : transform.Children())
        result.emplace_back(&child->Owner());
    return result;
}

// Depth first, so a match deep below the first item comes before a match that is the second item
// itself. An inactive object hides its whole subtree.
SceneObject* FindBelow(const std::vector<Transform*>& family, std::string_view name) {
    for (Transform* item : family) {
        SceneObject& object = item->Owner();
        if (!object.IsActive()) continue;
        if (object.name == name) return &object;
        if (SceneObject* found = FindBelow(item->Children(), name)) return found;
    }
    return nullptr;
}

}  // namespace

SceneLists& Lists() {
    static SceneLists* lists = new SceneLists;
    return *lists;
}

// ---- SceneObject

SceneObject::SceneObject() {
    // The transform is a member and does not pass through Adopt and BringToLife, so its owner and
    // its created flag are set by hand.
    m_transform.m_owner = this;
    m_transform.m_created = true;
}

SceneObject::~SceneObject() = default;

// The new object takes over from its parent whether it is part of a template; without a parent it
// belongs to the scene.
SceneObject* SceneObject::Create(std::string_view name, Transform* parent) {
    return Make(name, parent, parent && parent->Owner().m_template);
}

SceneObject* SceneObject::Make(std::string_view name, Transform* parent, bool is_template) {
    Transform::CheckLevels(parent, 1);
    auto* object = new SceneObject;
    object->name = name;
    if (parent && parent->IsEnding()) {
        // It would go with its parent: it never comes to life.
        object->m_dying = true;
        // The caller still gets a usable pointer, but the object now belongs to the dead and goes
        // with the next FreeDead.
        Scene::Bury(*object);
        return object;
    }
    object->m_template = is_template;
    object->m_transform.Attach(parent);
    object->UpdateActive();
    return object;
}

// Below an inactive ancestor the flag changes and nothing else: UpdateActive finds the same result
// as before and runs no callbacks. What is dying stays as it is, so a callback can't switch it on
// again.
void SceneObject::SetActive(bool active) {
    if (m_dying || m_active == active) return;
    m_active = active;
    UpdateActive();
}

// Works in two passes: first all flags, then the news to the components, so that a component told
// of it finds the whole subtree switched. The components are gathered with inactive objects
// included.
void SceneObject::SetTreeActive(bool active) {
    const Ref<SceneObject> self = this;
    SetTreeFlags(active);
    // The callbacks of the first pass may have ended this object; the Ref shows it.
    if (!self || !active || m_template) return;
    std::vector<Ref<Component>> components;
    for (Component* component : GetAllBelow<Component>(true))
        components.emplace_back(component);
    for (const auto& component : components)
        if (component) Guarded(component->Class().Name(), [&] { component->TreeSwitchedOn(); });
}

// On the way up a parent is active before its children are switched; on the way down the
// children's callbacks run while their parents are still active. The Ref guards against callbacks
// that end this object in between.
void SceneObject::SetTreeFlags(bool active) {
    Ref<SceneObject> self = this;
    if (active) SetActive(true);
    if (self)
        for (const auto& child : ChildrenOf(m_transform))
            if (child) child->SetTreeFlags(active);
    if (self && !active) SetActive(false);
}

// Runs no callbacks, so it can go over the children directly.
void SceneObject::SetLayer(int value) {
    layer = value;
    for (Transform* child : m_transform.m_children)
        child->Owner().SetLayer(value);
}

// Works out whether the object is active in the scene and passes a change on to its components and
// then its children. With the parent on, an object whose own flag is off gives false, and so does
// its child even if that child's own flag is on. Without a change it stops early, since what lies
// below depends on this result.
void SceneObject::UpdateActive() {
    const Transform* parent = m_transform.m_parent;
    // A top object keeps its own flag, which is why Instantiate clears it before calling this.
    m_template = parent ? parent->Owner().m_template : m_template;
    // A whole tree is a template or none of it is; settled before the first callback.
    auto settle = [](auto&& self, SceneObject& object) -> void {
        for (Transform* child : object.m_transform.m_children) {
            if (child->Owner().m_template == object.m_template) return;  // and so are the others
            child->Owner().m_template = object.m_template;
            self(self, child->Owner());
        }
    };
    settle(settle, *this);
    bool active = !m_template && !m_dying && m_active && (!parent || parent->Owner().m_active_in_scene);
    if (active == m_active_in_scene) return;
    // Set before the callbacks, so that calls made from within them see the new state and a nested
    // call with the same result returns at once.
    m_active_in_scene = active;
    m_transform.m_running = active;

    std::vector<Ref<Component>> components;
    components.reserve(m_components.size());
    for (const auto& component : m_components)
        components.emplace_back(component.get());
    // If a callback has switched the object back, the nested call has already dealt with the
    // components, and going on here would work with an outdated state.
    for (const auto& component : components)
        if (component && m_active_in_scene == active) Refresh(*component);
    for (const auto& child : ChildrenOf(m_transform))
        if (child && m_active_in_scene == active) child->UpdateActive();
}

// Enters the component in the frame lists for the hooks its class has; the others cost the loop
// nothing. The created flag is set before the callback, so that a Refresh from within it does not
// create a second time.
void SceneObject::BringToLife(Component& component) {
    component.m_created = true;
    const ClassInfo::Hooks& hooks = component.Class().GetHooks();
    if (hooks.update) Lists().update.push_back(&component);
    if (hooks.late_update) Lists().late_update.push_back(&component);
    if (hooks.fixed_update) Lists().fixed_update.push_back(&component);
    Guarded(component.Class().Name(), [&] { component.Created(); });
}

// Brings a component in line with its flags: creates it, switches it on or off.
void SceneObject::Refresh(Component& component) {
    // An ending component gets its last callbacks from EndComponent, and the transform's running
    // flag follows its object in UpdateActive.
    if (component.m_ending || &component == &m_transform) return;
    if (m_active_in_scene && !component.m_created) BringToLife(component);
    // Worked out after the creation, which may have disabled or ended the component. One that
    // disables itself there gives false, equal to its running flag, and is never told that it was
    // switched on.
    bool running = m_active_in_scene && component.m_enabled && !component.m_ending && component.m_created;
    if (running != component.m_running) {
        // Changed before the callback: a nested Refresh then finds no difference and does not
        // repeat it.
        component.m_running = running;
        if (running && !component.m_started) Lists().to_start.emplace_back(&component);
        Guarded(component.Class().Name(),
                [&] { running ? component.SwitchedOn() : component.SwitchedOff(); });
    }
    // Steps end with the object's activity. A component that is merely disabled on an active
    // object keeps its steps.
    if (!m_active_in_scene) component.StopAllSteps();
}

// On an active object the creation and switch-on callbacks have run when this returns. On an
// inactive one or in a template the component waits for the UpdateActive that first makes its
// object active.
Component* SceneObject::Adopt(std::unique_ptr<Component> component, const ClassInfo&) {
    Component* added = component.get();
    added->m_owner = this;
    m_components.push_back(std::move(component));
    if (m_active_in_scene) Refresh(*added);
    return added;
}

// Until the class has proved to be a component, the new object is held as a plain Object and freed
// on failure. Transforms are refused, as each object has one built in.
Component* SceneObject::Add(std::string_view class_name) {
    const ClassInfo* type = ClassInfo::Find(class_name);
    std::unique_ptr<Object> made(type ? type->Create() : nullptr);
    auto* component = dynamic_cast<Component*>(made.get());
    if (!component || dynamic_cast<Transform*>(component)) {
        Log::Write(LogLevel::Exception,
                   "AddComponent: there is no component class \"" + std::string(class_name) + "\"");
        return nullptr;
    }
    // Both pointers lead to the same object; without the release it would be deleted twice.
    made.release();
    return Adopt(std::unique_ptr<Component>(component), *type);
}

// Goes by the order of adding and comes to the transform last, so asking for a base class of both
// gives an added component where there is one.
Component* SceneObject::Get(const ClassInfo& type) const {
    for (const auto& component : m_components)
        if (!component->m_dying && component->Class().IsA(type)) return component.get();
    return m_transform.Class().IsA(type) ? const_cast<Transform*>(&m_transform) : nullptr;
}

// Leaves out the transform and what is dying. The result is a copy, so the caller may end
// components while going through it.
std::vector<Component*> SceneObject::Components() const {
    std::vector<Component*> result;
    for (const auto& component : m_components)
        if (!component->m_dying) result.push_back(component.get());
    return result;
}

// The receivers are settled before the first call: a component added by a handler gets nothing,
// and the rest still get the message if a handler switches the object off.
void SceneObject::SendMessage(std::string_view method, const Value* argument) {
    if (!m_active_in_scene) return;
    std::vector<Ref<Component>> components;
    for (Component* component : Components())
        components.emplace_back(component);
    for (const auto& component : components)
        if (component) Guarded(component->Class().Name(), [&] { component->RunNamed(method, argument); });
}

// ---- Scene

const std::vector<Transform*>& Scene::Roots() {
    return Lists().roots;
}

// A name without a slash is looked for in all active trees. For "a/b/c" the first active top
// object "a" decides: "b/c" is looked for below it, and a miss there ends the search even if
// another "a" follows.
SceneObject* Scene::Find(std::string_view name) {
    size_t slash = name.find('/');
    if (slash == std::string_view::npos) return FindBelow(Lists().roots, name);
    for (Transform* root : Lists().roots) {
        if (root->Name() != name.substr(0, slash) || !root->Owner().IsActive()) continue;
        Transform* found = root->Find(name.substr(slash + 1));
        return found && found->Owner().IsActive() ? &found->Owner() : nullptr;
    }
    return nullptr;
}

// Below a parent the parent's own kind counts, since a tree is either wholly a template or not at
// all.
SceneObject* Scene::CreateTemplate(std::string_view name, Transform* parent) {
    return SceneObject::Make(name, parent, !parent || parent->Owner().m_template);
}

namespace {

using Copies = std::unordered_map<Handle, Object*>;

// Leads references that point into the copied tree to the copy. Lists and tables that others share are copied
// first; their entries are then no longer the value's own alone, so that shared instances in them are left
// be.
void Redirect(Value& value, const Copies& copies) {
    switch (value.GetKind()) {
        case Value::Kind::Reference:
            // A reference to something outside the copied tree is not in the map and keeps its
            // target.
            if (auto found = copies.find(value.RawHandle()); found != copies.end())
                value = Value::OfReference(found->second->GetHandle());
            break;
        case Value::Kind::List: {
            // A list that the original's field holds as well has a count of at least 2 and is
            // copied here, so the original's entries stay untouched.
            if (value.RawShared().use_count() > 1) value = Value::OfList(value.RawList());
            for (Value& item : *static_cast<List*>(value.RawShared().get()))
                Redirect(item, copies);
            break;
        }
        case Value::Kind::Table: {
            if (value.RawShared().use_count() > 1) value = Value::OfTable(value.RawTable());
            auto& table = *static_cast<Table*>(value.RawShared().get());
            // Entries are led to the copy, keys stay as they are.
            for (const auto& [key, item] : table)
                Redirect(const_cast<Value&>(item), copies);
            break;
        }
        case Value::Kind::Plain:
        case Value::Kind::Instance: {
            // A struct is the value's own; an instance that others share stays as it is.
            if (value.GetKind() == Value::Kind::Instance && value.RawShared().use_count() > 1) break;
            void* instance = InstanceOf(value, *value.RawType());
            for (const Property* field : value.RawType()->AllStored()) {
                Value inner = field->get(*field, instance);
                // Relies on the order of Value::Kind: the kinds before Reference have nothing to
                // redirect, and their fields need no writing back.
                if (inner.GetKind() < Value::Kind::Reference) continue;
                Redirect(inner, copies);
                field->set(*field, instance, inner);
            }
            break;
        }
        case Value::Kind::Script:
            // What the client listens to on the original it sets on the copy itself.
            if (value.RawScript()->ClientIdentity()) value = nullptr;
            break;
        default:
            break;
    }
}

}  // namespace

// Builds the whole copy as a template first, so that no callback sees it half done. Fields follow
// in a second pass, when the map is complete: a parent's field may refer to a child that is made
// after it. Then the copy moves to its place and comes to life.
SceneObject* Scene::Instantiate(const SceneObject& original, Transform* parent) {
    Transform::CheckLevels(parent, original.m_transform.m_levels);
    Copies copies;
    std::vector<std::pair<const Component*, Component*>> components;

    auto copy_tree = [&](auto&& self, const SceneObject& from, Transform* above) -> SceneObject* {
        SceneObject* to = CreateTemplate(from.name, above);
        to->tag = from.tag;
        to->layer = from.layer;
        to->m_active = from.m_active;
        Transform& place = to->m_transform;
        place.SetLocalPosition(from.m_transform.LocalPosition());
        place.SetLocalRotation(from.m_transform.LocalRotation());
        place.SetLocalScale(from.m_transform.LocalScale());
        Motion::PutAtRest(from.m_transform, place);
        copies[from.GetHandle()] = to;
        copies[from.m_transform.GetHandle()] = &place;
        for (const auto& component : from.m_components) {
            // What is dying is left out, and references to it are not redirected.
            if (component->m_dying) continue;
            Component* made = to->Add(component->Class().Name());
            if (!made) {
                Log::Warning("can't copy component " + component->Class().Name() + " of \"" + from.name +
                             "\"");
                // Without an entry in the map, references to this component go on pointing to the
                // original.
                continue;
            }
            // Can be set directly: in a template nothing runs that would have to be told.
            made->m_enabled = component->m_enabled;
            copies[component->GetHandle()] = made;
            components.emplace_back(component.get(), made);
        }
        for (Transform* child : from.m_transform.m_children)
            self(self, child->Owner(), &place);
        return to;
    };
    SceneObject* copy = copy_tree(copy_tree, original, nullptr);

    for (auto [from, to] : components) {
        for (const Property* field : from->Class().AllStored()) {
            if (!field->set) continue;
            // Guarded field by field, so that one that fails does not keep the others from being
            // copied.
            Guarded(field->name, [&, from = from, to = to] {
                Value value = field->get(*field, static_cast<const Object*>(from));
                Redirect(value, copies);
                field->set(*field, static_cast<Object*>(to), value);
            });
        }
    }

    for (auto [from, to] : components)
        Motion::PutAtRest(*from, *to);

    if (parent && parent->IsEnding()) {
        // The copy is still a template with nothing created, so its components end without
        // callbacks.
        End(*copy);
        return copy;
    }
    // Out into the scene, or into the tree of another template.
    copy->m_transform.Detach();
    // UpdateActive carries the cleared flag down the tree before the first callback. Below a
    // template parent it sets the flag again, and the copy stays silent.
    copy->m_template = false;
    copy->m_transform.Attach(parent);
    copy->UpdateActive();
    return copy;
}

// The address is taken before the move, as it serves as the key and as the result.
Object* Scene::Keep(std::unique_ptr<Object> object) {
    Object* kept = object.get();
    TheScene().free_standing.emplace(kept, std::move(object));
    return kept;
}

// Notes the wish only; DestroyDue carries it out. With a delay of 0 it is due at the next call.
void Scene::Destroy(Object* target, double delay) {
    if (target) TheScene().ends.push_back({target->GetHandle(), Time::Now() + delay});
}

// Destroying a transform means its whole object, which can't be without one. A free-standing
// object that was destroyed before is no longer in the map, so a second call does nothing.
void Scene::DestroyNow(Object* target) {
    if (!target) return;
    if (auto* object = dynamic_cast<SceneObject*>(target)) {
        End(*object);
    } else if (auto* component = dynamic_cast<Component*>(target)) {
        if (dynamic_cast<Transform*>(component))
            End(component->Owner());
        else
            EndComponent(*component);
    } else if (auto kept = TheScene().free_standing.find(target); kept != TheScene().free_standing.end()) {
        target->Forget();
        TheScene().dead.push_back(std::move(kept->second));
        TheScene().free_standing.erase(kept);
    }
}

// The ending flag comes first, so that a call from within the callbacks returns at once. A
// component that never ran is not told it was switched off, and one never created is not told it
// was destroyed.
void Scene::EndComponent(Component& component) {
    if (component.m_ending) return;
    component.m_ending = true;
    if (component.m_running) {
        component.m_running = false;
        Guarded(component.Class().Name(), [&] { component.SwitchedOff(); });
    }
    if (component.m_created) Guarded(component.Class().Name(), [&] { component.Destroyed(); });
    // Set after the callbacks: until then the component can still be found on its object, by
    // itself and by others.
    component.m_dying = true;
    component.StopAllSteps();
    component.CancelCalls();
    component.Forget();
    auto& components = component.m_owner->m_components;
    auto own = std::find_if(components.begin(), components.end(),
                            [&](const auto& item) { return item.get() == &component; });
    if (own != components.end()) {
        // Moved and not deleted, since a method of this component may be on the stack right now.
        TheScene().dead.push_back(std::move(*own));
        components.erase(own);
    }
    // The frame lists hold bare pointers; this makes FreeDead sweep them before it frees the
    // component.
    Lists().has_dead = true;
}

void Scene::End(SceneObject& object) {
    if (std::exchange(object.m_transform.m_ending, true)) return;
    // A part of what is ending already may be asked to go first.
    if (!object.m_dying) {
        // First everything is switched off. In its callbacks, parts can still be moved out of the tree.
        object.m_dying = true;
        // With the dying flag set this always works out as inactive, so the switch-off runs
        // through the subtree.
        object.UpdateActive();
        if (object.IsForgotten()) return;  // an ancestor has ended meanwhile, and this object with it
    }

    // Bare pointers will do: what the callbacks end meanwhile goes to the dead and is not freed
    // yet.
    std::vector<SceneObject*> tree;
    auto collect = [&](auto&& self, SceneObject& item) -> void {
        item.m_dying = true;
        item.m_active_in_scene = false;  // where that had not got through yet
        tree.push_back(&item);
        for (Transform* child : item.m_transform.m_children)
            self(self, child->Owner());
    };
    collect(collect, object);
    // Then everything ends, parents before children.
    for (SceneObject* item : tree)
        for (Component* component : item->Components())
            EndComponent(*component);
    if (object.IsForgotten()) return;
    // Just the top is detached; the links inside the ended tree remain.
    object.m_transform.Detach();
    for (SceneObject* item : tree)
        Bury(*item);
}

// Hands the object to the dead. The check at the start matters: burying twice would give it two
// owners. The transform has a handle of its own and is forgotten along with its object.
void Scene::Bury(SceneObject& object) {
    if (object.IsForgotten()) return;
    Transform& place = object.m_transform;
    place.m_dying = place.m_ending = true;
    place.StopAllSteps();
    place.CancelCalls();
    place.Forget();
    object.Forget();
    TheScene().dead.emplace_back(&object);
}

// A callback may ask for more to be destroyed. Such entries land behind the counted ones and have
// their turn in the next round: if ending A asks for B at once, B goes in round two, still in this
// call.
void Scene::DestroyDue() {
    auto& ends = TheScene().ends;
    for (int round = 0; round < kMostRounds; ++round) {
        bool found = false;
        for (size_t i = 0, count = ends.size(); i < count; ++i) {
            if (ends[i].due > Time::Now()) continue;
            Object* target = Object::Find(ends[i].target);
            // Cleared before the target ends, so the entry is spent; the callbacks may also make
            // the list grow and move.
            ends[i].target = {};
            found |= target != nullptr;
            DestroyNow(target);
        }
        // Drops the spent entries, and those whose target has gone by another way even if they are
        // not due yet.
        std::erase_if(ends, [](const PendingEnd& end) { return !Object::Find(end.target); });
        if (!found) return;
    }
}

// The lists are swept before anything is freed, because the test reads the components themselves.
void Scene::FreeDead() {
    // Ending one may put others here.
    while (Lists().has_dead || !TheScene().dead.empty()) {
        if (std::exchange(Lists().has_dead, false)) {
            auto gone = [](Component* component) { return component->IsForgotten(); };
            std::erase_if(Lists().update, gone);
            std::erase_if(Lists().late_update, gone);
            std::erase_if(Lists().fixed_update, gone);
        }
        // Swapped out and freed at the end of the round, so what the destructors add lands in a
        // fresh list.
        auto dead = std::exchange(TheScene().dead, {});
    }
}

void Scene::Clear() {
    // Callbacks may make new objects, as long as the scripts behind them live.
    for (int round = 0; round < kMostRounds && !(Lists().roots.empty() && Lists().templates.empty());
         ++round) {
        for (const auto* list : {&Lists().roots, &Lists().templates}) {
            // Copied back to front: the last top object ends first, and the lists may change
            // meanwhile.
            std::vector<Ref<Transform>> top(list->rbegin(), list->rend());
            for (const auto& item : top)
                if (item) End(item->Owner());
        }
    }
    // Starts from the beginning each time, as the entry just used is erased.
    while (!TheScene().free_standing.empty())
        DestroyNow(TheScene().free_standing.begin()->first);
    TheScene().ends.clear();
    FreeDead();
}

}  // namespace engine
