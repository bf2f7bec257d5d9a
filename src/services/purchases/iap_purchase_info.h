#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "core/json/json.h"

namespace engine {
struct StorePurchase;
}

namespace game {

enum class IapTransactionState : int32_t { Purchasing, Purchased, Failed, Restored, Deferred, Refunded };

// One payment, as the store reports it. Id and receipt are as good as money: no log shows them whole.
struct IapTransaction {
    IapTransaction() = default;
    IapTransaction(std::string product_id, std::string transaction_id, std::string receipt,
                   std::string order_id, std::string package_name);
    explicit IapTransaction(const engine::StorePurchase& purchase);

    std::string ToString() const;  // for logs

    std::string m_product_id;
    std::string m_transaction_id;
    std::string m_receipt;
    std::string m_order_id;
    std::string m_package_name;
    std::string m_payload;
    IapTransactionState m_transaction_state = IapTransactionState::Purchasing;
};

// What a script asks for when the player taps "buy".
struct IapOffer {
    std::string product_id;
    int64_t project_id = 0;
    int64_t gem_seq = 0;
    int32_t gem_num = -1;  // below 0: what the product is worth
    int32_t vip_level = -1;
    int32_t store_type = 0;
    int32_t store_id = 0;
    std::string extra_json;
    int32_t recharge_type = 0;
    std::string custom_param;
};

// One purchase: what was asked for, for whom, and which payment settled it once there is one.
class IapPurchaseInfo {
  public:
    IapPurchaseInfo() = default;
    explicit IapPurchaseInfo(const IapOffer& offer);
    // For a payment whose offer is on no record.
    explicit IapPurchaseInfo(const std::string& product_id) : IapPurchaseInfo(IapOffer{product_id}) {}
    // From a record file. Raises the invalid-cast error when something that every record has is missing.
    explicit IapPurchaseInfo(const JSONObject& json);

    JSONObject ToJSON() const;
    // Whether it is for who plays now. An old record may not know.
    bool IsOfPlayer() const;
    void SetTransactionInfo(const IapTransaction& transaction);
    IapTransaction Transaction() const;

    std::string m_product_id;
    int64_t m_project_id = 0;
    int64_t m_seq_no = 0;
    int32_t m_gem_num = 0;
    int32_t m_vip_level = 0;
    int32_t m_store_type = 0;
    int32_t m_store_id = 0;
    int32_t m_recharge_type = 0;
    std::string m_extra_json;
    std::string m_custom_param;
    int64_t user_id = 0;
    std::string m_transaction_id;
    std::string m_receipt;
    std::string m_order_id;
    std::string m_package_name;
    bool m_is_subscript = false;
    int64_t m_time = 0;
    int32_t m_sand_box = 0;
};

// A product of the store, as the shop's windows show it.
struct ProductInfo {
    std::string formattedPrice;
    std::string currencyCode;
    std::string productIdentifier;
};

// The ends of a token, enough to compare two log lines.
std::string MaskedToken(const std::string& token);

}  // namespace game
