/*
 * Gives each pool load a ticket by which it can be called off, so that its handler no longer runs.
 * The variants for maps, prefabs and characters go through SafeLoadObj to SafeLoad, which hands
 * Load a handler that ends in Finish. A ticket stays in the table of Loading until its status
 * changes, and SafeUnload uses that table to stop the loads of a path before it unloads it.
 */
#include "resources/safe_load.h"

#include <map>
#include <utility>
#include <vector>

#include "resources/asset_places.h"
#include "resources/scene_copies.h"

namespace game {
namespace {

using SafeLoadParam = ResMgr::SafeLoadParam;

// Numbers rise with each ticket, so the table is walked in the order in which the loads were asked
// for.
int32_t s_next_sequence = 0;

// By sequence number. A ticket is here exactly while its load is on its way.
std::map<int32_t, SafeLoadParam*>& Loading() {
    // Never destroyed, so a ticket that ends late during shutdown still finds the table.
    static auto* s_loading = new std::map<int32_t, SafeLoadParam*>;
    return *s_loading;
}

ResMgr::Ticket SafeLoadObj(std::string_view pool_key, std::string_view path,
                           const ResMgr::InstanceHandler& handler, const engine::Value& parameter,
                           engine::SceneObject* parent, bool synchronous, std::string_view name,
                           const ResMgr::Ticket& last) {
    const ObjectPoolPro* pool = ResMgr::Pool(pool_key);
    // Folded once and used for both the load and the callback, so that the two name the same
    // bundle.
    const std::string bundle = LowerCase(path);
    return ResMgr::SafeLoad(pool_key, pool ? pool->PackageName() : "", bundle,
                            AddChildCallBack(pool_key, bundle, parent, parameter, handler), synchronous,
                            LowerCase(name), last);
}

}  // namespace

ResMgr::SafeLoadParam::SafeLoadParam(std::string_view type, std::string_view path, ObjectHandler handler)
    : m_seq(s_next_sequence++), m_type(type), m_path(path), m_handler(std::move(handler)) {
    // The table holds a plain pointer and keeps no ticket alive. During a load, the deleter in
    // SafeLoad does that.
    Loading()[m_seq] = this;
}

void ResMgr::SafeLoadParam::SetStatus(SafeLoadStatus status) {
    // The first change is final. The Cancel that follows when a finished load drops its handler
    // therefore has no effect.
    if (m_status != SafeLoadStatus::Loading) return;
    m_status = status;
    Loading().erase(m_seq);
    m_handler = nullptr;  // it may hold this ticket
}

void ResMgr::SafeLoadParam::Finish(engine::Object* object) {
    if (m_status != SafeLoadStatus::Loading) return;
    // Copied because SetStatus clears the member. The status changes before the call, so a handler
    // that cancels this ticket or starts a new load finds it already finished.
    const ObjectHandler handler = m_handler;
    SetStatus(SafeLoadStatus::Finished);
    handler(object);
}

void ResMgr::SafeLoadParam::CancelAll(std::string_view type, std::string_view path) {
    const std::string wanted = LowerCase(path);
    // Numbers are gathered first, because cancelling takes entries out of the table and would
    // break a loop over it.
    std::vector<int32_t> sequences;
    for (const auto& [sequence, ticket] : Loading())
        if (ticket->m_type == type && LowerCase(ticket->m_path) == wanted) sequences.push_back(sequence);
    // The handler of one may have been the last to hold another.
    for (const int32_t sequence : sequences)
        if (const auto ticket = Loading().find(sequence); ticket != Loading().end()) ticket->second->Cancel();
}

ResMgr::Ticket ResMgr::SafeLoad(std::string_view pool_key, std::string_view package, std::string_view path,
                                const ObjectHandler& handler, bool synchronous, std::string_view asset,
                                const Ticket& last) {
    // Called off before the new load starts, so a caller that passes its last ticket doesn't get
    // the older result after the newer one.
    if (last) last->Cancel();
    // The deleter below shares ownership, so a caller may throw the returned ticket away without
    // stopping the load.
    const auto ticket = std::make_shared<SafeLoadParam>(pool_key, path, handler);
    // A load that fails drops its handler: then nothing waits any more, and the ticket lets its own go.
    const std::shared_ptr<SafeLoadParam> waiting(ticket.get(),
                                                 [ticket](SafeLoadParam*) { ticket->Cancel(); });
    // If Load answers before it returns, the handler runs before the caller has the ticket.
    Load(
        pool_key, package, path, [waiting](engine::Object* object) { waiting->Finish(object); }, synchronous,
        asset);
    return ticket;
}

ResMgr::Ticket ResMgr::SafeLoadAsset(std::string_view pool_key, std::string_view path,
                                     const InstanceHandler& handler, const Value& parameter,
                                     SceneObject* parent, const Ticket& last, std::string_view name,
                                     bool synchronous) {
    return SafeLoadObj(pool_key, path, handler, parameter, parent, synchronous, name, last);
}

ResMgr::Ticket ResMgr::SafeLoadMapAsset(std::string_view path, const InstanceHandler& handler,
                                        const Value& parameter, SceneObject* parent, const Ticket& last,
                                        std::string_view name) {
    return SafeLoadObj(POOL_TYPE::Map, path, handler, parameter, parent, false, name, last);
}

ResMgr::Ticket ResMgr::SafeLoadPrefab(std::string_view path, const InstanceHandler& handler,
                                      const Value& parameter, SceneObject* parent, const Ticket& last,
                                      std::string_view name) {
    return SafeLoadObj(POOL_TYPE::Prefab, path, handler, parameter, parent, false, name, last);
}

// Asks for a synchronous load, unlike the map and prefab variants, and uses the name both for the
// path and for the asset in the bundle.
ResMgr::Ticket ResMgr::SafeLoadLordNpc(std::string_view name, const InstanceHandler& handler,
                                       const Value& parameter, SceneObject* parent, bool low_level,
                                       const Ticket& last) {
    return SafeLoadObj(POOL_TYPE::Charactor, CharacterPath(name, GetResPathByResLevel(low_level)), handler,
                       parameter, parent, true, name, last);
}

void ResMgr::SafeUnload(std::string_view pool_key, std::string_view path) {
    // Cancelling comes first, so no waiting handler is given an object that is about to go. It
    // stops all ticketed loads of this path in the pool, whoever asked for them, and ignores
    // letter case.
    SafeLoadParam::CancelAll(pool_key, path);
    UnLoad(pool_key, path);
}

}  // namespace game
