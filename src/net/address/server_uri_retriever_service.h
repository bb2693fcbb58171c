#pragma once
#include <optional>

#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace net {

/// Finds another address of the main server when its host can't be resolved any more: a small document on a third-party
/// host names it.
class ServerUriRetrieverService : public foundation::Service {
public:
    /// The new address, such as "https://b.example", or nothing. Looks once in a run; again only if no document could
    /// be fetched.
    virtual engine::Task<std::optional<std::string>> GetNewAvailableUri() = 0;
};

class ServerUriRetrieverServiceImplementation final : public engine::Object, public ServerUriRetrieverService {
public:
    static constexpr double TIMEOUT_SECONDS = 5;

    /// Fetches from the host that the domain resolver names.
    ServerUriRetrieverServiceImplementation();
    /// Fetches these documents. The player's tokens go to the address found, so it must be an https one; plain http is
    /// for tests.
    explicit ServerUriRetrieverServiceImplementation(std::vector<std::string> documents, bool plainHttp = false)
        : fallbackUrls_(std::move(documents)), plainHttp_(plainHttp) {}

    engine::Task<std::optional<std::string>> GetNewAvailableUri() override;
    /// The first valid address in any of the documents; throws when every one failed.
    engine::Task<std::string> GetNewUrlAsync();

private:
    engine::Task<> FetchDocument(std::string document, engine::Completion<std::string> found);
    std::string ReadAddress(const std::string& body) const;  // throws when it has no valid one

    std::vector<std::string> fallbackUrls_;
    bool plainHttp_ = false;
    bool fallbackTriedBefore_ = false;
};

/// An address's prefix in a configuration document.
struct PrefixConfig {
    std::string value;
    FIELDS(value)
};

/// Whether the game runs against the server that players use, and not a stage or development one.
bool IsProductionEnvironment();

}  // namespace net
