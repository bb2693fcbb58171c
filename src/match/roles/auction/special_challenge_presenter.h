#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/views/seat_views.h"
#include "match/roles/auction/special_challenge_popup_view.h"
#include "match/roles/popups/toast.h"
#include "match/transport/link/game_server.h"

namespace match {

/// The auction for the day's last speaking turn. A bid names no price: it pays what the server asks now, and the server
/// refunds the owner before. A replayed message restores the state without effects, toasts or sounds.
class SpecialChallengePresenter final : public engine::Object {
public:
    struct Dependencies {
        engine::Ref<GameServer> server;
        engine::Ref<MatchScreen> screen;
        engine::Ref<GameModel> model;
        // These may be null.
        engine::Ref<inventory::InventoryWalletContainer> wallet;
        engine::Ref<ToastViewManager> toasts;
        engine::Ref<SFXViewManager> sounds;
        engine::Ref<PlayerInfoVornViewFactory> seats;
    };
    /// Registers itself for the auction's messages.
    explicit SpecialChallengePresenter(Dependencies dependencies);

    template <class R> void Present(const GeneralResponseModel<R>& live) { Apply(live.response, Change::Animated); }
    template <class R> void Present(const RejoinResponseModel<R>& replay) { Apply(replay.response, Change::AtOnce); }
    /// A game master may have sent this player out meanwhile.
    void BeginPhase(const Message&) {
        if (auctionOpen_) icon_->SetParticipating(IsLocalPlayerParticipating());
    }

private:
    using Change = SpecialChallengePopupView::Change;  // Animated for a live message

    void Apply(const SpecialChallengeAuctionOpenedResponse& opened, Change change);
    void Apply(const SpecialChallengeBidAcceptedResponse& bid, Change change);
    void Apply(const SpecialChallengeAuctionWonResponse& won, Change change);
    void Apply(const SpecialChallengeAuctionEndedResponse&, Change change);
    void Apply(const SpecialChallengeSpeakingResponse&, Change) { DropPopup(); }
    void Apply(const UpdateInventoryResponse& update, Change);
    void Apply(const CannotBuySpecialChallengeResponse& refusal, Change change);

    void FlyBidToIcon();
    void CelebrateOwnBid(const Inventory::Currency& paid);
    void MournOwnBid();
    void ApplyServerInventoryToWallet(const std::vector<Inventory::Currency>& amounts);
    void OnIconClicked();
    void OpenPopup();
    void DropPopup();
    void SendBidRequest();

    SpecialChallengeIconView& UpdateIcon(SpecialChallengeIconState state);
    bool IsPopupOpen() const { return popup_ && popup_->IsOpen(); }
    bool IsLocalPlayerParticipating() const;
    std::optional<SpecialChallengePopupView::Owner> Owner() const;
    std::optional<int> OwnerSeatNumber() const;
    std::vector<inventory::CurrencyReadAccess> WalletCurrencies() const;
    void ShowToast(const std::string& key);
    void PlaySound(SoundTypeAssetUniqueIdentifier id);

    Dependencies uses_;
    engine::Ref<SpecialChallengeIconView> icon_;
    engine::Ref<SpecialChallengePopupView> popup_;  // from the first tap to the end of that auction
    bool auctionOpen_ = false;
    int auctionNumber_ = 0;
    int owner_ = GameModel::kNobody;
    Inventory::Currency price_;  // of the next bid
};

/// Builds the presenter from the running match. A restricted build has no auction.
class SpecialChallengeInitializer final : public engine::Object {
public:
    SpecialChallengeInitializer();
    SpecialChallengePresenter* GetPresenter() const { return presenter_.get(); }

private:
    engine::Own<SpecialChallengePresenter> presenter_;
};

}  // namespace match
