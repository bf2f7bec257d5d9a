#pragma once

#include <string>

#include "net/net_req.h"
#include "platform/engine/value.h"

namespace game {

// Lines for the operation log that the game server keeps.
class LogUtil {
  public:
    static constexpr size_t kLongestText = 102400;  // UTF-16 units

    // Sent once; a lost one is not repeated.
    static void OperateLog(const std::string& content);
    // A request that carries the text, however long.
    static NetReqPtr NewRequest(const std::string& content);
};

// Sends such lines for messages on the bus.
class LogUtilCtl {
  public:
    static void Init();
    static void action_send_operate_log(const engine::Table& param);
};

}  // namespace game
