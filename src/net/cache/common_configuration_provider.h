#pragma once
#include "net/http/main_server_request.h"

namespace net {

/// The server's configuration document, fetched once for all who read an entry of theirs in it:
///
///     auto document = co_await ServiceLocator::Find<CommonConfigurationProvider>().Get();
///     if (document) Read((*document)[0]["json_config"]);
class CommonConfigurationProvider final : public engine::Object, public foundation::Service {
public:
    static constexpr double StaleFetchSeconds = 60;

    /// Concurrent callers share one request. A success is cached; after a failure the next call sends a new request.
    engine::Task<Reply<engine::Json>> Get();
    bool HasCachedResponse() const { return bool(cachedResponse); }
    void Invalidate() { cachedResponse.reset(); }
    /// Calls `handler` with the details of this error of the server, before the callers hear of the failure. One
    /// handler for each code; it holds for the requests to come.
    void RegisterSpecificError(const std::string& code, BaseRequest::Handler handler) {
        specificErrorHandlers_[code] = std::move(handler);
    }

private:
    engine::Task<> Fetch();
    std::optional<Reply<engine::Json>> cachedResponse;
    std::optional<engine::Completion<Reply<engine::Json>>> pending_;  // shared by all callers
    double fetchStartedAt = 0;
    std::map<std::string, BaseRequest::Handler> specificErrorHandlers_;
};

}  // namespace net
