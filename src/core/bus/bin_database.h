#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/function.h"

namespace game {

// One table as a reply or push of the server carried it. It stays undecoded until a consumer takes it.
struct BinTableItem {
    int64_t m_data_seq = 0;
    int32_t m_update_type = 0;
    std::string m_data;
};

// What the server sent and no consumer has taken yet: a queue for each table name, lowest sequence number
// first. Also the facts of the current login. Main thread.
class BinDatabase {
  public:
    using Item = std::shared_ptr<BinTableItem>;

    static void Init();
    // Drops listeners and the clock's samples. The queues stay until the next Init.
    static void UnInit();

    // A sequence number of 0 takes the next of the store's own. All numbers are stored and reported tenfold.
    static void AddTable(const std::string& name, int32_t update_type, std::string data, int64_t seq,
                         uint32_t node_type);
    // The number of the first item, 0 when nothing is queued.
    static int64_t GetSeqNo(const std::string& name);
    static Item GetTable(const std::string& name);
    static Item PopTable(const std::string& name);
    // The names of the tables that this kind of service delivered last. Their queues are dropped.
    static std::vector<std::string> RemoveTableNameListByNodeType(uint32_t node_type);

    // Names of the tables that arrived since the list was cleared, in order.
    static const std::vector<std::string>& GetUpdateTableNameList();
    static engine::Value UpdateTableNameListForScripts();
    static void ClearUpdateTableNameList();

    // Calls the listener at once for every table that holds data, then for each new item. None is ignored.
    static void SetTableSeqCbk(const engine::Function<void(std::string, int64_t)>& callback);
    // Tells the scripts that all tables of a packet are stored.
    static void FinishOneNetProtocol();

    // A reply tells the server's time: the one with the shortest way there and back sets the game clock, and
    // so does any that finds the clock two seconds late. In a replay, whose seconds aren't the server's, only
    // the first one counts.
    static void SyncGameTime(const std::string& command, int64_t server_microseconds,
                             int64_t send_milliseconds);
    // The game clock goes on from a whole second, wherever real time has leapt to.
    static void FollowReplay(double leapt_seconds);

    static int32_t ServerId();
    static void SetServerId(int32_t id);
    static int32_t UserId();
    static void SetUserId(int32_t id);
    static bool LoginOver();
    static void SetLoginOver(bool over);

    static inline engine::Function<void(std::string, int64_t)> m_set_table_seq_cbk;
    static inline engine::Function<void(int64_t, int64_t)> m_sync_precise_game_time_func;
    static inline engine::Event<> onDataTableUpdate;
    static inline int64_t m_sync_precise_time = 0;
    static inline int64_t m_sync_precise_timestamp = 0;
    static inline int64_t m_sync_precise_time_cost = std::numeric_limits<int64_t>::max();

  private:
    static void SetPreciseTime(int64_t milliseconds);
};

// The latest state of a table that client code has taken.
struct TableItem {
    int64_t m_data_seq = 0;
    std::string m_data;
};

class Database {
  public:
    // Brings the snapshot up to date from the queue. With pop it consumes what it takes; without, it sees the
    // first queued item only. The reference lasts as long as the session.
    static const TableItem& GetTable(const std::string& name, bool pop);
    // Drops a table's bytes once they are decoded. The next one that arrives has bytes again.
    static void DropData(const std::string& name);
};

}  // namespace game
