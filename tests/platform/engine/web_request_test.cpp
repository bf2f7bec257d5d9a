/*
 * Runs downloads, web requests, archives and files against local counterparts: a stub server that
 * answers with raw HTTP text, an openssl child process for TLS, and temporary folders. Most
 * Download checks go through ReadAll and FailureOf, which turn a result or an exception into one
 * string to compare. The replaced getaddrinfo serves the tests on cancelling, where the time taken
 * matters as much as the outcome.
 */
#include "platform/engine/web_request.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <future>
#include <thread>

#include "platform/engine/archive.h"
#include "platform/engine/device.h"
#include "platform/engine/file.h"
#include "platform/engine/http_stub.h"
#include "platform/engine/temporary_folder.h"

using namespace std::chrono_literals;

// Stands before the system's look-up, so that a name server can seem to hang.
extern "C" int getaddrinfo(const char* node, const char* service, const addrinfo* hints, addrinfo** result) {
    // Three seconds is well above the one second that the tests on cancelling and dropping allow,
    // so a call that sat out the look-up would fail them. Other names go straight through.
    if (node && std::string_view(node) == "hangs.invalid") std::this_thread::sleep_for(3s);
    // RTLD_NEXT finds the definition that comes after this one in the search order. Calling
    // getaddrinfo by name here would only call this function again.
    static auto* real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return real(node, service, hints, result);
}

namespace engine {
namespace {

// Puts the length told by Open before the bytes received, so one comparison covers both: "9:abc"
// means nine bytes announced and three delivered, and -1 stands for no announced length.
std::string ReadAll(const std::string& url) {
    Download download(url);
    std::string bytes = std::to_string(download.Open()) + ":";
    download.Read([&](std::string_view part) { bytes += part; });
    return bytes;
}

// An empty result means that nothing was thrown, so an exception with an empty message would look
// like success.
std::string FailureOf(const std::function<void()>& action) {
    try {
        action();
        return "";
    } catch (const std::exception& error) {
        return error.what();
    }
}

TEST(Download, TellsLengthAndHandsOverTheBody) {
    std::string large(3 << 20, 'x');
    test::HttpStub server([&](const std::string& request) -> std::string {
        // The space after the path makes the whole path count, not just its beginning.
        if (request.starts_with("GET /large ")) return test::Ok(large);
        // The redirect has a body of its own, "no", which must not show up before the bytes of
        // /large.
        if (request.starts_with("GET /moved "))
            return "HTTP/1.1 302 Found\r\nLocation: /large\r\nContent-Length: 2\r\n\r\nno";
        if (request.starts_with("GET /empty ")) return test::Ok("");
        // Without a Content-Length the body ends where the connection does.
        if (request.starts_with("GET /unsaid ")) return "HTTP/1.1 200 OK\r\n\r\nabc";
        // Nine bytes are promised and three sent. Download hands over the three without failing,
        // so its caller has to compare the counts; WebRequest treats the same answer as an error
        // in ReportsFailures.
        if (request.starts_with("GET /short ")) return "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nabc";
        return "HTTP/1.1 404 Not Found\r\nContent-Length: 2\r\n\r\nno";
    });
    std::string expected = std::to_string(large.size()) + ":" + large;
    // Comparing inside EXPECT_TRUE keeps a mismatch from printing megabytes of text.
    EXPECT_TRUE(ReadAll(server.Url("/large")) == expected);
    EXPECT_TRUE(ReadAll(server.Url("/moved")) == expected);
    EXPECT_EQ(ReadAll(server.Url("/empty")), "0:");
    EXPECT_EQ(ReadAll(server.Url("/unsaid")), "-1:abc");
    EXPECT_EQ(ReadAll(server.Url("/short")), "9:abc");
    EXPECT_EQ(FailureOf([&] { ReadAll(server.Url("/missing")); }), "404 Not Found");
    // Download refuses file URLs, although WebRequest reads them.
    EXPECT_NE(FailureOf([&] { ReadAll("file:///etc/passwd"); }), "");

    Download download(server.Url("/large"));
    download.Open();
    // An exception thrown by the receiving function has to come out of Read with its message
    // intact.
    EXPECT_EQ(
        FailureOf([&] { download.Read([](std::string_view) { throw InputOutputError("Disk full"); }); }),
        "Disk full");
}

TEST(Download, CancelEndsABlockedCallAtOnce) {
    test::HttpStub server([](const std::string& request) {
        return request.starts_with("GET /head ") ? "" : "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nabc";
    });
    // Covers two places where Open can be stuck: waiting for the head of the response and waiting
    // for the name look-up.
    for (const std::string& url : {server.Url("/head"), std::string("http://hangs.invalid/")}) {
        auto start = std::chrono::steady_clock::now();
        Download download(url);
        // Open blocks, so it runs on a thread of its own while this one cancels.
        auto failure = std::async(std::launch::async, [&] { return FailureOf([&] { download.Open(); }); });
        // Gives Open time to get stuck first; otherwise only a cancel before the call might be
        // tested.
        std::this_thread::sleep_for(100ms);
        download.Cancel();
        EXPECT_EQ(failure.get(), "cancelled");
        EXPECT_LT(std::chrono::steady_clock::now() - start, 1s) << url;
    }
    // Destroying a request must not wait for its hanging look-up either.
    auto start = std::chrono::steady_clock::now();
    { WebRequest dropped("http://hangs.invalid/"); }
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
}

// A server with a certificate for the name "localhost", signed by itself.
class TlsServer {
  public:
    explicit TlsServer(const test::TemporaryFolder& folder) {
        // The / binds tighter than the +, so each file name is joined to the folder before the
        // pieces are strung together.
        std::string files = "-keyout " + folder / "key.pem" + " -out " + folder / "cert.pem";
        std::string make = "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -days 2 " +
                           files + " -subj /CN=localhost -addext subjectAltName=DNS:localhost 2>/dev/null";
        EXPECT_EQ(std::system(make.c_str()), 0);
        // Its input must stay open and its first line tells the port.
        std::string serve = "exec openssl s_server -www -4 -accept 0 -key " + folder / "key.pem" + " -cert " +
                            folder / "cert.pem" + " 2>/dev/null & echo $!; wait";
        m_output = popen(serve.c_str(), "r");
        char line[200];
        while (std::fgets(line, sizeof line, m_output)) {
            if (std::string_view(line).starts_with("ACCEPT")) {
                m_port = std::string(line).substr(std::string(line).rfind(':') + 1);
                return;
            }
            // atoi gives 0 for a line that does not begin with a number, so other output leaves
            // the process number alone.
            if (std::atoi(line) > 0) m_process = std::atoi(line);
        }
        ADD_FAILURE() << "no server";
    }
    ~TlsServer() {
        // The server has to be stopped before pclose, which waits for the shell, which waits for
        // the server. The check matters because kill with 0 would signal the whole process group
        // of the test.
        if (m_process > 0) kill(m_process, SIGTERM);
        pclose(m_output);
    }
    std::string Url(const std::string& host) const {
        return "https://" + host + ":" + m_port.substr(0, m_port.find('\n')) + "/";
    }

