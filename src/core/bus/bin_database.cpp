/*
 * Stores the tables that arrive from the server until a consumer takes them, and sets the game
 * clock from the server's replies. AddTable sorts an item into the queue of its name, tells the
 * sequence listener and notes the name as updated; FinishOneNetProtocol then signals that the
 * packet is complete. Consumers either pop items themselves or go through Database, which folds
 * the queue into a snapshot for each name. SyncGameTime, FollowReplay and SetPreciseTime share the
 * clock's sample, of which the lowest round-trip cost decides whether a later reply counts.
 */
#include "core/bus/bin_database.h"

#include <algorithm>
#include <deque>
#include <map>
#include <unordered_set>
#include <utility>

#include "core/bus/session.h"
#include "core/bus/timer_manager.h"
#include "core/logs/debuger.h"
#include "core/scripts/live_texts.h"
#include "core/settings/config_util.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace game {
namespace {

// The largest number stands for no sample, so that the first real cost is lower and gets accepted.
constexpr int64_t kNoSample = std::numeric_limits<int64_t>::max();

struct State {
    // Readers call front() and back() unchecked, so whoever takes the last item must erase the
    // queue with it.
    std::map<std::string, std::deque<BinDatabase::Item>> queues;  // none is empty
    // A name stays here after its queue is used up, with the node type of its latest delivery.
    std::map<std::string, uint32_t> node_types;
    // Counts the store's own numbers before they are multiplied by ten.
    int64_t last_seq = 0;
    int32_t server_id = -1;
    int32_t user_id = 0;
    bool login_over = false;
};
SessionPart<State> s_state;
SessionPart<std::map<std::string, TableItem>> s_snapshots;

LiveTexts& s_updated = *new LiveTexts;  // outlives all script states
// Keeps s_updated free of duplicates; both must be cleared together, or a name would no longer be
// added.
std::unordered_set<std::string> s_updated_names;

}  // namespace

// Drops the queues and the login facts too. The listener in m_set_table_seq_cbk stays, unlike in
// UnInit.
void BinDatabase::Init() {
    *s_state = {};
    ClearUpdateTableNameList();
    onDataTableUpdate.Clear();
    m_sync_precise_time_cost = kNoSample;
    m_sync_precise_game_time_func = nullptr;
}

void BinDatabase::UnInit() {
    onDataTableUpdate.Clear();
    m_set_table_seq_cbk = nullptr;
    m_sync_precise_game_time_func = nullptr;
    m_sync_precise_time_cost = kNoSample;
    s_state->node_types.clear();
}

void BinDatabase::AddTable(const std::string& name, int32_t update_type, std::string data, int64_t seq,
                           uint32_t node_type) {
    if (seq == 0) seq = ++s_state->last_seq;
    s_state->node_types[name] = node_type;
    // Numbers come from outside: one too large must wrap, not trap.
    seq = static_cast<int64_t>(static_cast<uint64_t>(seq) * 10);

    auto& queue = s_state->queues[name];
    // Finds the first item whose number is not lower. With 10 and 30 queued, a 2 becomes 20 and
    // goes between them without a call to the listener; another 30 goes before the old one and is
    // still reported, because the last number equals it.
    const auto place =
        std::lower_bound(queue.begin(), queue.end(), seq,
                         [](const Item& item, int64_t number) { return item->m_data_seq < number; });
    queue.insert(place, std::make_shared<BinTableItem>(BinTableItem{seq, update_type, std::move(data)}));
    const bool is_newest = queue.back()->m_data_seq == seq;

    // A listener's failure must not cost the sender the rest of its tables.
    if (is_newest) engine::Guarded("BinDatabase.SetTableSeqCbk", [&] { m_set_table_seq_cbk(name, seq); });
    if (s_updated_names.insert(name).second) s_updated.Add(name);
}

int64_t BinDatabase::GetSeqNo(const std::string& name) {
    const auto queue = s_state->queues.find(name);
    return queue == s_state->queues.end() ? 0 : queue->second.front()->m_data_seq;
}

BinDatabase::Item BinDatabase::GetTable(const std::string& name) {
    const auto queue = s_state->queues.find(name);
    if (queue != s_state->queues.end()) return queue->second.front();
    Debuger::Log("[BinDatabase]:no data, " + name);
    return nullptr;
}

BinDatabase::Item BinDatabase::PopTable(const std::string& name) {
    const auto queue = s_state->queues.find(name);
    if (queue == s_state->queues.end()) return nullptr;
    Item first = std::move(queue->second.front());
    queue->second.pop_front();
    // Keeps the rule that no queue is empty, on which GetSeqNo and GetTable rest.
    if (queue->second.empty()) s_state->queues.erase(queue);
    return first;
}

std::vector<std::string> BinDatabase::RemoveTableNameListByNodeType(uint32_t node_type) {
    std::vector<std::string> names;
    for (const auto& [name, type] : s_state->node_types) {
        if (type != node_type) continue;
        names.push_back(name);
        // Only the queue goes. The name keeps its node type, so a later call returns it again even
        // if nothing new has arrived.
        s_state->queues.erase(name);
    }
    return names;
}

const std::vector<std::string>& BinDatabase::GetUpdateTableNameList() {
    return s_updated.Texts();
}

engine::Value BinDatabase::UpdateTableNameListForScripts() {
    return s_updated.ForScripts();
}

void BinDatabase::ClearUpdateTableNameList() {
    s_updated_names.clear();
    s_updated.Clear();
}

