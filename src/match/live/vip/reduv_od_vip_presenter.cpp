/*
 * Runs the offer to make a match VIP, from the button to the server's answer. Availability and the
 * VIP mark together decide whether the button shows; a click opens the popup, and its confirmation
 * sends the request. The match becomes VIP here when the server's message arrives, not when the
 * request is sent. That message withdraws the offer, closes the popup and plays the shine on the
 * payer's seat, while a refusal hands the popup back to the player.
 */
#include "match/live/vip/reduv_od_vip_presenter.h"

#include "foundation/data/data_manager.h"
#include "foundation/devtools/dev_options.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "match/core/texts/player_names.h"
#include "match/live/vip/observer_count_view.h"
#include "match/live/vip/reduv_od_vip_ports.h"
#include "match/live/vip/reduv_od_vip_text_provider.h"
#include "match/seats/widgets/identity_views.h"
#include "match/tools/dev_tool.h"

using namespace foundation;

namespace match {
namespace {

using VipTexts = ReduvOdVipTextProvider;
constexpr double kVipToastSeconds = 3;

void ShowVipShine(int taggedByPlayerLogicalId) {
    DevTool::Play(MatchTaggedAsVipResponse{.taggedByPlayerId = taggedByPlayerLogicalId});
}

void SetObserverCount(int count) {
    DevTool::Play(SpectatorPresenceResponse{.presentSpectatorCount = count, .totalSpectatorCount = count});
}

// The tool passes whole numbers, so anything but 0 counts as available.
void SetMakeVipAvailable(int available) { DevTool::Running<ReduvOdVipPresenter>().SetAvailable(available != 0); }

const devtools::DevelopmentOptionsDefinition kReduvOdVipDevTool{
    "Features.ReduvOdVip.ReduvOdVipDevTool",
    {{"Spectator", "Show Vip Shine", [](int player) { ShowVipShine(player); }, {"taggedByPlayerLogicalId"}},
     {"Spectator", "Set Observer Count", [](int count) { SetObserverCount(count); }, {"presentSpectatorCount"}},
     {"Spectator", "Set Make Vip Available", [](int on) { SetMakeVipAvailable(on); }, {"available (0 or 1)"}}}};

}  // namespace

void ReduvOdVipPresenter::SetAvailable(bool matchMayBeTagged) {
    auto* flag = ServiceLocator::TryFind<ReduvOdVipFeatureFlag>();
    // A missing flag service counts as switched off. The flag is asked again at each call, for the
    // match type of that moment.
    available_ = matchMayBeTagged && flag && flag->IsEnabled(Data<DesiredMatchTypeName>());
    if (!available_ && popup_) popup_->ClosePopup();
    RefreshCallToAction();
}

void ReduvOdVipPresenter::RefreshCallToAction() {
    auto& slot = screen_->GetOrCreate<ObserverCountView>();
    // The label goes in before the availability, because turning the offer on starts typing the
    // stored text at once.
    slot.SetCtaLabel(VipTexts::ButtonLabel());
    slot.ctaButton->SetClick(this, [this] { OnMakeVipClicked(); });
    slot.SetCtaAvailable(available_ && !isVip_);
}

void ReduvOdVipPresenter::OnMakeVipClicked() {
    if (model_->IsSpectator || isVip_) return;
    // A second click on the button closes the open popup. One that is already closing doesn't
    // count, and a new one is made.
    if (popup_ && !popup_->IsClosing()) return popup_->ClosePopup();
    auto* costs = ServiceLocator::TryFind<ReduvOdVipCostProvider>();
    const ReduvOdVipCost cost = costs ? costs->GetTagAsSpecialCost(Data<DesiredMatchTypeName>()) : ReduvOdVipCost();
    popup_ = &screen_->Create<ReduvOdVipPopupView>();
    cleaner_->RegisterViewToGetClean<OverSeatsState>(*popup_);
    popup_->Setup({.TitleText = VipTexts::PopupTitle(),
                   .BodyText = VipTexts::PopupBody(),
                   .Cost = cost.Amount,
                   .CurrencyName = cost.CurrencyName,
                   .OnConfirmClicked = {this, &ReduvOdVipPresenter::RequestMakeMatchVip}});
    popup_->OpenPopup();
}

void ReduvOdVipPresenter::RequestMakeMatchVip() {
    if (popup_) popup_->SetProcessing(true);
    const auto matchId = Guid::Parse(Data<RiziMatchId>());
    const auto client = Guid::Parse(Data<ClientGuid>());
    // Both ids must parse before anything is sent.
    if (!matchId || !client) return LogWarning("[ReduvOdVip] cannot send make-VIP: matchId '{}'", Data<RiziMatchId>());
    try {
        server_->Send(MakeMatchVipRequest{.matchId = *matchId, .requesterClient = *client});
    } catch (const GameServerNotConnected& error) {
        LogWarning("[ReduvOdVip] make-VIP send failed: {}", error.what());
    }
}

void ReduvOdVipPresenter::MarkVip() {
    // Set before the refresh, which reads it to take the offer away. It isn't set back in this
    // class, so a later SetAvailable(true) doesn't bring the button back.
    isVip_ = true;
    RefreshCallToAction();
    if (popup_) popup_->CloseImmediate();
    // Forgotten at once, since CloseImmediate destroys the node and later messages still test this
    // pointer.
    popup_ = nullptr;
}

void ReduvOdVipPresenter::Present(const GeneralResponseModel<MatchTaggedAsVipResponse>& tagged) {
    const int player = tagged.response.taggedByPlayerId;
    MarkVip();
    TryPlayShine(player);
    // The payer gets a toast and asks for the wallet anew, as the balance may have changed. The
    // others get a toast only if the payer has a seat here, with the number counted from 1: id 4
    // is shown as player 5.
    if (model_->IsMe(player)) {
        toasts_->Show(VipTexts::NotifySelfTagged(), kVipToastSeconds);
        if (auto* wallet = ServiceLocator::TryFind<inventory::WalletDataGetterRequestService>())
            wallet->SendInventoryDataGetterRequest();
    } else if (seats_->HasSeat(player)) {
        toasts_->Show(VipTexts::NotifyOthersTagged(player + 1, ShownName(*model_, player)), kVipToastSeconds);
    }
}

/// The seats may not stand yet.
engine::Task<> ReduvOdVipPresenter::Present(RejoinResponseModel<MatchTaggedAsVipResponse> tagged) {
    constexpr int kMaxChecks = 20;
    constexpr double kCheckSeconds = 0.5;
    MarkVip();
    // The try comes before the limit is tested, so there are up to 20 tries with 19 waits between
    // them, 9.5 seconds in all. The first avatar found ends the loop.
    for (int check = 1; !TryPlayShine(tagged.response.taggedByPlayerId) && check < kMaxChecks; ++check)
        co_await engine::RealSeconds(kCheckSeconds);
}

bool ReduvOdVipPresenter::TryPlayShine(int player) {
    auto* avatar = seats_->TryGetView<AvatarIconView>(player);
    if (avatar) avatar->PlayVipShine();
    // The rejoin loop uses this result to tell whether it must try again.
    return avatar != nullptr;
}

void ReduvOdVipPresenter::Present(const GeneralResponseModel<CannotTagMatchAsVipResponse>& refusal) {
    // The popup stays open with its button on again, so the player can retry or close it.
    if (popup_) popup_->SetProcessing(false);
    toasts_->Show(VipTexts::RefusalToast(refusal.response.reason), kVipToastSeconds);
}

void ObserverCountPresenter::Present(const SpectatorPresenceResponse& presence) {
    auto& slot = screen_->GetOrCreate<ObserverCountView>();
    // The number is set before the slot is shown, so it doesn't appear with an old one. Later
    // messages change just the text, as SetVisible ignores a repeated value.
    slot.SetCount(presence.presentSpectatorCount);
    slot.SetVisible(true);
}

}  // namespace match
