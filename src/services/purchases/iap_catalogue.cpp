/*
 * Keeps the tables of gem packs and converts between product ids, the gems a player gets,
 * subscription days and prices. An id is read as text: the number before 'g' or 'd' is the key,
 * and the letter tells a pack from a subscription. Subscription days also carry the back end's
 * shift, so plain days have to go through GetEnvProductIdDays once before they are compared with
 * the store's ids. Unknown packs get a fallback value instead of an error, and TrackPurchase
 * relies on that for its reports.
 */
#include "services/purchases/iap_catalogue.h"

#include <algorithm>
#include <optional>

#include "core/logs/debuger.h"
#include "core/settings/const.h"
#include "core/settings/url_replace_model.h"
#include "platform/system/read_number.h"
#include "services/analytics/flurry_stat.h"
#include "services/analytics/kochava_util.h"
#include "services/analytics/mat_event.h"
#include "services/analytics/mat_stat.h"

namespace game {
namespace {

// Lookups scan from the top and take the first match, so both gem columns must stay free of
// duplicates. The first row doubles as the fallback for the test price.
constexpr struct {
    int32_t product_gems;  // the number in the product's id
    int32_t real_gems;     // what the player gets
    MATEvent event;
    const char* test_price;  // in dollars, where no store is asked
} kPacks[] = {
    {10, 200, MATEvent::BUY_10_GEMS, "0.99"},      {20, 400, MATEvent::BUY_20_GEMS, "1.99"},
    {30, 600, MATEvent::BUY_30_GEMS, "2.99"},      {50, 1050, MATEvent::BUY_50_GEMS, "4.99"},
    {100, 2200, MATEvent::BUY_100_GEMS, "9.99"},   {130, 2950, MATEvent::BUY_130_GEMS, "12.99"},
    {170, 3400, MATEvent::BUY_170_GEMS, "14.99"},  {240, 4600, MATEvent::BUY_240_GEMS, "19.99"},
    {300, 7000, MATEvent::BUY_300_GEMS, "29.99"},  {400, 9500, MATEvent::BUY_400_GEMS, "39.99"},
    {665, 12000, MATEvent::BUY_665_GEMS, "49.99"}, {1600, 25000, MATEvent::BUY_1600_GEMS, "99.99"},
};

// For reports only. Some packs are listed with their former gem counts; a count that isn't listed is reported
// at the lowest price.
constexpr struct {
    // These are matched exactly: 400 real gems aren't listed, so they are reported at 0.99, while
    // 415 gives 1.99.
    int32_t real_gems;
    float price;
} kReportedPrices[] = {{200, 0.99f},   {415, 1.99f},    {625, 2.99f},   {1050, 4.99f},
                       {2200, 9.99f},  {3400, 14.99f},  {4600, 19.99f}, {7000, 29.99f},
                       {9500, 39.99f}, {12000, 49.99f}, {25000, 99.99f}};
constexpr float kLowestPrice = 0.99f;

// The pointer leads into the static table, so it stays valid; it is null when no pack gives
// exactly this many gems.
const auto* PackOf(int32_t real_gems) {
    const auto* pack = std::find_if(std::begin(kPacks), std::end(kPacks),
                                    [&](const auto& one) { return one.real_gems == real_gems; });
    return pack == std::end(kPacks) ? nullptr : pack;
}

std::vector<std::string> PacksAnd(std::vector<std::string> subscriptions) {
    std::vector<std::string> ids;
    // The row with 10 becomes "10gems66". The packs come first, in table order, and the
    // subscriptions follow.
    for (const auto& pack : kPacks)
        ids.push_back(std::to_string(pack.product_gems) + "gems66");
    ids.insert(ids.end(), subscriptions.begin(), subscriptions.end());
    return ids;
}

// None when something else than a number stands there.
std::optional<int32_t> NumberBefore(std::string_view product_id, char end) {
    // If the end character is missing, find gives npos and the whole text is read.
    return engine::ReadNumber<int32_t>(product_id.substr(0, product_id.find(end)));
}

}  // namespace

std::vector<std::string> IapCatalogue::ReleaseProducts() {
    return PacksAnd({"30days", "40007days"});
}

std::vector<std::string> IapCatalogue::DevelopmentProducts() {
    return PacksAnd({"1030days", "10007days", "2030days", "20007days", "3030days", "30007days"});
}

// "1030days" gives US$4.99 and "40007days" US$1.99, since only the ending is looked at. A pack
// whose number can't be read compares equal to no row, and so gets the first pack's price.
std::string IapCatalogue::TestPrice(const std::string& product_id) {
    const char* price = product_id.ends_with("30days") ? "4.99" : "1.99";
    if (!IsSubScriptProduct(product_id)) {
        const auto gems = NumberBefore(product_id, 'g');
        const auto* pack = std::find_if(std::begin(kPacks), std::end(kPacks),
                                        [&](const auto& one) { return one.product_gems == gems; });
        price = pack == std::end(kPacks) ? kPacks[0].test_price : pack->test_price;
    }
    return std::string("US$") + price;
}

bool IapCatalogue::IsSubScriptProduct(const std::string& product_id) {
    // A 'd' anywhere is enough, which works because "gems66" has none; a new kind of pack id must
    // not contain one.
    return product_id.find('d') != std::string::npos;
}

std::string IapCatalogue::GetEnvProductId(const std::string& product_id) {
    if (!IsSubScriptProduct(product_id)) return product_id;
    const auto days = NumberBefore(product_id, 'd');
    return days ? std::to_string(GetEnvProductIdDays(*days)) + "days" : product_id;
}

// A release only changes 7 into 40007. Elsewhere the selected back end shifts the days: with
// environment 2, 30 becomes 2030 and 7 becomes 20007. Past the third environment they stay plain.
// Outside a release, a second call would shift a number again.
int32_t IapCatalogue::GetEnvProductIdDays(int32_t days) {
    constexpr int32_t kWeek = 7, kReleaseWeek = 40007;
    if (Const::IS_RELEASE) return days == kWeek ? kReleaseWeek : days;
    const int32_t environment = static_cast<int32_t>(UrlReplaceModel::BACKSTAGE_SELECT) + 1;
    if (environment > 3) return days;
    const int64_t shift = days == kWeek ? 10000 : 1000;
    return static_cast<int32_t>(days + environment * shift);
}

// Subscriptions and ids without a readable number count as 0 gems; that 0 also passes through the
// fallback below and is logged.
int32_t IapCatalogue::GetGemByProductId(const std::string& product_id) {
    const bool has_gems = product_id.find('g') != std::string::npos;
    return ProductGemToRealGems(has_gems ? NumberBefore(product_id, 'g').value_or(0) : 0);
}

int32_t IapCatalogue::ProductGemToRealGems(int32_t product_gems) {
    for (const auto& pack : kPacks)
        if (pack.product_gems == product_gems) return pack.real_gems;
    // The product is formed in 64 bits, so that a large number can't overflow a signed int while
    // it is multiplied.
    const auto gems = static_cast<int32_t>(int64_t{product_gems} * 10);
    Debuger::LogError("Gem id : " + std::to_string(gems) + " not use now!");
    return gems;
}

// 1050 gives "50" by the table. An unlisted count is divided by ten and rounded toward zero, so
// 415 gives "41".
std::string IapCatalogue::RealGemToProductGems(int32_t real_gems) {
    if (const auto* pack = PackOf(real_gems)) return std::to_string(pack->product_gems);
    const std::string gems = std::to_string(real_gems / 10);
    Debuger::Log("Gem id : " + gems + " not use now!");
    return gems;
}

float IapCatalogue::RealGemsToPrice(int32_t real_gems) {
    for (const auto& known : kReportedPrices)
        if (known.real_gems == real_gems) return known.price;
    return kLowestPrice;
}

void IapCatalogue::TrackPurchase(int32_t real_gems) {
    engine::Guarded("OnTrackPurchase", [&] { OnTrackPurchase(real_gems); });
    FlurryStat::TrackFacebookEvent("InAppPurchase", RealGemsToPrice(real_gems));
    Debuger::LogError("[trackPurchase currentBuyGemsNum]" + std::to_string(real_gems));
    const auto* pack = PackOf(real_gems);
    // A count that fits no pack is tracked as the smallest one.
    const MATEvent event = pack ? pack->event : MATEvent::BUY_10_GEMS;
    KochavaUtil::TrackAction(event);
    // By name: the call that takes the event's number leaves purchases out.
    FlurryStat::TrackFacebookEvent(NameOf(event), std::nullopt);
    MATStat::TrackAction(event);
}

}  // namespace game
