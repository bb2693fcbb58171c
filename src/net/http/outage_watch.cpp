#include "net/http/outage_watch.h"

#include "engine/app/app.h"
#include "foundation/application/look_again.h"
#include "net/http/server_connection.h"

namespace net {
namespace {

constexpr double kShortestPause = 5, kLongestPause = 20;

double Now() { return engine::Loop::Get().real.now; }

bool HasFailed(const engine::HttpResponse& response) {
    constexpr int kFirstServerError = 500;
    return response.fault != engine::HttpResponse::Fault::None || response.status >= kFirstServerError;
}

}  // namespace

void OutageWatch::Note(const HTTPRequest& request, const engine::HttpResponse& response) {
    const bool isQuestion = request.requestType == HTTPRequestType::GET && !request.once;  // some GETs claim a prize
    if (!isQuestion || response.fault == engine::HttpResponse::Fault::Cancelled) return;
    if (HasFailed(response)) {
        failed_->insert_or_assign(request.url, Failure{request, Now()});
        if (asking_ && !asking_->Done()) return;
        asking_ = AskUntilAnswered();
        asking_->StopWith(foundation::AccountLifetime());
    } else if (failed_->erase(request.url) > 0) {
        failed_->clear();  // who still needs the others asks now
        foundation::LookAgainSignal::Get().NoteReturn();
    }
}

engine::Task<> OutageWatch::AskUntilAnswered() {
    for (double pause = kShortestPause; !failed_->empty(); pause = std::min(1.5 * pause, kLongestPause)) {
        co_await engine::RealSeconds(pause);
        co_await engine::App::Foreground();
        const auto oldest = std::ranges::min_element(*failed_, {}, [](auto& failure) { return failure.second.at; });
        if (oldest == failed_->end() || Now() < oldest->second.at + kShortestPause) continue;
        const HTTPRequest request = oldest->second.request;
        foundation::ServiceLocator::Find<ServerConnection>().Request(request, {}, {});
    }
}

}  // namespace net
