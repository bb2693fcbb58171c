/*
 * Turns the outcome of leaving a clan into what the player sees next. OnCreate binds one handler
 * to success and one to failure. A success announces the loss of the clan, shows its message and
 * starts a reload, in that order. A failure takes the overlay down and is then sorted by kind: the
 * last member is offered to disband, a leader is reminded to hand the clan over, and the rest get
 * the general message and a page refresh. The offer popup knows nothing of disbanding, which
 * reaches it as a callback.
 */
#include "engine/device/texts.h"
#include "social/clans/actions/membership_actors.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/server/clan_data_getter_requester_service.h"
#include "ui/popups/popup_message.h"

using namespace engine;

namespace social::clans {

/// Offers the last member of a clan to disband it.
class Popup_LeaderLeaveClanMessage final : public ui::BasePopup {
public:
    static const TypeOf<Popup_LeaderLeaveClanMessage> type;
    void Setup(Callback<void()> confirmAction) {
        // The callback is copied into the click handler, so it outlives the call to Setup.
        button->SetClick(this, [confirmAction] { confirmAction(); });
    }

private:
    Ref<Button> button;
};
const TypeOf<Popup_LeaderLeaveClanMessage> Popup_LeaderLeaveClanMessage::type{
    "Features.Clan.Popup_LeaderLeaveClanMessage",
    {Base<ui::BasePopup>(), Field("button", &Popup_LeaderLeaveClanMessage::button)}};

/// Lies on the clan page, and finishes there what a detail screen has started.
class ClanLeaveMemberPresenter final : public Component {
public:
    static const TypeOf<ClanLeaveMemberPresenter> type;
    void OnCreate() override {
        Notifier<ClanLeaveSucceedNotifier>().RegisterListener(this, &ClanLeaveMemberPresenter::ShowSuccess);
        Notifier<ClanLeaveFailureNotifier>().RegisterListener(this, &ClanLeaveMemberPresenter::ShowFailure);
    }

private:
    void ShowSuccess(const ClanActionSucceedResult& result) {
        ClanDataGetterRequesterService::Get().AnnounceNoClan();  // at once, since the reload may fail
        ClanMessages().Present(result.kind);
        // The task is not awaited, so the handler returns to the notifier while the reload may
        // still be running.
        ReloadClanAndClosePopups(*this).Forget();
    }

    void ShowFailure(const ClanActionFailureResult& failure) {
        // Must come before the branches: two of them return early and would leave the overlay up.
        HideOverlay();
        if (failure.kind == FailureKind::LastMemberInClanError) return OfferToDisband();
        if (failure.kind == FailureKind::LeaderLeaveError) return RemindToTransferOwnership();
        ClanMessages().Present(failure);
        RequestPageRefresh();
    }

    static void OfferToDisband() {
        auto* offer = OpenOfClan<Popup_LeaderLeaveClanMessage>();
        if (!offer) return;
        offer->Setup([] {
            // The failure has taken the overlay down, so the second request puts it up again for
            // itself.
            ShowOverlay();
            Actor<ClanDisbander>().DisbandClan();
        });
    }

    static void RemindToTransferOwnership() {
        ui::Popup_Message::Show({.Title = Texts::Get("clans.leave.reminder_title"),
                                 .Content = Texts::Get("clans.leave.reminder"),
                                 .ConfirmButtonTitle = Texts::Get("clans.ok"),
                                 .ConfirmButtonAction = [] {}});
    }
};
const TypeOf<ClanLeaveMemberPresenter> ClanLeaveMemberPresenter::type{"Features.Clan.ClanLeaveMemberPresenter", {}};

}  // namespace social::clans
