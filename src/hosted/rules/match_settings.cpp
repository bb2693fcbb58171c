#include "hosted/rules/match_settings.h"

#include "foundation/data/data_manager.h"
#include "matchside/reports/report_manager.h"

namespace hosted {

using namespace foundation;

SpeakingTimes ChosenSpeakingTimes() {
    const SpeakingTimes chosen{.turn = Data<FriendlyMatchSettingTurnTime>(),
                               .challenge = Data<FriendlyMatchSettingChallengeTime>(),
                               .defence = Data<FriendlyMatchSettingDefenceTime>()};
    return chosen.Fits() ? chosen : SpeakingTimes();
}

Scenario ChosenScenario() {
    return Data<FriendlyMatchSettingScenario>() == int(Scenario::Simple) ? Scenario::Simple : Scenario::Classic;
}

int CancelVotesNeeded() { return ServiceLocator::TryFind<DataManager>() ? Data<CancelMatchVoteThreshold>() : 0; }

float OfflineTimeoutSeconds() {
    constexpr int kMinutesIfUnknown = 4, kMinutesIfUnset = 3;
    const int minutes = ServiceLocator::TryFind<DataManager>() ? Data<KillTimeoutMidGame>() : kMinutesIfUnknown;
    return 60 * float(minutes < 1 ? kMinutesIfUnset : minutes);
}

void UpdateUnreportableRoles(const std::vector<int>& exposedSeats) {
    if (auto* reports = ServiceLocator::TryFind<matchside::ReportManager>())
        reports->ForbidRoleExposeReports(exposedSeats);
}

}  // namespace hosted
