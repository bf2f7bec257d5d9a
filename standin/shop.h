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

// Grants what was paid for in the store, once for each payment. It believes the store's books, not the
// client.
class Shop {
  public:
    enum Refusal { kAlreadyGranted = 37100, kNotPaid = 37200 };

    // The file that the store's stand-in keeps.
    explicit Shop(std::string books) : m_books(std::move(books)) {}

    Answer Recharge(const GameRequest& request);
    const Journal<Grant>& Grants() const { return m_grants; }

  private:
    bool IsPaid(const Grant& wanted) const;

    std::string m_books;
    std::mutex m_mutex;
    Journal<Grant> m_grants;
};

}  // namespace standin
