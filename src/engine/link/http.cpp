#include "engine/link/http.h"

#include <curl/curl.h>

#include <cerrno>
#include <mutex>
#include <thread>

#include "engine/kernel/background_work.h"
#include "engine/kernel/strings.h"
#include "engine/link/main_thread_poster.h"

namespace engine {
namespace {

using Fault = HttpResponse::Fault;

constexpr long kConnectionsPerHost = 6, kMaxRedirects = 5;

class CurlHttp;

/// The trusted certificates that OpenSSL, and so a WebSocket, takes from the environment. curl doesn't look there.
std::string CertificateFile() {
    const char* file = std::getenv("SSL_CERT_FILE");
    return file ? file : "";
}

/// One request in flight, owned by the network thread.
struct Job {
    const MainThreadPoster<CurlHttp>& poster;
    int id;
    HttpRequest request;
    bool wantsProgress;
    std::string certificateFile = CertificateFile();
    HttpResponse response;
    CURL* handle = curl_easy_init();
    curl_slist* headers = nullptr;
    curl_mime* form = nullptr;
    bool lookingUp = false, tooLarge = false, sent = false, hasLeft = false;
    char errorText[CURL_ERROR_SIZE] = {};
    double reportedProgress = 0;
    BackgroundWork work;

    Job(const MainThreadPoster<CurlHttp>& poster, int id, HttpRequest request, bool wantsProgress)
        : poster(poster), id(id), request(std::move(request)), wantsProgress(wantsProgress) {}
    Job(const Job&) = delete;
    ~Job() {
        curl_easy_cleanup(handle);
        curl_slist_free_all(headers);
        curl_mime_free(form);
    }

    static Job& Of(void* job) { return *static_cast<Job*>(job); }
    template <class T> void Set(CURLoption option, T value) { curl_easy_setopt(handle, option, value); }
    void Prepare();
    void SetTimeouts();
    void SetTls();
    void SetHeaders();
    void SetMethodAndBody();
    void SetForm();
    void SetCallbacks();
    void Finish(CURLcode code);
    bool MaySend();
    std::size_t OnHeader(std::string_view line);
    std::size_t OnBody(std::string_view bytes);
    void OnProgress(double total, double now);
};

/// Callbacks stay in a map on the main thread; the network thread knows requests by their id.
class CurlHttp final : public HttpPort, public Object {
public:
    CurlHttp() {
        static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
        (void)ready;
        multi_ = curl_multi_init();
        curl_multi_setopt(multi_, CURLMOPT_MAX_HOST_CONNECTIONS, kConnectionsPerHost);
        thread_ = std::thread([this] { RunThread(); });
    }
    ~CurlHttp() override {
        Retire();
        {
            std::lock_guard lock(lock_);
            stop_ = true;
        }
        curl_multi_wakeup(multi_);
        thread_.join();
        curl_multi_cleanup(multi_);
    }

    int Send(HttpRequest request, Answer onResponse, Callback<void(double)> progress) override {
        int id = ++lastId_;
        auto job = std::make_unique<Job>(poster_, id, std::move(request), progress.Alive());
        callbacks_[id] = {std::move(onResponse), std::move(progress)};
        {
            std::lock_guard lock(lock_);
            queued_.push_back(std::move(job));
        }
        curl_multi_wakeup(multi_);
        return id;
    }
    void Cancel(int id) override {
        if (!callbacks_.erase(id)) return;
        {
            std::lock_guard lock(lock_);
            cancelled_.push_back(id);
        }
        curl_multi_wakeup(multi_);
    }

    void Deliver(int id, const HttpResponse& response) {
        if (auto entry = callbacks_.extract(id)) entry.mapped().onResponse(response);
    }
    void Progress(int id, double part) {
        auto entry = callbacks_.find(id);
        if (entry == callbacks_.end()) return;
        auto progress = entry->second.progress;  // a copy: it may cancel the request
        progress(part);
    }

private:
    void RunThread() {
        for (;;) {
            std::vector<std::unique_ptr<Job>> sent;
            std::vector<int> cancelled;
            {
                std::lock_guard lock(lock_);
                if (stop_) break;
                sent.swap(queued_);
                cancelled.swap(cancelled_);
            }
            for (auto& job : sent) {
                job->Prepare();
                curl_multi_add_handle(multi_, job->handle);
                jobs_[job->id] = std::move(job);
            }
            for (int id : cancelled)
                Remove(id);
            int count = 0;
            curl_multi_perform(multi_, &count);
            while (CURLMsg* message = curl_multi_info_read(multi_, &count)) {
                CURLcode code = message->data.result;  // the message goes with the handle
                Job* job = nullptr;
                curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &job);
                job->Finish(code);
                Remove(job->id);
            }
            curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
        }
        while (!jobs_.empty())
            Remove(jobs_.begin()->first);
    }
    void Remove(int id) {
        if (auto job = jobs_.extract(id)) curl_multi_remove_handle(multi_, job.mapped()->handle);
    }

