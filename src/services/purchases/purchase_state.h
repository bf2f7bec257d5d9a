#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "services/purchases/err_code.h"
#include "services/purchases/purchase_records.h"

namespace game {

// What the purchase service knows at this moment. The purchase that a script has begun in this run is the
// normal one; every other payment that the store reports is delayed.
struct PurchaseState {
    ERR_CODE err_code = ERR_CODE::SUCCESS;
    int32_t svr_err_code = 0;

    bool is_processing = false;  // at the store or at the server
    bool is_requesting = false;  // a recharge has been taken up and has not ended
    bool needs_product_list = false;

    std::optional<std::string> normal_product;  // being bought
    bool awaits_payment = false;                // until the store's payment is taken up
    PurchaseRecord current;                     // the same purchase while it is at the store

    std::optional<IapTransaction> transaction;  // the last one taken up
    std::string reported_id;                    // the last one that the store reported
    std::vector<IapTransaction> skipped;        // taken up when the running recharge ends
    std::vector<std::string> settled;           // ids of payments granted or refused for good in this run

    PurchaseRecords begun;  // by product: not granted yet
    PurchaseRecords last_failed;
    PurchaseRecords awaiting;  // by transaction: charged, neither granted nor refused yet

    PurchaseState();
    static PurchaseState& Get();

    bool IsSettled(const std::string& transaction_id) const {
        return std::find(settled.begin(), settled.end(), transaction_id) != settled.end();
    }
    // Everything but the two codes and the records.
    void Reset();
};

}  // namespace game
