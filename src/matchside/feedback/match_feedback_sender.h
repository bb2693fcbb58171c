#pragma once
#include "matchside/feedback/match_feedback_session.h"

namespace matchside {

struct MatchFeedbackSender {
    /// Posts it in the background, through scene changes, and retries as the server's response allows. The outcome is
    /// only logged. It ends with the account.
    static void Send(MatchFeedbackSubmission submission);
    static engine::Json ToJson(const MatchFeedbackSubmission& submission);
};

}  // namespace matchside
