/*
 * Starts the content and log servers in the test process and fetches from them with libcurl, so
 * that transfers fail the way a real client would see it. Fetch does one request with a fresh
 * handle and hands back curl's result, the HTTP status and whatever part of the body arrived. The
 * content tests follow the addresses in the published tables or put faults on the server before
 * fetching; the log test posts records and then looks for them in the server's store.
 */
#include <curl/curl.h>
#include <gtest/gtest.h>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

#include "core/files/crypt_compress.h"
#include "core/files/file_util.h"
#include "platform/system/zip_archive.h"
#include "standin/authority.h"
#include "standin/content_server.h"
#include "standin/log_server.h"
#include "temporary_folder.h"

namespace standin {
namespace {

struct Fetched {
    CURLcode result;
    long status = 0;
    std::string body;
};

// An HTTP error still gives CURLE_OK, as curl fails on a status only when told to; status stays 0
// if no reply came. A non-empty post turns the GET into a POST, and trusted names a file of
// authorities to use in place of curl's usual ones.
Fetched Fetch(const std::string& url, const std::string& post = "", const std::string& trusted = "",
              long milliseconds = 30'000) {
    Fetched fetched;
    CURL* curl = curl_easy_init();
    curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, milliseconds);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &fetched.body);
    // curl_easy_setopt is variadic, so the + has to turn the lambda into a plain function pointer
    // first. Returning fewer bytes than were handed over would abort the transfer.
    curl_easy_setopt(
        curl, CURLOPT_WRITEFUNCTION, +[](char* data, size_t size, size_t count, std::string* body) {
            body->append(data, size * count);
            return size * count;
        });
    if (!post.empty()) {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE, static_cast<long>(post.size()));
        // curl keeps only the pointer, so post has to live until curl_easy_perform returns.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, post.c_str());
    }
    if (!trusted.empty()) curl_easy_setopt(curl, CURLOPT_CAINFO, trusted.c_str());
    fetched.result = curl_easy_perform(curl);
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &fetched.status);
    curl_easy_cleanup(curl);
    return fetched;
}

TEST(ContentServer, ServesWhatItsTableLists) {
    ContentServer server;
    server.Publish("ui", {{"ui%login.assetbundle---.force", "LOGIN"}, {"big.png---", "PNG", false}});
    auto meta = nlohmann::json::parse(server.MetaTable());
    auto package = meta["pkg"]["ui"];
    std::string url = meta["url"];
    Fetched archive = Fetch(url + "/ui/ui." + meta["base_version"].get<std::string>() + ".zip." +
                            package["ts"].get<std::string>());
    EXPECT_EQ(archive.body.size(), package["size"]);
    auto zip = engine::ZipReader::OpenBytes(archive.body);
    // The two entries are LOGIN and the list. big.png---, published with false, is left out of the
    // archive but still listed.
    ASSERT_EQ(zip.Count(), 2u);
    EXPECT_EQ(zip.Read(0), "LOGIN");
    auto list = nlohmann::json::parse(zip.Read(1));
    EXPECT_EQ(list["file_list"]["big.png---"]["md5"], "55505ba281b015ec31f03ccb151b2a34");
    std::string time = list["file_list"]["ui%login.assetbundle---.force"]["ts"].dump();
    // %25 stands for the percent sign in the published name; a bare one would begin an escape.
    EXPECT_EQ(Fetch(list["url_bak"].get<std::string>() + "/ui/ui%25login.assetbundle---.force." + time).body,
              "LOGIN");
    EXPECT_EQ(Fetch(url + "/ui/other." + time).status, 404);

    std::string before = package["op_md5"];
    server.Publish("ui", {{"ui%login.assetbundle---.force", "NEW"}});
    EXPECT_NE(nlohmann::json::parse(server.MetaTable())["pkg"]["ui"]["op_md5"], before);
}

