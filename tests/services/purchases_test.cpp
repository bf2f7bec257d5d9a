/*
 * Buys products through the purchase service and checks that each payment is granted once, to the
 * player and offer it was made for. A purchase is written to a record file, charged by the store,
 * sent to the game server and then consumed in the store. If that chain breaks, the records and
 * the store's unconsumed charges let a later start finish it. Tests break it at chosen points with
 * SetStore, SetAnswer, Restart and damaged files, then compare error codes, grants, charges and
 * records. Store books and record files last for a whole test, so counts add up.
 */
#include <unistd.h>

#include <cstring>
#include <nlohmann/json.hpp>

#include "client_test.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/files/external_lib.h"
#include "net/describe_net.h"
#include "net/net_socket_protocol.h"
#include "platform/services/store.h"
#include "services/purchases/iap_manager.h"
#include "standin/game_server.h"

namespace game {
namespace {

using nlohmann::ordered_json;
using standin::Answer;
using standin::Fault;

// The purchase service between a store and a game server that checks every payment there.
class PurchasesTest : public ClientTest {
  protected:
    PurchasesTest() : server({.store_books = folder / "data/store_books.json"}) {
        Write("builtin/Config/game_config.json",
              R"({"t": {}, "common": {"settings": {"store_public_key": "key"}}})");
        Write("streaming/config/game_config.txt", crypt_compress::Encipher("t"));
        Const::SetContent();
        // The store names payments after the device: no two tests have the same.
        engine::Device::Change([this](engine::DeviceFacts& facts) { facts.unique_id = folder / ""; });
        DescribeNet();
        Manager::CreateManagerObj();
        NetSocketProtocol::ClearRequest();
        NetSocketProtocol::Init();
        NetSocketProtocol::Connect("127.0.0.1", server.Port());
        EXPECT_TRUE(Until([] { return NetSocketProtocol::IsConnected(); }));
        MsgManager::SetMsgToLuaCbk([this](std::string_view key, std::string_view text) {
            heard += std::string(key) + " " + std::string(text) + "\n";
        });
        BinDatabase::SetLoginOver(true);
        Start();
    }
    // The purchase service goes first, while the connection it uses still exists. The message
    // callback holds this and has to be dropped before the members are destroyed.
    ~PurchasesTest() override {
        IapManager::UnInit();
        BinDatabase::SetLoginOver(false);
        MsgManager::UnInit();
        NetSocketProtocol::UnInit();
        NetSocketProtocol::ClearRequest();
        Manager::DestroyManagerObj();
    }

    // Runs until the condition holds or the seconds of game time are used up. Each step is 0.02
    // seconds for the game and at least half a millisecond for the server, so 60 seconds are about
    // 3000 steps. With a condition that is never true it just lets time pass.
    template <class Condition>
    bool Until(Condition condition, double seconds = 60) {
        for (double passed = 0; passed < seconds; passed += 0.02) {
            if (condition()) return true;
            usleep(500);  // the server's time
            Frames(1, 0.02);
        }
        return condition();
    }
    void Start() {
        IapManager::Init();
        EXPECT_TRUE(Until([] { return IapManager::IsProductListValid(); }));
        Frames(2);  // the first start asks twice
    }
    // Stands for leaving and starting the game: open requests are dropped, while the record files
    // and the store's books stay.
    void Restart() {
        IapManager::UnInit();
        NetSocketProtocol::ClearRequest();
        Start();
    }
    static void SetStore(const std::string& manners) {
        engine::Device::Change([&](engine::DeviceFacts& facts) { facts.services["store"] = manners; });
    }

