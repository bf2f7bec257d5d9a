/*
 * Runs one HTTP transfer through curl in two phases that share an Exchange. Open drives it until
 * the first body bytes arrive, where the transfer pauses because no sink is set; Read sets the
 * sink, resumes and drives it to the end. Both go through Run, which alternates curl's work with
 * waiting, while curl calls back into TakeHeader and TakeBody on the same thread. Cancel touches
 * only an atomic flag and the wake-up of the multi handle, so another thread can interrupt the
 * wait.
 */
#include "platform/system/download.h"

#include <curl/curl.h>

#include <atomic>
#include <cstdlib>
#include <exception>
#include <mutex>

#include "platform/system/device.h"

namespace engine {
namespace {

constexpr long kConnectSeconds = 30;
// Counts time below one byte per second, not the whole transfer, so a large file may take far
// longer than this.
constexpr long kSilentSeconds = 100;
constexpr long kIdleSeconds = 15;  // older connections may belong to a network that the device has left
constexpr long kBufferSize = 256 << 10;

// Nothing on this machine is reached through a proxy.
std::string WithoutProxy() {
    const char* given = std::getenv("no_proxy");
    // The option set from this replaces curl's own reading of no_proxy, so the variable's entries
    // are appended: "a.test" ends up as a fourth entry after the three local ones.
    return std::string("localhost,127.0.0.1,::1") + (given ? std::string(",") + given : "");
}

// A pool of curl multi handles. Each transfer takes one, since only a multi handle can be woken from another
// thread. Reusing them keeps connections open, which matters for thousands of small files.
class Lines {
  public:
    static CURLM* Take() {
        const std::lock_guard hold(All().m_lock);
        if (All().m_free.empty()) return curl_multi_init();
        // The handle given back last goes out first, as its connections are the likeliest to be
        // within kIdleSeconds.
        CURLM* line = All().m_free.back();
        All().m_free.pop_back();
        return line;
    }
    static void GiveBack(CURLM* line) {
        const std::lock_guard hold(All().m_lock);
        if (All().m_free.size() < kMostKept)
            All().m_free.push_back(line);
        else
            curl_multi_cleanup(line);
    }

