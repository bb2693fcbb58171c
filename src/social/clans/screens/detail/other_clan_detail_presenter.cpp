/*
 * Fetches a clan by its id, shows it in a popup and lets the player join or report it. Setup
 * raises the overlay and runs the setuper; the answer comes back through the propagator to
 * PropagateClanData, which opens the popup or shows the failure. The popup hands the clan on to
 * the join button, which follows the join notifiers by itself. Reporting runs separately, as a
 * task of the popup.
 */
#include "social/clans/screens/detail/other_clan_detail_presenter.h"

#include "engine/device/texts.h"
#include "net/http/feedback_request.h"
#include "net/http/send_once.h"
#include "net/http/send_report.h"
#include "social/clans/actions/membership_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/clan_presenters.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/detail/clan_detail_presentation.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/base_popup.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace social::clans {

/// Joins the clan, or asks to. Once tapped, it waits until that has failed or the player is let go. In a closed clan's
/// popup a notice takes its place, and in that of the player's own clan nothing does.
class OtherClanDetailButtonPresentation final : public Component {
public:
    static const TypeOf<OtherClanDetailButtonPresentation> type;

    void Setup(const ClanData& clan) {
        using enum ClanMemberAdditionPolicy;
        const auto policy = clan.policy.memberAdditionPolicy;
        // A closed clan is whatever is left over: a policy that is neither of these two, or none
        // at all, hides the button and shows the notice.
        const bool takesMembers = policy == AddEveryonePolicy || policy == RequestOnlyPolicy;
        GetNode().SetActive(takesMembers);
        closedNotice->SetActive(!takesMembers);
        buttonText->SetKey(policy == AddEveryonePolicy ? "clans.detail.join" : "clans.detail.request");
        // The id and the policy are captured by value, because the clan is a reference that may be
        // gone when the player taps.
        JoinButton().SetClick(this, [this, id = clan.identification.id, policy] {
            // Disabled before the request is sent, so a second tap cannot send another.
            JoinButton().interactable = false;
            wasTapped_ = true;
            ShowOverlay();
            Actor<ClanJoiner>().JoinClan(id, policy);
        });
        // Hears late failures too. Otherwise a request that fails after its time would leave the
        // button disabled.
        Notifier<ClanJoinFailureNotifier>().RegisterListener(
            this, [this](const ClanActionFailureResult&) { JoinButton().interactable = true; }, Hears::Both);
        foundation::Listen<net::OutcomeIsSought>(this, [this] { JoinButton().interactable = true; });
        // After a late success the popup is still open.
        Notifier<ClanJoinSucceedNotifier>().RegisterListener(
            this, [this](const ClanActionSucceedResult&) { JoinButton().interactable = !wasTapped_; }, Hears::Late);
        // Compares ids: with the player in clan 7, the popup of clan 7 loses both the button and
        // the notice, while that of clan 8 is left alone. It only hides, so leaving the clan does
        // not bring the button back in an open popup.
        const auto hideInOwnClan = [this, id = clan.identification.id] {
            const auto& own = Container<ClanContainer>().RetrieveClan();
            if (!own || own->id != id) return;
            GetNode().SetActive(false);
            closedNotice->SetActive(false);
        };
        // Run once now, for a player who is already a member, and then on each UserClanState, for
        // one who becomes a member while the popup is open.
        hideInOwnClan();
        foundation::Listen<UserClanState>(this, hideInOwnClan);
    }

private:
    // Looked up on each call and used without a check, so the node must carry a Button.
    Button& JoinButton() const { return *GetNode().Find<Button>(); }

    Ref<Label> buttonText;
    Ref<Node> closedNotice;
    // Not reset after a tap. If the player was let go and the join then succeeds late, the button
    // is disabled again; in a popup where nothing was tapped, it stays usable.
    bool wasTapped_ = false;
};
const TypeOf<OtherClanDetailButtonPresentation> OtherClanDetailButtonPresentation::type{
    "Features.Clan.OtherClanDetailButtonPresentation",
    {Field("buttonText", &OtherClanDetailButtonPresentation::buttonText),
     Field("closedNotice", &OtherClanDetailButtonPresentation::closedNotice)}};

class Popup_OtherClanDetail final : public ui::BasePopup {
public:
    static const TypeOf<Popup_OtherClanDetail> type;

    void Setup(const ClanData& clan) {
        // A copy, since the report is written later, when the argument may no longer exist.
        clan_ = clan;
        PresentClan(*detail->profile, clan);
        // The list is shown as to somebody without a role, whoever the player is.
        detail->ShowMembers(clan.members, ClanRole::NoneRole);
        joinButton->Setup(clan);
    }

private:
    void OpenReportPopup() {
        Confirm({.Title = Texts::Get("clans.report.title"),
                 .Content = Texts::Get("clans.report.question"),
                 .ConfirmButtonAction = {this, [this] { SendReport().Forget(); }}});
    }

    Task<> SendReport() {
        // A local of the coroutine, so it lives across the wait below and ends with the task, on
        // success and failure alike.
        const ui::Loading loading("");
        const std::string report = "Clan report: " + clan_.name.name + " (" + clan_.identification.organizationId + ")";
        const net::RawReply reply = co_await net::SendReport(net::FeedbackRequest(report));
        // A failure is shown even when it is late. A success is confirmed only in time: with
        // success and isLate both true, nothing appears.
        if (!reply.success)
            ui::ToastFailure(reply);
        else if (!reply.isLate)
            ui::Toast(ui::ToastKey::ReportWillBeReviewed);
    }

    Ref<OtherClanDetailPresentation> detail;
    Ref<OtherClanDetailButtonPresentation> joinButton;
    ClanData clan_;
};
const TypeOf<Popup_OtherClanDetail> Popup_OtherClanDetail::type{
    "Features.Clan.Popup_OtherClanDetail",
    {Base<ui::BasePopup>(), Field("detail", &Popup_OtherClanDetail::detail),
     Field("joinButton", &Popup_OtherClanDetail::joinButton),
     Operation("OpenReportPopup", &Popup_OtherClanDetail::OpenReportPopup)}};

const TypeOf<OtherClanDetailPresenter> OtherClanDetailPresenter::type{"Features.Clan.OtherClanDetailPresenter", {}};

void OtherClanDetailPresenter::OnCreate() {
    Propagator<OthersClansDataPopagator>().Register(this, &OtherClanDetailPresenter::PropagateClanData);
}

void OtherClanDetailPresenter::Setup(int clanId) {
    // Stays up after this method returns. PropagateClanData takes it down, whether the clan has
    // come or not.
    ShowOverlay();
    Setuper<OthersClanDataSetupper>().Setup(clanId);
}

void OtherClanDetailPresenter::PropagateClanData(const RequesterResult<ClanData>& clan) {
    HideOverlay();
    if (!clan.IsSucceed()) return ClanMessages().PresentWithServerText(clan.failure);
    // Done only once the clan is there, so after a failed fetch the player keeps the popups that
    // were open.
    foundation::Popups().CloseAllClosablePopup();
    if (auto* popup = foundation::Popups().OpenPopup<Popup_OtherClanDetail>()) popup->Setup(*clan.responseData);
}

}  // namespace social::clans