    // "CODE SERVER'S CODE" once it has settled.
    std::string Buy(const std::string& product, bool retry = false, int64_t project = 7) {
        // With retry, no new charge is made: the payment that is kept for this product goes to the
        // server again. If none is kept, the result is "10105 37100".
        const auto step = IapManager::SyncPurchase({.product_id = product, .project_id = project}, retry);
        EXPECT_TRUE(Until([&] { return step->IsDone(); }));
        return std::to_string(IapManager::GetLastErrorCode()) + " " +
               std::to_string(IapManager::GetFailedErrorCode());
    }
    // Payments found at a start go out as operate_gem_recharge, those of a running purchase as
    // gem_recharge.
    size_t DelayedRequests() const {
        return server.Requests().Count(
            [](const standin::GameRequest& request) { return request.command == "operate_gem_recharge"; });
    }
    // Lists the grants in their order as item:offer, with the player behind it on request; the
    // offer is the project_id of the purchase.
    std::string Grants(bool with_players = false) {
        std::string all;
        for (const standin::Grant& grant : server.GetShop().Grants().All())
            all += grant.item + ":" + grant.offer + (with_players ? ":" + grant.player : "") + " ";
        return all;
    }
    // Of the store's books.
    int Charges(bool consumed) const {
        // The store has no books before its first charge. A charge stays unconsumed until the
        // server has settled it, and that of a subscription for good.
        if (!Exists("data/store_books.json")) return 0;
        const ordered_json books = ordered_json::parse(Read("data/store_books.json"));
        return static_cast<int>(std::count_if(books.begin(), books.end(), [&](const ordered_json& entry) {
            return entry["consumed"] == consumed;
        }));
    }
    std::string PathOf(const char* file) const { return folder / (std::string("data/") + file); }
    // A missing file reads as "{}", the same as one without records.
    std::string Records(const char* file) const {
        const std::string path = std::string("data/") + file;
        return Exists(path) ? ExternalLib::DecryptString(Read(path)) : "{}";
    }
    void WriteRecords(const char* file, const std::string& json) {
        Write(std::string("data/") + file, ExternalLib::EncryptString(json) + "\n");
    }

