#include "lobby/friendly/popup_initialize_friendly_match.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "foundation/application/keep_current.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "lobby/friendly/friendly_match_meta_manager.h"
#include "lobby/friendly/popup_lobby.h"
#include "net/socket/socket_io_manager.h"
#include "social/groups/api/group_server_manager.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::Data;
using foundation::ServiceLocator;

namespace lobby {

using CreationPopup = Popup_InitializeFriendlyMatch;

const TypeOf<Popup_InitializeFriendlyMatch> Popup_InitializeFriendlyMatch::type{
    "Features.FriendlyMatch.Popup_InitializeFriendlyMatch",
    {Base<ui::BasePopup>(), Field("openLobbyButton", &CreationPopup::openLobbyButton),
     Field("invitationContent", &CreationPopup::invitationContent),
     Field("dangiDongiButton", &CreationPopup::dangiDongiButton),
     Field("beMyGuestButton", &CreationPopup::beMyGuestButton),
     Field("dangiDongiCheckMark", &CreationPopup::dangiDongiCheckMark),
     Field("beMyGuestcheckMark", &CreationPopup::beMyGuestcheckMark),
     Field("InvitationSection", &CreationPopup::InvitationSection),
     Field("permanentOffer", &CreationPopup::permanentOffer),
     Field("timeLimitedOffer", &CreationPopup::timeLimitedOffer),
     Field("createLobbyPriceText", &CreationPopup::createLobbyPriceText),
     Field("timeLimitedOfferDiscount", &CreationPopup::timeLimitedOfferDiscount),
     Field("timeLimitedOfferDuration", &CreationPopup::timeLimitedOfferDuration),
     Field("createLobbyMaxCost", &CreationPopup::createLobbyMaxCost),
     Field("createLobbyMinCost", &CreationPopup::createLobbyMinCost),
     Operation("BeMyGuestHandler", &CreationPopup::BeMyGuestHandler),
     Operation("DangiDongiHandler", &CreationPopup::DangiDongiHandler),
     Operation("OpenInfoPopup", &CreationPopup::OpenInfoPopup)}};

void Popup_InitializeFriendlyMatch::Open(SetupLobby identifier) {
    if (auto* popup = foundation::Popups().OpenPopup<Popup_InitializeFriendlyMatch>()) popup->Setup(identifier);
}

void Popup_InitializeFriendlyMatch::Setup(SetupLobby kind) {
    identifier = kind;
    InvitationSection->SetActive(kind == SetupLobby::FriendlyMatch);
    BeMyGuestHandler();
    if (kind == SetupLobby::Group) ShowGroupOffers().Forget();
}

void Popup_InitializeFriendlyMatch::ChoosePayment(bool isShared) {
    dangiDongiCheckMark->SetActive(isShared);
    beMyGuestcheckMark->SetActive(!isShared);
    dangiDongiButton->interactable = !isShared;
    beMyGuestButton->interactable = isShared;
    createLobbyPriceText->SetText(ui::NumberText(isShared ? SharedCost() : createLobbyMaxCost));
}

int Popup_InitializeFriendlyMatch::SharedCost() const {
    return createLobbyMinCost - createLobbyMinCost * discountPercent_ / 100;
}

void Popup_InitializeFriendlyMatch::OpenInfoPopup() {
    ShowLobbyGuide(
        Texts::Get("friendly.guide.payment", {ui::NumberText(createLobbyMaxCost), ui::NumberText(SharedCost())}),
        {"coin", "house"});
}

Task<> Popup_InitializeFriendlyMatch::ShowGroupOffers() {
    if (Data<foundation::GroupHasLobbyDiscount>()) SetupTimeLimitedOfferUI();
    auto groups = co_await social::groups::GroupServerManager::Get().MyGroups();
    if (!groups) co_return;
    for (auto& group : *groups) {
        if (std::ranges::count(Data<foundation::GroupsThatHavePermanentOffer>(), group.Id))
            permanentOffer->SetActive(true);
        if (std::ranges::count(Data<foundation::GroupsThatHaveTimeLimitedOffer>(), group.Id)) SetupTimeLimitedOfferUI();
    }
}

/// The discount counts once, however many offers name it.
void Popup_InitializeFriendlyMatch::SetupTimeLimitedOfferUI() {
    const double discount = Json::TryParse(Data<foundation::LastGroupLobbyDiscount>()).value_or(Json()).Or(0.0);
    if (discountPercent_ > 0 || discount <= 0 || discount > 1) return;
    discountPercent_ = int(std::lround(discount * 100));
    timeLimitedOfferDiscount->SetKey("friendly.discount", {ui::NumberText(discountPercent_)});
    timeLimitedOffer->SetActive(true);
    ChoosePayment(IsShared());
    StartCountdown().Forget();
}

Task<> Popup_InitializeFriendlyMatch::StartCountdown() {
    namespace Utility = foundation::Utility;
    const auto end = foundation::ParseDateTime(Data<foundation::LastGroupLobbyDiscountExpirationTime>());
    if (!end) co_return;
    for (std::int64_t left; (left = Utility::GetRemainedTime(*end)) > 0;) {
        timeLimitedOfferDuration->SetText(utf8::PersianDigits(Utility::GetTimeInStringFormat(left)));
        co_await RealSeconds(1);
    }
    discountPercent_ = 0;
    timeLimitedOffer->SetActive(false);
    ChoosePayment(IsShared());
}

/// One invitation.
class InvitationPanelItemPresenter final : public Component {
public:
    static const TypeOf<InvitationPanelItemPresenter> type;

