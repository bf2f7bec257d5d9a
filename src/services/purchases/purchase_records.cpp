/*
 * Keeps a list of records in memory and mirrors it in one enciphered JSON file. Load replaces the
 * list with what the file holds, and Save writes the file anew from the list. Set and Remove
 * change memory only, so a Save must follow them, while Delete does both. After a Load that
 * returned false the list is empty, and a Save would then overwrite a file that may still be good.
 * Tokens are masked in the text for the logs, never in the file.
 */
#include "services/purchases/purchase_records.h"

#include <algorithm>
#include <cstdio>
#include <set>

#include "core/files/data_paths.h"
#include "core/files/external_lib.h"
#include "core/files/file_util.h"
#include "platform/system/text_search.h"
#include "services/purchases/purchase_log.h"

namespace game {
namespace {

// The text, with only the ends of its tokens left.
std::string WithoutTokens(std::string text, const std::set<std::string>& tokens) {
    // Being a set, it holds a transaction id and an equal receipt once, so such a token is
    // replaced a single time.
    for (const std::string& token : tokens)
        text = engine::Replaced(text, token, MaskedToken(token));
    return text;
}

std::string LoggedText(const JSONObject& record) {
    return WithoutTokens(record.print(), {record.GetString("transaction_id"), record.GetString("receipt")});
}

}  // namespace

std::string PurchaseRecords::Path() const {
    return Util::GetPersistentDataPath() + m_kind->file;
}

void PurchaseRecords::SetAside() const {
    std::rename(Path().c_str(), (Path() + ".damaged").c_str());
}

bool PurchaseRecords::Load() {
    Clear();
    std::string text;
    const FileRead read = CFileUtil::ReadText(Path(), text);
    // No file simply means no records, as on a first start.
    if (read == FileRead::Missing) return true;
    if (read == FileRead::Failed) {
        PurchaseLog::Track(m_kind->read_failed + Path());
        return false;
    }
    const JSONObject json(ExternalLib::DecryptString(text), false);
    // The file was read but makes no sense, and reading it again wouldn't help. It is moved away
    // and the list starts empty, hence true.
    if (!JSONObject::IsObject(json)) {
        PurchaseLog::Track(m_kind->read_failed + Path());
        SetAside();
        return true;
    }
    bool is_damaged = false;
    std::set<std::string> tokens;
    for (const std::string_view name : json.keys()) {
        const std::string key(name);
        // The first record under a key wins; later ones are logged and skipped.
        if (Find(key)) {
            PurchaseLog::Track(m_kind->duplicate + (m_kind->by_transaction ? MaskedToken(key) : key));
            continue;
        }
        try {
            // The record is built before the list grows, so one that raises leaves no entry
            // behind, and the loop goes on with the next.
            m_records.emplace_back(key, std::make_shared<IapPurchaseInfo>(json[name]));
            if (m_kind->by_transaction) tokens.insert({key, m_records.back().second->m_receipt});
        } catch (const std::exception&) {
            PurchaseLog::Track(m_kind->record_failed + LoggedText(json[name]));
            is_damaged = true;
        }
    }
    // The order matters: the damaged file is renamed first, then the good records go into a new
    // one. The other way round, the new file would be moved away and the damaged one lost.
    if (is_damaged) {
        SetAside();
        Save();  // the good ones
    }
    if (m_kind->by_transaction)
        PurchaseLog::Debug("[IAP_TRACK] LoadAwaitConfirmIapPurchaseRecords, json: " +
                           WithoutTokens(json.print(), tokens));
    return true;
}

bool PurchaseRecords::Save() const {
    const std::string text = ToJSON().print();
    if (m_kind->by_transaction) {
        std::set<std::string> tokens;
        for (const auto& [key, record] : m_records)
            tokens.insert({key, record->m_transaction_id, record->m_receipt});
        PurchaseLog::Debug("[IAP_TRACK] Save awaiting confirm purchase record, json: " +
                           WithoutTokens(text, tokens));
    }
    const std::string enciphered = ExternalLib::EncryptString(text);
    // SaveFile returns 0 on success. A failed write is tried once more before it is reported.
    if (CFileUtil::SaveFile(Path(), enciphered) == 0 || CFileUtil::SaveFile(Path(), enciphered) == 0)
        return true;
    PurchaseLog::Track(m_kind->save_failed);
    return false;
}

PurchaseRecord PurchaseRecords::Find(const std::string& key) const {
    for (const auto& [name, record] : m_records)
        if (name == key) return record;
    return nullptr;
}

void PurchaseRecords::Set(const std::string& key, PurchaseRecord record) {
    for (auto& [name, held] : m_records) {
        if (name != key) continue;
        held = std::move(record);
        return;
    }
    m_records.emplace_back(key, std::move(record));
}

void PurchaseRecords::Delete(const std::string& key) {
    // Without this check an unknown key would cost a log line and a write of the file.
    if (!Find(key)) return;
    PurchaseLog::Debug(m_kind->by_transaction
                           ? "[IAP_TRACK] Delete awaiting confirm purchase record, transaction_id: " +
                                 MaskedToken(key)
                           : "[IAP_TRACK] Delete purchase record, product_id: " + key);
    Remove(key);
    Save();
}

void PurchaseRecords::Remove(const std::string& key) {
    std::erase_if(m_records, [&](const auto& entry) { return entry.first == key; });
}

JSONObject PurchaseRecords::ToJSON() const {
    JSONObject json(JSONObject::Type::OBJECT);
    std::set<std::string> products;
    for (const auto& [key, record] : m_records) {
        // The validity test comes first, so an invalid payment doesn't use up its product's place.
        // With A (no receipt), B and C all for one product, A is skipped, B is written and C is
        // left out as the second. All three stay in memory.
        const bool is_left_out =
            m_kind->by_transaction && (IsInvalid(record->m_transaction_id, record->m_receipt) ||
                                       !products.insert(record->m_product_id).second);
        if (!is_left_out) json.AddField(key, record->ToJSON());
    }
    return json;
}

bool PurchaseRecords::IsInvalid(const std::string& transaction_id, const std::string& receipt) {
    // The text "not exist" in place of a receipt counts as having none.
    return transaction_id.empty() || receipt.empty() || receipt == "not exist";
}

}  // namespace game
