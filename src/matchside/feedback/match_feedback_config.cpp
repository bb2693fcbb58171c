#include "matchside/feedback/match_feedback_config.h"

#include "engine/kernel/strings.h"

namespace matchside {

MatchFeedbackConfig MatchFeedbackConfig::Parse(const std::string& json) {
    const engine::Json document = engine::IsBlank(json) ? engine::Json() : engine::Json::Parse(json);
    if (document.IsNull()) return {};
    auto config = engine::FromJson<MatchFeedbackConfig>(document);
    if (document.Has("eligible_statuses") && document["eligible_statuses"].IsNull()) config.EligibleStatuses.clear();
    for (auto* list : {&config.Options.Strength, &config.Options.Weakness})
        std::erase_if(*list, [](auto& option) { return engine::IsBlank(option.Slug); });
    return config;
}

MatchFeedbackConfig MatchFeedbackConfig::CreateMock() {
    using Titles = std::vector<std::pair<std::string, std::string>>;
    const auto list = [](const std::string& category, const Titles& titles) {
        std::vector<MatchFeedbackOption> options;
        for (auto& [slug, title] : titles)
            options.push_back({.Slug = slug, .Title = title, .Category = category, .Order = int(options.size()) + 1});
        return options;
    };
    MatchFeedbackConfig config{.IsEnabled = true};
    config.Options.Strength = list("strength", {{"good_voice", "صدای خوب"},
                                                {"stable_connection", "اتصال پایدار"},
                                                {"clear_rules", "قوانین روشن"},
                                                {"correct_voting", "ثبت رأی درست"},
                                                {"active_players", "بازیکنان فعال"},
                                                {"respectful_behavior", "رفتار محترمانه"},
                                                {"balanced_level", "سطح مناسب"},
                                                {"fair_game", "بازی منصفانه"}});
    config.Options.Weakness = list("weakness", {{"voice_issue", "مشکل صدا"},
                                                {"connection_drops", "قطع و وصلی"},
                                                {"voting_issue", "مشکل ثبت رأی"},
                                                {"inactive_players", "بازیکنان غیرفعال"},
                                                {"game_disruption", "اختلال در بازی"},
                                                {"bad_behavior", "رفتار نامناسب"},
                                                {"collusion_cheating", "تبانی / تقلب"},
                                                {"unclear_rules", "ابهام قوانین"}});
    return config;
}

}  // namespace matchside
