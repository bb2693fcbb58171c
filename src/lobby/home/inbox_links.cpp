#include "lobby/home/inbox_links.h"

#include "foundation/data/data_manager.h"
#include "inbox/messages/message_actions.h"
#include "inbox/reminders/offline_notification_handler.h"
#include "inbox/reminders/offline_notification_sources.h"
#include "match/core/entry/match_objects.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/core/model/game_model.h"
#include "match/transport/link/network_config.h"
#include "matchside/reports/report_manager.h"
#include "seasons/pass/model/season_pass_model.h"

namespace lobby {
namespace {

inbox::Candidates RemindOfSeasonEnd(foundation::DateTime) {
    const auto season = seasons::CurrentSeason();
    if (!season) return {};
    std::set<int> reachedSteps;
    for (auto& tier : season->tiers)
        if (tier.IsTierCompleted()) reachedSteps.insert(tier.step);
    return inbox::OfflineNotificationSources::SeasonEnding(
        {.end = season->seasonPassFinishDateTime,
         .unclaimedRewards = foundation::Data<foundation::SeasonPassUnclaimedRewardAmount>(),
         .reachedLevels = int(reachedSteps.size()),
         .finalLevel = season->finalStep});
}

inbox::Candidates RemindOfRunningMatch(foundation::DateTime now) {
    const auto* table = match::MatchObjects::TryFind<match::GameModel>();
    const bool isWaitedFor =
        table && (table->TakesPart() || table->IsGameMaster()) && table->Phase != match::Phase::End;
    if (!isWaitedFor || !match::InMatchReconnect::CanReconnect(0)) return {};
    const auto window = match::GameServerNetworkConfigStore::Current().ReconnectWindow();
    return inbox::OfflineNotificationSources::MidMatchDisconnect(now, window);
}

}  // namespace

void InstallInboxLinks() {
    auto& reminders = inbox::OfflineNotificationHandler::Get();
    reminders.SetOnPauseSource("season_end", RemindOfSeasonEnd);
    reminders.SetOnPauseSource("mid_match_disconnect", RemindOfRunningMatch);

    auto* reports = &foundation::ServiceLocator::Find<matchside::ReportManager>();
    foundation::Listen<inbox::BanInfoRequested>(reports, [reports] { reports->OpenReportReasonsInformation(); });
}

}  // namespace lobby
