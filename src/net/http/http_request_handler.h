#pragma once
#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "net/http/http_request.h"

namespace net {

/// A request to a host other than the main server. It carries no token and no headers but its own.
struct HttpRequest {
    std::string Path;
    HTTPRequestType Method = HTTPRequestType::GET;
    std::optional<engine::Json> Body;  // not sent with GET
    TextMap Headers;

    engine::HttpRequest CreateRequestMessage(const std::string& baseURI) const;
};

/// Without a response the status is made up: 503 offline, 408 timeout, 404 unknown host, 417 anything else.
struct RawHttpResponse {
    int StatusCode = 0;
    std::string RawBody;

    bool IsShowingSuccess() const { return StatusCode >= 200 && StatusCode < 300; }
    bool IsShowingFailure() const { return !IsShowingSuccess(); }
    void LogParseFailure(const std::type_info& type, const std::exception& error) const;
};

template <class T> struct HttpResponse : RawHttpResponse {
    explicit HttpResponse(RawHttpResponse raw) : RawHttpResponse(std::move(raw)) {
        try {
            if (IsShowingSuccess()) ParsedBody = engine::FromJson<T>(engine::Json::Parse(RawBody));
        } catch (const engine::JsonError& error) {
            LogParseFailure(typeid(T), error);
        }
    }
    std::optional<T> ParsedBody;  // empty for a failure, and for a success whose body can't be read
};

/// JSON requests to one host. Transport failures are responses too: nothing is thrown.
///
///     auto sent = HttpRequestHandler(storeUrl).SendRequestAsync<Receipt>({.Path = Path("/receipts/{}", id)});
///     auto response = co_await sent;
class HttpRequestHandler {
public:
    static constexpr int TIMEOUT_DEFAULT_DURATION_SECONDS = 15;
    template <class T> using Callback = engine::Callback<void(const HttpResponse<T>&)>;

    explicit HttpRequestHandler(std::string baseURI) : BaseURI(std::move(baseURI)) {}

    template <class T> engine::Task<HttpResponse<T>> SendRequestAsync(const HttpRequest& request) const {
        return Parse<T>(SendRaw(BaseURI, request));
    }
    template <class T> void SendRequest(const HttpRequest& request, Callback<T> onSuccess, Callback<T> onFail) const {
        Dispatch<T>(SendRequestAsync<T>(request), onSuccess, onFail).Forget();
    }

    std::string BaseURI;

private:
    static engine::Task<RawHttpResponse> SendRaw(std::string baseURI, HttpRequest request);
    template <class T> static engine::Task<HttpResponse<T>> Parse(engine::Task<RawHttpResponse> sent) {
        co_return HttpResponse<T>(co_await sent);
    }
    template <class T>
    static engine::Task<> Dispatch(engine::Task<HttpResponse<T>> sent, Callback<T> onSuccess, Callback<T> onFail) {
        const auto response = co_await sent;
        (response.IsShowingSuccess() ? onSuccess : onFail)(response);
    }
};

}  // namespace net
