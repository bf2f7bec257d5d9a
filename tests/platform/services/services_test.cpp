/*
 * Drives the platform services with settings of the test's own and checks what comes out at the
 * other end. A test writes a service's setup as JSON text into the device facts, calls the
 * service, runs frames so that the answers arrive, and then looks at its callbacks or at the
 * journal file. Adverts and the store are shared objects, so the callbacks set on them must be
 * cleared before the locals they refer to are gone.
 */
#include <nlohmann/json.hpp>

#include "engine_test.h"
#include "platform/services/ad_mediation.h"
#include "platform/services/crash_service.h"
#include "platform/services/deep_links.h"
#include "platform/services/describe.h"
#include "platform/services/event_service.h"
#include "platform/services/push_service.h"
#include "platform/services/service_journal.h"
#include "platform/services/store.h"
#include "platform/services/system_links.h"
#include "platform/services/web_view.h"
#include "platform/system/device.h"
#include "platform/system/whole_file.h"
#include "standin/http_server.h"
#include "temporary_folder.h"

namespace engine {
namespace {

using nlohmann::json;

// Resets the device facts before and after a test, so that no setup leaks into the next one, and
// puts the data below a temporary folder.
class ServicesTest : public EngineTest {
  protected:
    ServicesTest() {
        Device::Load("");
        Device::Change([this](DeviceFacts& facts) { facts.persistent_folder = folder / "data"; });
    }
    ~ServicesTest() override { Device::Load(""); }

    static void Set(const char* service, const char* setup) {
        Device::Change([=](DeviceFacts& facts) { facts.services[service] = setup; });
    }
    // "service event" of every line.
    std::string Events() const {
        std::string all;
        std::istringstream lines(ReadWholeFile(ServiceJournal::Path()));
        for (std::string line; std::getline(lines, line);) {
            const json event = json::parse(line);
            all += event["service"].get<std::string>() + " " + event["event"].get<std::string>() + "\n";
        }
        return all;
    }

