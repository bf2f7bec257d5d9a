/*
 * Passes each line on unchanged to its logs; nothing is masked here, so callers must hide tokens
 * first.
 */
#include "services/purchases/purchase_log.h"

#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "net/log_util.h"
#include "net/udp_sender.h"

namespace game::PurchaseLog {

void Debug(const std::string& text) {
    // Goes out at error level, though most such lines report no error.
    Debuger::LogError(text);
}

void Operate(const std::string& text) {
    LogUtil::OperateLog(text);
}

void Track(const std::string& text) {
    Debug(text);
    Operate(text);
}

void Behave(const std::string& text) {
    LogManager::CBLog(CB_LOG_TYPE::IAP, text);
    UDPSender::sendMessage(text);
}

}  // namespace game::PurchaseLog
