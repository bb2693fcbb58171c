/*
 * Fills the page of the player's own clan from one ClanMainData record. Setup merely triggers a
 * setupper; the record arrives in Propagate, which sets the leader's buttons, the tag's state, the
 * profile, the history and the count of join requests in one pass. That path depends on the
 * registration made in OnCreate. A successful change of the clan's name or cosmetics makes the
 * page load the clan again.
 */
#include "social/clans/screens/page/clan_main_page_presenter.h"

#include "engine/view/graphics.h"
#include "social/clans/actions/notifiers.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/clan_presenters.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/page/clan_action_presenter.h"
#include "social/clans/screens/page/clan_tag_state_section_presenter.h"
#include "social/clans/screens/tags/clan_tag_management_presenter.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social::clans {

/// How many players ask to join.
class ClanNotificationPresentation final : public Component {
public:
    static const TypeOf<ClanNotificationPresentation> type;
    void Setup(int notificationCount) {
        // At 0 the whole node goes away, so no badge with a zero is seen.
        GetNode().SetActive(notificationCount > 0);
        notificationCounterText->SetText(ui::NumberText(notificationCount));
    }

private:
    Ref<Label> notificationCounterText;
};
const TypeOf<ClanNotificationPresentation> ClanNotificationPresentation::type{
    "Features.Clan.ClanNotificationPresentation",
    {Field("notificationCounterText", &ClanNotificationPresentation::notificationCounterText)}};

const TypeOf<ClanMainPagePresenter> ClanMainPagePresenter::type{
    "Features.Clan.ClanMainPagePresenter",
    {Field("profile", &ClanMainPagePresenter::profile), Field("settingsButton", &ClanMainPagePresenter::settingsButton),
     Field("tagButton", &ClanMainPagePresenter::tagButton),
     Field("submitTagButton", &ClanMainPagePresenter::submitTagButton),
     Field("notificationPresentation", &ClanMainPagePresenter::notificationPresentation),
     Field("tagStateSectionPresenter", &ClanMainPagePresenter::tagStateSectionPresenter),
     Field("actionPresenter", &ClanMainPagePresenter::actionPresenter),
     Operation("OpenEditClanPopup", &ClanMainPagePresenter::OpenEditClanPopup)}};

void ClanMainPagePresenter::OnCreate() {
    Notifier<ClanCosmeticEditionSucceedNotifier>().RegisterListener(this, &ClanMainPagePresenter::RefreshClan);
    // The string that comes with the notice is ignored, because the clan is loaded anew. Forget
    // lets the task run on with nobody awaiting its result.
    Notifier<ClanNameEditionSucceedNotifier>().RegisterListener(this,
                                                                [](const std::string&) { ReloadClan().Forget(); });
    Propagator<ClanMainDataPropagator>().Register(this, &ClanMainPagePresenter::Propagate);
}

void ClanMainPagePresenter::Setup() { Setuper<ClanMainClanDataSetupper>().Setup(); }

void ClanMainPagePresenter::Propagate(const ClanMainData& data) {
    const bool isLeader = data.userClanRole == ClanRole::Leader;
    settingsButton->SetActive(isLeader);
    // Being leader isn't enough: both tag buttons stay hidden until the container knows about the
    // tag. The submit button also needs NoneTag, so a leader with an active tag sees the tag
    // button without it.
    const bool canManageTag = isLeader && Container<ClanTagContainer>().IsTagKnown();
    tagButton->SetActive(canManageTag);
    submitTagButton->SetActive(canManageTag && data.tagState == TagState::NoneTag);

    // This page has to sit below a node that carries the ClanTagManagementPresenter, as the one
    // found is used at once.
    GetNode().FindAbove<ClanTagManagementPresenter>()->SetTagState(data.tagState);
    tagStateSectionPresenter->Setup(data.tagState, data.clanData.tag);
    PresentOwnClan(*profile, data);
    // Each record that arrives renews the history too: with an unchanged id the presenter
    // refreshes its lines, with another it starts its paging over.
    actionPresenter->Setup(data.clanData.identification.id);

    notificationPresentation->Setup(data.totalNumberOfJoinRequests);
}

void ClanMainPagePresenter::RefreshClan() { ReloadClanAndClosePopups(*this).Forget(); }

void ClanMainPagePresenter::OpenEditClanPopup() { Setuper<ClanEditClanClanDataSetupper>().Setup(); }

}  // namespace social::clans
