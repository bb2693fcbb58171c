#pragma once
#include "engine/kernel/record.h"

namespace matchside {

enum class MatchFeedbackTab { Weak, Strong };

struct MatchFeedbackOption {
    std::string Slug, Title, Category;
    int Order = 0;
    std::string Icon;  // a URL, or empty
    FIELDS(kSnakeCase, Slug, Title, Category, Order, Icon)
};

struct MatchFeedbackOptionLists {
    std::vector<MatchFeedbackOption> Strength, Weakness;
    FIELDS(kSnakeCase, kLenient, Strength, Weakness)
};

/// What the server wants asked after a match, and how often.
struct MatchFeedbackConfig {
    static constexpr int FinishedStatus = 1;

    bool IsEnabled = false;
    int DailySubmitLimit = 10, DailyAutoShowLimit = 1, CooldownSeconds = 30, SubmitWindowHours = 24;
    std::vector<int> EligibleStatuses{1, 2};
    int MinSelections = 1;
    bool RatingEnabled = true, RatingRequired = false, DescriptionEnabled = true;
    int DescriptionMaxLength = 500;
    MatchFeedbackOptionLists Options;
    FIELDS(kSnakeCase, IsEnabled, DailySubmitLimit, DailyAutoShowLimit, CooldownSeconds, SubmitWindowHours,
           EligibleStatuses, MinSelections, RatingEnabled, RatingRequired, DescriptionEnabled, DescriptionMaxLength,
           Options)

    /// Drops options without a slug. Throws JsonError.
    static MatchFeedbackConfig Parse(const std::string& json);
    static MatchFeedbackConfig CreateMock();
    bool HasAnyOption() const { return !Options.Strength.empty() || !Options.Weakness.empty(); }
    const std::vector<MatchFeedbackOption>& List(MatchFeedbackTab tab) const {
        return tab == MatchFeedbackTab::Weak ? Options.Weakness : Options.Strength;
    }
};

}  // namespace matchside
