#pragma once
#include "engine/view/widgets.h"
#include "lobby/friendly/lobby_events.h"
#include "ui/lists/list_view.h"
#include "ui/popups/base_popup.h"

namespace lobby {

/// Where a player chooses who pays and opens a lobby. Among friends it also lists the invitations received.
class Popup_InitializeFriendlyMatch final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_InitializeFriendlyMatch> type;
    static void Open(SetupLobby identifier);
    void Setup(SetupLobby identifier);
    void ClosePopup() { Close({}, kCloseDelay); }

    void BeMyGuestHandler() { ChoosePayment(/*isShared=*/false); }
    void DangiDongiHandler() { ChoosePayment(/*isShared=*/true); }
    bool IsShared() const { return dangiDongiCheckMark->ActiveSelf(); }

    SetupLobby identifier = SetupLobby::FriendlyMatch;
    engine::Ref<engine::Button> openLobbyButton;
    engine::Ref<ui::ListView> invitationContent;

private:
    void ChoosePayment(bool isShared);
    void OpenInfoPopup();
    engine::Task<> ShowGroupOffers();
    void SetupTimeLimitedOfferUI();
    engine::Task<> StartCountdown();
    int SharedCost() const;

    engine::Ref<engine::Button> dangiDongiButton, beMyGuestButton;
    engine::Ref<engine::Node> dangiDongiCheckMark, beMyGuestcheckMark;
    engine::Ref<engine::Node> InvitationSection, permanentOffer, timeLimitedOffer;
    engine::Ref<engine::Label> createLobbyPriceText, timeLimitedOfferDiscount, timeLimitedOfferDuration;
    int createLobbyMaxCost = 1000, createLobbyMinCost = 100;
    int discountPercent_ = 0;
};

}  // namespace lobby
