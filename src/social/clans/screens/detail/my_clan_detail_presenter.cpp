/*
 * Fills the detail tab with the player's own clan and starts leaving or editing it. Data comes in
 * by two paths, from the propagator and, after a join request was accepted, from a newly generated
 * set; both end in PropagateData, which redraws everything. The buttons only start actions, and
 * their outcomes are not handled here.
 */
#include "engine/device/texts.h"
#include "social/clans/actions/membership_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/clan_presenters.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/detail/clan_detail_presentation.h"

using namespace engine;

namespace social::clans {

/// The detail tab of the manage-clan popup.
class MyClanDetailPresenter final : public Component {
public:
    static const TypeOf<MyClanDetailPresenter> type;

    void OnCreate() override {
        Propagator<ManageClanDataPropagator>().Register(this, &MyClanDetailPresenter::PropagateData);
        // An accepted request adds a member, so the list is drawn again. The number that comes
        // with the notice is not needed for that.
        Notifier<ClanAcceptJoinRequestSucceedNotifier>().RegisterListener(this, [this](int) { ShowChanged(); });
        detail->membershipButton->SetClick(this, &MyClanDetailPresenter::AskToLeave);
        settingsButton->SetClick(this, [] { Setuper<ClanEditClanClanDataSetupper>().Setup(); });
    }

private:
    void ShowChanged() {
        // When no data can be generated, the tab keeps what it shows.
        if (const auto data = ClanDataGenerator::GenerateClanMainData()) PropagateData(*data);
    }

    void PropagateData(const ClanMainData& data) {
        // Decided anew with each set of data, so the button goes when the player stops being
        // leader and comes back with the role.
        settingsButton->GetNode().SetActive(data.userClanRole == ClanRole::Leader);
        PresentOwnClan(*detail->profile, data);
        detail->ShowMembers(data.clanData.members, data.userClanRole);
    }

    void AskToLeave() {
        // Captures nothing, so it does not depend on this presenter still being there when the
        // player confirms. The overlay goes up only then, not while the question is open.
        const auto leave = [] {
            ShowOverlay();
            Actor<ClanLeaver>().LeaveClan();
        };
        Confirm({.Title = Texts::Get("clans.detail.leave"),
                 .Content = Texts::Get("clans.detail.leave_question"),
                 .Kind = ui::DialogKind::Leaving,
                 .ConfirmButtonAction = leave});
    }

    Ref<MyClanDetailPresentation> detail;
    Ref<Button> settingsButton;
};
const TypeOf<MyClanDetailPresenter> MyClanDetailPresenter::type{
    "Features.Clan.MyClanDetailPresenter",
    {Field("detail", &MyClanDetailPresenter::detail), Field("settingsButton", &MyClanDetailPresenter::settingsButton)}};

}  // namespace social::clans
