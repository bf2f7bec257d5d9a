#pragma once

#include <set>
#include <string>
#include <vector>

#include "platform/engine/step.h"
#include "services/purchases/err_code.h"
#include "services/purchases/purchase.h"

namespace game {

// What the purchase service knows at this moment.
struct PurchaseState {
    ERR_CODE err_code = ERR_CODE::SUCCESS;
    int32_t svr_err_code = 0;

    PurchaseRecords begun;  // by product: not granted yet
    PurchaseRecords last_failed;
    PurchaseRecords awaiting;  // by transaction: charged, neither granted nor refused yet

    // What lasts while the shop is open, from Init to UnInit.
    struct Shop {
        // The one that a script has begun or asked about, until it has ended. All others are delayed.
        PurchasePtr normal;
        std::vector<PurchasePtr> paid;   // settled ones too: the store may report them again
        std::string reported_id;         // of the payment that the store reported last
        std::set<std::string> reported;  // the ids of all that it has reported
        bool needs_product_list = false;
        bool needs_records = false;  // a record file couldn't be read yet
        engine::StepHandle offers;   // of delayed purchases
    } shop;

    PurchaseState();
    static PurchaseState& Get();

    PurchasePtr FindPaid(const std::string& transaction_id) const;
    bool IsNormal(const PurchasePtr& purchase) const { return purchase == shop.normal; }
    bool IsNormalAt(Purchase::Stage stage) const { return shop.normal && shop.normal->At() == stage; }
    bool IsProcessing() const;  // a normal purchase, or any request at the server
    // The purchase that has its turn at the server.
    PurchasePtr FindTakenUp() const;
};

}  // namespace game
