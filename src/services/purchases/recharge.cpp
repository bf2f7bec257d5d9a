/*
 * Takes a payment that the store reports through to its grant by the game server. Report drops an
 * immediate repeat and passes the rest to Confirm, which puts the payment on file, finds its
 * purchase and calls TakeUp. That starts the coroutine GemRecharge, where AskServer sends the
 * request and hands the outcome to the handler for success, failure or time-out; each ends with
 * EndRequest, which sets the next stage. All of them share PurchaseState, and the records are
 * saved before the request goes out, so an interrupted request leaves the payment on file.
 */
#include "services/purchases/recharge.h"

#include <set>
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

// This limit is set on the request itself. AskServer stops waiting sooner, after kPatience.
constexpr double kRequestTimeOut = 60;
constexpr double kPatience = 15;                                  // seconds
constexpr double kEarliestAnswer = 1;                             // seconds after the request
// Both ends belong to the range: 37100 and 37299 count as received, 37300 is an ordinary failure.
constexpr int32_t kFirstReceived = 37100, kLastReceived = 37299;  // the server holds this payment already
constexpr const char* kConfirm = "[IAP_TRACK][OnIapPurchaseAwaitingConfirm] ";
constexpr const char* kAddRecord = "[IAP_TRACK][CheckAndAddAwaitingConfirmIapPurchaseInfo] ";

std::string Tag(bool is_delayed) {
    return is_delayed ? "[IAP_TRACK] Delay " : "[IAP_TRACK] ";
}

std::string LastFailedCount() {
    return std::to_string(PurchaseState::Get().last_failed.Count());
}

// Keeps the payment in its file before anything else is done with it. Gives what was bought with it.
PurchaseRecord PutOnRecord(const IapTransaction& transaction) {
    PurchaseState& state = PurchaseState::Get();
    const std::string& product = transaction.m_product_id;
    const PurchaseRecord known = state.awaiting.Find(transaction.m_transaction_id);
    // A payment reported again keeps the offer that was noted the first time, whatever has been
    // begun for the product since.
    if (known && known->m_product_id == product) return known;
    // The sources in order: the last failed record if it carries this transaction id, the begun
    // record, the last failed record whatever its id, and finally a bare record that knows only
    // the product.
    PurchaseRecord source = state.last_failed.Find(product);
    const std::string& id = transaction.m_transaction_id;
    // What was begun since this very payment failed at the server may be another player's.
    if (!source || id.empty() || source->m_transaction_id != id) source = state.begun.Find(product);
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
    // A copy, because the transaction info set below must not end up in the record it was taken
    // from.
    auto record =
        source ? std::make_shared<IapPurchaseInfo>(*source) : std::make_shared<IapPurchaseInfo>(product);
    record->SetTransactionInfo(transaction);
    state.awaiting.Set(transaction.m_transaction_id, record);
    // Confirm sends nothing before this has returned, so the payment is on file even if the
    // program ends during the request.
    state.awaiting.Save();
    return record;
}

// The product's record; without one, a copy of what the payment was for, which serves when the other files
// are lost.
PurchaseRecord FindBegun(const IapPurchaseInfo& paid) {
    PurchaseState& state = PurchaseState::Get();
    const std::string& product = paid.m_product_id;
    // This is the stored record itself, not a copy, so what TakeUp sets on it is what gets saved.
    if (PurchaseRecord begun = state.begun.Find(product)) return begun;
    Track(kConfirm + ("Found purchased product, but no local record, product_id: " + product));
    Track(std::string(kConfirm) + "Try last failed record");
    if (state.last_failed.Find(product))
        Track(kConfirm + ("Found purchased product in last failed record, product_id: " + product));
    else
        Track("[IAP_TRACK] Did not find product, Last failed iap count: " + LastFailedCount());
    const auto record = std::make_shared<IapPurchaseInfo>(paid);
    // Not saved here: TakeUp first adds the transaction info and then saves the file.
    state.begun.Set(product, record);
    return record;
}

