/*
 * Expands MAT_EVENTS into one switch for names and one for prices, so a new row needs no change
 * here.
 */
#include "services/analytics/mat_event.h"

namespace game {

std::string NameOf(MATEvent event) {
    switch (event) {
#define X(name, number, price) \
    case MATEvent::name:       \
        return #name;
        MAT_EVENTS(X)
#undef X
    }
    // Reached by a number cast to MATEvent that has no row: 60 gives "60".
    return std::to_string(static_cast<int32_t>(event));
}

float PriceOf(MATEvent event) {
    switch (event) {
#define X(name, number, price) \
    case MATEvent::name:       \
        return price;
        MAT_EVENTS(X)
#undef X
    }
    return 0;
}

}  // namespace game
