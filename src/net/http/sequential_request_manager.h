#pragma once
#include "net/http/main_server_request.h"

namespace net {

struct SequentialDownloadEvent : foundation::GameEvent {};
struct SequentialOneDownloadFinishedEvent : SequentialDownloadEvent {
    SequentialOneDownloadFinishedEvent(int current, int count) : current(current), count(count) {}
    int current, count;
};
struct SequentialDownloadProgressEvent : SequentialDownloadEvent {
    SequentialDownloadProgressEvent(int current, int count, int progress)
        : current(current), count(count), progress(progress) {}
    int current, count, progress;  // progress in percent
};
struct SequentialDownloadCompletEvent : SequentialDownloadEvent {
    explicit SequentialDownloadCompletEvent(int count) : count(count) {}
    int count;
};

/// A request with its callbacks, whatever the type of its response.
struct RequestQueryData {
    BaseRequest request;
    /// Sends the request and runs one of its callbacks. True for a success.
    std::function<engine::Task<bool>()> send;
};

struct RequestList {
    template <class T>
    void RegisterRequestQuery(MainServerRequest<T> request, typename MainServerRequest<T>::Succeeded onSucceed = {},
                              BaseRequest::Handler onFailure = {}) {
        requestQuery.push_back({request, [=] { return Send<T>(request, onSucceed, onFailure); }});
    }
    std::vector<RequestQueryData> requestQuery;

private:
    template <class T>
    static engine::Task<bool> Send(MainServerRequest<T> request, typename MainServerRequest<T>::Succeeded onSucceed,
                                   BaseRequest::Handler onFailure) {
        auto reply = co_await request.Send();
        if (!reply)
            onFailure(reply.text);
        else if constexpr (std::is_same_v<T, NoData>)
            onSucceed();
        else
            onSucceed(*reply);
        co_return bool(reply);
    }
};

/// Sends the registered requests one after another, and announces each step on the event bus.
class SequentialRequestManager final : public engine::Object, public foundation::Service, public RequestList {
public:
    /// Starts at the first request, also when a sequence is running. A failure stops the sequence where it is.
    void StartRequsts();
    /// True from the start until the last request has succeeded.
    bool HasAnyDownload() const { return hasDownload_; }
    void DownloadProgress(int progress);

private:
    engine::Task<> SendAll();
    int Count() const { return int(requestQuery.size()); }

    int currentRequest_ = 0;
    bool hasDownload_ = false;
    engine::Lifetime sequence_{this};
};

}  // namespace net
