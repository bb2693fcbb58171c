/*
 * Keeps a player's unsent feedback for one match, together with the configuration that limits it,
 * and turns it into the data to post. The setters fill the private state, CanSubmit tests it
 * against the configuration, and BuildSubmission closes the session.
 */
#pragma once
#include <set>

#include "matchside/feedback/match_feedback_config.h"

namespace matchside {

struct MatchFeedbackSubmission {
    std::string MatchUuid;
    std::vector<std::string> Options;
    // Empty when no star was chosen, so a missing rating is never sent as 0.
    std::optional<int> Rating;
    std::string Description;
    FIELDS(kSnakeCase, MatchUuid, Options, Rating, Description)
};

/// What the player has chosen so far. Once it has built its submission it ignores all changes.
class MatchFeedbackSession {
public:
    static constexpr int kStars = 5;
    MatchFeedbackSession(std::string matchUuid, MatchFeedbackConfig config)
        : matchUuid_(std::move(matchUuid)), config_(std::move(config)) {}

    const MatchFeedbackConfig& Config() const { return config_; }
    int Rating() const { return rating_; }  // 0: none
    void SetRating(int rating);
    bool Toggle(MatchFeedbackTab tab, const std::string& slug);  // returns whether it is selected now
    bool IsSelected(MatchFeedbackTab tab, const std::string& slug) const { return selected_.contains({tab, slug}); }
    int SelectedCount(MatchFeedbackTab tab) const;
    const std::string& Comment() const { return comment_; }
    // At least 1, even if the configuration gives 0 or a negative number.
    int CommentMaxLength() const { return std::max(1, config_.DescriptionMaxLength); }
    void SetComment(const std::string& text);

    bool IsSubmitted() const { return isSubmitted_; }
    bool CanSubmit() const;
    std::optional<MatchFeedbackSubmission> BuildSubmission();

private:
    std::string matchUuid_;
    MatchFeedbackConfig config_;
    // Keyed by tab and slug, so the same slug can be chosen in one tab and not in the other.
    std::set<std::pair<MatchFeedbackTab, std::string>> selected_;
    std::string comment_;
    int rating_ = 0;
    bool isSubmitted_ = false;
};

}  // namespace matchside