  private:
    static constexpr size_t kMostKept = 16;
    static Lines& All() {
        static auto* s_lines = new Lines;  // threads may outlive the statics
        return *s_lines;
    }
    std::mutex m_lock;
    std::vector<CURLM*> m_free;
};

}  // namespace

struct Download::Exchange {
    explicit Exchange(HttpRequest asked) : request(std::move(asked)) {
        curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
        curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
        // Checked for redirects too, so an answer cannot lead on to a file or another scheme.
        curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 20L);
        curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // a running name look-up is left behind, not awaited
        curl_easy_setopt(easy, CURLOPT_NOPROXY, WithoutProxy().c_str());
        curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
        curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, kSilentSeconds);
        curl_easy_setopt(easy, CURLOPT_MAXAGE_CONN, kIdleSeconds);
        curl_easy_setopt(easy, CURLOPT_BUFFERSIZE, kBufferSize);
        // curl keeps this pointer and writes into it later, so the buffer has to live as long as
        // the easy handle.
        curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, message);
        curl_easy_setopt(easy, CURLOPT_SSL_VERIFYPEER, 1L);
        curl_easy_setopt(easy, CURLOPT_SSL_VERIFYHOST, 2L);
        std::string authority = Device::Facts()->certificate_authority;
        if (!authority.empty()) curl_easy_setopt(easy, CURLOPT_CAINFO, authority.c_str());

        curl_easy_setopt(easy, CURLOPT_HEADERDATA, this);
        curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, &Exchange::TakeHeader);
        curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &Exchange::TakeBody);
        SetPost();
        curl_multi_add_handle(multi, easy);
    }

    ~Exchange() {
        // The order matters: the easy handle leaves the multi handle before that returns to the
        // pool for another transfer, and the form and headers are freed only once the easy handle
        // that refers to them is gone.
        curl_multi_remove_handle(multi, easy);
        curl_easy_cleanup(easy);
        Lines::GiveBack(multi);
        curl_mime_free(form);
        curl_slist_free_all(headers);
    }

    void SetPost() {
        for (const std::string& header : request.headers)
            headers = curl_slist_append(headers, header.c_str());
        // A form wins over a body when both are given. A body that is set but empty still makes a
        // POST; with neither the request stays a GET.
        if (!request.form.empty()) {
            form = curl_mime_init(easy);
            for (const FormPart& part : request.form) {
                curl_mimepart* added = curl_mime_addpart(form);
                curl_mime_name(added, part.name.c_str());
                curl_mime_data(added, part.content.data(), part.content.size());
                if (part.file_name.empty()) continue;
                curl_mime_filename(added, part.file_name.c_str());
                curl_mime_type(added, "application/octet-stream");
            }
            curl_easy_setopt(easy, CURLOPT_MIMEPOST, form);
        } else if (request.body) {
            curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE,
                             static_cast<curl_off_t>(request.body->size()));
            // curl does not copy these bytes; they stay valid because the exchange owns the
            // request. The explicit size lets the body contain zero bytes.
            curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body->data());
        }
        // Small servers leave the question "may I send the body?" unanswered, which costs a second.
        headers = curl_slist_append(headers, "Expect:");
        // A header name with nothing after the colon makes curl leave that header out.
        curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers);
    }

    static size_t TakeHeader(char* data, size_t, size_t size, void* self) {
        auto& exchange = *static_cast<Exchange*>(self);
        std::string_view line(data, size);
        if (line.starts_with("HTTP/")) {
            // "HTTP/1.1 404 Not Found" becomes "404 Not Found". After a redirect the next status
            // line overwrites this one, so the last answer's text remains.
            line = line.substr(line.find(' ') + 1);
            exchange.status_text = line.substr(0, line.find_last_not_of(" \r\n") + 1);
        }
        return size;
    }

    static size_t TakeBody(char* data, size_t, size_t size, void* self) {
        auto& exchange = *static_cast<Exchange*>(self);
        if (!exchange.sink) {  // only the head is asked for so far
            exchange.has_body = true;
            // curl keeps the refused bytes and delivers them again after the pause, so nothing is
            // lost between Open and Read.
            return CURL_WRITEFUNC_PAUSE;
        }
        try {
            (*exchange.sink)({data, size});
            return size;
        } catch (...) {
            // An exception must not unwind through curl's C code, so it is parked here and End
            // raises it again.
            exchange.sink_error = std::current_exception();
            return CURL_WRITEFUNC_ERROR;
        }
    }

    // Runs the transfer to its end, or to the body while there is no sink for it.
    void Run() {
        while (!ended && (sink || !has_body)) {
            if (cancelled) throw DownloadCancelled();
            int running = 0;
            CURLMcode code = curl_multi_perform(multi, &running);
            if (code != CURLM_OK) throw Error(ErrorKind::General, curl_multi_strerror(code));
            int left = 0;
            while (CURLMsg* event = curl_multi_info_read(multi, &left))
                End(event->data.result);
            // Tested again because the work above may have ended the transfer or reached the body;
            // waiting then could waste up to a second.
            if (!ended && (sink || !has_body)) curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
        }
    }

    void End(CURLcode code) {
        ended = true;
        // Comes first, since curl reports only a general write error when the sink has failed.
        if (sink_error) std::rethrow_exception(sink_error);
        ended_early = code == CURLE_PARTIAL_FILE;
        if (code == CURLE_OK || ended_early) return;
        throw Error(ErrorKind::General, message[0] ? message : curl_easy_strerror(code));
    }

    HttpRequest request;
    CURL* easy = curl_easy_init();
    CURLM* multi = Lines::Take();
    curl_slist* headers = nullptr;
    curl_mime* form = nullptr;
    char message[CURL_ERROR_SIZE] = "";
    std::string status_text;
    // Borrowed from the caller of Read; null marks the phase in which only the head is wanted.
    const std::function<void(std::string_view)>* sink = nullptr;
    std::exception_ptr sink_error;
    bool has_body = false;
    bool ended = false;
    bool ended_early = false;
    std::atomic<bool> cancelled{false};
};

Download::Download(HttpRequest request) {
    // Runs once, even with several threads, and before an Exchange creates its curl handles.
    static const CURLcode s_ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (s_ready != CURLE_OK) throw Error(ErrorKind::General, curl_easy_strerror(s_ready));
    m_exchange = std::make_unique<Exchange>(std::move(request));
}

Download::~Download() = default;

int64_t Download::Open() {
    m_exchange->Run();
    curl_off_t length = -1;
    curl_easy_getinfo(m_exchange->easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    // Raised while the body is still paused, which is what lets Read fetch an error page
    // afterwards.
    if (Status() >= 400) throw Error(ErrorKind::General, m_exchange->status_text);
    return length;
}

void Download::Read(const std::function<void(std::string_view)>& sink) {
    m_exchange->sink = &sink;
    if (m_exchange->has_body) {  // hands over at once what came with the head
        // curl may call TakeBody before this returns, so the sink is set beforehand and a failure
        // is handled here instead of waiting for Run.
        CURLcode code = curl_easy_pause(m_exchange->easy, CURLPAUSE_CONT);
        if (m_exchange->sink_error || code != CURLE_OK) m_exchange->End(code);
    }
    m_exchange->Run();
}

int Download::Status() const {
    long status = 0;
    curl_easy_getinfo(m_exchange->easy, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

bool Download::EndedEarly() const {
    return m_exchange->ended_early;
}

void Download::Cancel() {
    // The flag is set before the wake-up, so the woken loop finds it. A wake-up that comes before
    // the wait makes the next wait return at once.
    m_exchange->cancelled = true;
    curl_multi_wakeup(m_exchange->multi);
}

}  // namespace engine