    void FillData(const net::AddFriendDto& data, Popup_InitializeFriendlyMatch& popup) {
        invitation = data;
        InitializeFriendlyMatchPopup = &popup;
        assets::AvatarImage::SetAvatarIcon(*portrait, data.AvatarFace);
        inviterDescriptionText->SetText(data.FriendName);
        lobbyCostStatusText->SetKey(data.IsShared ? "friendly.invitation.shared" : "friendly.invitation.free");
        acceptSharedPaymentMatchButton->SetActive(data.IsShared);
        acceptFreeMatchButton->SetActive(!data.IsShared);
    }

    net::AddFriendDto invitation;
    Ref<Popup_InitializeFriendlyMatch> InitializeFriendlyMatchPopup;
    bool isAnswered = false, isBeingAccepted = false;
    Event<> removed;

private:
    Ref<Image> portrait;
    Ref<Label> inviterDescriptionText, lobbyCostStatusText;
    Ref<Node> acceptFreeMatchButton, acceptSharedPaymentMatchButton;
};

using InvitationItem = InvitationPanelItemPresenter;

const TypeOf<InvitationItem> InvitationItem::type{
    "Features.FriendlyMatch.InvitationPanelItemPresenter",
    {Field("portrait", &InvitationItem::portrait),
     Field("inviterDescriptionText", &InvitationItem::inviterDescriptionText),
     Field("lobbyCostStatusText", &InvitationItem::lobbyCostStatusText),
     Field("acceptFreeMatchButton", &InvitationItem::acceptFreeMatchButton),
     Field("acceptSharedPaymentMatchButton", &InvitationItem::acceptSharedPaymentMatchButton)}};

/// Answers an invitation. One that is declined goes at once, one that couldn't be accepted stays.
class InvitationPanelItemController final : public Component {
public:
    static const TypeOf<InvitationPanelItemController> type;

private:
    InvitationItem& Item() const { return *GetNode().Find<InvitationItem>(); }

    void AcceptRequestHandler() {
        if (!Item().isAnswered && (!accepting_ || accepting_->Done())) accepting_ = Accept();
    }

    Task<> Accept() {
        auto& manager = FriendlyMatchMetaManager::Get();
        Item().isBeingAccepted = true;
        const bool isAccepted = co_await manager.Accept(
            Item().invitation, {Item().InitializeFriendlyMatchPopup.Get(), &Popup_InitializeFriendlyMatch::ClosePopup});
        const auto open = isAccepted ? std::nullopt : co_await manager.GetAllInvitationItemsRequest();
        const bool isGone = open && std::ranges::none_of(*open, [this](auto& listed) {
                                return listed.id == Item().invitation.InvitationId;
                            });
        Item().isBeingAccepted = false;
        if (isAccepted || isGone) Remove();
    }

    void DeclineRequestHandler() {
        if (std::exchange(Item().isAnswered, true)) return;
        FriendlyMatchMetaManager::Get().Decline(Item().invitation.InvitationId).Forget();
        Remove();
    }

    void Remove() {
        constexpr double kShrinkSeconds = 0.4;
        Item().isAnswered = true;
        Tween::Scale(GetNode(), {0, 0}, kShrinkSeconds).SetEase(Ease::InOutExpo).OnComplete(this, [this] {
            Item().removed.Raise();
            GetNode().Destroy();
        });
    }

    std::optional<Task<>> accepting_;
};

const TypeOf<InvitationPanelItemController> InvitationPanelItemController::type{
    "Features.FriendlyMatch.InvitationPanelItemController",
    {Operation("AcceptRequestHandler", &InvitationPanelItemController::AcceptRequestHandler),
     Operation("DeclineRequestHandler", &InvitationPanelItemController::DeclineRequestHandler)}};

/// Creates the lobby and keeps the list of invitations.
class Popup_InitializeFriendlyMatchController final : public Component {
public:
    static const TypeOf<Popup_InitializeFriendlyMatchController> type;

