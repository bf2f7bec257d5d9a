#pragma once

#include <string>

// Where the purchase service's lines go. Each begins with "[IAP_TRACK]".
namespace game::PurchaseLog {

void Debug(const std::string& text);    // on the device
void Operate(const std::string& text);  // to the game server
void Track(const std::string& text);    // both
void Behave(const std::string& text);   // behaviour log and telemetry

}  // namespace game::PurchaseLog
