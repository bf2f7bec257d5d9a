#pragma once

#include <cstdint>
#include <memory>

#include "services/purchases/purchase_records.h"

namespace game {

// One purchase on its way from the player's tap to the goods. It is at one stage at a time, and moves only as
// the list in purchase.cpp allows.
class Purchase {
  public:
    enum class Stage {
        AtStore,   // the store is asked to charge
        Paid,      // waits for its turn at the game server
        TakenUp,   // has its turn, and waits for the login
        AtServer,  // the game server is asked for the goods
        Settled,   // granted, or refused for good
        Dropped,   // over for now: not charged, or left on record until somebody asks again
    };

    // The store is going to be asked for it.
    explicit Purchase(PurchaseRecord offer);
    // It is paid. Delayed ones are offered to the server until they are settled.
    Purchase(PurchaseRecord record, IapTransaction payment, bool is_delayed);

    Stage At() const { return m_stage; }
    bool IsTakenUp() const { return m_stage == Stage::TakenUp || m_stage == Stage::AtServer; }
    // Raises an error when nothing leads from here to there.
    void MoveTo(Stage next);

    PurchaseRecord record;   // what is bought, and for whom
    IapTransaction payment;  // once it is paid
    const bool is_delayed = false;
    int32_t offers = 0;  // to the server, of a delayed one

  private:
    Stage m_stage;
};

using PurchasePtr = std::shared_ptr<Purchase>;

}  // namespace game