    void OnStart() override {
        presenter_ = GetNode().Find<Popup_InitializeFriendlyMatch>();
        socket_ = ServiceLocator::TryFind<net::SocketIOManager>();
        presenter_->openLobbyButton->clicked.Add(this, [this] { TryToCreateLobby().Forget(); });
        if (!socket_ || presenter_->identifier == SetupLobby::Group) return;
        socket_->Emit("invitations", {});
        socket_->OnFriendlyMatchInvited.Add(this, [this](const net::AddFriendDto& one) { AddNewInviteItem(one); });
        auto& invitations =
            foundation::KeepCurrent(*this, {this, &Popup_InitializeFriendlyMatchController::LoadInvitations});
        presenter_->invitationContent->retryClicked.Add(&invitations, &foundation::CurrentQuestion::Ask);
    }

    void OnFrame(double) override {
        if (!isFriendlyButtonPressed_ || (socket_ && socket_->Connected)) return;
        isFriendlyButtonPressed_ = false;
        foundation::Raise(OnLobbyConnectionProblem(), this);
    }

private:
    Task<> TryToCreateLobby() {
        if (std::exchange(isFriendlyButtonPressed_, true)) co_return;
        LobbyService().isFriendlyMatchShared = presenter_->IsShared();
        auto creating = LobbyService().TryToCreateAFriendlyLobby(presenter_->identifier);
        co_await creating.Finished();
        isFriendlyButtonPressed_ = false;
        if (!co_await creating) co_return;
        presenter_->ClosePopup();
        Popup_Lobby::Open(presenter_->identifier);
    }

    Task<bool> LoadInvitations() {
        if (invitations_.empty()) presenter_->invitationContent->SetState(ui::ListState::Loading);
        const auto listed = co_await FriendlyMatchMetaManager::Get().GetAllInvitationItemsRequest();
        if (listed) {
            RemoveEndedInviteItems(*listed);
            AddAllInviteItems(*listed);
        }
        ShowListState(listed ? ui::ListState::Empty : ui::ListState::Failed);
        co_return listed.has_value();
    }

    void RemoveEndedInviteItems(const std::vector<ListedInvitation>& listed) {
        std::erase_if(invitations_, [&](auto& item) {
            const bool isOpen = item && !item->isAnswered && !item->isBeingAccepted;
            const bool hasEnded = isOpen && std::ranges::none_of(listed, [&](auto& open) {
                                      return std::to_string(open.owner) == item->invitation.Id;
                                  });
            if (hasEnded) item->GetNode().Destroy();
            return hasEnded;
        });
    }

    /// Of each owner only the last invitation counts.
    void AddAllInviteItems(const std::vector<ListedInvitation>& listed) {
        for (auto& first : listed) {
            const auto& last =
                *std::ranges::find(listed.rbegin(), listed.rend(), first.owner, &ListedInvitation::owner);
            AddNewInviteItem({last.inviterAvatar, last.inviterName, std::to_string(last.owner), last.id,
                              std::to_string(last.lobby), last.isShared});
        }
    }

    /// A newer invitation of the same player takes the place of the older, whose lobby is gone.
    void AddNewInviteItem(const net::AddFriendDto& invitation) {
        for (auto& item : invitations_)
            if (item && !item->isAnswered && item->invitation.Id == invitation.Id)
                return item->FillData(invitation, *presenter_);
        auto& item = Templates::Build<InvitationItem>(presenter_->invitationContent->Content());
        item.FillData(invitation, *presenter_);
        item.removed.Add(this, [this] { ShowListState(ui::ListState::Empty); });
        invitations_.push_back(&item);
        ShowListState(ui::ListState::Empty);
    }

    void ShowListState(ui::ListState withoutRows) {
        std::erase_if(invitations_, [](auto& item) { return !item || item->isAnswered; });
        presenter_->invitationContent->SetState(invitations_.empty() ? withoutRows : ui::ListState::Rows);
    }

    Ref<Popup_InitializeFriendlyMatch> presenter_;
    Ref<net::SocketIOManager> socket_;
    std::vector<Ref<InvitationItem>> invitations_;
    bool isFriendlyButtonPressed_ = false;
};

const TypeOf<Popup_InitializeFriendlyMatchController> Popup_InitializeFriendlyMatchController::type{
    "Features.FriendlyMatch.Popup_InitializeFriendlyMatchController", {}};

}  // namespace lobby
