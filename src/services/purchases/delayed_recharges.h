#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "platform/engine/step.h"
#include "services/purchases/iap_purchase_info.h"

namespace game {

class IIapHelper;

// Payments that no purchase of this run is waiting for. They are offered to the server one at a time until
// each is granted or refused for good.
class DelayedRecharges {
  public:
    static DelayedRecharges& Get();

    // The server is being asked for it: it is not offered again before the answer.
    void Handle(const IapTransaction& transaction);
    void Hold(const std::string& transaction_id);  // the same, if it is one of these
    void Settle(const std::string& transaction_id);
    void TryAgain(const std::string& transaction_id);
    // Adds one from its record. False when it is known.
    bool Add(const IapTransaction& transaction);

    void Start(IIapHelper& helper);
    void Stop();

  private:
    struct Entry {
        IapTransaction transaction;
        bool is_handling = false;
        int32_t offers = 0;
    };
    Entry* Find(const std::string& transaction_id);
    void OfferOne();
    engine::Step OfferAll();

    std::vector<std::pair<std::string, Entry>> m_entries;
    engine::StepHandle m_loop;
};

}  // namespace game