    TemporaryFolder folder;
};

TEST_F(ServicesTest, AServiceTakesEventsOnceItHasStarted) {
    EventService& service = EventService::Attribution();
    const LogCapture log;
    // Begins as true, so the false below can only come from the callback: an empty key is refused
    // without a log line.
    bool available = true;
    service.Start("", {}, [&](bool answer) { available = answer; });
    service.Track("early");
    Frames(1);
    EXPECT_FALSE(available);
    EXPECT_EQ(log.Text(), "");
    Set("attribution", R"({"off": true})");
    service.Start("key");
    EXPECT_EQ(log.Count("attribution is switched off"), 1);
    EXPECT_FALSE(service.IsStarted());
    Set("attribution", "{}");
    service.Start("key", {{"sandbox", true}}, [&](bool answer) { available = answer; });
    // The quote and the byte 0xFF, which isn't UTF-8, must still give a line that Events() can
    // parse. The early event is missing from the list below: it was dropped, not kept for later.
    service.Track("bought", {{"price", 4.5}, {"name", "\"\xff"}});
    Frames(1);
    EXPECT_TRUE(available);
    EXPECT_EQ(Events(), "attribution start\nattribution track\n");
}

TEST_F(ServicesTest, AdvertsAndPushesAnswerLaterOnTheMainThread) {
    std::string heard;
    AdMediation& adverts = AdMediation::Get();
    adverts.onLoaded.Set([&](std::string unit) { heard += "loaded " + unit; });
    adverts.onLoadFailed.Set([&](std::string unit, int code) { heard += "failed " + std::to_string(code); });
    adverts.onHidden.Set([&](std::string unit) { heard += " hidden"; });
    adverts.SetKey("key");
    adverts.Start();
    adverts.Load("a");
    PushService::Get().Start([&](std::string token) { heard += " " + token; });
    EXPECT_EQ(heard, "");
    // Comes after Start() but before the frame that answers. The token is still the default one,
    // so the setup counts as it was at the call.
    Set("push", R"({"token": "later"})");
    Frames(1);
    EXPECT_EQ(heard, "loaded a push-" + Device::Facts()->unique_id);
    heard.clear();
    adverts.Show("a");
    // Show() was called under the old setup and only Load() meets this one, so the advert is
    // hidden as usual and the load fails with code 3.
    Set("ad_mediation", R"({"fail": 3})");
    adverts.Load("b");
    Frames(1);
    EXPECT_EQ(heard, " hiddenfailed 3");
    adverts.onLoaded.Clear();
    adverts.onLoadFailed.Clear();
    adverts.onHidden.Clear();
}

TEST_F(ServicesTest, OnlyHarmlessAddressesAreOpened) {
    const std::string opened = folder / "opened";
    const std::string program = folder / "open.sh";
    // The script writes beside the final name and then moves the file there, so the loop below
    // can't find it half written.
    ReplaceWholeFile(program, "#!/bin/sh\nprintf '%s' \"$1\" > " + opened + ".part && mv " + opened +
                                  ".part " + opened + "\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    Set("links", json{{"program", program}}.dump().c_str());
    // Refused addresses leave nothing in the journal either: it is parsed below as one JSON value,
    // which a second line would break.
    for (const char* url : {"--help", "file:///etc/passwd", "javascript:1", "https", ""})
        EXPECT_FALSE(OpenWithSystem(url)) << url;
    // The program gets the address unchanged as one argument; no shell runs the $(touch x) in it.
    EXPECT_TRUE(OpenWithSystem("HTTPS://me:word@a/;id=1?b=$(touch x)&c"));
    for (int i = 0; i < 500 && !std::filesystem::exists(opened); ++i)
        usleep(10000);
    EXPECT_EQ(ReadWholeFile(opened), "HTTPS://me:word@a/;id=1?b=$(touch x)&c");
    // Much of it may let its reader in.
    EXPECT_EQ(json::parse(ReadWholeFile(ServiceJournal::Path()))["url"], "HTTPS://a/");
}

TEST_F(ServicesTest, AStoreSellsOnlyWhatItHasAndCanWriteDown) {
    std::string heard;
    Store::Get().onPurchased.Set([&](const StorePurchase&) { heard += "sold "; });
    Store::Get().onPurchaseFailed.Set([&](const std::string& why, int) { heard += why + ' '; });
    Set("store", json{{"books", folder / "books.json"}}.dump().c_str());
    Store::Get().QueryInventory({"p"});
    Store::Get().Buy("misspelt");
    Store::Get().Buy("p");
    Frames(1);
    // A plain file where a folder is needed: the books can't be made below it, and the purchase
    // fails instead of going unrecorded.
    ReplaceWholeFile(folder / "file", "");
    Set("store", json{{"books", folder / "file/books.json"}}.dump().c_str());
    Store::Get().Buy("p");
    Frames(1);
    EXPECT_EQ(heard, "Item unavailable sold The books can't be written ");
    Store::Get().onPurchased.Clear();
    Store::Get().onPurchaseFailed.Clear();
}

TEST_F(ServicesTest, LinksCarryTheirQueryInOrder) {
    // The query is split before it is decoded, so %26 becomes a & inside the value. The empty part
    // and the one without a name are dropped, flag gets an empty value, and #end isn't part of the
    // query.
    const DeepLink link("game://open?z=1&action=a+b%26&&=no&flag#end");
    using Pairs = std::vector<std::pair<std::string, std::string>>;
    EXPECT_EQ(link.query, (Pairs{{"z", "1"}, {"action", "a b&"}, {"flag", ""}}));
}

TEST_F(ServicesTest, AWebViewTellsPagesAndOwnLinksApart) {
    DescribeServices();
    standin::HttpServer server({}, [](const standin::HttpRequest& request) {
        return standin::HttpReply{.status = request.path == "/good page" ? 200 : 404};
    });
    auto* view = SceneObject::Create("page")->Add<WebView>();
    std::string heard;
    view->onPageFinished.Add([&](int status, const std::string&) { heard += std::to_string(status) + " "; });
    view->onMessage.Add([&](const std::string& url) { heard += url; });
    view->AddScheme("help");
    view->Load(server.Url() + "/good page");
    // Runs a frame about each millisecond, 5000 at most, until the text is long enough: "200 " has
    // 4 characters, "200 404 " has 8.
    const auto wait = [&](size_t size) {
        return FramesUntil([&] { return usleep(1000), heard.size() >= size; }, 5000);
    };
    ASSERT_TRUE(wait(4));
    view->Follow(server.Url() + "/missing");
    ASSERT_TRUE(wait(8));
    view->Follow("help:jump?key=1");
    EXPECT_EQ(heard, "200 404 help:jump?key=1");

    // A window may ask for its page before it is shown.
    heard.clear();
    view->Owner().SetActive(false);
    // A load asked of a hidden view is answered once it is shown, and only once.
    view->Load(server.Url() + "/good page");
    Frames(2);
    view->Owner().SetActive(true);
    ASSERT_TRUE(wait(4));
    EXPECT_EQ(heard, "200 ");
}

}  // namespace
}  // namespace engine
