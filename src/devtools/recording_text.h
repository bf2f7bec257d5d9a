#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/math.h"

// The lines of recorded tests.
namespace game::RecordingText {

std::string Seconds(double seconds);  // three decimals, as all fractions

// For the path program and for the point program.
std::string Sleep(double seconds);
std::string ClickPath(const std::vector<std::string>& path);
std::string ClickPoint(const std::vector<std::string>& path, engine::Vector2 point);
std::string DragComment(const std::vector<std::string>& path);
std::string Swipe(engine::Vector2 from, engine::Vector2 to, double seconds);

std::string Joined(const std::vector<std::string>& path);

// The parameters of a request as the log shows them: a JSON text, with the player's secrets masked.
std::string Parameters(std::string_view command, const std::string& json);

}  // namespace game::RecordingText
