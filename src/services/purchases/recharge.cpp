#include "services/purchases/recharge.h"

#include <utility>

#include "core/bus/bin_database.h"
#include "core/bus/msg_manager.h"
#include "net/net_socket_protocol.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "services/analytics/adjust_util.h"
#include "services/analytics/flurry_stat.h"
#include "services/purchases/delayed_recharges.h"
#include "services/purchases/iap_manager.h"
#include "services/purchases/purchase_log.h"
#include "services/purchases/purchase_state.h"

namespace game {
namespace {

using namespace PurchaseLog;

constexpr double kRequestTimeOut = 60;
constexpr double kPatience = 15;                                  // seconds
constexpr double kEarliestAnswer = 1;                             // seconds after the request
constexpr int32_t kFirstReceived = 37100, kLastReceived = 37299;  // the server holds this payment already
constexpr const char* kConfirm = "[IAP_TRACK][OnIapPurchaseAwaitingConfirm] ";
constexpr const char* kAddRecord = "[IAP_TRACK][CheckAndAddAwaitingConfirmIapPurchaseInfo] ";

std::string Tag(bool is_delayed) {
    return is_delayed ? "[IAP_TRACK] Delay " : "[IAP_TRACK] ";
}

std::string LastFailedCount() {
    return std::to_string(PurchaseState::Get().last_failed.Count());
}

// Keeps the payment in its file before anything else is done with it.
void PutOnRecord(const IapTransaction& transaction) {
    PurchaseState& state = PurchaseState::Get();
    const std::string& product = transaction.m_product_id;
    const PurchaseRecord known = state.awaiting.Find(transaction.m_transaction_id);
    if (known && known->m_product_id == product) return;
    PurchaseRecord source = state.begun.Find(product);
    if (!source) {
        Track(kAddRecord + ("Found purchased product, but no local record, product_id: " + product));
        Track(std::string(kAddRecord) + "Try last failed record");
        source = state.last_failed.Find(product);
        if (source)
            Track(kAddRecord + ("Found purchased product in last failed record, product_id: " + product));
        else
            Track(std::string(kAddRecord) +
                  " Did not find product, Last failed iap count: " + LastFailedCount());
    }
    auto record =
        source ? std::make_shared<IapPurchaseInfo>(*source) : std::make_shared<IapPurchaseInfo>(product);
    record->SetTransactionInfo(transaction);
    state.awaiting.Set(transaction.m_transaction_id, std::move(record));
    state.awaiting.Save();
}

// The record of the product's last offer; without one, a new record from the payment.
PurchaseRecord FindBegun(const IapTransaction& transaction) {
    PurchaseState& state = PurchaseState::Get();
    const std::string& product = transaction.m_product_id;
    if (PurchaseRecord begun = state.begun.Find(product)) return begun;
    Track(kConfirm + ("Found purchased product, but no local record, product_id: " + product));
    Track(std::string(kConfirm) + "Try last failed record");
    PurchaseRecord record = state.last_failed.Find(product);
    if (record) {
        Track(kConfirm + ("Found purchased product in last failed record, product_id: " + product));
    } else {
        Track("[IAP_TRACK] Did not find product, Last failed iap count: " + LastFailedCount());
        // Knows more than the product's name when the other files are lost.
        record = std::make_shared<IapPurchaseInfo>(*state.awaiting.Find(transaction.m_transaction_id));
    }
    state.begun.Set(product, record);
    return record;
}

std::string Parameters(const IapPurchaseInfo& record) {
    JSONObject info(JSONObject::Type::OBJECT);
    info.AddField("gems", record.m_gem_num);
    info.AddField("store_type", record.m_store_type);
    info.AddField("store_id", record.m_store_id);
    info.AddField("pid", record.m_project_id);
    info.AddField("need_operate_gem_recharge_uid",
                  record.user_id > 0 ? record.user_id : int64_t{BinDatabase::UserId()});
    if (!record.m_extra_json.empty()) info.AddField("extra", JSONObject(record.m_extra_json));
    const JSONObject custom(record.m_custom_param, false);
    if (JSONObject::IsObject(custom)) info.AddTotalField(custom);
    if (record.m_vip_level >= 0) info.AddField("vip_level", record.m_vip_level);

    JSONObject purchase(JSONObject::Type::OBJECT);
    purchase.AddField("package_name", JSONObject::StringJson(record.m_package_name));
    purchase.AddField("purchase_token", JSONObject::StringJson(record.m_transaction_id));
    purchase.AddField("item_id", JSONObject::StringJson(record.m_product_id));

    JSONObject parameters(JSONObject::Type::OBJECT);
    parameters.AddField("recharge_type", record.m_recharge_type);
    parameters.AddField("recharge_info", info);
    parameters.AddField("purchase_info", purchase);
    return parameters.print();
}

// The request is over. Settled: granted or refused for good; else it is asked again later.
void EndRequest(const IapPurchaseInfo& record, bool is_delayed, bool is_settled) {
    PurchaseState& state = PurchaseState::Get();
    state.is_processing = false;
    if (!is_delayed) state.normal_product.reset();
    // A normal purchase's payment can be a delayed one too, when a script asks for it again.
    if (is_settled)
        DelayedRecharges::Get().Settle(record.m_transaction_id);
    else
        DelayedRecharges::Get().TryAgain(record.m_transaction_id);
}

void FinishAtStore(const IapPurchaseInfo& record) {
    PurchaseState::Get().settled.push_back(record.m_transaction_id);
    if (IapManager::m_iap_helper) IapManager::m_iap_helper->FinishPendingPurchase(record);
}

void DeleteRecords(const IapPurchaseInfo& record) {
    PurchaseState& state = PurchaseState::Get();
    // The product may have been bought again since: that purchase's record stays.
    const PurchaseRecord begun = state.begun.Find(record.m_product_id);
    if (begun && begun->m_transaction_id == record.m_transaction_id) state.begun.Delete(record.m_product_id);
    state.awaiting.Delete(record.m_transaction_id);
}

void TrackGrant(const IapPurchaseInfo& record) {
    if (BinDatabase::GetTable("svr_gem_recharge_by_sandbox_flag")) return Debug("沙盒账号，无需上报。");
    const float price = IapManager::RealGemsToPrice(record.m_gem_num);
    IapManager::TrackPurchase(record.m_gem_num);
    FlurryStat::LogPurchase(price, "USD", {{"gems", record.m_gem_num}});
    AdjustUtil::TrackRevenueAction(record.m_gem_num, price, "USD", record);
    Debug("上报成功！");
}

void OnSvrPurchaseSucc(const IapPurchaseInfo& record, bool is_delayed) {
    PurchaseState& state = PurchaseState::Get();
    if (!is_delayed) {
        state.err_code = ERR_CODE::SUCCESS;
        state.svr_err_code = 0;
    }
    const std::string summary = record.m_product_id + ", store_type:" + std::to_string(record.m_store_type) +
                                ", store_id:" + std::to_string(record.m_store_id) +
                                ",  project_id:" + std::to_string(record.m_project_id);
    Debug(Tag(is_delayed) + "[OnSvrPurchaseSucc] Recharge request success: " + summary);
    // An error in the reports must not keep the purchase from being finished.
    engine::Guarded("purchase report", [&] { TrackGrant(record); });
    Operate(Tag(is_delayed) + "Recharge request success: " + summary);
    Behave(Tag(is_delayed) + "Recharge request success: " + summary);
    if (is_delayed && !IapManager::IsSubScriptProduct(record.m_product_id))
        MsgManager::BroadcastToLua(
            "user:action_delay_purchase_successs",
            "uid:" + std::to_string(record.user_id) + ",gem_num:" + std::to_string(record.m_gem_num));
    if (record.m_transaction_id.empty()) {
        Track(
            "[IAP_TRACK][OnSvrPurchaseSucc] Recharge request success, but transactiong id is null or empty.");
    } else {
        Debug("[IAP_TRACK][OnSvrPurchaseSucc] Recharge request success, now to finish pending purchase.");
        FinishAtStore(record);
        DeleteRecords(record);
        state.last_failed.Delete(record.m_product_id);
    }
    EndRequest(record, is_delayed, true);
}

void OnSvrPurchaseFail(const IapPurchaseInfo& record, bool is_delayed, int32_t code) {
    PurchaseState& state = PurchaseState::Get();
    if (!is_delayed) {
        state.err_code = ERR_CODE::SERVER_PURCHASE_FAIL;
        state.svr_err_code = code;
    }
    const std::string details = ", product_id: " + record.m_product_id +
                                ",  error_code: " + std::to_string(code) +
                                ", store_type: " + std::to_string(record.m_store_type) +
                                " , store_id: " + std::to_string(record.m_store_id) +
                                ", project_id: " + std::to_string(record.m_project_id);
    const bool is_refused_subscription = is_delayed && IapManager::IsSubScriptProduct(record.m_product_id) &&
                                         code != static_cast<int32_t>(ERR_CODE::NET_ERROR) && code >= 0;
    if (is_refused_subscription || (code >= kFirstReceived && code <= kLastReceived)) {
        Track(Tag(is_delayed) + "Recharge request fail, product " +
              (is_refused_subscription ? "is subscribe" : "has been received") + ", finish pending purchase" +
              details);
        DeleteRecords(record);
        FinishAtStore(record);
        return EndRequest(record, is_delayed, true);
    }
    const std::string text = Tag(is_delayed) + "[OnSvrPurchaseFail] Recharge request fail" + details;
    Track(text);
    Behave(Tag(is_delayed) + text);
    EndRequest(record, is_delayed, false);
}

void OnTimeOut(const IapPurchaseInfo& record, bool is_delayed, const std::string& command) {
    PurchaseState& state = PurchaseState::Get();
    const std::string text = "[GemRecharge] Send recharge request timedout, cmd: " + command;
    Debug("[IAP_TRACK]" + text);
    Operate(Tag(is_delayed) + text);
    Behave(Tag(is_delayed) + "purchase svr timeout");
    if (!is_delayed) {
        state.err_code = ERR_CODE::SERVER_PURCHASE_FAIL;
        state.svr_err_code = -1;
    }
    EndRequest(record, is_delayed, false);
}

engine::Step AskServer(PurchaseRecord record, bool is_delayed) {
    PurchaseState& state = PurchaseState::Get();
    Debug("[IAP_TRACK][GemRecharge] Prepair to Send recharge request to server.");
    while (!BinDatabase::LoginOver())
        co_await engine::Seconds{0.2};
    state.is_processing = true;

    const std::string command = is_delayed ? "operate_gem_recharge" : "gem_recharge";
    auto request = std::make_shared<NetReq>(command, static_cast<int>(PackageType::CLIENT__COMMAND_REQ), 0);
    request->m_time_out = kRequestTimeOut;
    request->m_wait_time = kEarliestAnswer;
    request->AddJsonParam(Parameters(*record));
    if (!is_delayed) state.svr_err_code = -1;
    Track("[IAP_TRACK][GemRecharge] Send recharge request to server, cmd: " + command);
    NetSocketProtocol::AddRequest(request);

    const double deadline = engine::Time::RealSinceStart() + kPatience;
    while (!request->IsDone() && engine::Time::RealSinceStart() < deadline)
        co_await engine::NextFrame{};
    if (!request->IsDone())
        OnTimeOut(*record, is_delayed, command);
    else if (request->m_err_code != 0)
        OnSvrPurchaseFail(*record, is_delayed, request->m_err_code);
    else
        OnSvrPurchaseSucc(*record, is_delayed);
}

engine::Step GemRecharge(PurchaseRecord record, bool is_delayed) {
    try {
        co_await AskServer(record, is_delayed);
    } catch (...) {
        engine::LogCurrentException("recharge");
        EndRequest(*record, is_delayed, false);
    }
    PurchaseState& state = PurchaseState::Get();
    state.is_requesting = false;
    for (const IapTransaction& skipped : std::exchange(state.skipped, {}))
        Recharge::Confirm(skipped);
}

// During a purchase, a payment waits until the running recharge has ended.
void Skip(const IapTransaction& transaction) {
    PurchaseState& state = PurchaseState::Get();
    std::string text = std::string(kConfirm) + "Requesting recharge, skip.";
    if (state.transaction) text += " requesting transaction: " + state.transaction->ToString();
    Track(text + ", skip transaction: " + transaction.ToString());
    std::erase_if(state.skipped, [&](const IapTransaction& earlier) {
        return earlier.m_transaction_id == transaction.m_transaction_id;
    });
    state.skipped.push_back(transaction);
}

}  // namespace

void Recharge::Report(const IapTransaction& transaction) {
    PurchaseState& state = PurchaseState::Get();
    if (transaction.m_transaction_id == state.reported_id) return;
    state.reported_id = transaction.m_transaction_id;
    Confirm(transaction);
}

void Recharge::Confirm(const IapTransaction& transaction) {
    PurchaseState& state = PurchaseState::Get();
    if (!IapManager::m_iap_helper) return;
    Track(kConfirm + transaction.ToString());
    const bool is_normal = state.awaits_payment && state.normal_product == transaction.m_product_id;
    if (is_normal && state.current && state.IsSettled(transaction.m_transaction_id)) {
        // The store reports an old payment again. The purchase that is there now waits for its own.
        IapPurchaseInfo settled(transaction.m_product_id);
        settled.SetTransactionInfo(transaction);
        return IapManager::m_iap_helper->FinishPendingPurchase(settled);
    }
    if (is_normal) state.current = nullptr;  // paid: later failures at the store are not about it
    PutOnRecord(transaction);
    const bool is_subscription = IapManager::IsSubScriptProduct(transaction.m_product_id);
    if (!is_subscription && state.is_requesting && state.awaits_payment) return Skip(transaction);

    state.is_requesting = true;
    state.transaction = transaction;
    const PurchaseRecord begun = FindBegun(transaction);
    begun->SetTransactionInfo(transaction);
    state.begun.Save();
    if (is_normal) {
        state.awaits_payment = false;
        DelayedRecharges::Get().Hold(transaction.m_transaction_id);
    } else {
        DelayedRecharges::Get().Handle(transaction);
    }
    // With the payment's own offer: the product's record may be of a later purchase, even another player's.
    const auto record = std::make_shared<IapPurchaseInfo>(*state.awaiting.Find(transaction.m_transaction_id));
    record->SetTransactionInfo(transaction);
    IapManager::m_iap_helper->Run(GemRecharge(record, !is_normal));
}

}  // namespace game
