/*
 * Compares two values, going into tables entry by entry and in order, so equal entries in another
 * order count as different.
 */
#include "ui/lists/held_rows.h"

#include "platform/engine/convert.h"

namespace game {

bool IsSameData(const engine::Value& a, const engine::Value& b, int most_inside) {
    if (a == b) return true;
    // The depth limit also ends the recursion for tables that contain themselves.
    if (most_inside == 0 || !a.Is<engine::Table>() || !b.Is<engine::Table>() || a.IsNone() || b.IsNone())
        return false;
    return std::ranges::equal(
        a.As<engine::Table>(), b.As<engine::Table>(), [&](const auto& one, const auto& two) {
            return one.first == two.first && IsSameData(one.second, two.second, most_inside - 1);
        });
}

}  // namespace game
