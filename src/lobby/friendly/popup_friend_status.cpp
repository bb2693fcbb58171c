#include "lobby/friendly/popup_friend_status.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "lobby/friendly/friendly_match_meta_manager.h"
#include "lobby/friendly/popup_lobby.h"
#include "net/address/domain_resolver_service.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using foundation::Data;

namespace lobby {

const TypeOf<FriendStatusPresenterDataContainer> FriendStatusPresenterDataContainer::type{
    "Features.FriendlyMatch.FriendStatusPresenterDataContainer",
    {Field("avatarFace", &FriendStatusPresenterDataContainer::avatarFace),
     Field("addStatus", &FriendStatusPresenterDataContainer::addStatus),
     Field("acceptStatus", &FriendStatusPresenterDataContainer::acceptStatus),
     Field("playerNameText", &FriendStatusPresenterDataContainer::playerNameText)}};

const TypeOf<Popup_FriendStatus> Popup_FriendStatus::type{
    "Features.FriendlyMatch.Popup_FriendStatus",
    {Base<ui::BasePopup>(), Field("friendsContainer", &Popup_FriendStatus::friendsContainer),
     Field("selectAllCheckMark", &Popup_FriendStatus::selectAllCheckMark),
     Operation("SelectDeselectPlayersHandler", &Popup_FriendStatus::SelectDeselectPlayersHandler),
     Operation("OpenInfoPopup", &Popup_FriendStatus::OpenInfoPopup)}};

const TypeOf<Popup_FriendStatusController> Popup_FriendStatusController::type{
    "Features.FriendlyMatch.Popup_FriendStatusController",
    {Operation("ConfirmSelection", &Popup_FriendStatusController::ConfirmSelection),
     Operation("ShareLink", &Popup_FriendStatusController::ShareLink)}};

void FriendStatusPresenterDataContainer::Show(const FriendStatusData& data) {
    constexpr double kSelectedScale = 0.85;
    GetNode().name = "Friend_" + std::to_string(data.inviteeId);
    playerNameText->SetText(data.playerName);
    assets::AvatarImage::SetAvatarIcon(*avatarFace, data.playerAvatarSprite);
    addStatus->SetActive(!data.isSelected);
    acceptStatus->SetActive(data.isSelected);
    const double scale = data.isSelected ? kSelectedScale : 1;
    avatarFace->GetNode().rect.scale = {scale, scale};
}

void Popup_FriendStatus::Setup(const std::vector<FriendDataDeserializer>& friends) {
    for (auto& person : friends)
        friends_.push_back({person.profileName, person.avatarId, person.id});
    list_ = ui::MakePooledList<Row, FriendStatusData>(
        friendsContainer->Content(),
        {.rowTemplate = "FriendStatusPresenterDataContainer", .bind = {this, &Popup_FriendStatus::BindRow}});
    friendsContainer->SetState(friends_.empty() ? ui::ListState::Empty : ui::ListState::Rows);
    foundation::Listen<OnSelectFriend>(this, &Popup_FriendStatus::ShowSelection);
    ShowSelection();
}

void Popup_FriendStatus::BindRow(Row& row, const FriendStatusData& data, int index, Lifetime& use) {
    row.Show(data);
    row.GetNode().Find<Button>()->clicked.Add(&use, [this, index] {
        friends_.at(std::size_t(index)).isSelected ^= true;
        foundation::Raise(OnSelectFriend(), this);
    });
}

void Popup_FriendStatus::ShowSelection() {
    selectAllCheckMark->SetActive(!friends_.empty() && std::ranges::all_of(friends_, &FriendStatusData::isSelected));
    list_->Show(friends_);
}

void Popup_FriendStatus::SelectDeselectPlayersHandler() {
    for (auto& person : friends_)
        person.isSelected = !selectAllCheckMark->ActiveSelf();
    ShowSelection();
}

void Popup_FriendStatusController::ConfirmSelection() {
    if (std::exchange(isConfirmed_, true)) return;
    auto& popup = *GetNode().Find<Popup_FriendStatus>();
    std::vector<int> invitees;
    for (auto& person : popup.Friends())
        if (person.isSelected) invitees.push_back(person.inviteeId);
    FriendlyMatchMetaManager::Get().Invite(StoredId(Data<foundation::LastFriendlyLobbyID>()), invitees).Forget();
    popup.Close({}, ui::BasePopup::kCloseDelay);
}

void Popup_FriendStatusController::ShareLink() {
    using Parts = ui::MessagePopupTitleAndContentContainer;
    const std::string text = std::string(Parts::message_FriendlyMatchDescription) + Data<foundation::ProfileName>() +
                             std::string(Parts::message_FriendlyMatchDescription2) +
                             foundation::ServiceLocator::Find<net::DomainResolverService>().GetMetrixShareLink() +
                             "\n" + std::string(Parts::message_FriendlyMatchDescription3) +
                             Data<foundation::LastFriendlyMatchDeepLink>();
    Device::Get().SetClipboard(text);
    Device::Get().Share(text, Texts::Get("friendly.title"));
    ui::Toast(Texts::Get("friendly.friends.link_copied"));
}

void Popup_FriendStatus::OpenInfoPopup() {
    ShowLobbyGuide(Texts::Get("friendly.guide.inviting"), {"check", "link", "warning"});
}

}  // namespace lobby
