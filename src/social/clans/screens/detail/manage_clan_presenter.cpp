/*
 * Opens the manage-clan popup after a fresh load of the clan and keeps it in step with the clan
 * while it is open. Open loads first, decides whether the popup may appear, and then calls its
 * Setup. From there the data runs in a circle: a UserClanState runs the setuper, whose data comes
 * back through the propagator to PropagateData, which shows or hides what belongs to the leader.
 */
#include "social/clans/screens/detail/manage_clan_presenter.h"

#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/page/suggested_clans_presenter.h"
#include "social/clans/server/clan_data_getter_requester_service.h"
#include "ui/popups/base_popup.h"

using namespace engine;

namespace social::clans {

class Popup_ManageClan final : public ui::BasePopup {
public:
    static const TypeOf<Popup_ManageClan> type;

    void Setup(ManageClanPresenter::FirstTab firstTab) {
        // Kept until the first data arrives, because the player's role is checked only there.
        openedOnJoinRequests_ = firstTab == ManageClanPresenter::FirstTab::JoinRequests;
        (openedOnJoinRequests_ ? clanRequestsTabPresentation : clanDetailTabPresentation)->OpenTab();
        clanSearchTabPresentation->opened.Add(finder.Get(), &SuggestedClansPresenter::Setup);
        // Registered before the setuper runs below, so that the popup hears the data which that
        // first run hands out.
        Propagator<ManageClanDataPropagator>().Register(this, &Popup_ManageClan::PropagateData);
        foundation::Listen<UserClanState>(this, [this](const UserClanState& state) {
            if (!state.DoesUserHaveClan()) return Close();
            Setuper<ManageClanDataSetupper>().Setup();  // others join, leave and ask meanwhile
        });
        Setuper<ManageClanDataSetupper>().Setup();
    }

private:
    void PropagateData(const ClanMainData& data) {
        const bool isLeader = data.userClanRole == ClanRole::Leader;
        // The exchange clears the flag, so this check counts for the first data only. Opened on
        // the join requests by a plain member, the popup closes at once. A leader who loses the
        // role later passes this line and is moved to the detail tab by the next.
        if (std::exchange(openedOnJoinRequests_, false) && !isLeader) return Close();
        // Leaves the requests tab before it is hidden, or the player would stay on a tab that can
        // no longer be seen.
        if (!isLeader && clanRequestsTabPresentation->IsTabActive()) clanDetailTabPresentation->OpenTab();
        clanRequestsTabPresentation->GetNode().SetActive(isLeader);
    }

    Ref<ManageClanTabPresentation> clanDetailTabPresentation;
    Ref<ManageClanTabPresentation> clanSearchTabPresentation;
    Ref<ManageClanTabPresentation> clanRequestsTabPresentation;
    Ref<SuggestedClansPresenter> finder;
    bool openedOnJoinRequests_ = false;
};
const TypeOf<Popup_ManageClan> Popup_ManageClan::type{
    "Features.Clan.Popup_ManageClan",
    {Base<ui::BasePopup>(), Field("clanDetailTabPresentation", &Popup_ManageClan::clanDetailTabPresentation),
     Field("clanSearchTabPresentation", &Popup_ManageClan::clanSearchTabPresentation),
     Field("clanRequestsTabPresentation", &Popup_ManageClan::clanRequestsTabPresentation),
     Field("finder", &Popup_ManageClan::finder)}};

const TypeOf<ManageClanPresenter> ManageClanPresenter::type{"Features.Clan.ManageClanPresenter",
                                                            {Operation("Setup", &ManageClanPresenter::Setup)}};

Task<> ManageClanPresenter::Open(FirstTab firstTab) {
    ShowOverlay();
    const ClanLoadResult result = co_await ClanDataGetterRequesterService::Get().LoadClan();
    HideOverlay();
    // The requests need a fresh answer. The detail tab goes on after a failed load, as long as a
    // clan is still held.
    if (firstTab == FirstTab::JoinRequests && result != ClanLoadResult::Loaded) co_return;
    if (!Container<ClanContainer>().RetrieveClan()) co_return;  // removed meanwhile; the page shows that
    // Two quick taps can both be waiting for the load. The second then finds the popup of the
    // first and leaves it as it is.
    if (foundation::Popups().GetPopup<Popup_ManageClan>()) co_return;
    if (auto* popup = foundation::Popups().OpenPopup<Popup_ManageClan>()) popup->Setup(firstTab);
}

}  // namespace social::clans
