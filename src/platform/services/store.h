#pragma once

#include <string>
#include <vector>

#include "platform/engine/function.h"

namespace engine {

struct StorePurchase {
    enum class State { Purchased = 0, Canceled = 1, Refunded = 2 };

    std::string product_id;
    std::string token;  // names this one purchase; the game server has the store check it
    std::string order_id;
    std::string package_name;
    std::string payload;
    State state = State::Purchased;
};

struct StoreProduct {
    std::string product_id;
    std::string price;  // as the player reads it
    std::string currency;
};

// Where players pay with real money. The store keeps what was bought until it is consumed, over restarts too,
// and doesn't sell the same product again before. Every call is answered by one of the events, on the main
// thread, some perhaps from within the call.
//
// The stand-in keeps its books in a file and charges nobody. It sells only what it has been asked the price
// of. The platform settings ("services": {"store": …}) may name the file ("books"), the prices ("prices":
// {PRODUCT: TEXT}), and for each of "start", "inventory", "buy" and "consume" how it behaves: {"fail": TEXT,
// "delay": SECONDS, "answers": COUNT, "inside": true}.
class Store {
  public:
    static Store& Get();

    virtual ~Store() = default;

    virtual void Start(const std::string& public_key) = 0;
    virtual void QueryInventory(const std::vector<std::string>& product_ids) = 0;
    virtual void Buy(const std::string& product_id) = 0;
    // Only the purchase with that token: the product may have been bought again meanwhile.
    virtual void Consume(const std::string& product_id, const std::string& token) = 0;

    Event<> onSupported;
    Event<const std::string& /*why*/> onNotSupported;
    // What was bought and not consumed, and what the asked products cost.
    Event<const std::vector<StorePurchase>&, const std::vector<StoreProduct>&> onInventory;
    Event<const std::string&> onInventoryFailed;
    Event<const StorePurchase&> onPurchased;
    Event<const std::string&, int /*code*/> onPurchaseFailed;
    static constexpr int kAlreadyOwned = 7;  // a code: the product was bought and isn't consumed
    Event<const StorePurchase&> onConsumed;
    Event<const std::string&> onConsumeFailed;

    bool is_supported = false;  // kept by the listener of the first two
};

}  // namespace engine
