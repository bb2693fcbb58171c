/*
 * Holds the rules for one match's feedback: a rating, a set of chosen options and a comment go in,
 * and one submission comes out. Each setter checks `isSubmitted_` first, so once BuildSubmission
 * has succeeded the stored choices stay frozen.
 */
#include "matchside/feedback/match_feedback_session.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"

namespace matchside {

void MatchFeedbackSession::SetRating(int rating) {
    if (!isSubmitted_ && config_.RatingEnabled) rating_ = std::clamp(rating, 1, kStars);
}

// `erase` returns 0 when the entry was absent, and only then is it inserted. After submission
// nothing changes and the result is the existing state.
bool MatchFeedbackSession::Toggle(MatchFeedbackTab tab, const std::string& slug) {
    if (!isSubmitted_ && !selected_.erase({tab, slug})) selected_.insert({tab, slug});
    return IsSelected(tab, slug);
}

int MatchFeedbackSession::SelectedCount(MatchFeedbackTab tab) const {
    return int(std::ranges::count_if(selected_, [tab](auto& entry) { return entry.first == tab; }));
}

void MatchFeedbackSession::SetComment(const std::string& text) {
    if (!isSubmitted_) comment_ = engine::utf8::Cut(text, CommentMaxLength());
}

bool MatchFeedbackSession::CanSubmit() const {
    const bool lacksRating = config_.RatingEnabled && config_.RatingRequired && rating_ == 0;
    return !isSubmitted_ && int(selected_.size()) >= config_.MinSelections && !lacksRating;
}

std::optional<MatchFeedbackSubmission> MatchFeedbackSession::BuildSubmission() {
    if (!CanSubmit()) return {};
    isSubmitted_ = true;
    MatchFeedbackSubmission submission{.MatchUuid = matchUuid_};
    // Walking the configured lists gives their order, Strong first. A slug chosen in both tabs is
    // sent once.
    for (auto tab : {MatchFeedbackTab::Strong, MatchFeedbackTab::Weak})
        for (auto& option : config_.List(tab))
            if (IsSelected(tab, option.Slug) && !std::ranges::count(submission.Options, option.Slug))
                submission.Options.push_back(option.Slug);
    if (rating_ > 0) submission.Rating = rating_;
    if (config_.DescriptionEnabled) submission.Description = engine::Trimmed(comment_);
    return submission;
}

}  // namespace matchside
