#include "services/purchases/purchase.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <utility>

namespace game {
namespace {

using enum Purchase::Stage;

constexpr struct {
    Purchase::Stage from, to;
} kMoves[] = {
    {AtStore, Paid},      // the store has charged
    {AtStore, Dropped},   // it failed or was cancelled, or an earlier payment serves
    {Paid, TakenUp},      // no other one is in the way
    {TakenUp, AtServer},  // the player is logged in
    {AtServer, Settled},  // the server has granted it, or refuses it for good
    {AtServer, Paid},     // no clear answer: a delayed one is offered again
    {AtServer, Dropped},  // no clear answer: a script may ask again, and the next start will
};

}  // namespace

Purchase::Purchase(PurchaseRecord offer) : record(std::move(offer)), m_stage(AtStore) {}

Purchase::Purchase(PurchaseRecord record, IapTransaction payment, bool is_delayed)
    : record(std::move(record)), payment(std::move(payment)), is_delayed(is_delayed), m_stage(Paid) {}

void Purchase::MoveTo(Stage next) {
    const bool is_legal = std::any_of(std::begin(kMoves), std::end(kMoves), [&](const auto& move) {
        return move.from == m_stage && move.to == next;
    });
    if (!is_legal)
        throw std::logic_error("a purchase can't move from stage " +
                               std::to_string(static_cast<int>(m_stage)) + " to " +
                               std::to_string(static_cast<int>(next)));
    m_stage = next;
}

}  // namespace game
