/*
 * Turns the server's auction messages into what the icon, the popup, toasts and sounds show, and
 * turns the player's taps into bid requests. Each message first updates the auction's state here
 * (open or not, owner, price) and then the views. The popup is made on a tap and filled from that
 * state, so messages that arrive while it is closed needn't reach it. A bid changes nothing but
 * the button until the server accepts it. With Change::AtOnce the state is set without effects.
 */
#include "match/roles/auction/special_challenge_presenter.h"

#include "foundation/settings/player_name_localization.h"
#include "match/core/texts/locale_provider.h"
#include "match/roles/auction/special_challenge_config.h"
#include "match/seats/widgets/identity_views.h"
#include "match/transport/contract/requests.h"
#include "match/transport/registry/presenter_registry.h"

namespace match {

namespace {

/// Of several currencies, only the first is shown and spent.
Inventory::Currency HeadPrice(const std::vector<Inventory::Currency>& options) {
    // Without options the result is a default Currency, so callers needn't test for an empty list.
    return options.empty() ? Inventory::Currency() : options.front();
}

// Reasons without a case of their own fall back to the general failure text.
const char* ToastKeyOf(CannotBuySpecialChallengeReason reason) {
    using enum CannotBuySpecialChallengeReason;
    switch (reason) {
    case AuctionClosed: return "toast_auction_closed";
    case IsMutedByPsychiatrist: return "toast_muted_by_psychiatrist";
    case AlreadyBought: return "toast_already_bought";
    case InsufficientBidCredit: return "toast_insufficient_funds";
    case SomeBodyElseOnTheDeal: return "toast_someone_else_processing";
    case YourBidProcessing: return "toast_bid_processing";
    default: return "toast_failed";
    }
}

std::string AuctionDescription() {
    // The limit itself still counts as new: with a limit of 3, a count of 3 gives the first-times
    // text and 4 the later one.
    const bool isNew = SpecialChallengeAuctionDescriptionConfig::GetAuctionOpenCount() <=
                       SpecialChallengeIntroductionLimitConfig::GetIntroductionOpenLimit();
    return SpecialChallengeUITextProvider::Get(isNew ? "introduction_description_first_times"
                                                     : "introduction_description_later_times");
}

}  // namespace

SpecialChallengeInitializer::SpecialChallengeInitializer() {
    // Without a presenter nothing registers for the messages below, so in a foreign language
    // neither icon nor popup is made here.
    if (LocaleProvider::IsForeignLanguage()) return;
    // Server, screen and model are used without a check further on. The objects fetched with
    // TryFind may be null, and each use of them tests for that first.
    presenter_ = engine::Make<SpecialChallengePresenter>(
        SpecialChallengePresenter::Dependencies{.server = Needs<GameServer>(),
                                                .screen = Needs<MatchScreen>(),
                                                .model = Needs<GameModel>(),
                                                .wallet = MatchObjects::TryFind<inventory::InventoryWalletContainer>(),
                                                .toasts = MatchObjects::TryFind<ToastViewManager>(),
                                                .sounds = MatchObjects::TryFind<SFXViewManager>(),
                                                .seats = MatchObjects::TryFind<PlayerInfoVornViewFactory>()});
}

SpecialChallengePresenter::SpecialChallengePresenter(Dependencies dependencies) : uses_(std::move(dependencies)) {
    PresenterRegistry::Register<SpecialChallengeAuctionOpenedResponse, SpecialChallengeBidAcceptedResponse,
                                SpecialChallengeAuctionWonResponse, SpecialChallengeAuctionEndedResponse,
                                SpecialChallengeSpeakingResponse, UpdateInventoryResponse,
                                CannotBuySpecialChallengeResponse, Phase>(this);
}

// The server's messages

void SpecialChallengePresenter::Apply(const SpecialChallengeAuctionOpenedResponse& opened, Change change) {
    auctionOpen_ = true;
    // A bid token still flying from the previous auction compares this number when it lands, and
    // then leaves the new auction's badge alone.
    ++auctionNumber_;
    owner_ = GameModel::kNobody;
    price_ = HeadPrice(opened.initialPriceOptions);
    // An auction that is only restored at once isn't recorded, so it doesn't use up one of the
    // introductions.
    if (change == Change::Animated) SpecialChallengeAuctionDescriptionConfig::RecordAuctionOpened();
    // A popup left from an earlier auction is never reused; the next tap makes a new one.
    DropPopup();
    auto& icon = UpdateIcon(SpecialChallengeIconState::Empty);
    icon.SetClickAction({this, &SpecialChallengePresenter::OnIconClicked});
    if (!uses_.model->IsSpectator) icon.Show();
}

void SpecialChallengePresenter::Apply(const SpecialChallengeBidAcceptedResponse& bid, Change change) {
    // The earlier owner is kept because it tells whether the local player has just been outbid.
    const int earlierOwner = std::exchange(owner_, bid.newOwnerPlayerId);
    // The price that stood until now is what this bidder paid. If it was 50 and the next is 60,
    // paid is 50 and price_ becomes 60.
    const auto paid = std::exchange(price_, HeadPrice(bid.nextChallengePriceOptions));
    auto& icon = UpdateIcon(SpecialChallengeIconState::Owned);
    if (change == Change::AtOnce) {
        icon.SetOwnerSeatNumber(OwnerSeatNumber());
    } else {
        FlyBidToIcon();
        // A spectator only looks from a player's seat.
        const bool plays = !uses_.model->IsSpectator;
        // Checked before the outbid case, so a player who raises their own bid is congratulated
        // and not told of a loss.
        if (plays && owner_ == uses_.model->MyLogicalId)
            CelebrateOwnBid(paid);
        else if (plays && earlierOwner == uses_.model->MyLogicalId)
            MournOwnBid();
    }
    // A closed popup needs no update, since OpenPopup sets it up afresh from owner_, price_ and
    // the wallet.
    if (!IsPopupOpen()) return;
    // Only the first bid changes the theme. Later ones find the popup purple already, either from
    // that first bid or from OpenPopup.
    if (earlierOwner == GameModel::kNobody) popup_->SetTheme(SpecialChallengePopupTheme::Purple, change);
    popup_->SetOwnerInfo(Owner(), change);
    popup_->SetPrice(price_, change);
    popup_->SetInventory(WalletCurrencies(), change);
}

/// The badge shows the new owner when the token has landed.
void SpecialChallengePresenter::FlyBidToIcon() {
    auto* number = uses_.seats ? uses_.seats->TryGetView<PlayerNumberView>(owner_) : nullptr;
    // Without a seat view there is nowhere to fly from, so the badge changes at once.
    if (!number) return icon_->SetOwnerSeatNumber(OwnerSeatNumber());
    // The seat is captured now because owner_ may be someone else by the time of the landing. A
    // landing after the auction was won or replaced is dropped, as the badge has been set by then
    // or belongs to another auction.
    auto showOwner = [this, seat = OwnerSeatNumber(), auction = auctionNumber_] {
        if (auctionOpen_ && auction == auctionNumber_) icon_->SetOwnerSeatNumber(seat);
    };
    icon_->PlayBidEffectFromSeat(number->GetNode(), {this, showOwner});
}

void SpecialChallengePresenter::CelebrateOwnBid(const Inventory::Currency& paid) {
    ShowToast("toast_you_won");
    if (IsPopupOpen()) popup_->PlayCurrencyDrainToIcon(*icon_, paid);
    // Done even when the popup is closed, because it may have closed while the bid was waiting and
    // would otherwise reopen locked.
    if (popup_) popup_->SetBuyProcessing(false);
}

void SpecialChallengePresenter::MournOwnBid() {
    ShowToast("toast_you_were_outbid");
    // HasSeat is asked first, so SeatOf is called only for a player who has a seat.
    if (uses_.seats && uses_.seats->HasSeat(uses_.model->MyLogicalId))
        icon_->PlayOutbidStingOnSeat(uses_.seats->SeatOf(uses_.model->MyLogicalId));
    if (IsPopupOpen()) popup_->PlayOutbidRecoil();
    PlaySound(SoundTypeAssetUniqueIdentifier::SpecialChallengeOutbidLoss);
}

void SpecialChallengePresenter::Apply(const SpecialChallengeAuctionWonResponse& won, Change change) {
    // Cleared first, so that a token still in flight can't replace the winner's seat on the badge.
    auctionOpen_ = false;
    owner_ = won.winnerPlayerId;
    auto& icon = UpdateIcon(SpecialChallengeIconState::Finalised);
    icon.SetOwnerSeatNumber(OwnerSeatNumber());
    icon.SetClickAction({});
    if (change == Change::Animated && uses_.model->IsMe(owner_))
        icon.PlayFinalisedWinFeedback();
    else if (change == Change::Animated && IsPopupOpen())
        popup_->PlayLossDip();
    // Green also makes the popup close: after its morph when animated, straight away otherwise.
    if (IsPopupOpen()) popup_->SetTheme(SpecialChallengePopupTheme::Green, change);
}

void SpecialChallengePresenter::Apply(const SpecialChallengeAuctionEndedResponse&, Change change) {
    auctionOpen_ = false;
    // The sound belongs to a visible bubble only. Since it is closed here at once, DropPopup
    // destroys it without a closing motion.
    if (IsPopupOpen()) {
        PlaySound(SoundTypeAssetUniqueIdentifier::SpecialChallengeBubbleOut);
        popup_->CloseImmediate();
    }
    DropPopup();
    // No icon exists if no earlier message has called UpdateIcon.
    if (!icon_) return;
    icon_->SetClickAction({});
    if (change == Change::Animated)
        icon_->Hide();
    else
        icon_->SetVisibility(false);
}

void SpecialChallengePresenter::Apply(const UpdateInventoryResponse& update, Change) {
    if (uses_.wallet) ApplyServerInventoryToWallet(update.newInventory);
    // The wallet is brought up to date first, as the popup shows what the wallet holds. Amounts
    // count up or down only where somebody can see it.
    if (popup_) popup_->SetInventory(WalletCurrencies(), IsPopupOpen() ? Change::Animated : Change::AtOnce);
}

void SpecialChallengePresenter::ApplyServerInventoryToWallet(const std::vector<Inventory::Currency>& amounts) {
    for (auto& stated : amounts) {
        const auto held = uses_.wallet->RetrieveCurrencyWithReadAccess(stated.name);
        if (stated.name.empty() || !held) continue;
        // The server states totals, while the wallet is changed by differences. Holding 120 with
        // 100 stated withdraws 20; a negative total is taken as 0. Currencies the wallet doesn't
        // know are skipped, and those not mentioned keep their amount.
        const int difference = std::max(0, stated.amount) - held->amount;
        if (difference > 0) uses_.wallet->Deposit(stated.name, difference);
        if (difference < 0) uses_.wallet->Withdraw(stated.name, -difference);
    }
}

void SpecialChallengePresenter::Apply(const CannotBuySpecialChallengeResponse& refusal, Change change) {
    if (change == Change::AtOnce) return;
    ShowToast(ToastKeyOf(refusal.reason));
    // Unlocks the button right away instead of leaving it to the popup's own timeout.
    if (popup_) popup_->SetBuyProcessing(false);
}

// The player's taps

void SpecialChallengePresenter::OnIconClicked() {
    if (uses_.model->IsSpectator || !auctionOpen_) return;
    // A popup that is still closing counts as open too, so a tap in that moment doesn't reopen it.
    if (IsPopupOpen())
        popup_->ClosePopup();
    else
        OpenPopup();
}

void SpecialChallengePresenter::OpenPopup() {
    // One popup serves all openings within an auction, which is why everything below is set again
    // each time.
    if (!popup_) {
        popup_ = &uses_.screen->Create<SpecialChallengePopupView>();
        popup_->GetNode().MakeFirst();  // all that flies passes over it
        // Without a configured value the popup keeps its own default of 4 seconds.
        if (auto seconds = SpecialChallengeRemoteConfigCache::GetAutoHideSeconds())
            popup_->autoHideDurationSeconds = *seconds;
    }
    const bool owned = owner_ >= 0;
    popup_->SetLayout(owned ? SpecialChallengePopupLayout::Short : SpecialChallengePopupLayout::Introduction);
    popup_->SetTheme(owned ? SpecialChallengePopupTheme::Purple : SpecialChallengePopupTheme::Gold, Change::AtOnce);
    // Setup leaves the processing state alone, so a popup reopened during a pending bid still
    // ignores purchases.
    popup_->Setup({.MyInventoryCurrencies = WalletCurrencies(),
                   .AuctionCurrencyNames = {"coin", "gem"},
                   .CurrentPrice = price_,
                   .DescriptionText = AuctionDescription(),
                   .ShortTitleText = SpecialChallengeUITextProvider::Get("short_title"),
                   .OnBuyClicked = {this, &SpecialChallengePresenter::SendBidRequest},
                   .OnInsufficientFundsClicked = {this, [this] { ShowToast("toast_insufficient_funds"); }}});
    popup_->SetOwnerInfo(Owner(), Change::AtOnce);
    popup_->SetBuyEnabled(true);
    popup_->OpenPopup();
    PlaySound(SoundTypeAssetUniqueIdentifier::SpecialChallengeBubbleIn);
}

void SpecialChallengePresenter::DropPopup() {
    if (popup_) popup_->CloseAndDestroy();
    // The view fades and destroys itself on its own; letting go of it now keeps later messages
    // from reaching it.
    popup_ = nullptr;
}

void SpecialChallengePresenter::SendBidRequest() {
    // Locked before sending, so that even an answer arriving during the call finds the button
    // locked and can unlock it.
    if (popup_) popup_->SetBuyProcessing(true);
    uses_.server->SendRequest(uses_.model->FromMe(BidOnSpecialChallengeRequest()));
}

// Look-ups

/// The icon is made on first need, hidden until an auction opens.
SpecialChallengeIconView& SpecialChallengePresenter::UpdateIcon(SpecialChallengeIconState state) {
    // Other methods use icon_ directly, so a message handler has to pass through here before it
    // calls them.
    icon_ = &uses_.screen->GetOrCreate<SpecialChallengeIconView>();
    icon_->SetParticipating(IsLocalPlayerParticipating());
    icon_->SetState(state);
    return *icon_;
}

bool SpecialChallengePresenter::IsLocalPlayerParticipating() const {
    const GameModel& model = *uses_.model;
    return model.TakesPart();
}

std::optional<SpecialChallengePopupView::Owner> SpecialChallengePresenter::Owner() const {
    const auto player = uses_.model->Players.find(owner_);
    // An owner who isn't among the players gives no value, and the popup then hides its owner
    // section.
    if (player == uses_.model->Players.end()) return std::nullopt;
    // Ids start at 0 and seat numbers at 1, so player 4 sits on seat 5.
    return {{.seatNumber = owner_ + 1, .displayName = foundation::DisplayName(player->second.Name)}};
}

std::optional<int> SpecialChallengePresenter::OwnerSeatNumber() const {
    const auto owner = Owner();
    return owner ? std::optional(owner->seatNumber) : std::nullopt;
}

std::vector<inventory::CurrencyReadAccess> SpecialChallengePresenter::WalletCurrencies() const {
    // Without a wallet the list is empty, so the popup treats any real price as too dear.
    return uses_.wallet ? uses_.wallet->RetrieveAllCurrencies() : std::vector<inventory::CurrencyReadAccess>();
}

void SpecialChallengePresenter::ShowToast(const std::string& key) {
    constexpr double kSeconds = 3;
    if (uses_.toasts) uses_.toasts->Show(SpecialChallengeUITextProvider::Get(key), kSeconds);
}

/// On the layer of the controls, so that it doesn't cut the narrator off.
void SpecialChallengePresenter::PlaySound(SoundTypeAssetUniqueIdentifier id) {
    if (uses_.sounds) uses_.sounds->PlayUISound(id);
}

}  // namespace match
