#pragma once
#include "foundation/application/account_lifetime.h"
#include "foundation/services/state_service.h"
#include "net/http/http_request.h"

namespace net {

/// Notices when the main server answers again what it had left unanswered, or had answered with a failure of its own.
/// Then `foundation::LookAgain` follows, so whoever shows that something couldn't be loaded just listens to that. A GET
/// request that failed and that nobody repeats is sent again from here, with growing pauses.
class OutageWatch final : public foundation::StateService<OutageWatch> {
public:
    void Note(const HTTPRequest& request, const engine::HttpResponse& response);

private:
    struct Failure {
        HTTPRequest request;
        double at = 0;
    };
    engine::Task<> AskUntilAnswered();

    foundation::PerAccount<std::map<std::string, Failure>> failed_;  // by address
    std::optional<engine::Task<>> asking_;
};

}  // namespace net
