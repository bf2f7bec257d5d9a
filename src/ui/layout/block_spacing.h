#pragma once

#include <string_view>

namespace game {

// The distances between blocks of a screen that follow each other: a table that comes with the client.
class BlockSpacing {
  public:
    // Sets the spacing and returns true when the table has one for the two ids.
    static bool Find(std::string_view upper_id, std::string_view lower_id, float& spacing);
};

}  // namespace game
