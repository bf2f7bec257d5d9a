// The client is killed at random moments of purchases, with servers, store and disk that fail too, and
// started again. CLIENT_TEST_PURCHASE_KILLS sets how often.
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <mutex>
#include <nlohmann/json.hpp>
#include <random>

#include "app/game_main.h"
#include "core/scripts/lua_manager.h"
#include "engine_test.h"
#include "folders.h"
#include "platform/script/script_state.h"
#include "platform/system/device.h"
#include "platform/system/whole_file.h"
#include "script_test.h"
#include "services/purchases/iap_manager.h"
#include "small_disk.h"
#include "standin/content_server.h"
#include "standin/game_server.h"
#include "temporary_folder.h"

namespace game {
namespace {

using nlohmann::json;
using standin::Answer;
using standin::Fault;

// In the order of the script's table products, whose first index is 0 too: an offer's number
// modulo 5 finds the same product in both.
constexpr const char* kProducts[] = {"10gems66", "20gems66", "30gems66", "50gems66", "100gems66"};
// Small, so that the filler in Run uses it up quickly: 65,536 writes of 16 bytes at the most.
constexpr size_t kDiskSize = 1 << 20;
// How long RunAndKill waits for each single frame, not for all of them.
constexpr int kPatience = 10'000;  // ms

// A variable that is not set and one that is empty both give "".
std::string Setting(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// Buys whenever it can. An offer's number tells its product.
constexpr const char* kMain = R"(
local products = {[0] = '10gems66', '20gems66', '30gems66', '50gems66', '100gems66'}
function Main() end
function MainInit()
    ZRUtil.UpdateIsFinishedLogin()
    StartCoroutine(function()
        WaitUntil(function() return BinDatabase.LoginOver and IapManager.IsProductListValid() end)
        local offer = first_offer
        while is_buying do
            offer = offer + 1
            IapManager.AsyncPurchase(products[offer % 5], offer, false, 0, -1, 0, 1, 0, 0, '', '')
            WaitUntil(function() return not IapManager.IsPurchaseProcessing and not IapManager.IsNormalProcessing end)
            WaitFrames(2)
        end
    end)
end
)";

constexpr int32_t kRefused = 10104;  // as every purchase is that a full disk can't record

// Runs in a process of its own, which has a single thread and can therefore be forked.
class KilledBuyer : public EngineTest {
  protected:
    std::string Books() const { return m_folder + "/books.json"; }
    // Without books nothing was ever bought, which counts as settled. Otherwise every purchase in
    // them must have been consumed.
    bool IsAllSettled() const {
        if (!std::filesystem::exists(Books())) return true;
        const json books = json::parse(engine::ReadWholeFile(Books()));
        return std::all_of(books.begin(), books.end(),
                           [](const json& entry) { return entry["consumed"] == true; });
    }

    // From which moment the client tells of each frame.
    enum class Tells { Always, OncePaidIsAsked, OnceBuying };
    // The life of the child process. It never returns: it runs frames until it is killed, or
    // leaves when the pipe no longer takes its byte. With Tells::Always the script buys nothing,
    // and the client just deals with what earlier lives left behind.
    void Play(int pipe, const std::string& store, int first_offer, Tells tells) {
        engine::Log::SetPrinted(engine::LogLevel::Exception);
        engine::Device::Change([&](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/content/builtin";
            facts.streaming_assets_folder = SOURCE_FOLDER "/content/streaming";
            facts.persistent_folder = m_folder + "/data";
            facts.services["servers"] = "{\"game_port\": " + Setting("CLIENT_TEST_PORT") + "}";
            json manners = json::parse(store);
            manners["books"] = Books();
            facts.services["store"] = manners.dump();
        });
        // These assignments stand in front of the script, for instance "first_offer, is_buying =
        // 15000, true".
        const std::string main = "first_offer, is_buying = " + std::to_string(first_offer) + ", " +
                                 (tells == Tells::Always ? "false" : "true") + kMain;
        ComposeWithScript([main] { return main; });
        engine::SceneObject::Create("Game")->Add<GameMain>();
        // Once true, is_begun stays true, so every later frame is told, also those between two
        // purchases.
        for (bool is_begun = tells == Tells::Always;;) {
            Frames(1, 0.02);
            usleep(300);  // the servers' time
            is_begun |= tells == Tells::OnceBuying ? IapManager::IsNormalProcessing()
                                                   : IapManager::IsPurchaseProcessing();
            // A refused purchase counts as begun. Else, with a full disk, the parent could wait
            // its whole patience for a purchase that never gets under way.
            is_begun |= IapManager::GetLastErrorCode() == kRefused;
            // Writes the zero byte that ends the empty string. _exit skips the exit handlers that
            // the child has inherited from the test's process.
            if (is_begun && write(pipe, "", 1) != 1) _exit(0);
        }
    }
    // Kills the client a moment after so many frames of buying.
    template <class Work>
    void RunAndKill(int frames, useconds_t moment, Work play) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        // Child and parent share the pipe: the child writes a byte for each frame, the parent
        // counts them.
        const pid_t child = fork();
        if (child == 0) {
            close(ends[0]);
            play(ends[1]);
        }
        // With its own copy open the parent would never see the end of the pipe. Now a child that
        // dies early makes read return 0, which ends the loop below.
        close(ends[1]);
        pollfd told{ends[0], POLLIN};
        char frame;
        while (frames > 0 && poll(&told, 1, kPatience) == 1 && read(ends[0], &frame, 1) == 1)
            --frames;
        // Moves the kill to somewhere within or between frames.
        usleep(moment);
        kill(child, SIGKILL);
        int status = 0;
        // Waits until the child is really gone, so that two clients never work on the same folder
        // at once.
        waitpid(child, &status, 0);
        close(ends[0]);
        // The child can't be gone before waitpid has asked for it, so its status tells whether the
        // kill or something else ended it. A client that crashed or left fails the test here.
        ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) << "it ended by itself: " << status;
        // Frames left over mean that the child went silent for longer than kPatience.
        m_stuck += frames > 0;
    }

