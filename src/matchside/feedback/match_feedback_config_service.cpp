#include "matchside/feedback/match_feedback_config_service.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"

namespace matchside {
namespace {

constexpr double kStaleFetchSeconds = 30;

struct GetMatchFeedbackConfigRequest : net::Request<std::string> {
    GetMatchFeedbackConfigRequest() : Request(GET, "/api/feedback/configuration/") {}
};

}  // namespace

/// Before the sign-in the server would refuse the request; WhenLoaded makes up for it.
void MatchFeedbackConfigService::EnsureLoaded() {
    if (!config_ && !foundation::Data<foundation::AccessToken>().empty()) Refresh();
}

void MatchFeedbackConfigService::Refresh() {
    const double now = engine::Loop::Get().real.now;
    if (fetchStartedAt_ && now - *fetchStartedAt_ < kStaleFetchSeconds) return;
    fetchStartedAt_ = now;
    const auto fail = [this](std::string text) {
        foundation::LogWarning("[MatchFeedback] config request failed: {}", text);
        Complete();
    };
    GetMatchFeedbackConfigRequest().SendRequest({this, &MatchFeedbackConfigService::ReadResponse}, {this, fail});
}

void MatchFeedbackConfigService::WhenLoaded(Loaded onLoaded) {
    if (config_) return onLoaded(config_);
    pending_.push_back(std::move(onLoaded));
    Refresh();
}

void MatchFeedbackConfigService::MarkDisabled() {
    if (config_) config_->IsEnabled = false;
    Refresh();
}

void MatchFeedbackConfigService::ReadResponse(std::string text) {
    try {
        config_ = MatchFeedbackConfig::Parse(text);
    } catch (const engine::JsonError& error) {
        foundation::LogWarning("[MatchFeedback] config not readable: {}", error.what());
    }
    Complete();
}

void MatchFeedbackConfigService::Complete() {
    fetchStartedAt_.reset();
    for (auto& callback : std::exchange(pending_, {}))
        engine::Guarded("[MatchFeedback] config callback", [&] { callback(config_); });
}

}  // namespace matchside