    standin::GameServer server;
    std::string heard;
};

// Offer and player of a purchase, written before the store is asked to charge.
constexpr const char* kBegun = "iap_record.txt";
// Offers of purchases that ended without a payment, kept by product for a charge that comes late.
constexpr const char* kLastFailed = "last_failed_iap_record.txt";
// Payments that the server has not settled yet, by transaction.
constexpr const char* kAwaiting = "awaiting_confirm_iap_record.txt";

TEST_F(PurchasesTest, EndAsStoreAndServerSay) {
    // 10104 is a failure in the store, 10110 the one with the text "user cancelled", 10105 a
    // refusal by the server, whose own code follows. Server codes from 37100 to 37299 are final,
    // so the charge is consumed without goods; 37099 and 37300 lie just outside and keep it for
    // another try.
    const struct {
        const char* store;
        int server;  // 0: what the shop says
        const char* codes;
        int consumed, kept;  // charges
    } cases[] = {
        {"{}", 0, "0 0", 1, 0},
        {R"({"buy": {"inside": true}, "consume": {"inside": true}})", 0, "0 0", 1, 0},
        {R"({"buy": {"answers": 2}})", 0, "0 0", 1, 0},
        {R"({"buy": {"delay": 9}, "consume": {"answers": 0}})", 0, "0 0", 1, 0},
        {R"({"buy": {"fail": "no money"}})", 0, "10104 0", 0, 0},
        {R"({"buy": {"fail": "Cancelled"}})", 0, "10104 0", 0, 0},
        {R"({"buy": {"fail": "user cancelled"}})", 0, "10110 0", 0, 0},
        {"{}", 37100, "10105 37100", 1, 0},
        {"{}", 37299, "10105 37299", 1, 0},
        {"{}", 37099, "10105 37099", 0, 1},
        {"{}", 37300, "10105 37300", 0, 1},
        {"{}", 5, "10105 5", 0, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.store) + std::to_string(c.server));
        SetStore(c.store);
        if (c.server) server.SetAnswer("gem_recharge", Answer{c.server}, 1);
        // Consumed charges add up over the cases and are compared by difference. Unconsumed ones
        // are counted outright, because each case that keeps one settles it before it ends.
        const int consumed = Charges(true);
        EXPECT_EQ(Buy("10gems66"), c.codes);
        EXPECT_EQ(Charges(true) - consumed, c.consumed);
        EXPECT_EQ(Charges(false), c.kept);
        EXPECT_EQ(Records(kAwaiting) != "{}", c.kept);
        EXPECT_EQ(Records(kBegun) != "{}", c.kept);
        if (!c.kept) continue;
        // Nothing else can be bought until the server has taken it.
        EXPECT_EQ(Buy("50gems66").substr(0, 5), "20719");
        EXPECT_EQ(Buy("10gems66", true), "0 0");
        EXPECT_EQ(Charges(false), 0);
    }
    EXPECT_EQ(Buy("10gems66", true), "10105 37100");
    EXPECT_EQ(Buy("10gems66"), "0 0");
    EXPECT_EQ(heard, "");
}

TEST_F(PurchasesTest, TheServerIsToldWhatTheScriptAskedFor) {
    UtilUserData::SetUserId(12);
    // 9007199254740993 is 2^53 + 1, which a double can't hold, so the number must pass through as
    // an integer. custom_param can add a field such as "more" but not replace a known one: gems
    // stays 5, not 999.
    IapManager::AsyncPurchase({.product_id = "20gems66",
                               .project_id = 9'007'199'254'740'993,
                               .gem_num = 5,
                               .vip_level = 3,
                               .store_type = 4,
                               .store_id = 6,
                               .extra_json = R"({"a":[1]})",
                               .recharge_type = 8,
                               .custom_param = R"({"gems":999,"more":"x"})"},
                              false);
    ASSERT_TRUE(Until([] { return !IapManager::IsPurchaseProcessing(); }));
    const auto request = server.Wait("gem_recharge");
    ASSERT_TRUE(request);
    EXPECT_EQ(request->Param("recharge_type"), "8");
    EXPECT_EQ(request->Param("recharge_info"),
              R"({"gems":5,"store_type":4,"store_id":6,"pid":9007199254740993,)"
              R"("need_operate_gem_recharge_uid":12,"extra":{"a":[1]},"more":"x","vip_level":3})");
    EXPECT_EQ(ordered_json::parse(request->Param("purchase_info"))["item_id"], "20gems66");

    // custom_param is an array here, not an object. That must not stop the purchase; without a
    // project_id the offer is 0.
    IapManager::AsyncPurchase({.product_id = "10gems66", .custom_param = "[1]"}, false);
    ASSERT_TRUE(Until([] { return !IapManager::IsPurchaseProcessing(); }));
    EXPECT_TRUE(Until([&] { return server.Requests().All().back().command == "operate_log"; }));
    EXPECT_EQ(Grants(), "20gems66:9007199254740993 10gems66:0 ");
}

TEST_F(PurchasesTest, WhatWasPaidIsGrantedAtALaterStart) {
    // No answer comes. The service gives up after about 15.5 seconds with -1 as the server's code
    // and keeps the payment.
    server.SetAnswer("gem_recharge", Answer{.fault = Fault::Drop}, 1);
    const double begin = engine::Time::RealSinceStart();
    EXPECT_EQ(Buy("10gems66"), "10105 -1");
    EXPECT_NEAR(engine::Time::RealSinceStart() - begin, 15.5, 1);
    // The first delayed request is refused too, so the grant comes from a further request within
    // the same start.
    server.SetAnswer("operate_gem_recharge", Answer{.return_code = 5}, 1);
    Restart();
    ASSERT_TRUE(Until([&] { return Charges(true) == 1; }));
    EXPECT_EQ(Grants(), "10gems66:7 ");
    EXPECT_EQ(heard, "user:action_delay_purchase_successs uid:0,gem_num:200\n");

    // The store consumed nothing, or forgot all about it: granted once all the same.
    for (const char* store : {R"({"consume": {"fail": "later"}})", "{}"}) {
        SetStore(store);
        EXPECT_EQ(Buy("20gems66"), "0 0");
        SetStore("{}");
        Restart();
        ASSERT_TRUE(Until([&] { return Charges(false) == 0 && Records(kAwaiting) == "{}"; }));
        Until([] { return false; }, 5);  // nothing more may come
    }
    // The two grants of 20gems66 belong to the two purchases in the loop; a third would mean that
    // a restart had granted one again.
    EXPECT_EQ(Grants(), "10gems66:7 20gems66:7 20gems66:7 ");
    EXPECT_EQ(Charges(false), 0);
    EXPECT_EQ(Records(kAwaiting), "{}");
}

TEST_F(PurchasesTest, APaymentThatComesDuringAnotherRequestHasItsTurn) {
    server.SetAnswer("gem_recharge", Answer{.return_code = 5}, 1);
    Buy("10gems66");
    server.SetAnswer("operate_gem_recharge", Answer{.return_code = 5}, 1);
    // Without a login the payment found at the start has to wait, and a new purchase gets in
    // before it. Its grant therefore comes first, and the older one follows.
    BinDatabase::SetLoginOver(false);
    Restart();
    // The first still waits for the login when the second is paid.
    IapManager::AsyncPurchase({.product_id = "20gems66", .project_id = 8}, false);
    Frames(5);
    BinDatabase::SetLoginOver(true);
    ASSERT_TRUE(Until([] { return !IapManager::IsNormalProcessing(); }));
    EXPECT_EQ(IapManager::GetLastErrorCode(), 0);
    ASSERT_TRUE(Until([&] { return Charges(true) == 2; }));
    EXPECT_EQ(Grants(), "20gems66:8 10gems66:7 ");
}

TEST_F(PurchasesTest, LateAnswersOfTheStoreDoNotTouchAPaidPurchase) {
    server.SetAnswer("gem_recharge", Answer{.return_code = 5}, 1);
    IapManager::AsyncPurchase({.product_id = "10gems66"}, false);
    ASSERT_TRUE(Until([&] { return Records(kAwaiting) != "{}"; }));
    // The payment is already on record, so neither the store's failure with code 6 nor another
    // look at the inventory may change the outcome: the code stays the server's 5, and the offer
    // is not filed as failed.
    engine::Store::Get().onPurchaseFailed("busy", 6);
    engine::Store::Get().QueryInventory({"10gems66"});
    ASSERT_TRUE(Until([] { return !IapManager::IsNormalProcessing(); }));
    EXPECT_EQ(IapManager::GetFailedErrorCode(), 5);
    EXPECT_EQ(Records(kLastFailed), "{}");
    Until([] { return false; }, 4);
    EXPECT_EQ(Grants(), "");
    EXPECT_EQ(Buy("10gems66", true), "0 0");
}

TEST_F(PurchasesTest, AScriptMayTakeOverADelayedPayment) {
    server.SetAnswer("gem_recharge", Answer{.return_code = 5}, 1);
    Buy("10gems66");
    // Two refusals leave the delayed payment waiting for its next try. The script's retry settles
    // it in that gap, and no third request may follow.
    server.SetAnswer("operate_gem_recharge", Answer{.return_code = 5}, 2);
    Restart();
    ASSERT_TRUE(Until([&] { return DelayedRequests() == 2; }) &&
                Until([] { return !IapManager::IsPurchaseProcessing(); }));
    EXPECT_EQ(Buy("10gems66", true), "0 0");
    Until([] { return false; }, 5);
    EXPECT_EQ(DelayedRequests(), 2u);
    EXPECT_EQ(heard, "");

    // The store reports it once more, behind another. There is nothing left to ask for.
    EXPECT_EQ(Buy("20gems66"), "0 0");
    // The token is that of the first grant, so the store repeats a payment that has long been
    // settled.
    engine::Store::Get().onPurchased({"10gems66", server.GetShop().Grants().All().at(0).token});
    Until([] { return false; }, 5);
    EXPECT_EQ(DelayedRequests(), 2u);
    EXPECT_EQ(Buy("10gems66", true), "10105 37100");
    EXPECT_EQ(Records(kBegun), "{}");
    EXPECT_EQ(Grants(), "10gems66:7 20gems66:7 ");
}

// The first start asks the store twice, and it reports all of them each time.
TEST_F(PurchasesTest, SeveralUnfinishedPaymentsAreEachSentOnce) {
    for (const char* store : {"{}", R"({"inventory": {"delay": 2}, "consume": {"delay": 9}})"}) {
        SCOPED_TRACE(store);
        SetStore(store);
        IapManager::UnInit();
        // Bought from the store while the service is off, so the service has no record of them.
        // Both reports name all three, yet 3 requests may go out, not 6.
        for (const char* product : {"10gems66", "20gems66", "30gems66"})
            engine::Store::Get().Buy(product);
        const size_t requests = DelayedRequests(), grants = server.GetShop().Grants().Size();
        Frames(5);
        Start();
        EXPECT_TRUE(Until([&] { return Charges(false) == 0; }));
        EXPECT_EQ(DelayedRequests() - requests, 3u);
        EXPECT_EQ(server.GetShop().Grants().Size() - grants, 3u);
    }
}

TEST_F(PurchasesTest, TheStoreCanBeLeftAndEnteredAgainAtAnyMoment) {
    IIapHelper& store = *IapManager::m_iap_helper;
    // Three changes without a frame between them: answers to an abandoned start must not disturb
    // the last one.
    const auto enter_again = [&] {
        for (int i = 0; i < 3; ++i) {
            store.UnInitHelper();
            store.InitHelper();
        }
        EXPECT_TRUE(Until([] { return !IapManager::IsIniting() && IapManager::IsProductListValid(); }, 3));
    };
    enter_again();
    // What the store says to a purchase meanwhile is not heard.
    for (const char* manner : {R"({"buy": {"fail": "no money", "delay": 1}})", R"({"buy": {"delay": 1}})"}) {
        SetStore(manner);
        IapManager::AsyncPurchase({.product_id = "10gems66", .project_id = 7}, false);
        // Leaving ends the purchase at once as a store failure. The 20 frames then outlast the
        // store's delay, so its real answer falls into the time when nobody listens.
        store.UnInitHelper();
        EXPECT_FALSE(IapManager::IsNormalProcessing());
        EXPECT_EQ(IapManager::GetLastErrorCode(), 10104);
        Frames(20);
        enter_again();
    }
    // The second manner did charge. The charge is found on entering again and still gets its
    // offer, 7.
    EXPECT_TRUE(Until([&] { return Charges(true) == 1; }));
    EXPECT_EQ(Grants(), "10gems66:7 ");
    EXPECT_EQ(Buy("10gems66"), "0 0");
}

TEST_F(PurchasesTest, LostRecordsCostNoGoods) {
    // No count is given, so the refusal stays for the rest of the test, and only delayed requests
    // can grant.
    server.SetAnswer("gem_recharge", Answer{.return_code = 5});
    // While the awaiting file is left, the payment keeps its offer 7. With all three lost it is
    // still granted, but as offer 0.
    for (const std::vector<const char*>& lost :
         {std::vector{kBegun, kLastFailed}, {kBegun, kLastFailed, kAwaiting}}) {
        Buy("10gems66");
        IapManager::UnInit();
        for (const char* file : lost)
            Write(std::string("data/") + file, "rubbish");
        const int consumed = Charges(true);
        Start();
        ASSERT_TRUE(Until([&] { return Charges(true) == consumed + 1; }));
    }
    EXPECT_EQ(Grants(), "10gems66:7 10gems66:0 ");

    // Another offer of the same product does not take the place of the one that was paid.
    Buy("10gems66");
    std::string other = Records(kBegun);
    // The replaced text has 14 characters, quotes and colon included. The file of failed offers
    // then says 9 while the awaiting file says 7, and the payment's own record must win.
    other.replace(other.find("\"project_id\":7"), 14, "\"project_id\":9");
    IapManager::UnInit();
    WriteRecords(kBegun, "{}");
    WriteRecords(kLastFailed, other);
    Start();
    ASSERT_TRUE(Until([&] { return Charges(false) == 0; }));
    EXPECT_EQ(Grants(), "10gems66:7 10gems66:0 10gems66:7 ");
}

TEST_F(PurchasesTest, RecordFilesAreReadRecordByRecord) {
    const std::string good =
        R"({"game_time":1,"user_id":2,"seq_no":3,"gem_num":4,"product_id":"p",)"
        R"("transaction_id":"t","receipt":"r","project_id":5,"package_name":"n","order_id":"o"})";
    // The key order_id becomes ordered_, so this record lacks a field it needs, while good lacks
    // only vip_level, which is read as 0.
    std::string bad = good;
    bad.replace(bad.find("order_id"), 8, "ordered_");
    IapManager::UnInit();
    WriteRecords(kBegun, "{\"a\":" + bad + ",\"p\":" + good + "}");
    const auto paid = [&](const char* id) {
        return "\"" + std::string(id) +
               "\":" + std::string(good).replace(good.find("\"t\""), 3, "\"" + std::string(id) + "\"");
    };
    WriteRecords(kAwaiting, "{" + paid("x") + "," + paid("y") + "}");
    // Valid JSON, but not an object, so the file as a whole is removed at the start.
    WriteRecords(kLastFailed, "[1]");
    IapManager::Init();
    EXPECT_EQ(ordered_json::parse(Records(kBegun)).size(), 1);  // the good one is safe at once
    EXPECT_FALSE(Exists(std::string("data/") + kLastFailed));
    ASSERT_TRUE(Until([] { return IapManager::IsProductListValid(); }));
    // What was begun only serves the next payment for the product.
    EXPECT_EQ(Records(kBegun), "{}");
    const ordered_json failed = ordered_json::parse(Records(kLastFailed));
    EXPECT_EQ(failed["p"]["project_id"], 5);
    EXPECT_EQ(failed["p"]["vip_level"], 0);
    EXPECT_FALSE(failed.contains("a"));
    // Nobody has paid for x or y.
    ASSERT_TRUE(Until([&] { return Records(kAwaiting) == "{}"; }));
    EXPECT_EQ(Grants(), "");

    // A transaction is invalid without id or receipt, or if the receipt is exactly "not exist"; a
    // trailing space makes it valid.
    for (const auto& [id, receipt, invalid] : {std::tuple{"", "r", true},
                                               {"t", "", true},
                                               {"t", "not exist", true},
                                               {"t", "not exist ", false},
                                               {"t", "r", false}})
        EXPECT_EQ(IapManager::IsIapTransactionInvalid(id, receipt), invalid) << id << receipt;
}

TEST_F(PurchasesTest, NothingIsChargedThatCannotBeRecorded) {
    // A folder in the file's place fails every write, for root too.
    const std::string file = PathOf(kBegun);
    std::filesystem::create_directory(file);
    EXPECT_EQ(Buy("10gems66"), "10104 0");
    std::filesystem::remove(file);
    EXPECT_EQ(Buy("10gems66"), "0 0");
    // One charge for two attempts: the first was turned down before it came to a charge.
    EXPECT_EQ(Charges(true) + Charges(false), 1);
}

// The store charges a purchase late that it has called failed, and its offer can't be written where it
// belongs then.
TEST_F(PurchasesTest, AnOfferStaysInItsFileUntilTheNextOneHasIt) {
    const std::string obstacle = PathOf(kLastFailed) + ".new";  // fails every write, for root too
    std::string grants;
    for (const bool is_well_again : {false, true}) {
        SCOPED_TRACE(is_well_again);
        std::filesystem::create_directory(obstacle);
        SetStore(R"({"buy": {"fail": "no connection"}})");
        UtilUserData::SetUserId(11);
        for (const int64_t offer : {1, 2})  // the first one doesn't hold up the second
            EXPECT_EQ(Buy("10gems66", false, offer).substr(0, 5), "10104");
        if (is_well_again) {
            // The game is left while the player buys something else.
            std::filesystem::remove(obstacle);
            IapManager::AsyncPurchase({.product_id = "20gems66"}, false);
        }
        SetStore("{}");
        UtilUserData::SetUserId(22);
        Restart();
        IapManager::UnInit();
        // The late charge, made while the service is off. It belongs to player 11 and the newer
        // offer 2, although player 22 is set by now.
        engine::Store::Get().Buy("10gems66");
        Start();
        ASSERT_TRUE(Until([&] { return Charges(false) == 0; }));
        EXPECT_EQ(Grants(true), grants += "10gems66:2:11 ");
    }
}

TEST_F(PurchasesTest, TheStoreWaitsForRecordsThatCannotBeRead) {
    const std::string file = PathOf(kAwaiting), kept = folder / "kept";
    for (const bool comes_back : {true, false}) {
        server.SetAnswer("gem_recharge", Answer{.return_code = 5}, 1);
        Buy("10gems66");
        IapManager::UnInit();
        std::filesystem::remove(PathOf(kBegun));
        std::filesystem::rename(file, kept);
        // A folder in the file's place can't be read, which is not the same as a missing file: the
        // records may still exist.
        std::filesystem::create_directory(file);
        IapManager::Init();
        IapManager::SyncInit();
        IapManager::AsyncInit();
        // While the records are unreadable the product list doesn't come, whichever way the start
        // is requested. If the file comes back now, the payment has its offer 7; otherwise the
        // service goes on without it between 25 and 35 seconds after the start, and the payment is
        // granted as offer 0.
        EXPECT_FALSE(Until([] { return IapManager::IsProductListValid(); }, 25));
        if (comes_back) {
            std::filesystem::remove(file);
            std::filesystem::rename(kept, file);
        }
        EXPECT_TRUE(Until([] { return IapManager::IsProductListValid(); }, 10));
        EXPECT_TRUE(Until([&] { return Charges(false) == 0; }));
    }
    EXPECT_EQ(Grants(), "10gems66:7 10gems66:0 ");
}

// The store charges a purchase that it has called failed. Before that, somebody else tries the same product.
TEST_F(PurchasesTest, ALateChargeIsForWhoPaid) {
    const struct {
        const char* store;
        int server;
        const char *codes, *grants;
    } cases[] = {
        {R"({"buy": {"fail": "user cancelled"}})", 0, "10110", "20gems66:1:11 "},
        {"{}", 0, "0 0", "20gems66:2:22 20gems66:1:11 "},
        {"{}", 5, "10105 5", "20gems66:2:22 20gems66:1:11 "},  // granted after a restart
    };
    std::string grants;
    for (const auto& c : cases) {
        SCOPED_TRACE(grants);
        SetStore(R"({"buy": {"fail": "no connection"}})");
        UtilUserData::SetUserId(11);
        Buy("20gems66", false, 1);
        SetStore(c.store);
        UtilUserData::SetUserId(22);
        if (c.server) server.SetAnswer("gem_recharge", Answer{c.server}, 1);
        EXPECT_EQ(Buy("20gems66", false, 2).substr(0, std::strlen(c.codes)), c.codes);
        SetStore("{}");
        if (c.server) Restart();
        ASSERT_TRUE(Until([&] { return Charges(false) == 0; }));
        IapManager::UnInit();
        // Now the store charges what player 11 tried first. It must be granted as offer 1 of 11,
        // even though player 22 has bought or cancelled the same product in between.
        engine::Store::Get().Buy("20gems66");
        Start();
        ASSERT_TRUE(Until([&] { return Charges(false) == 0; }));
        EXPECT_EQ(Grants(true), grants += c.grants);
    }
}

TEST_F(PurchasesTest, PlayersOfOneDeviceDoNotMeddleWithEachOther) {
    UtilUserData::SetUserId(11);
    server.SetAnswer("gem_recharge", Answer{.return_code = 5}, 2);
    Buy("10gems66", false, 1);
    UtilUserData::SetUserId(22);
    // Player 22 has nothing to retry, and no request uses up the second refusal: it is still there
    // for player 11 in the next retry.
    EXPECT_EQ(Buy("10gems66", true), "10105 37100");
    UtilUserData::SetUserId(11);
    EXPECT_EQ(Buy("10gems66", true), "10105 5");
    EXPECT_EQ(Buy("10gems66", true), "0 0");

    // The server has refused a subscription that the store has charged. It is owned, and stays who paid's.
    server.SetAnswer("gem_recharge", Answer{.return_code = 5}, 1);
    Buy("30days", false, 3);
    server.SetAnswer("operate_gem_recharge", Answer{.return_code = 5}, 1);
    Restart();
    ASSERT_TRUE(Until([&] { return Records(kAwaiting) == "{}"; }));
    UtilUserData::SetUserId(22);
    EXPECT_EQ(Buy("30days", false, 4), "10104 5");
    SetStore(R"({"buy": {"fail": "no connection"}})");
    EXPECT_EQ(Buy("30days", false, 4), "10104 5");
    SetStore(R"({"buy": {"delay": 9}})");
    IapManager::AsyncPurchase({.product_id = "30days", .project_id = 4}, false);
    SetStore("{}");
    // The purchase of player 22 is cut off by a restart. The subscription is still the one that 11
    // paid for, so the grants stay at two.
    Restart();
    ASSERT_TRUE(Until([&] { return server.GetShop().Grants().Size() == 2 && Records(kAwaiting) == "{}"; }));

    // Scripts haven't said yet who plays.
    UtilUserData::SetUserId(0);
    // With user id 0 the player is taken from BinDatabase. The grant goes to 33, although 22 plays
    // when it is sent.
    BinDatabase::SetUserId(33);
    server.SetAnswer("gem_recharge", Answer{.return_code = 5}, 1);
    Buy("20gems66", false, 5);
    UtilUserData::SetUserId(22);
    Restart();
    ASSERT_TRUE(Until([&] { return Charges(true) == 2; }));
    EXPECT_EQ(Grants(true), "10gems66:1:11 30days:3:11 20gems66:5:33 ");
}

TEST_F(PurchasesTest, ALateAnswerOfTheStoreIsNotTheNextPurchases) {
    EXPECT_EQ(Buy("10gems66", false, 1), "0 0");
    Restart();
    SetStore(R"({"buy": {"delay": 1}})");
    IapManager::AsyncPurchase({.product_id = "10gems66", .project_id = 2}, false);
    // The store repeats the first payment while the second is under way. Its token has been
    // settled before, so it must not pass for the answer to offer 2.
    engine::Store::Get().onPurchased({"10gems66", server.GetShop().Grants().All().at(0).token});
    ASSERT_TRUE(Until([] { return !IapManager::IsNormalProcessing(); }));
    EXPECT_EQ(IapManager::GetLastErrorCode(), 0);
    EXPECT_EQ(Grants(), "10gems66:1 10gems66:2 ");
}

TEST_F(PurchasesTest, ASubscriptionIsOfferedAtEachStartAndNeverConsumed) {
    EXPECT_EQ(Buy("30days"), "0 0");
    for (int i = 0; i < 2; ++i) {
        Restart();
        // The record is cleared at each start without a second grant or a message to the scripts.
        ASSERT_TRUE(Until([&] { return Records(kAwaiting) == "{}"; }));
    }
    EXPECT_EQ(Grants(), "30days:7 ");
    EXPECT_EQ(Charges(false), 1);
    EXPECT_EQ(heard, "");
}

TEST_F(PurchasesTest, TheProductListIsAskedForUntilItComes) {
    IapManager::UnInit();
    SetStore(R"({"inventory": {"fail": "offline"}})");
    const engine::LogCapture log;
    IapManager::Init();
    // 215 frames of 0.1 seconds are 21.5 seconds: two queries at the start and four more at about
    // 5, 10, 15 and 20 seconds.
    Frames(215, 0.1);
    EXPECT_EQ(IapManager::GetLastErrorCode(), 10102);
    // Two at the start, then one each five seconds.
    EXPECT_EQ(log.Count("queryInventoryFailedEvent: offline"), 2 + 4);
    EXPECT_EQ(Buy("10gems66"), "10102 0");
    SetStore("{}");
    EXPECT_TRUE(Until([] { return IapManager::IsProductListValid(); }, 6));
}

TEST_F(PurchasesTest, NoLogHoldsAToken) {
    const engine::LogCapture log;
    server.SetAnswer("gem_recharge", Answer{.return_code = 5}, 1);
    Buy("10gems66");
    Restart();
    ASSERT_TRUE(Until([&] { return Charges(true) == 1; }));
    const std::string token = server.GetShop().Grants().All().at(0).token;
    EXPECT_FALSE(log.Contains(token));
    // The log messages sent to the server are held to the same rule as the local log.
    EXPECT_EQ(server.Requests().Count([&](const standin::GameRequest& request) {
        return request.command == "operate_log" && request.message.find(token) != std::string::npos;
    }),
              0u);
}

TEST_F(PurchasesTest, ProductsHaveTheirWorthAndTheirNames) {
    // Among these, only products of days get a prefix, by environment: 4000 for dev, 2000 for
    // test, 30 for num, none for prod. 665gems66 has a worth of its own, 12000, while 25gems gets
    // 25 * 10 = 250; without a number the worth is 0.
    const struct {
        const char* product;
        BACKSTAGE_SELECT_TYPE environment;
        bool is_release;
        const char* name;
        int32_t gems;
    } cases[] = {
        {"7days", BACKSTAGE_SELECT_TYPE::dev, true, "40007days", 0},
        {"7days", BACKSTAGE_SELECT_TYPE::test, false, "20007days", 0},
        {"30days", BACKSTAGE_SELECT_TYPE::num, false, "3030days", 0},
        {"30days", BACKSTAGE_SELECT_TYPE::prod, false, "30days", 0},
        {"wood", BACKSTAGE_SELECT_TYPE::dev, false, "wood", 0},
        {"665gems66", BACKSTAGE_SELECT_TYPE::dev, false, "665gems66", 12000},
        {"25gems", BACKSTAGE_SELECT_TYPE::dev, false, "25gems", 250},
        {"manygems", BACKSTAGE_SELECT_TYPE::dev, true, "manygems", 0},
    };
    for (const auto& c : cases) {
        Const::IS_RELEASE = c.is_release;
        UrlReplaceModel::BACKSTAGE_SELECT = c.environment;
        EXPECT_EQ(IapManager::GetEnvProductId(c.product), c.name);
        EXPECT_EQ(IapManager::GetGemByProductId(c.product), c.gems) << c.product;
    }
    EXPECT_EQ(IapManager::GetProductByGems(400)->productIdentifier, "20gems66");
    EXPECT_FALSE(IapManager::GetProductByGems(415));
    // No product has exactly 415 gems, so the price goes up to 1.99 and not down to the 0.99 of
    // 400.
    EXPECT_EQ(IapManager::RealGemsToPrice(415), 1.99f);
    EXPECT_EQ(IapManager::RealGemsToPrice(400), 0.99f);
    EXPECT_EQ(IapManager::GetProductFormattedPrice("none"), "0");
}

}  // namespace
}  // namespace game