TEST(ContentServer, MisbehavesAsTold) {
    const TemporaryFolder temporary;
    const std::string& folder = temporary.Path();
    std::filesystem::create_directories(folder + "/ui");
    std::ofstream(folder + "/ui/a.txt") << "0123456789";
    ContentServer server({.folder = folder});
    std::string url = server.Http().Url() + "/ui/a.txt.17";
    // At 10 bytes a second the whole text can't arrive within the 500 ms allowed for stalling
    // cases, so only a prefix is compared there. corrupt_at counts from 0: offset 3 turns the 3
    // into an f. The last two faults name another path and another address and must leave this
    // request alone.
    struct {
        HttpFault fault;
        CURLcode result;
        std::string body;
    } cases[] = {
        {{}, CURLE_OK, "0123456789"},
        {{.silent = true}, CURLE_OPERATION_TIMEDOUT, ""},
        {{.status = 503}, CURLE_OK, ""},
        {{.bytes_per_second = 10}, CURLE_OPERATION_TIMEDOUT, "0"},
        {{.corrupt_at = 3}, CURLE_OK, "012f456789"},
        {{.close_after = 4}, CURLE_PARTIAL_FILE, "0123"},
        {{.declared_length = 20}, CURLE_PARTIAL_FILE, "0123456789"},
        {{.declared_length = 5}, CURLE_OK, "01234"},
        {{.no_length = true}, CURLE_OK, "0123456789"},
        {{.path = "other", .silent = true}, CURLE_OK, "0123456789"},
        {{.address = 1, .silent = true}, CURLE_OK, "0123456789"},
    };
    int number = 0;
    for (const auto& item : cases) {
        server.Http().ClearFaults();
        server.Http().AddFault(item.fault);
        bool stalls = item.result == CURLE_OPERATION_TIMEDOUT;
        Fetched fetched = Fetch(url, "", "", stalls ? 500 : 30'000);
        EXPECT_EQ(fetched.result, item.result) << number;
        EXPECT_EQ(fetched.body.substr(0, item.body.size()), item.body) << number;
        if (item.result == CURLE_OK) {
            EXPECT_EQ(fetched.body.size(), item.body.size()) << number;
        }
        ++number;
    }
    server.Http().ClearFaults();
    // times = 1 uses the fault up with the first request, so the second fetch gets 200 without a
    // call to ClearFaults.
    server.Http().AddFault({.times = 1, .status = 500});
    EXPECT_EQ(Fetch(url).status, 500);
    EXPECT_EQ(Fetch(url).status, 200);
    server.Http().SetGone(true);
    EXPECT_EQ(Fetch(url).result, CURLE_COULDNT_CONNECT);
    EXPECT_EQ(Fetch(server.Http().Url(1) + "/ui/a.txt").status, 200);
    // Once resolved, this path would lead to the existing a.txt, so the 404 is due to the dots in
    // it and not to a missing file.
    EXPECT_EQ(Fetch(server.Http().Url(1) + "/ui/%2E%2E/ui/a.txt").status, 404);
}

TEST(LogServer, KeepsReadableLines) {
    Authority authority;
    const TemporaryFolder folder;
    const std::string certificate = folder / "authority.pem";
    authority.SaveCertificate(certificate);
    LogServer server({.authority = &authority});
    auto record = [](const std::string& body) { return R"({"headers":"{}","body":")" + body + "\"}"; };
    std::string good = record(game::crypt_compress::Encipher(R"({"operate":"sdk_init"})"));
    // A rubbish record stands between two sound ones: both of those are kept, one complaint is
    // raised and the status is still 200.
    EXPECT_EQ(
        Fetch(server.Http().Url() + "/cb", "[" + good + "," + record("rubbish") + "," + good + "]").status,
        200);
    EXPECT_EQ(server.Logs().Lines().Size(), 2u);
    EXPECT_TRUE(server.Logs().Wait(R"("operate":"sdk_init")"));
    EXPECT_EQ(server.Complaints().Size(), 1u);
    EXPECT_EQ(Fetch(server.Http().Url() + "/crash", R"({"name":"Error"})").status, 200);
    EXPECT_TRUE(server.Logs().Wait(R"({"kind":"crash")"));
    // Arrays nested 300,000 deep could exhaust the stack of a recursive parser. The server has to
    // answer all the same and keep the body as escaped text.
    const std::string deep = R"({"in":)" + std::string(300'000, '[') + std::string(300'000, ']') + "}";
    EXPECT_EQ(Fetch(server.Http().Url() + "/crash", deep).status, 200);
    EXPECT_TRUE(server.Logs().Wait(R"("text":"{\"in\":[[)"));

    std::string secure = server.Secure().Url() + "/get_ip";
    EXPECT_EQ(Fetch(secure, "", certificate).body, R"({"ip":"127.0.0.1"})");
    // Without the authority's certificate curl falls back on its usual ones, which don't vouch for
    // this server.
    EXPECT_EQ(Fetch(secure).result, CURLE_PEER_FAILED_VERIFICATION);
}

}  // namespace
}  // namespace standin
