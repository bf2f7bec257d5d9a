/*
 * Makes the purchase types known to the engine's scripts. Each Describe overload binds C++ members
 * to the names that scripts use, and DescribePurchases passes all the types on together. Most
 * entries bind a member directly. Small adapters stand in where that doesn't fit: setters for
 * callbacks, a reordering of purchase arguments, and an empty text for calls that have no data
 * here. IapManager also gets explanations of its error codes.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/manual.h"
#include "services/purchases/err_code.h"
#include "services/purchases/iap_manager.h"

namespace game {

// Here and below, the quoted name is what scripts use and the pointer is what C++ uses. A C++
// member can be renamed freely, but a changed text breaks the scripts that use it.
void Describe(engine::Class<ProductInfo>& c) {
    c.Constructor<>()
        .Field("formattedPrice", &ProductInfo::formattedPrice)
        .Field("currencyCode", &ProductInfo::currencyCode)
        .Field("productIdentifier", &ProductInfo::productIdentifier)
        .ForScripts();
}

// The default constructor lets scripts create a transaction and fill in its fields themselves.
void Describe(engine::Class<IapTransaction>& c) {
    c.Constructor<>()
        .Field("m_product_id", &IapTransaction::m_product_id)
        .Field("m_transaction_id", &IapTransaction::m_transaction_id)
        .Field("m_receipt", &IapTransaction::m_receipt)
        .Field("m_order_id", &IapTransaction::m_order_id)
        .Field("m_package_name", &IapTransaction::m_package_name)
        .Field("m_payload", &IapTransaction::m_payload)
        .Field("m_transaction_state", &IapTransaction::m_transaction_state)
        .ForScripts();
}

// Names keep the spelling of the C++ members, even where it varies: user_id has no m_ prefix,
// unlike the fields around it.
void Describe(engine::Class<IapPurchaseInfo>& c) {
    c.Constructor<>()
        .Field("m_product_id", &IapPurchaseInfo::m_product_id)
        .Field("m_project_id", &IapPurchaseInfo::m_project_id)
        .Field("m_seq_no", &IapPurchaseInfo::m_seq_no)
        .Field("m_gem_num", &IapPurchaseInfo::m_gem_num)
        .Field("m_vip_level", &IapPurchaseInfo::m_vip_level)
        .Field("m_store_type", &IapPurchaseInfo::m_store_type)
        .Field("m_store_id", &IapPurchaseInfo::m_store_id)
        .Field("m_recharge_type", &IapPurchaseInfo::m_recharge_type)
        .Field("m_extra_json", &IapPurchaseInfo::m_extra_json)
        .Field("m_custom_param", &IapPurchaseInfo::m_custom_param)
        .Field("user_id", &IapPurchaseInfo::user_id)
        .Field("m_transaction_id", &IapPurchaseInfo::m_transaction_id)
        .Field("m_receipt", &IapPurchaseInfo::m_receipt)
        .Field("m_order_id", &IapPurchaseInfo::m_order_id)
        .Field("m_package_name", &IapPurchaseInfo::m_package_name)
        .Field("m_is_subscript", &IapPurchaseInfo::m_is_subscript)
        .Field("m_time", &IapPurchaseInfo::m_time)
        .ForScripts();
}

// Has no constructor entry and only a read-only member, so through this description scripts can
// watch a running step but neither create nor change one.
void Describe(engine::Class<RunningStep>& c) {
    c.ReadOnly("isDone", &RunningStep::IsDone).ForScripts();
}

namespace {

// Makes a setter out of a callback member, since Method needs something to call. The member is a
// template argument, so each callback gets a function of its own. The parameter type is derived
// from the member, with the reference stripped, so the callback comes by value and is moved in. A
// call replaces the callback set before, and an empty one clears it.
template <auto kCallback>
void SetCallback(IIapHelper& helper,
                 std::remove_cvref_t<decltype(std::declval<IIapHelper>().*kCallback)> callback) {
    helper.*kCallback = std::move(callback);
}

}  // namespace

// Each of the seven callbacks is listed twice, as a Set... method and as a state member of its own
// name, so scripts can use either way. A new callback needs both entries. IsIniting is a read-only
// member here, while IapManager offers it as a static call. Misspelled names such as
// GloableIsRequestingProductList are part of what scripts see and must stay as they are.
void Describe(engine::Class<IIapHelper>& c) {
    c.Base<engine::Component>()
        .Method("InitHelper", &IIapHelper::InitHelper)
        .Method("UnInitHelper", &IIapHelper::UnInitHelper)
        .Method("RequestProductList", &IIapHelper::RequestProductList)
        .Method("Purchase", &IIapHelper::Purchase)
        .Method("FinishPendingPurchase", &IIapHelper::FinishPendingPurchase)
        .Method("FinishAllPendingPurchases", &IIapHelper::FinishAllPendingPurchases)
        .Method("DebugFinishPendingPurchase", &IIapHelper::DebugFinishPendingPurchase)
        .Method("IsProductListValid", &IIapHelper::IsProductListValid)
        .Method("HasProduct", &IIapHelper::HasProduct)
        .Method("GetProductById", &IIapHelper::GetProductById)
        .Method("GetProductByGems", &IIapHelper::GetProductByGems)
        .Method("GetProductByDays", &IIapHelper::GetProductByDays)
        .Method("GetProductFormattedPrice", &IIapHelper::GetProductFormattedPrice)
        .Method("GetProductList", &IIapHelper::GetProductList)
        .Method("HasUnFinishedTransaction", &IIapHelper::HasUnFinishedTransaction)
        .Method("SetIapRequireProductListSuccCallback",
                &SetCallback<&IIapHelper::m_IapRequireProductListSuccCallback>)
        .Method("SetIapRequireProductListFailCallback",
                &SetCallback<&IIapHelper::m_IapRequireProductListFailCallback>)
        .Method("SetIapPurchaseAwaitingConfirmCallback",
                &SetCallback<&IIapHelper::m_IapPurchaseAwaitingConfirmCallback>)
        .Method("SetIapPurchaseSuccCallback", &SetCallback<&IIapHelper::m_IapPurchaseSuccCallback>)
        .Method("SetIapPurchaseFailCallback", &SetCallback<&IIapHelper::m_IapPurchaseFailCallback>)
        .Method("SetIapPurchaseCancelCallback", &SetCallback<&IIapHelper::m_IapPurchaseCancelCallback>)
        .Method("SetIapPurchaseErrorCallback", &SetCallback<&IIapHelper::m_IapPurchaseErrorCallback>)
        .ReadOnly("IsIniting", &IIapHelper::IsIniting)
        .ReadOnly("HasInited", &IIapHelper::HasInited)
        .ReadOnly("HasRegisteredEvent", &IIapHelper::HasRegisteredEvent)
        .State("Debug_Ignore_Recorded_Purchase", &IIapHelper::Debug_Ignore_Recorded_Purchase)
        .State("Debug_Purchase_Succ", &IIapHelper::Debug_Purchase_Succ)
        .State("Debug_Confirm_Succ", &IIapHelper::Debug_Confirm_Succ)
        .State("Debug_Confirm_Err_Code", &IIapHelper::Debug_Confirm_Err_Code)
        .State("m_release_product_id_list", &IIapHelper::m_release_product_id_list)
        .State("m_IapRequireProductListSuccCallback", &IIapHelper::m_IapRequireProductListSuccCallback)
        .State("m_IapRequireProductListFailCallback", &IIapHelper::m_IapRequireProductListFailCallback)
        .State("m_IapPurchaseAwaitingConfirmCallback", &IIapHelper::m_IapPurchaseAwaitingConfirmCallback)
        .State("m_IapPurchaseSuccCallback", &IIapHelper::m_IapPurchaseSuccCallback)
        .State("m_IapPurchaseFailCallback", &IIapHelper::m_IapPurchaseFailCallback)
        .State("m_IapPurchaseCancelCallback", &IIapHelper::m_IapPurchaseCancelCallback)
        .State("m_IapPurchaseErrorCallback", &IIapHelper::m_IapPurchaseErrorCallback)
        .State("LastRequestProductTime", &IIapHelper::LastRequestProductTime)
        .State("GloableIsRequestingProductList", &IIapHelper::GloableIsRequestingProductList)
        .ForScripts();
}

// Adds no members of its own; what scripts can use comes from the description of IIapHelper.
void Describe(engine::Class<AndroidIapHelper>& c) {
    c.Base<IIapHelper>().ForScripts();
}

namespace {

// In the order in which scripts pass it all.
template <auto kBegin>
auto Purchase(std::string product_id, int64_t project_id, bool retry, int64_t gem_seq, int32_t gem_num,
              int32_t recharge_type, int32_t vip_level, int32_t store_type, int32_t store_id,
              std::string extra_param, std::string custom_param) {
    // The braces fill the purchase info by position, and its order differs from that of the
    // scripts. recharge_type comes sixth from a script but goes ninth into the info, and retry,
    // which comes third, is passed beside it. Most of the numbers are int32_t, so two swapped ones
    // would still compile and send wrong values. One template serves both AsyncPurchase and
    // SyncPurchase and returns what they return.
    return kBegin({std::move(product_id), project_id, gem_seq, gem_num, vip_level, store_type, store_id,
                   std::move(extra_param), recharge_type, std::move(custom_param)},
                  retry);
}

// The codes that purchases end with.
std::string ErrorCodes() {
    // Kept by hand: a code added to ERR_CODE appears in the explanation only when it gets a row
    // here.
    static constexpr std::pair<ERR_CODE, const char*> kCodes[] = {
        {ERR_CODE::SUCCESS, "granted"},
        {ERR_CODE::APPLE_NOT_INIT, "the store has no list of products yet: wait for IsProductListValid"},
        {ERR_CODE::APPLE_PURCHASE_FAIL, "refused by the store, or can't be recorded"},
        {ERR_CODE::SERVER_PURCHASE_FAIL, "under way, or not granted by the game server"},
        {ERR_CODE::APPLE_PURCHASE_CANCEL, "cancelled by the player"},
        {ERR_CODE::EXIST_UNFINISHED_PURCHASE, "another purchase isn't finished"}};
    std::string text;
    // Joins number and meaning, with a comma before all but the first, when the text is still
    // empty. The numbers come from the enum, so they follow a change of its values.
    for (const auto& [code, meaning] : kCodes)
        text += (text.empty() ? "" : ", ") + std::to_string(static_cast<int32_t>(code)) + " " + meaning;
    return text;
}

// Answers the two calls for stored transaction texts, so scripts can make them here too and get an
// empty text.
std::string Nothing() {
    return {};
}

}  // namespace

void Describe(engine::Class<IapManager>& c) {
    // The meanings are attached by "class.method" text, which the compiler doesn't check. It has
    // to match the names registered below, so rename both together.
    engine::SetMeaning("IapManager.GetLastErrorCode", ErrorCodes());
    engine::SetMeaning("IapManager.GetFailedErrorCode",
                       "of the game server: 0 granted, -1 no answer yet, else its own code");
    // Both calls share this text, because the way a purchase ended is read from GetLastErrorCode
    // in either case.
    for (const char* call : {"IapManager.SyncPurchase", "IapManager.AsyncPurchase"})
        engine::SetMeaning(call, "when it is over, GetLastErrorCode tells how it ended");
    // AsyncPurchase and SyncPurchase go through the adapter above because scripts pass separate
    // values where the manager takes one info. The other calls bind the manager's functions
    // directly, except the two that return an empty text. m_iap_helper and OnTrackPurchase are
    // registered as fields, unlike the two processing flags, which are read-only.
    c.Static("Init", &IapManager::Init)
        .Static("UnInit", &IapManager::UnInit)
        .Static("AsyncInit", &IapManager::AsyncInit)
        .Static("SyncInit", &IapManager::SyncInit)
        .Static("AsyncPurchase", &Purchase<&IapManager::AsyncPurchase>)
        .Static("SyncPurchase", &Purchase<&IapManager::SyncPurchase>)
        .Static("IsIniting", &IapManager::IsIniting)
        .Static("IsProductListValid", &IapManager::IsProductListValid)
        .Static("HasProduct", &IapManager::HasProduct)
        .Static("GetProductById", &IapManager::GetProductById)
        .Static("GetProductByGems", &IapManager::GetProductByGems)
        .Static("GetProductByDays", &IapManager::GetProductByDays)
        .Static("GetProductFormattedPrice", &IapManager::GetProductFormattedPrice)
        .Static("GetProductList", &IapManager::GetProductList)
        .Static("GetLastErrorCode", &IapManager::GetLastErrorCode)
        .Static("GetFailedErrorCode", &IapManager::GetFailedErrorCode)
        .Static("ClearAllPendingPurchases", &IapManager::ClearAllPendingPurchases)
        // Other stores keep such texts on the device.
        .Static("GetAllCurrentTransactionsString", &Nothing)
        .Static("GetlocalReceiptString", &Nothing)
        .Static("IsIapTransactionInvalid", &IapManager::IsIapTransactionInvalid)
        .Static("IsSubScriptProduct", &IapManager::IsSubScriptProduct)
        .Static("GetEnvProductId", &IapManager::GetEnvProductId)
        .Static("GetEnvProductIdDays", &IapManager::GetEnvProductIdDays)
        .Static("GetGemByProductId", &IapManager::GetGemByProductId)
        .Static("ProductGemToRealGems", &IapManager::ProductGemToRealGems)
        .Static("RealGemToProductGems", &IapManager::RealGemToProductGems)
        .Static("RealGemsToPrice", &IapManager::RealGemsToPrice)
        .Static("TrackPurchase", &IapManager::TrackPurchase)
        .StaticReadOnly("IsPurchaseProcessing", &IapManager::IsPurchaseProcessing)
        .StaticReadOnly("IsNormalProcessing", &IapManager::IsNormalProcessing)
        .StaticField("m_iap_helper", &IapManager::m_iap_helper)
        .StaticField("OnTrackPurchase", &IapManager::OnTrackPurchase)
        .ForScripts();
}

// A new type needs an entry in this list besides its Describe overload, or this call doesn't
// register it. IIapHelper stands before AndroidIapHelper, which names it as its base.
void DescribePurchases() {
    engine::DescribeAll<ProductInfo, IapTransaction, IapPurchaseInfo, RunningStep, IIapHelper,
                        AndroidIapHelper, IapManager>();
}

}  // namespace game
