/*
 * Runs the life of a purchase between the scripts, the store helper and the saved records. Init
 * adds the helper, wires its callbacks and starts the store once the record files are read. A
 * purchase is written to the begun records, sent to the store, and then either handed to Recharge
 * when paid or moved to the failed offers when refused. Shared state lives in PurchaseState:
 * shop.normal is the current purchase, and begun, last_failed and awaiting survive a restart.
 * Offers are saved in their new place before they leave the old one, so that a late payment can
 * still be matched.
 */
#include "services/purchases/iap_manager.h"

#include <algorithm>
#include <utility>

#include "core/bus/manager.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "platform/engine/scene.h"
#include "platform/script/script_state.h"
#include "platform/system/clock.h"
#include "services/analytics/flurry_stat.h"
#include "services/analytics/mat_event.h"
#include "services/purchases/delayed_recharges.h"
#include "services/purchases/purchase_log.h"
#include "services/purchases/purchase_state.h"
#include "services/purchases/recharge.h"

namespace game {
namespace {

using namespace PurchaseLog;

// The pauses and limits here are seconds of real time.
constexpr double kInitPatience = 15;
constexpr double kProductListPause = 5;
constexpr double kReadPause = 1;
constexpr double kReadPatience = 30;  // for a record file
constexpr int32_t kNoRecord = 37100;  // a retry found nothing that was paid

// Null before Init, after UnInit, and when no store key is set, so callers test it first.
IIapHelper* Store() {
    return IapManager::m_iap_helper.Get();
}

// Steps run on the helper. Without one the caller gets an empty handle, and the step isn't run.
std::shared_ptr<RunningStep> Start(engine::Step step) {
    return std::make_shared<RunningStep>(Store() ? Store()->Run(std::move(step)) : engine::StepHandle());
}

void SetError(ERR_CODE code) {
    PurchaseState::Get().err_code = code;
}

// --- the product list ------------------------------------------------------------------------------------

engine::Step RequestProductListLater() {
    co_await engine::RealSeconds{kProductListPause};
    // Cleared before the request, so that if this one fails too, the next try can be scheduled.
    PurchaseState::Get().shop.needs_product_list = false;
    if (Store()) Store()->RequestProductList();
}

void OnProductListFailed() {
    SetError(ERR_CODE::APPLE_NOT_INIT);
    bool& is_asked_again = PurchaseState::Get().shop.needs_product_list;
    // At most one retry waits at a time: two failures within the pause lead to a single request.
    // The store is tested first, so the flag isn't left set with no step to clear it.
    if (!Store() || std::exchange(is_asked_again, true)) return;
    Store()->Run(RequestProductListLater());
}

// Tells what a payment was for that the store reports late. An offer that can't be charged any more only
// fills an empty place: the one that is there may be another player's, and may still be charged. The store
// can't charge for a subscription again that it has reported as paid.
void KeepOffer(const PurchaseRecord& record, bool may_be_charged) {
    PurchaseState& state = PurchaseState::Get();
    const std::string& product = record->m_product_id;
    const PurchaseRecord before = state.last_failed.Find(product);
    const bool is_owned = before && IapManager::IsSubScriptProduct(product) &&
                          state.shop.reported.contains(before->m_transaction_id);
    // With no earlier offer for the product, the new one is stored in any case. With one, it is
    // replaced only if the new purchase may be charged and the earlier one isn't a subscription
    // already reported as paid. A cancelled purchase thus leaves an earlier offer alone.
    if (!before || (may_be_charged && !is_owned)) state.last_failed.Set(product, record);
}

// The purchase under way has records of its own, and the clean-up of earlier runs must leave them
// alone.
bool IsOfNormal(const std::string& product) {
    const PurchasePtr& normal = PurchaseState::Get().shop.normal;
    return normal && normal->record->m_product_id == product;
}

// A purchase begun in an earlier run and never paid only keeps its offer for the product's next payment.
void MoveBegunToLastFailed() {
    PurchaseState& state = PurchaseState::Get();
    if (state.begun.IsEmpty()) return;
    for (const auto& [product, record] : state.begun.All()) {
        if (IsOfNormal(product)) continue;
        // A payment on record has its own offer there. A subscription's is needed again at later starts.
        const bool is_paid =
            state.awaiting.Find(record->m_transaction_id) && !IapManager::IsSubScriptProduct(product);
        // A paid pack's offer only fills an empty place, while an unpaid one, or any
        // subscription's, may replace an older offer.
        KeepOffer(record, !is_paid);
        state.begun.Remove(product);
    }
    // Until the offers are safe in their new file, they stay in the old one.
    if (state.last_failed.Save()) state.begun.Save();
}

void DropInvalidPayments() {
    PurchaseState& state = PurchaseState::Get();
    const auto payments = state.awaiting.All();
    bool is_changed = false;
    // The loop runs over its own copy of the list, since entries are removed on the way. The file
    // is written once at the end, and only if something was dropped.
    for (auto payment = payments.rbegin(); payment != payments.rend(); ++payment) {
        const auto& [id, record] = *payment;
        if (!PurchaseRecords::IsInvalid(id, record->m_receipt)) continue;
        Operate("[IAP_TRACK][OnIapRequireProductListSucc] transaction_id or receipt is null,transaction_id " +
                MaskedToken(id) + ",product id:" + record->m_product_id + "receipt:" +
                MaskedToken(record->m_receipt) + ", project_id: " + std::to_string(record->m_project_id));
        state.awaiting.Remove(id);
        is_changed = true;
    }
    if (is_changed) state.awaiting.Save();
}

// Takes up what earlier runs have left. The list may come twice, the second time during a purchase, which is
// not touched.
void OnProductListReady() {
    if (!Store()) return;
    // The begun offers are moved while the awaiting payments are still complete, because the move
    // looks up there what was paid. Only then are invalid payments dropped, so that none of them
    // is queued for a delayed recharge.
    DelayedRecharges::Start(*Store());
    MoveBegunToLastFailed();
    DropInvalidPayments();
    for (const auto& [id, record] : PurchaseState::Get().awaiting.All()) {
        if (IsOfNormal(record->m_product_id)) continue;
        const std::string shown = MaskedToken(id);
        // Payments that the store has reported itself are refused by Add, so they aren't handled
        // twice.
        if (DelayedRecharges::Add(record))
            Track(
                "[IAP_TRACK] AwaitingConfirmIapRecord  add to  delay_recharge_product_dict transaction_id " +
                shown + " product id:" + record->m_product_id);
        else
            Track(
                "[IAP_TRACK] AwaitingConfirmIapRecord already been triggered By SDK,it wouldn't add to  "
                "delay_recharge_product_dict transaction_id " +
                shown);
    }
}

// --- a purchase that the store refuses -------------------------------------------------------------------

void GiveUpCurrent(ERR_CODE code, const std::function<void(const std::string& product)>& tell) {
    PurchaseState& state = PurchaseState::Get();
    // Once it is paid, failures at the store are not about it.
    if (!state.IsNormalAt(Purchase::Stage::AtStore)) return;
    const PurchasePtr purchase = std::exchange(state.shop.normal, nullptr);
    purchase->MoveTo(Purchase::Stage::Dropped);
    state.err_code = code;
    const std::string& product = purchase->record->m_product_id;
    tell(product);
    FlurryStat::TrackFacebookEvent(NameOf(MATEvent::PurchaseCancelled), std::nullopt);
    // KeepOffer gets a new copy, so comparing pointers below shows whether this very offer was
    // kept or an earlier one stayed.
    const auto offer = std::make_shared<IapPurchaseInfo>(*purchase->record);
    // Without a helper nobody can rule out a charge, so it is assumed.
    const bool may_be_charged = !Store() || Store()->MayBeCharged();
    KeepOffer(offer, may_be_charged);
    const bool is_kept = state.last_failed.Find(product) == offer, is_saved = state.last_failed.Save();
    // The begun record is deleted for good when the offer is safe in its new file, or when it
    // wasn't kept and can't be charged. A kept offer whose file couldn't be written goes on to the
    // line below instead, as does a chargeable one that had to give way to an owned subscription.
    if (is_kept ? is_saved : !may_be_charged) return state.begun.Delete(product);
    // The file of those begun still has the offer. In memory, it would stand in the way of the next purchase.
    state.begun.Remove(product);
}

void OnStoreFailed(const std::string& why) {
    GiveUpCurrent(ERR_CODE::APPLE_PURCHASE_FAIL, [&](const std::string& product) {
        Operate("[IAP_TRACK] Purchase iap failed: " + why);
        Operate("[IAP_TRACK] Purchase iap failed: " + product);
        Behave("[IAP_TRACK] Purchase iap failed: " + why);
        Debug("[IAP_TRACK][OnIapPurchaseFail] Purchase iap failed: " + why);
    });
}

void OnCancelled() {
    GiveUpCurrent(ERR_CODE::APPLE_PURCHASE_CANCEL, [](const std::string& product) {
        Operate("[IAP_TRACK] Purchase iap canceled: " + product);
        Behave("[IAP_TRACK] Purchase iap canceled");
        Debug("[IAP_TRACK][OnIapPurchaseCancel] Purchase iap canceled");
    });
}

void OnStoreError() {
    GiveUpCurrent(ERR_CODE::APPLE_PURCHASE_FAIL,
                  [](const std::string& product) { Operate("[IAP_TRACK] Purchase iap error: " + product); });
}

// --- a purchase ------------------------------------------------------------------------------------------

ERR_CODE Obstacle(const std::string& product_id, bool retry) {
    const PurchaseState& state = PurchaseState::Get();
    if (!IapManager::IsProductListValid()) return ERR_CODE::APPLE_NOT_INIT;
    const auto awaiting = state.awaiting.All();
    const bool is_pending = Store()->HasUnFinishedTransaction() || !state.begun.IsEmpty() ||
                            std::any_of(awaiting.begin(), awaiting.end(), [&](const auto& payment) {
                                return payment.second->m_product_id == product_id;
                            });
    return state.IsProcessing() || (!retry && is_pending) ? ERR_CODE::EXIST_UNFINISHED_PURCHASE
                                                          : ERR_CODE::SUCCESS;
}

// Sends a recorded payment to the server again without asking the store, provided that it belongs
// to the current player.
void AskServerAgain(const IapOffer& offer, const std::string& tail) {
    PurchaseState& state = PurchaseState::Get();
    const std::string tag = "[IAP_TRACK][RETRY] ";
    Track(tag + "Start Retry PurchaseProcess, product_id:" + tail);
    const PurchaseRecord begun = state.begun.Find(offer.product_id);
    // Who has paid stands beside the payment.
    const PurchaseRecord paid = begun ? state.awaiting.Find(begun->m_transaction_id) : nullptr;
    if (begun && (paid ? paid : begun)->IsOfPlayer()) {
        Track(tag + "Transaction is null but has recorded purchase, product_id:" + tail);
        const IapTransaction payment = begun->Transaction();
        PurchasePtr& normal = state.shop.normal;
        // A payment that is already being tracked is used again, so that it doesn't get a second
        // Purchase. It is put into the slot before Confirm, where the waiting step looks for it.
        normal = state.FindPaid(payment.m_transaction_id);
        if (!normal) normal = state.shop.paid.emplace_back(std::make_shared<Purchase>(begun, payment, false));
        return Recharge::Confirm(payment);
    }
    Track(tag + "No recorded purchase info, product_id, product_id:" + tail);
    // The client's own error code stays at the value that Begin has set; only the server's code
    // tells that there was nothing to retry.
    state.svr_err_code = kNoRecord;
}

// The record must be on disk before the store is asked, because the payment may be reported only
// after a restart.
void AskStore(const IapOffer& offer, const std::string& tail) {
    PurchaseState& state = PurchaseState::Get();
    // A missing product only brings a warning; the store still gets the request and decides.
    if (!IapManager::HasProduct(offer.product_id))
        engine::ScriptState::Warn("the store has no product \"" + offer.product_id + "\"");
    Track("[IAP_TRACK] Start Normal PurchaseProcess, product_id:" + tail);
    const auto record = std::make_shared<IapPurchaseInfo>(offer);
    Track("[IAP_TRACK] Save purchase info, product_id: " + record->m_product_id);
    // If the file of failed purchases couldn't be written lately, the offer of one is still in the file of
    // those begun, which is about to be written without it.
    if (!state.last_failed.IsEmpty()) state.last_failed.Save();
    state.begun.Set(record->m_product_id, record);
    if (!state.begun.Save()) {
        // After a restart nobody would know who has paid, and for what.
        state.begun.Remove(record->m_product_id);
        state.err_code = ERR_CODE::APPLE_PURCHASE_FAIL;
        return;
    }
    // The slot is filled before the store is called, because failures are ignored unless a
    // purchase is there at the store stage.
    state.shop.normal = std::make_shared<Purchase>(record);
    Store()->Purchase(*record);
}

// False when it can't begin.
bool Begin(IapOffer offer, bool retry) {
    PurchaseState& state = PurchaseState::Get();
    if (const ERR_CODE obstacle = Obstacle(offer.product_id, retry); obstacle != ERR_CODE::SUCCESS) {
        state.err_code = obstacle;
        if (obstacle == ERR_CODE::APPLE_NOT_INIT)
            engine::ScriptState::Warn(
                "the store has no list of products yet: wait for IapManager.IsProductListValid");
        return false;
    }
    // From here on the id is the back end's: with environment 1, "30days" is sold and recorded as
    // "1030days". The offer is a copy, so the caller's id stays as it was.
    offer.product_id = IapManager::GetEnvProductId(offer.product_id);
    // Set before the work starts, so that a more exact code from the steps below isn't
    // overwritten.
    state.err_code = ERR_CODE::SERVER_PURCHASE_FAIL;
    const std::string tail = offer.product_id + ", store_type:" + std::to_string(offer.store_type) +
                             ", store_id:" + std::to_string(offer.store_id) +
                             " project_id:" + std::to_string(offer.project_id);
    retry ? AskServerAgain(offer, tail) : AskStore(offer, tail);
    return true;
}

// Looks twice a second until nothing is in process and the slot is empty, then waits another half
// second before the caller goes on.
engine::Step WaitForPurchase() {
    while (IapManager::IsPurchaseProcessing() || IapManager::IsNormalProcessing())
        co_await engine::RealSeconds{0.5};
    co_await engine::RealSeconds{0.5};
}

// Running out of time stops nothing: the store goes on starting, and only the caller gets the
// error. Reading the records counts as initialising and may take up to 30 seconds, so the 15
// seconds here can end first.
engine::Step WaitForInit() {
    const double deadline = engine::Time::RealSinceStart() + kInitPatience;
    while (IapManager::IsIniting() && engine::Time::RealSinceStart() < deadline)
        co_await engine::RealSeconds{0.1};
    if (!Store() || !Store()->HasInited()) SetError(ERR_CODE::APPLE_NOT_INIT);
}

// Starts the store once the records are read. A file that stays unreadable is given up, or there would never
// be a shop again.
engine::Step StartWithRecords() {
    PurchaseState& state = PurchaseState::Get();
    const double deadline = engine::Time::RealSinceStart() + kReadPatience;
    // While this is set InitHelper refuses to start, so no old payment can arrive before its offer
    // can be looked up.
    state.shop.needs_records = true;
    std::vector<PurchaseRecords*> unread{&state.begun, &state.last_failed, &state.awaiting};
    while (true) {
        // A file that has been read leaves the list, so only the others are tried again, once a
        // second. If all can be read at once, there is no wait.
        std::erase_if(unread, [](PurchaseRecords* records) { return records->Load(); });
        if (unread.empty() || engine::Time::RealSinceStart() >= deadline) break;
        co_await engine::RealSeconds{kReadPause};
    }
    for (const PurchaseRecords* records : unread)
        records->SetAside();
    // Must come before InitHelper, which would otherwise skip the start.
    state.shop.needs_records = false;
    Debug("[IAP_TRACK] Last failed iap count: " + std::to_string(state.last_failed.Count()));
    if (Store()) Store()->InitHelper();
}

}  // namespace

// Without a store key there is no helper, and the other functions then answer as if the shop were
// empty. All callbacks are set before the start step runs, so no early event is lost.
void IapManager::Init() {
    if (Const::Setting(setting::kStorePublicKey).empty()) return;
    UnInit();  // a start of the game that failed is begun again
    Debug("[IAP_TRACK][Init]");
    m_iap_helper = Manager::Helper().Add<AndroidIapHelper>();
    IIapHelper& store = *m_iap_helper;
    store.m_IapRequireProductListSuccCallback = &OnProductListReady;
    store.m_IapRequireProductListFailCallback = &OnProductListFailed;
    store.m_IapPurchaseAwaitingConfirmCallback = &Recharge::Report;
    store.m_IapPurchaseSuccCallback = [](const IapTransaction&) {};  // scripts may wrap each of them
    store.m_IapPurchaseFailCallback = &OnStoreFailed;
    store.m_IapPurchaseCancelCallback = &OnCancelled;
    store.m_IapPurchaseErrorCallback = &OnStoreError;
    store.Run(StartWithRecords());
}

void IapManager::UnInit() {
    OnTrackPurchase = nullptr;
    // Emptied before the helper is stopped: the failure that UnInitHelper reports for an open
    // purchase then finds no current one and changes no records. The begun record stays, and is
    // moved when the product list next arrives.
    PurchaseState::Get().shop = {};
    engine::SceneObject* helper = Manager::GetManagerObj();
    if (auto* store = helper ? helper->Get<IIapHelper>() : nullptr) {
        store->UnInitHelper();
        engine::Scene::DestroyNow(store);
    }
    m_iap_helper = nullptr;
}

// Starts without waiting. The error set here isn't cleared by the arrival of the product list, so
// IsProductListValid is the way to ask for that.
void IapManager::AsyncInit() {
    Debug("[IAP_TRACK][AsyncInit]");
    SetError(ERR_CODE::APPLE_NOT_INIT);
    if (Store()) Store()->InitHelper();
}

std::shared_ptr<RunningStep> IapManager::SyncInit() {
    if (!Store()) {
        SetError(ERR_CODE::APPLE_NOT_INIT);
        return std::make_shared<RunningStep>(engine::StepHandle());
    }
    Debug("[IAP_TRACK][SyncInit]");
    // Success is assumed at first; a failed product list or the end of the wait replaces it.
    SetError(ERR_CODE::SUCCESS);
    Store()->InitHelper();
    return Start(WaitForInit());
}

void IapManager::AsyncPurchase(const IapOffer& offer, bool retry) {
    Begin(offer, retry);
}

// The caller can wait on the result. If the purchase can't begin, the handle is empty and
// GetLastErrorCode has the reason.
std::shared_ptr<RunningStep> IapManager::SyncPurchase(const IapOffer& offer, bool retry) {
    return Begin(offer, retry) ? Start(WaitForPurchase())
                               : std::make_shared<RunningStep>(engine::StepHandle());
}

bool IapManager::IsPurchaseProcessing() {
    return PurchaseState::Get().IsProcessing();
}
bool IapManager::IsNormalProcessing() {
    return PurchaseState::Get().shop.normal != nullptr;
}
int32_t IapManager::GetLastErrorCode() {
    return static_cast<int32_t>(PurchaseState::Get().err_code);
}
// The server's code, or 37100 when a retry found no recorded payment of this player.
int32_t IapManager::GetFailedErrorCode() {
    return PurchaseState::Get().svr_err_code;
}

// Consumes the packs from the last inventory answer and forgets the begun and failed offers, in
// memory and on disk. Awaiting payments are left as they are.
void IapManager::ClearAllPendingPurchases() {
    if (!Store()) return;
    Store()->FinishAllPendingPurchases();
    PurchaseState& state = PurchaseState::Get();
    for (PurchaseRecords* records : {&state.begun, &state.last_failed}) {
        records->Clear();
        records->Save();
    }
}

bool IapManager::IsIniting() {
    // Reading the records counts too, because the helper hasn't begun its own start by then.
    return Store() && (Store()->IsIniting() || PurchaseState::Get().shop.needs_records);
}
bool IapManager::IsProductListValid() {
    return Store() && Store()->IsProductListValid();
}
// Compares with the store's own ids, so a subscription has to go through GetEnvProductId first: in
// a release "7days" isn't found, but "40007days" can be.
bool IapManager::HasProduct(const std::string& product_id) {
    return Store() && Store()->HasProduct(product_id);
}
std::optional<ProductInfo> IapManager::GetProductById(const std::string& product_id) {
    return Store() ? Store()->GetProductById(product_id) : std::nullopt;
}
std::optional<ProductInfo> IapManager::GetProductByGems(int32_t real_gems) {
    return Store() ? Store()->GetProductByGems(real_gems) : std::nullopt;
}
std::optional<ProductInfo> IapManager::GetProductByDays(int32_t days) {
    return Store() ? Store()->GetProductByDays(days) : std::nullopt;
}
std::string IapManager::GetProductFormattedPrice(const std::string& product_id) {
    // The same "0" stands for a missing store and for an unknown product.
    return Store() ? Store()->GetProductFormattedPrice(product_id) : "0";
}
std::vector<std::string> IapManager::GetProductList() {
    return Store() ? Store()->GetProductList() : std::vector<std::string>();
}

}  // namespace game