    // Cuts or removes one of the client's three record files. The new length is 0 to 99 bytes, and
    // a shorter file is filled up with zeros to reach it. A file that does not exist is left at
    // that, as the error is ignored.
    void Damage(std::mt19937& random) const {
        constexpr const char* kFiles[] = {"iap_record.txt", "last_failed_iap_record.txt",
                                          "awaiting_confirm_iap_record.txt"};
        const std::string path = m_folder + "/data/" + kFiles[random() % 3];
        std::error_code ignored;
        if (random() % 2)
            std::filesystem::resize_file(path, random() % 100, ignored);
        else
            std::filesystem::remove(path, ignored);
    }

    std::string m_folder = Setting("CLIENT_TEST_FOLDER");
    int m_stuck = 0;  // clients that never came to the point: on a busy machine a start may fail
};

// The prefix keeps this out of ordinary runs. KilledPurchase starts it in a process of its own,
// with the settings in the environment.
TEST_F(KilledBuyer, DISABLED_Run) {
    std::filesystem::create_directories(m_folder + "/data");
    const bool is_harsh = !Setting("CLIENT_TEST_HARSH").empty();
    const SmallDisk disk(m_folder + "/data", kDiskSize);
    const std::string filler = m_folder + "/data/filler";
    // The seed comes from the parent, so stores, frame counts and damages are drawn in the same
    // order again.
    std::mt19937 random(std::stoul(Setting("CLIENT_TEST_SEED")));
    // How the store behaves in one life of the client. The plain one is listed twice and so comes
    // up in two of seven draws.
    constexpr const char* kStores[] = {"{}",
                                       "{}",
                                       R"({"buy": {"delay": 0.5}, "inventory": {"delay": 0.2}})",
                                       R"({"buy": {"inside": true}, "consume": {"inside": true}})",
                                       R"({"buy": {"answers": 2}, "inventory": {"answers": 2}})",
                                       R"({"buy": {"answers": 0}})",
                                       R"({"consume": {"fail": "no connection"}})"};
    for (int kills = std::stoi(Setting("CLIENT_TEST_KILLS")); kills > 0; --kills) {
        const char* store = kStores[random() % std::size(kStores)];
        const auto frames = static_cast<int>(1 + random() % 80);  // a grant takes more than fifty
        const Tells tells = random() % 4 == 0 ? Tells::OncePaidIsAsked : Tells::OnceBuying;
        if (is_harsh && random() % 4 == 0) Damage(random);
        // IsThere matters: without the small disk this loop would fill the machine's real one.
        if (is_harsh && disk.IsThere() && random() % 4 == 0) {
            std::ofstream file(filler);
            while (file.write("0123456789abcdef", 16).flush()) {
            }
        }
        // Each life begins a thousand offers apart from the next, 15000, 14000 and so on, so a
        // number is not used twice unless one life makes a thousand purchases. The remainder by 5
        // is not changed by that.
        RunAndKill(frames, random() % 2000, [&](int pipe) { Play(pipe, store, kills * 1000, tells); });
        // The next start has room again.
        std::filesystem::remove(filler);
        // An ASSERT in RunAndKill leaves just that function, so the loop has to end itself.
        if (HasFatalFailure()) return;
    }
    // With 15 kills, 2 + 1 = 3 clients may have been stuck.
    EXPECT_LE(m_stuck, 2 + std::stoi(Setting("CLIENT_TEST_KILLS")) / 10);
    // From now on everybody behaves. A few more starts must do.
    engine::ReplaceWholeFile(m_folder + "/calm", "");
    // The file calm has the server drop its moods, and the store gets no faults. Each start runs
    // up to 2000 frames without buying and is killed as well; the loop ends early once all is
    // settled.
    for (int start = 0; start < 3 && !IsAllSettled(); ++start)
        RunAndKill(2000, 0, [&](int pipe) { Play(pipe, "{}", 0, Tells::Always); });
    EXPECT_TRUE(IsAllSettled()) << engine::ReadWholeFile(Books());
}

