#pragma once

#include "services/purchases/iap_purchase_info.h"

// Has the game server grant what the store has charged.
namespace game::Recharge {

// The store tells of a payment, perhaps several times in a row.
void Report(const IapTransaction& transaction);
// The server is asked to grant it. The payment is on record before that, and until the server has answered
// for good.
void Confirm(const IapTransaction& transaction);

}  // namespace game::Recharge
