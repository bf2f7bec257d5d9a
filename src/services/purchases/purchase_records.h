#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "services/purchases/iap_purchase_info.h"

namespace game {

using PurchaseRecord = std::shared_ptr<IapPurchaseInfo>;

// Records of purchases under a key, in the order in which they came, and the enciphered file that keeps them
// for later starts. A record may stand in several of them at once.
class PurchaseRecords {
  public:
    // What sets one file apart: name, log texts and kind of key.
    struct Kind {
        const char* file;
        const char* read_failed;
        const char* record_failed;
        const char* duplicate;
        const char* save_failed;
        bool by_transaction;  // else by product
    };
    explicit PurchaseRecords(const Kind& kind) : m_kind(&kind) {}

    std::string Path() const;
    bool Load();        // false while the file can't be read
    bool Save() const;  // false when it can't be written: the records stay in memory
    // For a useless file. It is renamed, not deleted: it may be the only word of a purchase that was paid.
    void SetAside() const;

    PurchaseRecord Find(const std::string& key) const;
    void Set(const std::string& key, PurchaseRecord record);  // replaces an earlier one in its place
    void Remove(const std::string& key);
    // Removes it and saves the file. Nothing happens when there is none.
    void Delete(const std::string& key);
    void Clear() { m_records.clear(); }

    bool IsEmpty() const { return m_records.empty(); }
    size_t Count() const { return m_records.size(); }
    // A copy: the records may change while the caller walks it.
    std::vector<std::pair<std::string, PurchaseRecord>> All() const { return m_records; }

    // As the file holds them. Of the payments only those that can be checked, and one for each product: the
    // store has no more.
    JSONObject ToJSON() const;

    static bool IsInvalid(const std::string& transaction_id, const std::string& receipt);

  private:
    const Kind* m_kind;
    std::vector<std::pair<std::string, PurchaseRecord>> m_records;
};

}  // namespace game
