/*
 * Turns what a script asks for and what the store reports into the purchase service's own types,
 * and a purchase into JSON and back. An offer becomes an IapPurchaseInfo with no payment in it;
 * SetTransactionInfo later copies a payment into it, and Transaction takes one out again. ToJSON
 * and the JSON constructor must agree on field names, since PurchaseRecords writes with the one
 * and reads with the other.
 */
#include "services/purchases/iap_purchase_info.h"

#include "core/bus/bin_database.h"
#include "core/bus/timer_manager.h"
#include "core/settings/util_user_data.h"
#include "platform/services/store.h"
#include "services/purchases/iap_catalogue.h"

namespace game {
namespace {

// The state's value is the index, so the names must stand in the enum's order, and a new state
// needs its name here: Failed is 2 and gives "Failed".
const char* NameOf(IapTransactionState state) {
    constexpr const char* kNames[] = {"Purchasing", "Purchased", "Failed",
                                      "Restored",   "Deferred",  "Refunded"};
    return kNames[static_cast<int>(state)];
}

// Restored and Deferred never come out of here. A store state without a case of its own counts as
// still Purchasing, so it is taken neither for paid nor for failed.
IapTransactionState StateOf(engine::StorePurchase::State state) {
    switch (state) {
        case engine::StorePurchase::State::Purchased:
            return IapTransactionState::Purchased;
        case engine::StorePurchase::State::Canceled:
            return IapTransactionState::Failed;
        case engine::StorePurchase::State::Refunded:
            return IapTransactionState::Refunded;
    }
    return IapTransactionState::Purchasing;
}

// Scripts may not have said yet who plays; the server has.
int64_t Player() {
    // 0 means that no script has named the player yet.
    const int32_t told = UtilUserData::GetUserId();
    return told != 0 ? told : BinDatabase::UserId();
}

}  // namespace

std::string MaskedToken(const std::string& token) {
    constexpr size_t kShown = 4;
    // Below 16 characters the two ends would give away more than half of the token, so nothing of
    // it is shown. "abcdefghijklmnop" has 16 and becomes "abcd***mnop". An empty token stays
    // empty, which lets a log line show that there was none.
    if (token.size() < 4 * kShown) return token.empty() ? "" : "***";
    return token.substr(0, kShown) + "***" + token.substr(token.size() - kShown);
}

IapTransaction::IapTransaction(std::string product_id, std::string transaction_id, std::string receipt,
                               std::string order_id, std::string package_name)
    : m_product_id(std::move(product_id)),
      m_transaction_id(std::move(transaction_id)),
      m_receipt(std::move(receipt)),
      m_order_id(std::move(order_id)),
      m_package_name(std::move(package_name)) {}

// The store's token serves as both transaction id and receipt, so the two are equal in a payment
// that comes from here.
IapTransaction::IapTransaction(const engine::StorePurchase& purchase)
    : IapTransaction(purchase.product_id, purchase.token, purchase.token, purchase.order_id,
                     purchase.package_name) {
    m_payload = purchase.payload;
    m_transaction_state = StateOf(purchase.state);
}

std::string IapTransaction::ToString() const {
    return "Transaction info, product_id: " + m_product_id +
           ", transaction_state: " + NameOf(m_transaction_state) +
           ", transaction_id: " + MaskedToken(m_transaction_id) + ", receipt: " + MaskedToken(m_receipt) +
           ", order_id: " + m_order_id + ", package_name: " + m_package_name;
}

// The sequence number is one above the offer's: 41 gives 42. The sum is made unsigned because
// signed overflow is undefined. A negative gem count is looked up in the catalogue. The player is
// fixed at this moment, so a later change of login doesn't alter whose purchase it is.
IapPurchaseInfo::IapPurchaseInfo(const IapOffer& offer)
    : m_product_id(offer.product_id),
      m_project_id(offer.project_id),
      m_seq_no(static_cast<int64_t>(static_cast<uint64_t>(offer.gem_seq) + 1)),
      m_gem_num(offer.gem_num < 0 ? IapCatalogue::GetGemByProductId(offer.product_id) : offer.gem_num),
      m_vip_level(offer.vip_level),
      m_store_type(offer.store_type),
      m_store_id(offer.store_id),
      m_recharge_type(offer.recharge_type),
      m_extra_json(offer.extra_json),
      m_custom_param(offer.custom_param),
      user_id(Player()),
      m_is_subscript(IapCatalogue::IsSubScriptProduct(offer.product_id)) {}

// Fields read with [] and As must be there, or the constructor raises and PurchaseRecords::Load
// drops the record. Those read with a Get call may be missing. A new field should be read the
// second way, or files written before it would no longer load.
IapPurchaseInfo::IapPurchaseInfo(const JSONObject& json)
    : m_product_id(json["product_id"].AsString()),
      m_project_id(json["project_id"].AsLong()),
      m_seq_no(json["seq_no"].AsLong()),
      m_gem_num(json["gem_num"].AsInt()),
      m_vip_level(static_cast<int32_t>(json.GetLong("vip_level"))),
      m_store_type(static_cast<int32_t>(json.GetLong("store_type"))),
      m_store_id(static_cast<int32_t>(json.GetLong("store_id"))),
      m_recharge_type(static_cast<int32_t>(json.GetLong("recharge_type"))),
      m_extra_json(json.GetString("extra_json")),
      m_custom_param(json.GetString("custom_param")),
      user_id(json["user_id"].AsLong()),
      m_transaction_id(json["transaction_id"].AsString()),
      m_receipt(json["receipt"].AsString()),
      m_order_id(json["order_id"].AsString()),
      m_package_name(json["package_name"].AsString()),
      m_is_subscript(json.GetBool("is_subscript")),
      m_time(json["game_time"].AsLong()) {}

JSONObject IapPurchaseInfo::ToJSON() const {
    const auto text = [](const std::string& value) { return JSONObject::StringJson(value); };
    JSONObject json(JSONObject::Type::OBJECT);
    // This is the time of writing, not m_time: each save stamps the record anew, and m_time takes
    // the stamp at the next load.
    json.AddField("game_time", TimerManager::GameTime());
    json.AddField("user_id", user_id);
    json.AddField("seq_no", m_seq_no);
    json.AddField("gem_num", m_gem_num);
    json.AddField("product_id", text(m_product_id));
    json.AddField("transaction_id", text(m_transaction_id));
    json.AddField("receipt", text(m_receipt));
    json.AddField("project_id", m_project_id);
    json.AddField("is_subscript", m_is_subscript);
    json.AddField("package_name", text(m_package_name));
    json.AddField("vip_level", m_vip_level);
    json.AddField("order_id", text(m_order_id));
    json.AddField("store_type", m_store_type);
    json.AddField("store_id", m_store_id);
    json.AddField("extra_json", text(m_extra_json));
    json.AddField("custom_param", text(m_custom_param));
    json.AddField("recharge_type", m_recharge_type);
    return json;
}

bool IapPurchaseInfo::IsOfPlayer() const {
    // 0 is an unknown owner, and such a record passes for whoever plays.
    return user_id == 0 || user_id == Player();
}

// The product stays the one that was asked for; the payment's own product id, state and payload
// are not taken over.
void IapPurchaseInfo::SetTransactionInfo(const IapTransaction& transaction) {
    m_transaction_id = transaction.m_transaction_id;
    m_receipt = transaction.m_receipt;
    m_order_id = transaction.m_order_id;
    m_package_name = transaction.m_package_name;
}

// Only the five texts come back. The state is Purchasing and the payload empty, whatever the store
// once reported.
IapTransaction IapPurchaseInfo::Transaction() const {
    return {m_product_id, m_transaction_id, m_receipt, m_order_id, m_package_name};
}

}  // namespace game
