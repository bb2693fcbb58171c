/*
 * Offers one button per role and hands the picked role to the caller's callback. It is set up in
 * one of two ways: Setup asks about a seat and runs against a clock, while SetupReport hides the
 * portrait, shows a close button and starts no clock. Both build their buttons through
 * CreateRoleButtons.
 */
#include "hosted/popups/popup_guess_role.h"

#include "engine/kernel/template.h"
#include "foundation/util/utility.h"
#include "match/core/texts/seat_number.h"
#include "match/roles/popups/guess_role_popup_view.h"

namespace hosted {

using namespace engine;

const TypeOf<Popup_GuessRole> Popup_GuessRole::type{
    "Features.Hosted.Popup_GuessRole",
    {Base<MatchPopup>(), Field("roleButtonParent", &Popup_GuessRole::roleButtonParent),
     Field("closeButton", &Popup_GuessRole::closeButton), Field("title", &Popup_GuessRole::title),
     Field("selectedPlayer", &Popup_GuessRole::selectedPlayer), Field("portrait", &Popup_GuessRole::portrait)}};

void Popup_GuessRole::Setup(const std::vector<RoleList>& inGameRoles, int selectedPlayerId, Picked doneAction,
                            Callback<std::int64_t()> getRemainTime) {
    selectedPlayer->SetKey("hosted_popups.PopupsStaticTexts.GuessTheRoleOfPlayerPrompt",
                           {match::SeatNumber(selectedPlayerId)});
    ShowPlayer(*portrait, SeatedPlayer(selectedPlayerId));
    CreateRoleButtons(inGameRoles, std::move(doneAction));
    DisableBackButton();
    DisableBackgroundClose();
    WatchTime(std::move(getRemainTime)).Forget();
}

void Popup_GuessRole::SetupReport(const std::vector<RoleList>& roles, Picked doneAction) {
    title->SetKey("seat_menu.report.title");
    selectedPlayer->SetKey("hosted_popups.PopupsStaticTexts.RoleReportQuestion");
    portrait->GetNode().Parent()->SetActive(false);
    closeButton->SetActive(true);
    canForceClose = false;
    CreateRoleButtons(roles, std::move(doneAction));
}

void Popup_GuessRole::CreateRoleButtons(const std::vector<RoleList>& roles, Picked doneAction) {
    // God is in the set beforehand, so its insert fails and it gets no button. The same set drops
    // repeats: a list of A, God, A gives one button for A.
    std::set<RoleList> offered{RoleList::God};
    for (RoleList role : foundation::Utility::Shuffle(roles)) {
        if (ToRoleType(role) == match::RoleType::None || !offered.insert(role).second) continue;
        auto& view = Templates::Build<match::GuessRoleButtonView>(*roleButtonParent);
        view.GetNode().name = "Role_" + EnumName(role);
        view.SetRole(ToRoleType(role));
        // Each button keeps its own copy of doneAction. Moving it in here would leave nothing for
        // the buttons after the first.
        view.button->SetClick(this, [this, role, doneAction] {
            if (CloseWithAnswer()) doneAction(role);
        });
    }
}

// Waits before the first check, so the popup stays for a quarter of a second even if the time is
// already up. It closes up to a quarter of a second after the remaining time falls below 1.
Task<> Popup_GuessRole::WatchTime(Callback<std::int64_t()> getRemainTime) {
    constexpr double kPollSeconds = 0.25;
    do
        co_await Seconds(kPollSeconds);
    while (getRemainTime() >= 1);
    CloseWithAnswer();
}

}  // namespace hosted