  private:
    FILE* m_output;
    int m_process = 0;
    std::string m_port;
};

TEST(Download, ChecksCertificateAndHostName) {
    test::TemporaryFolder folder;
    TlsServer server(folder);
    // Nobody vouches for the self-signed certificate yet, so the connection must fail.
    EXPECT_NE(FailureOf([&] { ReadAll(server.Url("localhost")); }).find("certificate"), std::string::npos);
    Device::Change([&](DeviceFacts& facts) { facts.certificate_authority = folder / "cert.pem"; });
    EXPECT_EQ(FailureOf([&] { ReadAll(server.Url("localhost")); }), "");
    // The address reaches the same server and the certificate is now accepted, but it names only
    // localhost, so the check of the host name alone must refuse.
    EXPECT_NE(FailureOf([&] { ReadAll(server.Url("127.0.0.1")); }).find("127.0.0.1"), std::string::npos);
    Device::Load("");
}

TEST(WebRequest, SendsBodyAndForm) {
    // Echoes the request behind a byte order mark. Text must drop the mark, or the starts_with
    // check below would fail.
    test::HttpStub server([](const std::string& request) { return test::Ok("\xEF\xBB\xBF" + request); });
    // The explicit length of 3 keeps the NUL byte, at which a plain literal would end.
    WebRequest body({.url = server.Url("/log"), .headers = {"X-Id: 7"}, .body = std::string("a\0b", 3)});
    body.Wait();
    EXPECT_EQ(body.Error(), std::nullopt);
    EXPECT_EQ(body.Status(), 200);
    EXPECT_TRUE(body.Text().starts_with("POST /log "));
    EXPECT_NE(body.Text().find("X-Id: 7"), std::string::npos);
    // Seven bytes: the four that end the headers and the three of the body.
    EXPECT_TRUE(body.Text().ends_with(std::string("\r\n\r\na\0b", 7)));

    WebRequest form({.url = server.Url(), .form = {{"note", "first"}, {"file", "\x01\x02", "a.bin"}}});
    form.Wait();
    size_t note = form.Text().find("name=\"note\"\r\n\r\nfirst\r\n");
    size_t file = form.Text().find(
        "name=\"file\"; filename=\"a.bin\"\r\nContent-Type: application/octet-stream\r\n\r\n\x01\x02\r\n");
    // A missing note gives npos, the largest value, and fails here; a missing file would pass,
    // which is why the next check is needed.
    EXPECT_LT(note, file);
    EXPECT_NE(file, std::string::npos) << form.Text();
}

TEST(WebRequest, ReportsFailures) {
    test::HttpStub server([](const std::string& request) {
        return request.starts_with("GET /short ") ? "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nabc"
                                                  : "HTTP/1.1 500 Broken\r\nContent-Length: 3\r\n\r\nwhy";
    });
    WebRequest refused(server.Url());
    refused.Wait();
    // A status of 500 counts as an error named after the status line, yet the body stays readable.
    EXPECT_EQ(refused.Error(), "500 Broken");
    EXPECT_EQ(refused.Text(), "why");
    // In turn: a body cut short, a port that refuses, an unknown scheme, a missing file and a
    // missing archive. Progress must still reach 1 for each.
    for (const std::string& url :
         {server.Url("/short"), std::string("http://127.0.0.1:1/"), std::string("gopher://x/"),
          std::string("file:///no/such/file"), std::string("jar:file:///no/archive!/x")}) {
        WebRequest request(url);
        request.Wait();
        EXPECT_NE(request.Error().value_or(""), "") << url;
        EXPECT_EQ(request.Progress(), 1);
    }
}

TEST(WebRequest, ReadsFilesAndPackageEntries) {
    test::TemporaryFolder folder;
    // Decoding %41 would give "100A x", so this name shows that paths in URLs are taken literally.
    WriteFile(folder / "100%41 x", "plain");
    ArchiveWriter archive;
    archive.Add("assets/Lua/a%b.lua", "packed");
    WriteFile(folder / "app.apk", archive.Finish());
    const std::pair<std::string, std::string> cases[] = {
        {"file://" + folder / "100%41 x", "plain"},
        {"jar:file://" + folder / "app.apk" + "!/assets/Lua/a%b.lua", "packed"},
        {"jar:file://" + folder / "app.apk" + "!/assets/none", ""},
    };
    // An empty expected text marks the case that has to fail.
    for (const auto& [url, expected] : cases) {
        WebRequest request(url);
        EXPECT_TRUE(request.WaitFor(10s));
        EXPECT_EQ(request.Text(), expected);
        EXPECT_EQ(request.Error().has_value(), expected.empty()) << url;
    }
}

TEST(Archive, RefusesDamage) {
    test::TemporaryFolder folder;
    ArchiveWriter writer;
    writer.Add("a", std::string(1000, 'a'));
    std::string bytes = writer.Finish();
    EXPECT_EQ(Archive::FromBytes(bytes).Read(0).size(), 1000);
    // A ZIP local header takes 30 bytes and the name "a" one more, so the content cannot start
    // before byte 31.
    bytes[35] ^= 0x55;  // inside the packed content
    EXPECT_THROW(Archive::FromBytes(bytes).Read(0), InputOutputError);
    // Cuts off the record that closes the ZIP directory, which takes 22 bytes when it has no
    // comment.
    EXPECT_THROW(Archive::FromBytes(bytes.substr(0, bytes.size() - 30)), InputOutputError);
    EXPECT_THROW(Archive::Open(folder / "missing"), InputOutputError);
}

TEST(File, ReplacesAsAWhole) {
    test::TemporaryFolder folder;
    // A missing file is an ordinary answer, not an exception; a folder in its place throws.
    EXPECT_EQ(ReadFile(folder / "a"), std::nullopt);
    WriteFile(folder / "a", "one");
    WriteFile(folder / "a", "two");
    EXPECT_EQ(ReadFile(folder / "a"), "two");
    EXPECT_THROW(ReadFile(folder.Path()), InputOutputError) << "a folder is not a missing file";
    EXPECT_THROW(WriteFile(folder / "none/a", "x"), InputOutputError);
    EXPECT_THROW(WriteFile(folder.Path(), "x"), InputOutputError);
    // Only "a" may remain: neither the overwriting nor the failed writes may leave another file
    // behind.
    size_t files = static_cast<size_t>(std::distance(std::filesystem::directory_iterator(folder.Path()), {}));
    EXPECT_EQ(files, 1) << "nothing is left beside";
}

}  // namespace
}  // namespace engine