std::string Parameters(const IapPurchaseInfo& record) {
    JSONObject info(JSONObject::Type::OBJECT);
    info.AddField("gems", record.m_gem_num);
    info.AddField("store_type", record.m_store_type);
    info.AddField("store_id", record.m_store_id);
    info.AddField("pid", record.m_project_id);
    // The recorded user gets the goods, even if someone else is logged in by now. A record without
    // a positive user id goes to the current one.
    info.AddField("need_operate_gem_recharge_uid",
                  record.user_id > 0 ? record.user_id : int64_t{BinDatabase::UserId()});
    if (!record.m_extra_json.empty()) info.AddField("extra", JSONObject(record.m_extra_json));
    const JSONObject custom(record.m_custom_param, false);
    // Custom text that doesn't parse to an object is left out, as there would be no fields to
    // merge.
    if (JSONObject::IsObject(custom)) info.AddTotalField(custom);
    // Zero is a level and is sent; a negative number means that none is known.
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

// Payments for consumables that are settled. These survive a reload: the store's answer to a purchase may
// come after it, and isn't the answer to the next one.
std::set<std::string>& Settled() {
    // Never deleted, so no destructor at exit can take the set away from a late caller.
    static auto* s_settled = new std::set<std::string>;
    return *s_settled;
}

void EndRequest(const PurchasePtr& purchase, bool is_settled) {
    PurchaseState::Shop& shop = PurchaseState::Get().shop;
    // Report only finishes at the store what is in this set. A subscription comes with every start
    // and has to reach the server again, so it stays out.
    if (is_settled && !IapManager::IsSubScriptProduct(purchase->payment.m_product_id))
        Settled().insert(purchase->payment.m_transaction_id);
    // The argument must not be shop.normal itself or an element of shop.paid: this line or the
    // erase below would change it while it is in use. The callers pass the coroutine's own
    // pointer.
    if (shop.normal == purchase) shop.normal = nullptr;
    // After a failure a delayed purchase returns to Paid and can be taken up again. Another one is
    // dropped and leaves the list, so if its payment is reported later, PaidWith makes a delayed
    // purchase of it.
    purchase->MoveTo(is_settled             ? Purchase::Stage::Settled
                     : purchase->is_delayed ? Purchase::Stage::Paid
                                            : Purchase::Stage::Dropped);
    if (purchase->At() == Purchase::Stage::Dropped) std::erase(shop.paid, purchase);
}

void FinishAtStore(const IapPurchaseInfo& record) {
    if (IapManager::m_iap_helper) IapManager::m_iap_helper->FinishPendingPurchase(record);
}

void DeleteRecords(const IapPurchaseInfo& record) {
    PurchaseState& state = PurchaseState::Get();
    // The product may have been bought again since: that purchase's record stays.
    const PurchaseRecord begun = state.begun.Find(record.m_product_id);
    // The ids are equal because TakeUp wrote this payment's id into the begun record. If the
    // product was begun anew, the id differs and only the awaiting entry goes.
    if (begun && begun->m_transaction_id == record.m_transaction_id) state.begun.Delete(record.m_product_id);
    state.awaiting.Delete(record.m_transaction_id);
}

void TrackGrant(const IapPurchaseInfo& record) {
    // While this table exists, none of the revenue reports below is sent.
    if (BinDatabase::GetTable("svr_gem_recharge_by_sandbox_flag")) return Debug("沙盒账号，无需上报。");
    const float price = IapManager::RealGemsToPrice(record.m_gem_num);
    IapManager::TrackPurchase(record.m_gem_num);
    FlurryStat::LogPurchase(price, "USD", {{"gems", record.m_gem_num}});
    AdjustUtil::TrackRevenueAction(record.m_gem_num, price, "USD", record);
    Debug("上报成功！");
}

void OnSvrPurchaseSucc(const PurchasePtr& purchase) {
    PurchaseState& state = PurchaseState::Get();
    const IapPurchaseInfo& record = *purchase->record;
    // Has to be read before EndRequest, which clears shop.normal; after that the player's own
    // purchase would look delayed.
    const bool is_delayed = !state.IsNormal(purchase);
    // The error codes belong to the normal purchase. A delayed one that ends in the meantime must
    // not overwrite them.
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
    // For user 42 and 300 gems the text is "uid:42,gem_num:300". Subscriptions are left out, so
    // their repeated grants aren't announced.
    if (is_delayed && !IapManager::IsSubScriptProduct(record.m_product_id))
        MsgManager::BroadcastToLua(
            "user:action_delay_purchase_successs",
            "uid:" + std::to_string(record.user_id) + ",gem_num:" + std::to_string(record.m_gem_num));
    // Without an id the payment can't be matched to a store entry or to a record, so both are left
    // as they are. The purchase still ends as settled.
    if (record.m_transaction_id.empty()) {
        Track(
            "[IAP_TRACK][OnSvrPurchaseSucc] Recharge request success, but transactiong id is null or empty.");
    } else {
        Debug("[IAP_TRACK][OnSvrPurchaseSucc] Recharge request success, now to finish pending purchase.");
        FinishAtStore(record);
        DeleteRecords(record);
        // Of consumables another offer may still be paid for. A subscription is reported at every start, and
        // what is left here would claim it.
        const PurchaseRecord failed = state.last_failed.Find(record.m_product_id);
        // With a failed offer of project 12 and a grant for project 15 of the same product, the
        // failed one stays. It goes if both the user and the project agree.
        const bool is_this =
            failed && failed->user_id == record.user_id && failed->m_project_id == record.m_project_id;
        if (is_this || IapManager::IsSubScriptProduct(record.m_product_id))
            state.last_failed.Delete(record.m_product_id);
    }
    EndRequest(purchase, true);
}

void OnSvrPurchaseFail(const PurchasePtr& purchase, int32_t code) {
    PurchaseState& state = PurchaseState::Get();
    const IapPurchaseInfo& record = *purchase->record;
    const bool is_delayed = !state.IsNormal(purchase);
    if (!is_delayed) {
        state.err_code = ERR_CODE::SERVER_PURCHASE_FAIL;
        state.svr_err_code = code;
    }
    const std::string details = ", product_id: " + record.m_product_id +
                                ",  error_code: " + std::to_string(code) +
                                ", store_type: " + std::to_string(record.m_store_type) +
                                " , store_id: " + std::to_string(record.m_store_id) +
                                ", project_id: " + std::to_string(record.m_project_id);
    // NET_ERROR and negative codes don't count as a refusal by the server, so the subscription
    // stays on record for another try.
    const bool is_refused_subscription = is_delayed && IapManager::IsSubScriptProduct(record.m_product_id) &&
                                         code != static_cast<int32_t>(ERR_CODE::NET_ERROR) && code >= 0;
    // Code 37150 settles any payment, since asking again would bring nothing new. Outside that
    // range only a refused delayed subscription is settled; a consumable falls through to the end
    // and keeps its records.
    if (is_refused_subscription || (code >= kFirstReceived && code <= kLastReceived)) {
        Track(Tag(is_delayed) + "Recharge request fail, product " +
              (is_refused_subscription ? "is subscribe" : "has been received") + ", finish pending purchase" +
              details);
        DeleteRecords(record);
        FinishAtStore(record);
        return EndRequest(purchase, true);
    }
    const std::string text = Tag(is_delayed) + "[OnSvrPurchaseFail] Recharge request fail" + details;
    Track(text);
    Behave(Tag(is_delayed) + text);
    // The awaiting record is still there, so the payment can be confirmed again.
    EndRequest(purchase, false);
}

// A time-out doesn't tell whether the server has granted the payment, so the records stay. If a
// later request is answered with a code for a received payment, OnSvrPurchaseFail settles it then.
void OnTimeOut(const PurchasePtr& purchase, const std::string& command) {
    PurchaseState& state = PurchaseState::Get();
    const bool is_delayed = !state.IsNormal(purchase);
    const std::string text = "[GemRecharge] Send recharge request timedout, cmd: " + command;
    Debug("[IAP_TRACK]" + text);
    Operate(Tag(is_delayed) + text);
    Behave(Tag(is_delayed) + "purchase svr timeout");
    if (!is_delayed) {
        state.err_code = ERR_CODE::SERVER_PURCHASE_FAIL;
        state.svr_err_code = -1;
    }
    EndRequest(purchase, false);
}

// The pointer is taken by value because the coroutine runs on after its caller has returned, and a
// reference could dangle.
engine::Step AskServer(PurchasePtr purchase) {
    PurchaseState& state = PurchaseState::Get();
    Debug("[IAP_TRACK][GemRecharge] Prepair to Send recharge request to server.");
    // There is no limit to this wait. The purchase remains TakenUp meanwhile, which keeps Confirm
    // from starting a second request for it.
    while (!BinDatabase::LoginOver())
        co_await engine::RealSeconds{0.2};
    purchase->MoveTo(Purchase::Stage::AtServer);

    // Asked only after the login, as PaidWith may have made a delayed purchase the normal one
    // during the wait. The command depends on it.
    const bool is_normal = state.IsNormal(purchase);
    const std::string command = is_normal ? "gem_recharge" : "operate_gem_recharge";
    auto request = std::make_shared<NetReq>(command, static_cast<int>(PackageType::CLIENT__COMMAND_REQ), 0);
    request->m_time_out = kRequestTimeOut;
    request->m_wait_time = kEarliestAnswer;
    request->AddJsonParam(Parameters(*purchase->record));
    // Stands until an answer comes, so that a code from an earlier purchase isn't taken for this
    // one's.
    if (is_normal) state.svr_err_code = -1;
    Track("[IAP_TRACK][GemRecharge] Send recharge request to server, cmd: " + command);
    NetSocketProtocol::AddRequest(request);

    const double deadline = engine::Time::OutsideSeconds() + kPatience;
    // Checks once more after the time-out: the answer may have come while the device slept.
    for (bool is_over = false; !request->IsDone() && !is_over;) {
        // If the device sleeps from second 3 to second 40, the first check on waking sets is_over,
        // but one more frame passes before IsDone is read for the last time. An answer delivered
        // in that frame still counts.
        is_over = engine::Time::OutsideSeconds() >= deadline;
        co_await engine::NextFrame{};
    }
    if (!request->IsDone())
        OnTimeOut(purchase, command);
    else if (request->m_err_code != 0)
        OnSvrPurchaseFail(purchase, request->m_err_code);
    else
        OnSvrPurchaseSucc(purchase);
}

// Declared ahead because the two call each other: TakeUp starts GemRecharge, which takes up the
// next purchase when it ends.
void TakeUp(const PurchasePtr& purchase);

engine::Step GemRecharge(PurchasePtr purchase) {
    try {
        co_await AskServer(purchase);
    } catch (...) {
        engine::LogCurrentException("recharge");
        // If a handler threw after EndRequest, the purchase has already left AtServer. Ending it
        // again as failed would undo its settled stage.
        if (purchase->At() == Purchase::Stage::AtServer) EndRequest(purchase, false);
    }
    // The player's own payment may have waited for this.
    const PurchaseState& state = PurchaseState::Get();
    // Confirm leaves a payment at Paid while another purchase is running, and this is where it
    // gets its turn. The catch above lets this line be reached after an error too.
    if (state.IsNormalAt(Purchase::Stage::Paid)) TakeUp(state.shop.normal);
}

void TakeUp(const PurchasePtr& purchase) {
    // The stage changes first, so that FindTakenUp and IsTakenUp already see this purchase when
    // the coroutine starts.
    purchase->MoveTo(Purchase::Stage::TakenUp);
    const PurchaseRecord begun = FindBegun(*purchase->record);
    // DeleteRecords later compares this id to tell whether the begun record still belongs to the
    // payment.
    begun->SetTransactionInfo(purchase->payment);
    PurchaseState::Get().begun.Save();
    IapManager::m_iap_helper->Run(GemRecharge(purchase));
}

// The purchase that a payment is for. One that waits at the store takes the next payment for its product.
PurchasePtr PaidWith(const IapTransaction& payment, PurchaseRecord record) {
    PurchaseState& state = PurchaseState::Get();
    PurchasePtr& normal = state.shop.normal;
    // Must be settled before anything below changes normal or its stage.
    const bool is_waited_for =
        state.IsNormalAt(Purchase::Stage::AtStore) && normal->record->m_product_id == payment.m_product_id;
    PurchasePtr purchase = state.FindPaid(payment.m_transaction_id);
    if (!purchase) {
        purchase = is_waited_for ? normal : std::make_shared<Purchase>(record, payment, true);
        state.shop.paid.push_back(purchase);
    }
    if (is_waited_for) {
        // Say the normal purchase waits for a product and payment T1 for it arrives. If T1 is new,
        // the waiting purchase becomes its purchase and moves to Paid. If T1 is already listed as
        // a delayed purchase, the waiting one is dropped and the listed one becomes normal.
        normal->MoveTo(purchase == normal ? Purchase::Stage::Paid : Purchase::Stage::Dropped);
        normal = purchase;
    }
    // A running request still reads its record and payment, so they are replaced only before the
    // purchase is taken up.
    if (!purchase->IsTakenUp()) {
        purchase->record = std::move(record);
        purchase->payment = payment;
    }
    return purchase;
}

}  // namespace