class KilledPurchase : public testing::TestWithParam<bool> {};
// Runs the test twice, without and with damaged records and full disks.
INSTANTIATE_TEST_SUITE_P(Harsh, KilledPurchase, testing::Bool());

// Plays the servers while a child process does the buying and dying, then compares the store's
// books with the shop's grants: each purchase must have been granted exactly once.
TEST_P(KilledPurchase, IsGrantedOnceAtALaterStart) {
    const bool is_harsh = GetParam();
    const std::string kills =
        Setting("CLIENT_TEST_PURCHASE_KILLS").empty() ? "15" : Setting("CLIENT_TEST_PURCHASE_KILLS");
    const TemporaryFolder folder;
    standin::ContentServer content;
    standin::GameServer server({.store_books = folder / "books.json"});
    server.SetStartTable({"op_new_meta", content.MetaTable()});
    std::mt19937 random(7);
    // Guards the random numbers and the shop against requests that are answered at the same time.
    std::mutex lock;
    const auto moody = [&](const standin::GameRequest& request) {
        const std::lock_guard guard(lock);
        // Five of twenty draws cause trouble, the rest are answered as usual, as is everything
        // once the file calm exists.
        const unsigned mood = std::filesystem::exists(folder / "calm") ? 9 : random() % 20;
        // Moods 0 and 1 fail before the shop hears of the request, so nothing is granted.
        if (mood == 0) return Answer{.fault = Fault::Drop};
        if (mood == 1) return Answer{.return_code = 5};
        Answer answer = server.GetShop().Recharge(request);
        // Moods 2 and 3 lose the answer after the shop has dealt with the request. The client has
        // to ask again, and that must not lead to a second grant.
        if (mood == 2) answer.fault = Fault::Drop;
        if (mood == 3) answer.fault = Fault::Close;
        if (mood == 4) answer.delay = 0.05;
        return answer;
    };
    server.SetAnswer("gem_recharge", moody);
    server.SetAnswer("operate_gem_recharge", moody);

    const std::string output = folder / "output";
    // Starts this same program again, limited to KilledBuyer. The link is read here because
    // /proc/self would mean another process once the shell runs. The seed differs between the two
    // variants: 30 and 31 for 15 kills.
    const std::string command =
        "CLIENT_TEST_FOLDER=" + folder.Path() + " CLIENT_TEST_PORT=" + std::to_string(server.Port()) +
        " CLIENT_TEST_KILLS=" + kills +
        " CLIENT_TEST_SEED=" + std::to_string(2 * std::stoi(kills) + is_harsh) +
        (is_harsh ? " CLIENT_TEST_HARSH=1 " : " ") +
        std::filesystem::read_symlink("/proc/self/exe").string() +
        " --gtest_also_run_disabled_tests --gtest_filter=KilledBuyer.* >" + output + " 2>&1";
    // The child's tests fail with a status other than 0, and then its output is shown.
    ASSERT_EQ(std::system(command.c_str()), 0) << engine::ReadWholeFile(output);

    const json books = json::parse(engine::ReadWholeFile(folder / "books.json"));
    EXPECT_GE(books.size(), std::stoul(kills) / 3);  // else the kills came too early to tell anything
    const auto grants = server.GetShop().Grants().All();
    // With the same number on both sides and one grant for each token below, there is no grant for
    // a token the books don't know.
    EXPECT_EQ(grants.size(), books.size());
    for (const auto& [token, entry] : books.items())
        EXPECT_EQ(std::count_if(grants.begin(), grants.end(),
                                [&, &token = token](const auto& grant) { return grant.token == token; }),
                  1)
            << token;
    // Whoever keeps the records gets the very offer that was paid for.
    if (is_harsh) return;
    // Offer 15002 has the remainder 2 and must have brought 30gems66.
    for (const standin::Grant& grant : grants)
        EXPECT_EQ(grant.item, kProducts[std::stoi(grant.offer) % 5]) << grant.offer;
}

}  // namespace
}  // namespace game
