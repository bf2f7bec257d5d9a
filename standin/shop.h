#pragma once

#include <mutex>
#include <string>

#include "standin/journal.h"

namespace standin {

struct Answer;
struct GameRequest;

struct Grant {
    std::string token;  // of the payment
    std::string item;
    std::string offer;  // what the player chose in the game's own shop
    std::string player;
};

// Grants what was paid for in the store, once for each payment, and remembers it in a file beside the store's
// books, which it believes, not the client.
class Shop {
  public:
    enum Refusal { kNotNow = 5, kAlreadyGranted = 37100, kNotPaid = 37200 };

    // The file that the store's stand-in keeps.
    explicit Shop(std::string books);

    Answer Recharge(const GameRequest& request);
    // The table "bought_goods": how many of each item were ever granted.
    Answer Goods() const;
    const Journal<Grant>& Grants() const { return m_grants; }

  private:
    bool IsPaid(const Grant& wanted) const;
    bool Remember(const Grant& granted);

    std::string m_books;
    std::string m_granted;  // the file
    std::mutex m_mutex;
    Journal<Grant> m_grants;
};

}  // namespace standin