void Recharge::Report(const IapTransaction& transaction) {
    PurchaseState::Shop& shop = PurchaseState::Get().shop;
    // Compares with the last id only: of T1, T1, T2, T1 the second is dropped and the fourth gets
    // through. Settled and the search in Confirm deal with that one.
    if (transaction.m_transaction_id == shop.reported_id) return;
    shop.reported_id = transaction.m_transaction_id;
    if (!shop.reported_id.empty()) shop.reported.insert(shop.reported_id);
    if (!Settled().contains(transaction.m_transaction_id)) return Confirm(transaction);
    // The goods were granted before, so the store is only told again, without a request to the
    // server. The product and the transaction are all there is to tell.
    IapPurchaseInfo delivered(transaction.m_product_id);
    delivered.SetTransactionInfo(transaction);
    FinishAtStore(delivered);
}

void Recharge::Confirm(const IapTransaction& transaction) {
    const PurchaseState& state = PurchaseState::Get();
    // Without the helper nothing is put on record either, because nothing could run the request.
    if (!IapManager::m_iap_helper) return;
    Track(kConfirm + transaction.ToString());
    const PurchasePtr known = state.FindPaid(transaction.m_transaction_id);
    // The store hasn't heard yet that the goods are delivered.
    if (known && known->At() == Purchase::Stage::Settled)
        return IapManager::m_iap_helper->FinishPendingPurchase(*known->record);

    // With the payment's own offer: the product's record may be of a later purchase, even another player's.
    const auto record = std::make_shared<IapPurchaseInfo>(*PutOnRecord(transaction));
    record->SetTransactionInfo(transaction);
    const PurchasePtr purchase = PaidWith(transaction, record);
    if (purchase->IsTakenUp()) return;  // asked for already

    // This can't be the purchase at hand, as the line above has returned if that one was taken up.
    const PurchasePtr running = state.FindTakenUp();
    // Read after PaidWith, which may just have moved the normal purchase from AtStore to Paid.
    const bool is_normal_next =
        state.IsNormalAt(Purchase::Stage::AtStore) || state.IsNormalAt(Purchase::Stage::Paid);
    // Requests may overlap, except that a consumable holds back while another runs and the normal
    // purchase is still to come. What is skipped stays at Paid; if it is the normal one,
    // GemRecharge takes it up at its end.
    if (running && is_normal_next && !IapManager::IsSubScriptProduct(transaction.m_product_id))
        return Track(std::string(kConfirm) + "Requesting recharge, skip. requesting transaction: " +
                     running->payment.ToString() + ", skip transaction: " + transaction.ToString());
    TakeUp(purchase);
}

}  // namespace game
