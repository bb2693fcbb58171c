/*
 * Looks for a replacement address of the main server in small JSON documents and tells whether the
 * current address is a production one. GetNewAvailableUri guards the search with a flag and calls
 * GetNewUrlAsync, which requests all documents at once. Each FetchDocument passes its body through
 * ReadAddress and completes the shared completion with the result. A failure travels as an
 * exception whose text becomes the middle of the log line.
 */
#include "net/address/server_uri_retriever_service.h"

#include <regex>

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "net/address/domain_resolver_service.h"
#include "net/http/request_log.h"
#include "net/http/server_connection.h"
#include "net/http/vorn_rest_client.h"

namespace net {
namespace {

std::string CurrentAddress() {
    return engine::Lower(foundation::ServiceLocator::Find<ServerConnection>().GetBaseUrl());
}

}  // namespace

ServerUriRetrieverServiceImplementation::ServerUriRetrieverServiceImplementation()
    : ServerUriRetrieverServiceImplementation(
          {foundation::ServiceLocator::Find<DomainResolverService>().GetArvanFallbackConfigUrl()}) {}

engine::Task<std::optional<std::string>> ServerUriRetrieverServiceImplementation::GetNewAvailableUri() {
    // The flag is set before the first suspension, so a second call during the search gets nothing
    // at once instead of starting its own.
    if (std::exchange(fallbackTriedBefore_, true)) {
        foundation::LogWarning("Fallback already attempted and failed.");
        co_return std::nullopt;
    }
    // Read before the wait, so the result is compared with the address that was in use when the
    // search began.
    std::string current = CurrentAddress();
    try {
        std::string found = co_await GetNewUrlAsync();
        if (engine::Lower(found) != current) co_return found;
        foundation::LogWarning("Fallback URL is same as current. Abort.");
    } catch (const std::exception&) {  // each cause is in the log
        foundation::LogWarning("All fallback URLs failed");
        // Only a search without any valid address allows another try; one that found the current
        // address again leaves the flag set.
        fallbackTriedBefore_ = false;
    }
    co_return std::nullopt;
}

engine::Task<std::string> ServerUriRetrieverServiceImplementation::GetNewUrlAsync() {
    engine::Completion<std::string> found;  // cancelled when the last request ends without an address
    for (auto& document : fallbackUrls_)
        FetchDocument(document, found).Forget();
    // Returning drops the local handle, so only the running requests keep the completion open.
    // With an empty list nobody holds it, and the caller gets the exception of a cancelled wait.
    return found.Result();
}

engine::Task<> ServerUriRetrieverServiceImplementation::FetchDocument(std::string document,
                                                                      engine::Completion<std::string> found) {
    double start = engine::Loop::Get().real.now;
    auto response = co_await VornRestClient::Get(document, TIMEOUT_SECONDS);
    std::string outcome = "succeeded in ";
    auto level = foundation::LogLevel::Info;
    try {
        // The text ends in "after " because the elapsed time and the document's URL are appended
        // to it below.
        if (!response.Ok()) throw std::runtime_error("failed after ");
        found.Set(ReadAddress(response.body));
    } catch (const std::exception& e) {
        outcome = e.what();
        level = foundation::LogLevel::Warning;
    }
    outcome += Elapsed(engine::Loop::Get().real.now - start) + ": " + document;
    foundation::Log(level, "[ServerUriRetrieverServiceImplementation] Fallback URL " + outcome);
}

std::string ServerUriRetrieverServiceImplementation::ReadAddress(const std::string& response) const {
    auto document = engine::Json::TryParse(response);
    if (!document || !document->IsMap()) throw std::runtime_error("parse failed after ");
    std::string address = document->Get("service", "");
    if (engine::IsBlank(address)) throw std::runtime_error("response missing service key after ");
    // The whole text must match, so an address with user info, a query, a fragment or white space
    // is refused.
    static const std::regex absolute("(https?)://[a-z0-9.-]+(:[0-9]+)?(/[^?#\\s]*)?", std::regex::icase);
    std::smatch parts;
    if (!std::regex_match(address, parts, absolute) || (!plainHttp_ && engine::Lower(parts[1].str()) != "https"))
        throw std::runtime_error("names no safe address after ");
    while (address.ends_with('/'))
        address.pop_back();
    return address;
}

bool IsProductionEnvironment() {
    std::string address = CurrentAddress();
    return std::ranges::none_of(std::array{"stage", "dev", "stg"},
                                [&](auto part) { return address.find(part) != std::string::npos; });
}

}  // namespace net
