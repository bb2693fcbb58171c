#include "matchside/feedback/match_feedback_sender.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/drafts.h"
#include "foundation/util/log.h"
#include "matchside/feedback/match_feedback_config_service.h"
#include "matchside/feedback/match_feedback_gate.h"
#include "net/http/main_server_request.h"

using engine::Json;
using engine::Task;
using foundation::LogWarning;

namespace matchside {
namespace {

constexpr std::array kRetryDelaySeconds{2, 5, 15, 60};  // then always the last
constexpr auto kUnsent = "unsent match feedback";       // the latest one's draft
constexpr int kMaxCooldownWaits = 3, kLoggedBodyLength = 200;
constexpr double kSubmitTimeoutSeconds = 30;

struct SubmitMatchFeedbackRequest : net::Request<> {
    explicit SubmitMatchFeedbackRequest(const MatchFeedbackSubmission& submission)
        : Request(POST, "/api/feedback/feedback/", MatchFeedbackSender::ToJson(submission)) {}
};

struct ServerError {
    std::string Code, Detail;
    double RetryAfter = 0;  // whole seconds
    std::vector<std::string> Invalid;
};

ServerError ReadServerError(const std::string& body) {
    const auto json = Json::TryParse(body);
    if (!json || !json->IsMap()) return {.Detail = std::string(engine::utf8::Cut(body, kLoggedBodyLength))};
    const Json& detail = (*json)["detail"];
    ServerError error{.Code = json->Get("code", ""),
                      .Detail = detail.IsNull() ? body : detail.Or(detail.Text()),
                      .RetryAfter = std::ceil(json->Get("retry_after", 0.0))};
    if (const Json& invalid = (*json)["invalid"]; invalid.IsList())
        for (auto& slug : invalid.Items())
            if (!slug.IsNull()) error.Invalid.push_back(slug.Or(slug.Text()));
    return error;
}

/// Status 0 without a response.
Task<net::RawReply> SendOnce(MatchFeedbackSubmission submission) {
    auto request = SubmitMatchFeedbackRequest(submission).Send();
    co_await engine::WhenAny(request, engine::RealSeconds(kSubmitTimeoutSeconds));
    if (!request.Done()) co_return net::RawReply();
    net::RawReply response = co_await request;
    co_return response;
}

/// A refusal may say that what this client knows is out of date.
void LearnFromRefusal(const std::string& code) {
    if (code == "daily_limit_reached") MatchFeedbackDailyLimits::MarkSubmitLimitReached();
    auto* configuration = foundation::ServiceLocator::TryFind<MatchFeedbackConfigService>();
    if (!configuration) return;
    if (code == "feedback_disabled") configuration->MarkDisabled();
    if (code == "invalid_option") configuration->Refresh();
}

void ForgetDraft(const MatchFeedbackSubmission& submission) {
    if (foundation::DraftOf<MatchFeedbackSubmission>(kUnsent).MatchUuid == submission.MatchUuid)
        foundation::EndDraft(kUnsent);
}

/// The player was thanked for it, so it ends only when the server has answered.
Task<> SendWithRetries(MatchFeedbackSubmission submission) {
    std::size_t retries = 0;
    int cooldownWaits = 0;
    bool hasDroppedInvalid = false;
    while (true) {
        auto attempt = SendOnce(submission);
        attempt.StopWith(foundation::AccountLifetime());
        const net::RawReply response = co_await attempt;
        const std::string status = std::to_string(response.status);
        if (response.success) {
            ForgetDraft(submission);
            co_return foundation::LogInfo("[MatchFeedback] sent for match {} ({})", submission.MatchUuid, status);
        }

        if (response.status <= 0 || response.status >= 500) {
            co_await engine::RealSeconds(kRetryDelaySeconds[std::min(retries++, kRetryDelaySeconds.size() - 1)]);
            continue;
        }

        const ServerError error = ReadServerError(response.text);
        LearnFromRefusal(error.Code);
        if (error.Code == "cooldown" && cooldownWaits++ < kMaxCooldownWaits) {
            co_await engine::RealSeconds(std::max(1.0, error.RetryAfter) + 1);
            continue;
        }
        if (error.Code == "invalid_option" && !error.Invalid.empty() && !std::exchange(hasDroppedInvalid, true)) {
            std::erase_if(submission.Options, [&](auto& slug) { return std::ranges::count(error.Invalid, slug) > 0; });
            if (!submission.Options.empty()) continue;
        }
        ForgetDraft(submission);
        co_return LogWarning("[MatchFeedback] not stored ({} {}): {}", status, error.Code, error.Detail);
    }
}

}  // namespace

void MatchFeedbackSender::Send(MatchFeedbackSubmission submission) {
    if (submission.MatchUuid.empty()) return;
    foundation::KeepDraft(kUnsent, ToJson(submission));
    SendWithRetries(std::move(submission)).StopWith(foundation::AccountLifetime());
}

Task<bool> MatchFeedbackSender::SendUnsent() {
    Send(foundation::DraftOf<MatchFeedbackSubmission>(kUnsent));
    co_return true;
}

Json MatchFeedbackSender::ToJson(const MatchFeedbackSubmission& submission) {
    Json body{{"match_uuid", submission.MatchUuid}, {"options", engine::ToJson(submission.Options)}};
    if (submission.Rating) body.Set("rating", *submission.Rating);
    if (!submission.Description.empty()) body.Set("description", submission.Description);
    return body;
}

}  // namespace matchside
