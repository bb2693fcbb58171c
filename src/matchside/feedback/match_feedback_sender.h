#pragma once
#include "engine/kernel/task.h"
#include "matchside/feedback/match_feedback_session.h"

namespace matchside {

struct MatchFeedbackSender {
    /// Posts it in the background, through scene changes, and retries as the server's response allows. The outcome is
    /// only logged. It pauses while its account is signed out.
    static void Send(MatchFeedbackSubmission submission);
    /// Goes on with what had no answer before the game or the account ended.
    static engine::Task<bool> SendUnsent();
    static engine::Json ToJson(const MatchFeedbackSubmission& submission);
};

}  // namespace matchside