void BinDatabase::SetTableSeqCbk(const engine::Function<void(std::string, int64_t)>& callback) {
    if (!callback) return;
    m_set_table_seq_cbk = callback;
    // Names and numbers are copied first, because a callback that pops a table's last item erases
    // its queue and would invalidate a loop over the map. The number is that of the first waiting
    // item, whereas AddTable reports the newest.
    std::vector<std::pair<std::string, int64_t>> queued;
    queued.reserve(s_state->queues.size());
    for (const auto& [name, queue] : s_state->queues)
        queued.emplace_back(name, queue.front()->m_data_seq);
    // The callback may take tables, and may fail over one.
    for (const auto& [name, seq] : queued)
        engine::Guarded("BinDatabase.SetTableSeqCbk", [&, &name = name, &seq = seq] { callback(name, seq); });
}

// A function of a script state that has been closed does nothing by itself.
void BinDatabase::FinishOneNetProtocol() {
    onDataTableUpdate.Guarded("BinDatabase.onDataTableUpdate");
}

void BinDatabase::SetPreciseTime(int64_t milliseconds) {
    // Timers of two replays fall due in the same frame when both began within the same part of a second.
    if (engine::Time::FrameStep() > 0) milliseconds = milliseconds / 1000 * 1000;
    TimerManager::SetGameTime(milliseconds);
    m_sync_precise_time = milliseconds;
    // Together the two values say which game time held at which moment of real time since the
    // start.
    m_sync_precise_timestamp = static_cast<int64_t>(engine::Time::RealSinceStart() * 1000);
}

void BinDatabase::FollowReplay(double leapt_seconds) {
    if (m_sync_precise_time_cost == kNoSample) return;  // the clock counts from the start, as real time does
    // Takes the leap back out of the game time: at 65400 ms a leap of 3 seconds gives 62400, which
    // SetPreciseTime cuts to 62000 when a frame step is set.
    SetPreciseTime(TimerManager::GameTimeMs() - static_cast<int64_t>(leapt_seconds * 1000));
    engine::Guarded("BinDatabase.FollowReplay",
                    [] { m_sync_precise_game_time_func(m_sync_precise_time, m_sync_precise_timestamp); });
}

void BinDatabase::SyncGameTime(const std::string& command, int64_t server_microseconds,
                               int64_t send_milliseconds) {
    if (engine::Time::FrameStep() > 0 && m_sync_precise_time_cost != kNoSample) return;
    const int64_t now = engine::Time::UnixMilliseconds();
    // The device's clock was set back meanwhile: the sample says nothing.
    if (send_milliseconds < 0 || send_milliseconds > now) return;
    const int64_t cost = now - send_milliseconds;
    // Assumes that the reply took half of the round trip. A server time of 5000000 microseconds
    // and a cost of 80 ms give 5040 ms.
    const int64_t precise = server_microseconds / 1000 + cost / 2;
    // A clock that lags two seconds or more forgets its best cost, so that the check below lets
    // even a slow reply through. With 5040 as the precise time, a clock at 3040 is reset and one
    // at 3041 is not.
    if (precise - 2000 >= TimerManager::GameTimeMs()) {
        m_sync_precise_time_cost = kNoSample;
        Debuger::LogError("[BinDatabase]SyncGameTime:lost precise:" + command + "," +
                          std::to_string(precise) + ", " + std::to_string(TimerManager::GameTimeMs()) + ", " +
                          std::to_string(cost));
    }
    // An equal cost is no improvement and leaves the clock alone.
    if (cost >= m_sync_precise_time_cost) return;
    m_sync_precise_time_cost = cost;
    SetPreciseTime(precise);
    Debuger::LogWarning("[BinDatabase]SyncGameTime: command:" + command +
                        ", cost_time:" + std::to_string(cost) + ", precise_time:" + std::to_string(precise) +
                        ", svr_time_us:" + std::to_string(server_microseconds) +
                        ", unix_time_ms:" + std::to_string(now));
    engine::Guarded("BinDatabase.SyncGameTime",
                    [] { m_sync_precise_game_time_func(m_sync_precise_time, m_sync_precise_timestamp); });
}

int32_t BinDatabase::ServerId() {
    return s_state->server_id;
}
void BinDatabase::SetServerId(int32_t id) {
    s_state->server_id = id;
}

int32_t BinDatabase::UserId() {
    // During a quick login the number from the settings hides whatever SetUserId stored.
    return ConfigUtil::IsQuickLogin() ? ConfigUtil::GetIntField(ConfigType::QUICK_LOGIN_KEY)
                                      : s_state->user_id;
}
void BinDatabase::SetUserId(int32_t id) {
    s_state->user_id = id;
}

bool BinDatabase::LoginOver() {
    return s_state->login_over;
}
void BinDatabase::SetLoginOver(bool over) {
    s_state->login_over = over;
}

const TableItem& Database::GetTable(const std::string& name, bool pop) {
    TableItem& snapshot = (*s_snapshots)[name];
    // With 10, 20 and 30 queued and a new snapshot, pop takes all three and leaves the data of 30;
    // without pop the first pass copies 10 and the second finds nothing newer. An absent queue
    // counts as 0, which is never above the snapshot's number, so the item fetched inside the loop
    // exists.
    while (snapshot.m_data_seq < BinDatabase::GetSeqNo(name)) {
        const BinDatabase::Item first = pop ? BinDatabase::PopTable(name) : BinDatabase::GetTable(name);
        snapshot.m_data_seq = first->m_data_seq;
        snapshot.m_data = first->m_data;
    }
    return snapshot;
}

void Database::DropData(const std::string& name) {
    const auto snapshot = s_snapshots->find(name);
    // The swap gives the memory back, which clear() need not do. The sequence number stays, so an
    // item that is still queued under it is not copied again.
    if (snapshot != s_snapshots->end()) std::string().swap(snapshot->second.m_data);
}

}  // namespace game
