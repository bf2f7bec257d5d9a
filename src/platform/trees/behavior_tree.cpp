/*
 * Builds a tree of tasks from JSON text or a script table and runs it. Load replaces the whole
 * tree, Run starts it from the root, and Pass ticks the root until it no longer reports Running,
 * then calls onEnded. Tasks and their callbacks may call back into the component at any point:
 * m_is_in_pass keeps ticks from nesting, and m_run changes with every start and stop of a running
 * tree, so that an outdated pass can tell.
 */
#include "platform/trees/behavior_tree.h"

#include <algorithm>
#include <utility>

#include "platform/engine/class.h"
#include "platform/engine/json_value.h"
#include "platform/system/guard.h"
#include "platform/trees/inner.h"

namespace engine {
namespace {

constexpr size_t kMostTasks = 100'000;

std::shared_ptr<Task> MakeTask(const std::string& class_name) {
    const ClassInfo* type = ClassInfo::Find(class_name);
    const MethodSet* maker = type && type->IsA(ClassOf<Task>()) ? type->FindMethod("new") : nullptr;
    // A "new" inherited from a parent class would make a task of that class, so only the type's
    // own counts.
    if (!maker || maker->overloads.front()->owner != type)
        throw ArgumentError("no task \"" + class_name + "\" for a tree");
    return ClassInfo::Invoke(*maker, nullptr, nullptr, 0).result.As<std::shared_ptr<Task>>();
}

void SetFields(Task& task, const Table& fields) {
    const ClassInfo& type = DynamicClassOf(typeid(task));
    // Must come first: the loop uses what FindProperty returns without checking it.
    RequireKnownFields(type, fields);
    for (const auto& [name, value] : fields) {
        const Property* field = type.FindProperty(name);
        try {
            field->set(*field, &task, value);
        } catch (const InvalidCastError& error) {
            throw ArgumentError(type.Name() + "." + name + ": " + error.what());
        }
    }
}

std::shared_ptr<Task> Build(const Table& definition, BehaviorTree::Tasks& all, int depth) {
    if (depth > kDeepestJson) throw ArgumentError("a tree this deep must hold itself");
    // A small script table can list the same children many times.
    if (all.size() == kMostTasks) throw ArgumentError("a tree with too many tasks");
    static constexpr std::string_view kEntries[] = {"task", "name", "disabled", "fields", "children"};
    // A misspelt entry is refused instead of being silently ignored.
    for (const auto& [entry, value] : definition)
        if (std::find(std::begin(kEntries), std::end(kEntries), entry) == std::end(kEntries))
            throw ArgumentError("\"" + entry + "\" says nothing about a task");
    std::shared_ptr<Task> task = MakeTask(definition.Get<std::string>("task"));
    task->name = definition.Get<std::string>(definition.Has("name") ? "name" : "task");
    // The id is the index in the list, parents before their children: the root is 0, its first
    // child 1, that one's first child 2, and only then comes the root's second child.
    task->id = static_cast<int>(all.size());
    task->disabled = definition["disabled"].As<bool>();
    // Added before the children are built, so the root is at the front, where Pass, Stop and Load
    // look for it.
    all.push_back(task);
    SetFields(*task, definition["fields"].As<Table>());

    const List children = definition["children"].As<List>();
    auto* parent = dynamic_cast<Composite*>(task.get());
    if (!parent && !children.empty()) throw ArgumentError(task->name + " can't have children");
    for (const Value& child : children)
        parent->Add(Build(child.As<Table>(), all, depth + 1));
    return task;
}

}  // namespace

void BehaviorTree::Created() {
    if (definition) Load(definition);
}

void BehaviorTree::Load(const Value& tree) {
    Value parsed = tree;
    if (tree.IsText()) {
        const Json json = ReadJson(tree.RawText());
        if (!json.IsTable()) throw InputOutputError("a behaviour tree that is no JSON object");
        parsed = ToValue(json);
    }
    Tasks tasks;
    // Builds into a list of its own, so a definition that throws leaves the old tree in place and
    // running.
    Build(parsed.As<Table>(), tasks, 0);
    // The end of a task of the old tree may run this component again: it runs the new tree then.
    const std::shared_ptr<Task> stopped = std::exchange(m_is_active, false) ? m_tasks.front() : nullptr;
    // Tells a pass that is still ticking the old tree to drop its result.
    ++m_run;
    m_tasks = std::move(tasks);
    m_is_prepared = false;
    if (stopped) stopped->Stop();
}

void BehaviorTree::Run() {
    if (m_tasks.empty()) throw ArgumentError("there is no tree to run");
    Stop();
    // An end callback during Stop may have destroyed the component.
    if (m_is_over) return;
    if (m_is_active) return Pass();  // a task's end callback has restarted the tree already
    ++m_run;
    // Prepares once for each loaded tree, not for each run; Load resets the flag.
    if (!std::exchange(m_is_prepared, true))
        for (const auto& task : m_tasks)
            Guarded(task->name, [&] { task->Prepare(); });
    m_is_active = true;
    // When Run is called from within a tick, this returns at once, and a later Pass ticks the new
    // run.
    Pass();
}

void BehaviorTree::Stop() {
    // Cleared before any task is stopped, so a Stop from an end callback does nothing more.
    if (!std::exchange(m_is_active, false)) return;
    ++m_run;
    // Holds the root, since an end callback may load another tree and empty the list.
    const std::shared_ptr<Task> root = m_tasks.front();
    // A task's end callback may restart the tree; that must wait until its parents have ended too.
    const bool was_in_pass = std::exchange(m_is_in_pass, true);
    root->Stop();
    m_is_in_pass = was_in_pass;
}

void BehaviorTree::Destroyed() {
    // Set before Stop, so that a callback which calls Run there can't start the tree again.
    m_is_over = true;
    Stop();
}

void BehaviorTree::Pass() {
    if (!m_is_active || m_is_in_pass) return;
    const std::shared_ptr<Task> root = m_tasks.front();  // a task may load another tree
    const int run = m_run;
    m_is_in_pass = true;
    const TaskStatus status = root->Tick();
    m_is_in_pass = false;
    // A task that calls Run during run 3 makes it 4 by the stop and 5 by the start, so this status
    // belongs to a run that is gone.
    if (status == TaskStatus::Running || m_run != run) return;
    // Cleared before onEnded, so a handler can call Run again without stopping tasks that have
    // already ended.
    m_is_active = false;
    m_status = status;
    onEnded.Guarded("BehaviorTree.onEnded", this);
}

}  // namespace engine
