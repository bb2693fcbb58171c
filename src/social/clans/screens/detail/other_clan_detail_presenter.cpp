#include "social/clans/screens/detail/other_clan_detail_presenter.h"

#include "engine/device/texts.h"
#include "net/http/feedback_request.h"
#include "social/clans/actions/membership_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/clan_presenters.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/detail/clan_detail_presentation.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/base_popup.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace social::clans {

class Popup_OtherClanDetail final : public ui::BasePopup {
public:
    static const TypeOf<Popup_OtherClanDetail> type;

    void Setup(const ClanData& clan) {
        clan_ = clan;
        PresentClan(*detail->profile, clan);
        detail->ShowMembers(clan.members, ClanRole::NoneRole);

        const bool isOpen = clan.policy.memberAdditionPolicy == ClanMemberAdditionPolicy::AddEveryonePolicy;
        const bool takesRequests = clan.policy.memberAdditionPolicy == ClanMemberAdditionPolicy::RequestOnlyPolicy;
        closedNotice->SetActive(!isOpen && !takesRequests);
        detail->membershipButton->GetNode().SetActive(isOpen || takesRequests);
        detail->buttonText->SetKey(isOpen ? "clans.detail.join" : "clans.detail.request");
        detail->membershipButton->SetClick(this, &Popup_OtherClanDetail::Join);
        Notifier<ClanJoinFailureNotifier>().RegisterListener(
            this, [this](const ClanActionFailureResult&) { detail->membershipButton->interactable = true; });
    }

private:
    void Join() {
        detail->membershipButton->interactable = false;
        ShowOverlay();
        Actor<ClanJoiner>().JoinClan(clan_.identification.id, clan_.policy.memberAdditionPolicy);
    }

    void OpenReportPopup() {
        Confirm("clans.report.title", Texts::Get("clans.report.question"), {this, [this] { SendReport().Forget(); }});
    }

    Task<> SendReport() {
        const ui::Loading loading("");
        const std::string report = "Clan report: " + clan_.name.name + " (" + clan_.identification.organizationId + ")";
        auto request = net::FeedbackRequest(report).Send();
        if (co_await request)
            ui::Toast(ui::ToastKey::ReportWillBeReviewed);
        else
            ClanMessages().PresentServerMessageError({});
    }

    Ref<OtherClanDetailPresentation> detail;
    Ref<Node> closedNotice;
    ClanData clan_;
};
const TypeOf<Popup_OtherClanDetail> Popup_OtherClanDetail::type{
    "Features.Clan.Popup_OtherClanDetail",
    {Base<ui::BasePopup>(), Field("detail", &Popup_OtherClanDetail::detail),
     Field("closedNotice", &Popup_OtherClanDetail::closedNotice),
     Operation("OpenReportPopup", &Popup_OtherClanDetail::OpenReportPopup)}};

const TypeOf<OtherClanDetailPresenter> OtherClanDetailPresenter::type{"Features.Clan.OtherClanDetailPresenter", {}};

void OtherClanDetailPresenter::OnCreate() {
    Propagator<OthersClansDataPopagator>().Register(this, &OtherClanDetailPresenter::PropagateClanData);
}

void OtherClanDetailPresenter::Setup(int clanId) {
    ShowOverlay();
    Setuper<OthersClanDataSetupper>().Setup(clanId);
}

void OtherClanDetailPresenter::PropagateClanData(const std::optional<ClanData>& clan) {
    HideOverlay();
    if (!clan) return ClanMessages().PresentServerMessageError({});
    foundation::Popups().CloseAllPopups();
    if (auto* popup = foundation::Popups().OpenPopup<Popup_OtherClanDetail>()) popup->Setup(*clan);
}

}  // namespace social::clans
