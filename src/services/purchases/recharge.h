#pragma once

#include "services/purchases/iap_purchase_info.h"

// Has the game server grant what the store has charged.
namespace game::Recharge {

// For payments that the store reports. One reported twice in a row is taken once.
void Report(const IapTransaction& transaction);
// Asks the server to grant the payment, which stays on record until the server has granted or refused it for
// good.
void Confirm(const IapTransaction& transaction);

}  // namespace game::Recharge
