/*
 * Runs one HTTP transfer or local read on a thread of its own and hands out the result once it has
 * ended. Exchange picks the path: ReadLocal for files and package entries, Transfer for the rest.
 * Both run inside Finish, which turns a std::exception into the error text and then sets done.
 * Until done is true, bytes and error belong to the thread; the getters of WebRequest ask IsDone
 * before they touch them.
 */
#include "platform/system/web_request.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "platform/system/clock.h"
#include "platform/system/file_reach.h"
#include "platform/system/package_path.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"

namespace engine {
namespace {

constexpr std::string_view kFile = "file://";

// The URL may come from a script, so the same folders are allowed as for scripts' file calls.
std::string ReadLocal(const std::string& url) {
    const std::string path = url.starts_with(kFile) ? url.substr(kFile.size()) : url;
    FileReach::CheckRead(path);
    return IsPackagePath(path) ? ReadPackageFile(path) : ReadWholeFile(path, kLongestEntry);
}

}  // namespace

struct WebRequest::Exchange {
    explicit Exchange(HttpRequest request) : longest(request.longest_answer) {
        const std::string& url = request.url;
        if (url.starts_with(kFile) || IsPackagePath(url)) {
            // The thread needs its own copy of the URL, since the request ends with this
            // constructor.
            thread = std::thread([this, url] { Finish([&] { bytes = ReadLocal(url); }); });
        } else {
            download.emplace(std::move(request));
            thread = std::thread([this] { Finish([this] { Transfer(); }); });
        }
    }

    // Cancel is there for a transfer only. A local read is waited for until its end, because the
    // thread uses the members.
    ~Exchange() {
        if (download) download->Cancel();
        thread.join();
    }

    void Transfer() {
        int64_t length = -1;
        try {
            length = download->Open();
        } catch (const std::exception& failure) {
            // An answer of 400 or more keeps its message, and its body is still read below. Other
            // failures go up to Finish. The length then stays -1, so progress stays 0.
            if (download->Status() < 400) throw;
            error = failure.what();
        }
        download->Read([&](std::string_view part) {
            // The size of bytes never passes longest, so the subtraction cannot wrap around.
            if (part.size() > longest - bytes.size()) {
                bytes = {};
                throw engine::Error(ErrorKind::General,
                                    "the answer is longer than " + std::to_string(longest) + " bytes");
            }
            bytes += part;
            // With a length of 200, 50 bytes give 0.25 and all 200 give 0.99; the 1 comes from
            // IsDone alone.
            if (length > 0)
                progress = std::min(0.99F, static_cast<float>(bytes.size()) / static_cast<float>(length));
        });
        if (download->EndedEarly() && !error) error = "the connection closed before the end of the answer";
    }

    template <class Work>
    void Finish(const Work& work) {
        try {
            work();
        } catch (const std::exception& failure) {
            error = failure.what();
        }
        // Set under the lock, so that a waiter cannot miss the notification between its test of
        // done and its sleep. The error is written before, so whoever sees done sees it too.
        std::lock_guard hold(lock);
        done = true;
        changed.notify_all();
    }

    const size_t longest;
    std::optional<Download> download;
    std::string bytes;
    std::optional<std::string> error;
    std::atomic<float> progress{0};
    std::atomic<bool> done{false};
    std::mutex lock;
    std::condition_variable changed;
    std::thread thread;
};

WebRequest::WebRequest(HttpRequest request) : m_exchange(std::make_unique<Exchange>(std::move(request))) {}
WebRequest::~WebRequest() = default;
// A request that was moved from has no exchange left: it may only be destroyed or assigned to.
WebRequest::WebRequest(WebRequest&& other) noexcept = default;
WebRequest& WebRequest::operator=(WebRequest&& other) noexcept = default;

bool WebRequest::IsDone() const {
    if (!m_exchange->download && Time::IsStepped()) Wait();  // a file of this machine
    return m_exchange->done;
}

void WebRequest::Wait() const {
    std::unique_lock hold(m_exchange->lock);
    m_exchange->changed.wait(hold, [&] { return m_exchange->done.load(); });
}

bool WebRequest::WaitFor(std::chrono::duration<double> time) const {
    std::unique_lock hold(m_exchange->lock);
    return m_exchange->changed.wait_for(hold, time, [&] { return m_exchange->done.load(); });
}

float WebRequest::Progress() const {
    return IsDone() ? 1 : m_exchange->progress.load();
}

std::optional<std::string> WebRequest::Error() const {
    return IsDone() ? m_exchange->error : std::nullopt;
}

int WebRequest::Status() const {
    return IsDone() && m_exchange->download ? m_exchange->download->Status() : 0;
}

// Before the end this refers to a shared empty string, which does not fill up later: ask again
// once done.
const std::string& WebRequest::Bytes() const {
    static const std::string s_none;
    return IsDone() ? m_exchange->bytes : s_none;
}

std::string WebRequest::Text() const {
    std::string_view text = Bytes();
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    return std::string(text);
}

}  // namespace engine
