/*
 * Exercises downloads and web requests against a local HTTP server whose replies can be faulty,
 * silent or signed by an authority of the test's own. Download is the blocking side, with Open()
 * for the length and Read() for the body, and can be cancelled from another thread; WebRequest
 * works by itself while the test waits, and keeps status, text and error. The system's name
 * look-up is replaced for the whole program, so that two host names behave as the tests need.
 */
#include "platform/system/web_request.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <chrono>
#include <future>
#include <map>
#include <thread>

#include "platform/system/device.h"
#include "platform/system/file_reach.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"
#include "standin/authority.h"
#include "standin/http_server.h"
#include "temporary_folder.h"

using namespace std::chrono_literals;

// Stands before the system's look-up: one name hangs, another leads to this machine.
extern "C" int getaddrinfo(const char* node, const char* service, const addrinfo* hints, addrinfo** result) {
    // Longer than the 1 s that the tests allow, so a cancel or a destructor that waited for the
    // look-up would fail them.
    if (node && std::string_view(node) == "hangs.invalid") std::this_thread::sleep_for(3s);
    // Only the look-up sees the other address; the certificate is still checked against the name
    // in the URL.
    if (node && std::string_view(node) == "other.invalid") node = "127.0.0.1";
    // RTLD_NEXT finds the next definition after this one; calling the function by its name would
    // lead back here without end.
    static auto* real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return real(node, service, hints, result);
}

