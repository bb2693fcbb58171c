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

    /// Whoever asks while it is on its way gets the same answer. One that came is kept; after a failure the next asks
    /// anew.
    engine::Task<Reply<engine::Json>> Get();
    bool HasCachedResponse() const { return bool(cachedResponse); }
    void Invalidate() { cachedResponse.reset(); }

private:
    engine::Task<> Fetch();
    std::optional<Reply<engine::Json>> cachedResponse;
    std::optional<engine::Completion<Reply<engine::Json>>> pending_;  // of all who wait
    double fetchStartedAt = 0;
};

}  // namespace net