    // On the main thread
    struct Callbacks {
        Answer onResponse;
        Callback<void(double)> progress;
    };
    std::map<int, Callbacks> callbacks_;
    int lastId_ = 0;
    const MainThreadPoster<CurlHttp> poster_{*this};

    // Shared, under the lock
    std::mutex lock_;
    std::vector<std::unique_ptr<Job>> queued_;
    std::vector<int> cancelled_;
    bool stop_ = false;

    // On the network thread
    CURLM* multi_;
    std::map<int, std::unique_ptr<Job>> jobs_;
    std::thread thread_;
};

void Job::Prepare() {
    Set(CURLOPT_PRIVATE, this);
    Set(CURLOPT_ERRORBUFFER, errorText);
    Set(CURLOPT_URL, request.url.c_str());
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, kMaxRedirects);
    Set(CURLOPT_ACCEPT_ENCODING, "");
    Set(CURLOPT_NOSIGNAL, 1L);    // other threads run beside it
    Set(CURLOPT_QUICK_EXIT, 1L);  // a hung DNS look-up would delay the exit
    SetTimeouts();
    SetTls();
    SetHeaders();
    SetMethodAndBody();
    SetCallbacks();
}

void Job::SetTimeouts() {
    Set(CURLOPT_TIMEOUT_MS, long(request.timeout * 1000));
    Set(CURLOPT_CONNECTTIMEOUT, long(request.stallTimeout));
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);  // bytes a second
    Set(CURLOPT_LOW_SPEED_TIME, long(request.stallTimeout));
}

void Job::SetTls() {
    Set(CURLOPT_SSL_VERIFYPEER, request.verify ? 1L : 0L);
    Set(CURLOPT_SSL_VERIFYHOST, request.verify ? 2L : 0L);
    if (!certificateFile.empty()) Set(CURLOPT_CAINFO, certificateFile.c_str());
}

void Job::SetHeaders() {
    for (auto& [name, value] : request.headers) {
        if (!request.form.empty() && EqualsIgnoringCase(name, "Content-Type")) continue;  // curl names the boundary
        headers = curl_slist_append(headers, (name + (value.empty() ? ";" : ": " + value)).c_str());
    }
    headers = curl_slist_append(headers, "Expect:");  // or a large body waits a second for "100 Continue"
    Set(CURLOPT_HTTPHEADER, headers);
}

void Job::SetMethodAndBody() {
    const bool hasBody = !request.body.empty() || !request.form.empty() || request.method == "POST" ||
                         request.method == "PUT" || request.method == "PATCH";
    if (!request.form.empty()) {
        SetForm();
    } else if (hasBody) {
        Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
        Set(CURLOPT_POSTFIELDS, request.body.c_str());
    }
    if (request.method == "HEAD")
        Set(CURLOPT_NOBODY, 1L);
    else if (request.method != (hasBody ? "POST" : "GET"))
        Set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
}

void Job::SetForm() {
    form = curl_mime_init(handle);
    for (auto& from : request.form) {
        curl_mimepart* part = curl_mime_addpart(form);
        curl_mime_name(part, from.name.c_str());
        curl_mime_data(part, from.data.data(), from.data.size());
        if (!from.fileName.empty()) curl_mime_filename(part, from.fileName.c_str());
        if (!from.contentType.empty()) curl_mime_type(part, from.contentType.c_str());
    }
    Set(CURLOPT_MIMEPOST, form);
}

void Job::SetCallbacks() {
    for (auto data :
         {CURLOPT_RESOLVER_START_DATA, CURLOPT_PREREQDATA, CURLOPT_HEADERDATA, CURLOPT_WRITEDATA, CURLOPT_XFERINFODATA})
        Set(data, this);
    Set(
        CURLOPT_RESOLVER_START_FUNCTION, +[](void*, void*, void* job) {
            Of(job).lookingUp = true;
            return 0;
        });
    Set(
        CURLOPT_PREREQFUNCTION, +[](void* job, char*, char*, int, int) {
            return Of(job).MaySend() ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
        });
    Set(
        CURLOPT_HEADERFUNCTION,
        +[](char* line, std::size_t, std::size_t size, void* job) { return Of(job).OnHeader({line, size}); });
    Set(
        CURLOPT_WRITEFUNCTION,
        +[](char* bytes, std::size_t, std::size_t size, void* job) { return Of(job).OnBody({bytes, size}); });
    Set(
        CURLOPT_XFERINFOFUNCTION, +[](void* job, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
            Of(job).OnProgress(double(total), double(now));
            return 0;
        });
    Set(CURLOPT_NOPROGRESS, wantsProgress ? 0L : 1L);
}

