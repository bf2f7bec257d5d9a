#pragma once

#include "services/purchases/purchase_records.h"

namespace game {

class IIapHelper;

// Payments that no purchase of this run is waiting for. They are offered to the server one at a time until
// each is granted or refused for good.
namespace DelayedRecharges {

// Adds one from its record. False when it is known.
bool Add(const PurchaseRecord& record);
void Start(IIapHelper& helper);

}  // namespace DelayedRecharges
}  // namespace game
