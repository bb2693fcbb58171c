#include "engine/link/http.h"

#include <curl/curl.h>

#include <cerrno>
#include <mutex>
#include <thread>

#include "engine/kernel/background_work.h"
#include "engine/kernel/strings.h"
#include "engine/link/home.h"

namespace engine {
namespace {

using Fault = HttpAnswer::Fault;

class CurlHttp;

/// One request on its way, owned by the network thread.
struct Job {
    const Home<CurlHttp>& home;
    int id;
    HttpRequest request;
    bool wants_progress;
    HttpAnswer answer;
    CURL* handle = curl_easy_init();
    curl_slist* headers = nullptr;
    bool looking_up = false, too_large = false, sent = false;
    char cause[CURL_ERROR_SIZE] = {};
    double shown = 0;
    BackgroundWork work;

    Job(const Home<CurlHttp>& home, int id, HttpRequest request, bool wants_progress)
        : home(home), id(id), request(std::move(request)), wants_progress(wants_progress) {}
    Job(const Job&) = delete;
    ~Job() {
        curl_easy_cleanup(handle);
        curl_slist_free_all(headers);
    }

    static Job& Of(void* job) { return *static_cast<Job*>(job); }
    void Prepare();
    void Finish(CURLcode code);
    bool MaySend();
    std::size_t TakeHeader(std::string_view line);
    std::size_t TakeBody(std::string_view bytes);
    void TakeProgress(double total, double now);
};

/// Callbacks stay in a map on the main thread; the network thread knows requests by their number.
class CurlHttp final : public HttpPort, public Object {
public:
    CurlHttp() {
        static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
        (void)ready;
        multi_ = curl_multi_init();
        curl_multi_setopt(multi_, CURLMOPT_MAX_HOST_CONNECTIONS, 6L);
        thread_ = std::thread([this] { Work(); });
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

    int Send(HttpRequest request, Answer answer, Callback<void(double)> progress) override {
        int id = ++lastId_;
        auto job = std::make_unique<Job>(home_, id, std::move(request), progress.Alive());
        waiting_[id] = {std::move(answer), std::move(progress)};
        {
            std::lock_guard lock(lock_);
            sent_.push_back(std::move(job));
        }
        curl_multi_wakeup(multi_);
        return id;
    }
    void Cancel(int id) override {
        if (!waiting_.erase(id)) return;
        {
            std::lock_guard lock(lock_);
            cancelled_.push_back(id);
        }
        curl_multi_wakeup(multi_);
    }

    void Deliver(int id, const HttpAnswer& answer) {
        if (auto entry = waiting_.extract(id)) entry.mapped().answer(answer);
    }
    void Progress(int id, double part) {
        auto entry = waiting_.find(id);
        if (entry == waiting_.end()) return;
        auto progress = entry->second.progress;  // it may cancel the request
        progress(part);
    }

private:
    void Work() {
        for (;;) {
            std::vector<std::unique_ptr<Job>> sent;
            std::vector<int> cancelled;
            {
                std::lock_guard lock(lock_);
                if (stop_) break;
                sent.swap(sent_);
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
    struct Waiting {
        Answer answer;
        Callback<void(double)> progress;
    };
    std::map<int, Waiting> waiting_;
    int lastId_ = 0;
    const Home<CurlHttp> home_{*this};

    // Between the two
    std::mutex lock_;
    std::vector<std::unique_ptr<Job>> sent_;
    std::vector<int> cancelled_;
    bool stop_ = false;

    // On the network thread
    CURLM* multi_;
    std::map<int, std::unique_ptr<Job>> jobs_;
    std::thread thread_;
};

void Job::Prepare() {
    auto set = [this](CURLoption option, auto value) { curl_easy_setopt(handle, option, value); };
    set(CURLOPT_PRIVATE, this);
    set(CURLOPT_ERRORBUFFER, cause);
    set(CURLOPT_URL, request.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, 5L);
    set(CURLOPT_ACCEPT_ENCODING, "");
    set(CURLOPT_NOSIGNAL, 1L);    // other threads run beside it
    set(CURLOPT_QUICK_EXIT, 1L);  // a hung look-up would hold up the end of the game
    set(CURLOPT_TIMEOUT_MS, long(request.timeout * 1000));
    set(CURLOPT_SSL_VERIFYPEER, request.verify ? 1L : 0L);
    set(CURLOPT_SSL_VERIFYHOST, request.verify ? 2L : 0L);

    for (auto& [name, value] : request.headers)
        headers = curl_slist_append(headers, (name + (value.empty() ? ";" : ": " + value)).c_str());
    headers = curl_slist_append(headers, "Expect:");  // or a large body waits a second for leave to go on
    set(CURLOPT_HTTPHEADER, headers);
    bool body =
        !request.body.empty() || request.method == "POST" || request.method == "PUT" || request.method == "PATCH";
    if (body) {
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
        set(CURLOPT_POSTFIELDS, request.body.c_str());
    }
    if (request.method == "HEAD")
        set(CURLOPT_NOBODY, 1L);
    else if (request.method != (body ? "POST" : "GET"))
        set(CURLOPT_CUSTOMREQUEST, request.method.c_str());

    for (auto data :
         {CURLOPT_RESOLVER_START_DATA, CURLOPT_PREREQDATA, CURLOPT_HEADERDATA, CURLOPT_WRITEDATA, CURLOPT_XFERINFODATA})
        set(data, this);
    set(
        CURLOPT_RESOLVER_START_FUNCTION, +[](void*, void*, void* job) {
            Of(job).looking_up = true;
            return 0;
        });
    set(
        CURLOPT_PREREQFUNCTION, +[](void* job, char*, char*, int, int) {
            return Of(job).MaySend() ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
        });
    set(
        CURLOPT_HEADERFUNCTION,
        +[](char* line, std::size_t, std::size_t size, void* job) { return Of(job).TakeHeader({line, size}); });
    set(
        CURLOPT_WRITEFUNCTION,
        +[](char* bytes, std::size_t, std::size_t size, void* job) { return Of(job).TakeBody({bytes, size}); });
    set(
        CURLOPT_XFERINFOFUNCTION, +[](void* job, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
            Of(job).TakeProgress(double(total), double(now));
            return 0;
        });
    set(CURLOPT_NOPROGRESS, wants_progress ? 0L : 1L);
}

/// The library sends again what a kept connection lost. Nobody knows then whether the server has carried it out, so
/// only questions may be repeated.
bool Job::MaySend() { return request.method == "GET" || request.method == "HEAD" || !std::exchange(sent, true); }

std::size_t Job::TakeHeader(std::string_view line) {
    sent = false;                                           // answered: what follows is a redirect
    if (line.starts_with("HTTP/")) answer.headers.clear();  // after a redirect only the last answer counts
    if (auto colon = line.find(':'); colon != line.npos)
        answer.headers.emplace_back(line.substr(0, colon), Trimmed(line.substr(colon + 1)));
    return line.size();
}

std::size_t Job::TakeBody(std::string_view bytes) {
    too_large = answer.body.size() + bytes.size() > request.most_bytes;
    if (too_large) return 0;
    answer.body += bytes;
    return bytes.size();
}

void Job::TakeProgress(double total, double now) {
    double part = total > 0 ? now / total : 0;
    if (part - shown < 0.01 && part < 1) return;
    if (part == std::exchange(shown, part)) return;
    home.Tell([id = id, part](CurlHttp& port) { port.Progress(id, part); });
}

Fault FaultOf(CURLcode code, const Job& job) {
    long system = 0;
    curl_off_t look_up = 0;
    curl_easy_getinfo(job.handle, CURLINFO_OS_ERRNO, &system);
    curl_easy_getinfo(job.handle, CURLINFO_NAMELOOKUP_TIME_T, &look_up);
    switch (code) {
    case CURLE_OK: return Fault::None;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY: return Fault::NameUnresolved;
    case CURLE_COULDNT_CONNECT:
        return system == ECONNREFUSED ? Fault::Refused : system == ETIMEDOUT ? Fault::TimedOut : Fault::Unreachable;
    case CURLE_OPERATION_TIMEDOUT:  // a look-up may hang too
        return job.looking_up && look_up == 0 ? Fault::NameUnresolved : Fault::TimedOut;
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
    case CURLE_WRITE_ERROR: return job.too_large ? Fault::TooLarge : Fault::Other;
    default: return Fault::Other;
    }
}

void Job::Finish(CURLcode code) {
    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    answer.fault = FaultOf(code, *this);
    if (answer.fault == Fault::None)
        answer.status = int(status);
    else
        answer = {.fault = answer.fault, .message = *cause ? cause : curl_easy_strerror(code)};
    home.Tell([id = id, answer = std::move(answer)](CurlHttp& port) { port.Deliver(id, answer); });
}

HttpPort* chosen = nullptr;

}  // namespace

std::string HttpAnswer::Header(std::string_view name) const {
    for (auto& [key, value] : headers)
        if (EqualsIgnoringCase(key, name)) return value;
    return {};
}

std::unique_ptr<HttpPort> HttpPort::Make() { return std::make_unique<CurlHttp>(); }

HttpPort& HttpPort::Get() {
    if (chosen) return *chosen;
    static const auto own = Make();
    return *own;
}

void HttpPort::Use(HttpPort* port) { chosen = port; }

}  // namespace engine