/// Called when there is a connection, right before the request goes out.
///
/// curl resends a request that was lost on a reused connection. The server may have carried it out already, so only
/// a GET or HEAD that changes nothing may be repeated.
bool Job::MaySend() {
    hasLeft = true;
    const bool isRepeatable = !request.once && (request.method == "GET" || request.method == "HEAD");
    return isRepeatable || !std::exchange(sent, true);
}

std::size_t Job::OnHeader(std::string_view line) {
    sent = false;                                             // a redirect may follow
    if (line.starts_with("HTTP/")) response.headers.clear();  // after a redirect only the last response counts
    if (auto colon = line.find(':'); colon != line.npos)
        response.headers.emplace_back(line.substr(0, colon), Trimmed(line.substr(colon + 1)));
    return line.size();
}

std::size_t Job::OnBody(std::string_view bytes) {
    tooLarge = response.body.size() + bytes.size() > request.mostBytes;
    if (tooLarge) return 0;
    response.body += bytes;
    return bytes.size();
}

void Job::OnProgress(double total, double now) {
    double part = total > 0 ? now / total : 0;
    if (part - reportedProgress < 0.01 && part < 1) return;
    if (part == std::exchange(reportedProgress, part)) return;
    poster.Post([id = id, part](CurlHttp& port) { port.Progress(id, part); });
}

/// A timeout means that the server may have the request. One that came before the request went out is `Unreachable`.
Fault FaultOf(CURLcode code, const Job& job) {
    const Fault late = job.hasLeft ? Fault::TimedOut : Fault::Unreachable;
    long system = 0;
    curl_off_t lookUp = 0;
    curl_easy_getinfo(job.handle, CURLINFO_OS_ERRNO, &system);
    curl_easy_getinfo(job.handle, CURLINFO_NAMELOOKUP_TIME_T, &lookUp);
    switch (code) {
    case CURLE_OK: return Fault::None;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY: return Fault::NameUnresolved;
    case CURLE_COULDNT_CONNECT: return system == ECONNREFUSED ? Fault::Refused : Fault::Unreachable;
    case CURLE_OPERATION_TIMEDOUT:  // a look-up may hang too
        return job.lookingUp && lookUp == 0 ? Fault::NameUnresolved : late;
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CERTPROBLEM:
    case CURLE_SSL_CIPHER:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_SSL_ISSUER_ERROR: return Fault::Tls;
    case CURLE_GOT_NOTHING:
    case CURLE_RECV_ERROR:
    case CURLE_SEND_ERROR:
    case CURLE_PARTIAL_FILE:
    case CURLE_HTTP2:
    case CURLE_HTTP2_STREAM:
    case CURLE_ABORTED_BY_CALLBACK: return Fault::Dropped;
    case CURLE_WRITE_ERROR: return job.tooLarge ? Fault::TooLarge : Fault::Other;
    default: return Fault::Other;
    }
}

void Job::Finish(CURLcode code) {
    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    response.fault = FaultOf(code, *this);
    if (response.fault == Fault::None)
        response.status = int(status);
    else
        response = {.fault = response.fault, .message = *errorText ? errorText : curl_easy_strerror(code)};
    poster.Post([id = id, response = std::move(response)](CurlHttp& port) { port.Deliver(id, response); });
}

HttpPort* overridePort = nullptr;

}  // namespace

std::string HttpResponse::Header(std::string_view name) const {
    for (auto& [key, value] : headers)
        if (EqualsIgnoringCase(key, name)) return value;
    return {};
}

std::unique_ptr<HttpPort> HttpPort::Make() { return std::make_unique<CurlHttp>(); }

HttpPort& HttpPort::Get() {
    if (overridePort) return *overridePort;
    static const auto own = Make();
    return *own;
}

HttpPort& HttpPort::ForFiles() {
    if (overridePort) return *overridePort;
    static const auto own = Make();
    return *own;
}

void HttpPort::Use(HttpPort* port) { overridePort = port; }

}  // namespace engine