namespace engine {
namespace {

standin::HttpReply Answer(const standin::HttpRequest& request) {
    const std::map<std::string, standin::HttpReply> replies = {
        {"/large", {.body = std::string(3 << 20, 'x')}},
        {"/empty", {}},
        {"/unsaid", {.body = "abc", .fault = {.no_length = true}}},
        {"/short", {.body = "abc", .fault = {.declared_length = 9}}},
        {"/broken", {.status = 500, .body = "why"}},
        {"/silent", {.fault = {.silent = true}}},
    };
    auto reply = replies.find(request.path);
    return reply == replies.end() ? standin::HttpReply{.status = 404, .body = "no"} : reply->second;
}

// Puts the length from Open() before the body, as in "9:abc"; -1 stands for a length that the
// server didn't tell.
std::string ReadAll(const std::string& url) {
    Download download(url);
    std::string bytes = std::to_string(download.Open()) + ":";
    download.Read([&](std::string_view part) { bytes += part; });
    return bytes;
}

// Turns an exception into its message; the tests take an empty text to mean that the action went
// through.
std::string FailureOf(const std::function<void()>& action) {
    try {
        action();
        return "";
    } catch (const std::exception& error) {
        return error.what();
    }
}

TEST(Download, TellsLengthAndHandsOverTheBody) {
    standin::HttpServer server({}, Answer);
    EXPECT_TRUE(ReadAll(server.Url() + "/large") == "3145728:" + std::string(3 << 20, 'x'));
    EXPECT_EQ(ReadAll(server.Url() + "/empty"), "0:");
    EXPECT_EQ(ReadAll(server.Url() + "/unsaid"), "-1:abc");
    // A body shorter than declared is handed over without an error here, whereas WebRequest
    // reports one for the same address.
    EXPECT_EQ(ReadAll(server.Url() + "/short"), "9:abc");
    EXPECT_EQ(FailureOf([&] { ReadAll(server.Url() + "/missing"); }), "404 Not Found");
    EXPECT_NE(FailureOf([&] { ReadAll("file:///etc/passwd"); }), "");

    Download download(server.Url() + "/large");
    download.Open();
    // What the reader throws ends Read() and comes out with its own message.
    EXPECT_EQ(
        FailureOf([&] { download.Read([](std::string_view) { throw InputOutputError("Disk full"); }); }),
        "Disk full");
}

TEST(Download, CancelEndsABlockedCallAtOnce) {
    standin::HttpServer server({}, Answer);
    for (const std::string& url : {server.Url() + "/silent", std::string("http://hangs.invalid/")}) {
        auto start = std::chrono::steady_clock::now();
        Download download(url);
        // Open() blocks on a thread of its own, so the cancel comes from outside while it waits.
        auto failure = std::async(std::launch::async, [&] { return FailureOf([&] { download.Open(); }); });
        std::this_thread::sleep_for(100ms);
        download.Cancel();
        EXPECT_EQ(failure.get(), "cancelled");
        EXPECT_LT(std::chrono::steady_clock::now() - start, 1s) << url;
    }
    // Dropping a request without Wait() must not wait for the look-up either.
    auto start = std::chrono::steady_clock::now();
    { WebRequest dropped("http://hangs.invalid/"); }
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
}

TEST(Download, ChecksCertificateAndHostName) {
    TemporaryFolder folder;
    standin::Authority authority;
    authority.SaveCertificate(folder / "authority.pem");
    standin::HttpServer server({.authority = &authority}, Answer);
    EXPECT_NE(FailureOf([&] { ReadAll(server.Url() + "/empty"); }).find("certificate"), std::string::npos);

    Device::Change([&](DeviceFacts& facts) { facts.certificate_authority = folder / "authority.pem"; });
    EXPECT_EQ(FailureOf([&] { ReadAll(server.Url() + "/empty"); }), "");
    // Leads to the same server, whose certificate now has a known authority but doesn't fit this
    // name.
    std::string elsewhere = "https://other.invalid:" + std::to_string(server.Port()) + "/empty";
    EXPECT_NE(FailureOf([&] { ReadAll(elsewhere); }).find("'other.invalid'"), std::string::npos);
    Device::Load("");
}

TEST(WebRequest, SendsBodyAndForm) {
    standin::HttpServer server({}, [](const standin::HttpRequest& request) -> standin::HttpReply {
        return {.body = "\xEF\xBB\xBF" + request.method + request.headers.at("x-id") + request.body};
    });
    WebRequest body({.url = server.Url(), .headers = {"X-Id: 7"}, .body = std::string("a\0b", 3)});
    body.Wait();
    EXPECT_EQ(body.Error(), std::nullopt);
    EXPECT_EQ(body.Status(), 200);
    // The byte order mark is gone, the body alone makes it a POST, and the zero byte is kept: 4 +
    // 1 + 3 = 8 bytes.
    EXPECT_EQ(body.Text(), std::string("POST7a\0b", 8));

    WebRequest form({.url = server.Url(),
                     .headers = {"X-Id: 8"},
                     .form = {{"note", "first"}, {"file", "\x01\x02", "a.bin"}}});
    form.Wait();
    size_t note = form.Text().find("name=\"note\"\r\n\r\nfirst\r\n");
    size_t file = form.Text().find(
        "name=\"file\"; filename=\"a.bin\"\r\nContent-Type: application/octet-stream\r\n\r\n\x01\x02\r\n");
    // npos is the largest value, so a missing note fails here and a missing file in the check
    // after it.
    EXPECT_LT(note, file);
    EXPECT_NE(file, std::string::npos) << form.Text();
}

TEST(WebRequest, ReportsFailures) {
    standin::HttpServer server({}, Answer);
    WebRequest refused(server.Url() + "/broken");
    refused.Wait();
    EXPECT_EQ(refused.Error(), "500 Internal Server Error");
    EXPECT_EQ(refused.Text(), "why");
    // The answer has 3 MiB, and nothing of it is kept once the limit is passed.
    WebRequest endless(HttpRequest{.url = server.Url() + "/large", .longest_answer = 1000});
    endless.Wait();
    EXPECT_EQ(endless.Error(), "the answer is longer than 1000 bytes");
    EXPECT_EQ(endless.Text(), "");
    for (const std::string& url :
         {server.Url() + "/short", std::string("http://127.0.0.1:1/"), std::string("gopher://x/"),
          std::string("file:///no/such/file"), std::string("jar:file:///no/archive!/x")}) {
        WebRequest request(url);
        request.Wait();
        EXPECT_NE(request.Error().value_or(""), "") << url;
        // A failure counts as finished, so progress doesn't stay short of 1.
        EXPECT_EQ(request.Progress(), 1);
    }
}

TEST(WebRequest, ReadsFilesAndPackageEntries) {
    TemporaryFolder folder;
    // Decoded as in a URL, %41 would be an A; the names after file: and jar: are taken as they
    // stand.
    ReplaceWholeFile(folder / "100%41 x", "plain");
    ZipWriter archive(6);
    archive.AddBytes("assets/Lua/a%b.lua", "packed");
    archive.MakeFile(folder / "app.apk");
    FileReach::AllowReading(folder.Path());
    // Reading is allowed in the folder, and /dev/zero lies outside it. That device has no end,
    // hence the wait with a limit below.
    const std::pair<std::string, std::string> cases[] = {
        {"file://" + folder / "100%41 x", "plain"},
        {"jar:file://" + folder / "app.apk" + "!/assets/Lua/a%b.lua", "packed"},
        {"jar:file://" + folder / "app.apk" + "!/assets/none", ""},
        {"file:///dev/zero", ""},  // pages of scripts may name anything
    };
    for (const auto& [url, expected] : cases) {
        WebRequest request(url);
        EXPECT_TRUE(request.WaitFor(10s));
        EXPECT_EQ(request.Text(), expected);
        EXPECT_EQ(request.Error().has_value(), expected.empty()) << url;
    }
}

}  // namespace
}  // namespace engine
