#include "lobby/friendly/popup_lobby.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "lobby/friendly/friendly_match_meta_manager.h"
#include "lobby/friendly/popup_friend_status.h"
#include "lobby/friendly/popup_friendly_match_setting.h"
#include "ui/links/redirect_gate.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_guide.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::Data;
using foundation::Popups;
using hosted::RoomPlayerInfo;

namespace lobby {

const TypeOf<AddedFriendItemPresenter> AddedFriendItemPresenter::type{
    "Features.FriendlyMatch.AddedFriendItemPresenter",
    {Field("avatarFace", &AddedFriendItemPresenter::avatarFace),
     Field("readyImage", &AddedFriendItemPresenter::readyImage),
     Field("friendName", &AddedFriendItemPresenter::friendName)}};

const TypeOf<Popup_Lobby> Popup_Lobby::type{
    "Features.FriendlyMatch.Popup_Lobby",
    {Base<ui::BasePopup>(), Field("adminAvatarFace", &Popup_Lobby::adminAvatarFace),
     Field("userImage", &Popup_Lobby::userImage), Field("titleText", &Popup_Lobby::titleText),
     Field("adminNameText", &Popup_Lobby::adminNameText), Field("friendsAmountText", &Popup_Lobby::friendsAmountText),
     Field("onlineFriendsText", &Popup_Lobby::onlineFriendsText), Field("statusText", &Popup_Lobby::statusText),
     Field("friendsContent", &Popup_Lobby::friendsContent), Field("mockItemContent", &Popup_Lobby::mockItemContent),
     Field("onlineFriendsButton", &Popup_Lobby::onlineFriendsButton),
     Field("statusInsteadOfInviting", &Popup_Lobby::statusInsteadOfInviting),
     Field("startGameButton", &Popup_Lobby::startGameButton), Field("readyButton", &Popup_Lobby::readyButton),
     Field("notReadyButton", &Popup_Lobby::notReadyButton), Field("maxPlayers", &Popup_Lobby::maxPlayers),
     Operation("ClosePopup", &Popup_Lobby::ClosePopup), Operation("OpenSettingPopup", &Popup_Lobby::OpenSettingPopup),
     Operation("OpenLastChangedPopup", &Popup_Lobby::OpenLastChangedPopup)}};

namespace {

constexpr double kReadyScale = 1.1, kReadyScaleSeconds = 0.2, kReadyBlockSeconds = 1, kGreenFadeSeconds = 1;
constexpr double kLongestStartSeconds = 15;

}  // namespace

void ShowLobbyGuide(const std::string& text, const std::vector<std::string>& pictures) {
    if (auto* guide = Popups().OpenPopup<ui::Popup_Guide>()) {
        guide->Setup({.Title = Texts::Get("friendly.guide.title"), .Content = text});
        guide->ShowPoints(pictures);
    }
}

void AddedFriendItemPresenter::FillData(const RoomPlayerInfo& guest) {
    assets::AvatarImage::SetAvatarIcon(*avatarFace, guest.avatarId);
    friendName->SetText(guest.playerName);
}

void AddedFriendItemPresenter::SetStatus(bool isReady) {
    if (readyImage->ActiveSelf() == isReady) return;
    const double scale = isReady ? kReadyScale : 1;
    Tween::Kill(GetNode());
    Tween::Scale(GetNode(), {scale, scale}, kReadyScaleSeconds);
    readyImage->SetActive(isReady);
}

void Popup_Lobby::Open(SetupLobby identifier) {
    if (!LobbyService().customMatch) return;
    if (auto* popup = Popups().OpenPopup<Popup_Lobby>()) popup->Setup(identifier);
}

void Popup_Lobby::Setup(SetupLobby identifier) {
    identifier_ = identifier;
    LobbyService().StayWhileShown(*this);
    ui::RedirectGate::Get().CloseWhileAlive(*this);
    titleText->SetKey(identifier == SetupLobby::Group ? "friendly.lobby.group_title" : "friendly.lobby.title");
    for (int place = 1; place < maxPlayers; ++place)
        Templates::Build("Lobby_Empty_Place", *mockItemContent);

    const bool isGuest = IsNotOwner();
    const bool invites = !isGuest && identifier == SetupLobby::FriendlyMatch;
    startGameButton->GetNode().SetActive(!isGuest);
    readyButton->GetNode().SetActive(isGuest);
    onlineFriendsButton->GetNode().SetActive(invites);
    if (!invites) statusText->GetNode().MoveTo(*statusInsteadOfInviting);
    startGameButton->clicked.Add(this, [this] { StartGame().Forget(); });
    readyButton->clicked.Add(this, [this] { SetReady(true).Forget(); });
    notReadyButton->clicked.Add(this, [this] { SetReady(false).Forget(); });
    onlineFriendsButton->clicked.Add(this, [this] { OpenFriendStatusPopup().Forget(); });
    if (invites) LoadFriends().Forget();

    if (isGuest)
        ShowOwner(Data<foundation::LastFriendlyLobbyOwnerName>(), Data<foundation::LastFriendlyMatchOwnerAvatar>());
    else
        ShowOwner(Data<foundation::ProfileName>(), Data<foundation::AvatarID>());
    UpdateLobbyPanel();
    foundation::SetData<foundation::OpenedUsingLobbyDeepLink>("");  // also one that another lobby refused
}

bool Popup_Lobby::IsNotOwner() const { return !LobbyService().AmIOwnerOfALobby(); }

void Popup_Lobby::UpdateLobbyPanel() {
    if (auto* people = foundation::ServiceLocator::TryFind<hosted::VavuzMetaGameplayDataHolder>())
        playerData_ = people->GetInLobbyPlayersData();
    std::vector<RoomPlayerInfo> guests;  // the newest first
    for (auto& player : playerData_) {
        if (player.isHost)
            ShowOwner(player.playerName, player.avatarId);
        else
            guests.insert(guests.begin(), player);
    }
    ShowGuests(guests);

    const int ready = int(std::ranges::count_if(guests, &RoomPlayerInfo::isPlayerReady));
    const bool canStart = ready == maxPlayers - 1;
    startGameButton->interactable = canStart;
    Tween::Kill(*userImage);
    if (canStart)
        Tween::Tint(*userImage, Color::Hex(0x00FF00), kGreenFadeSeconds);
    else
        userImage->color = Color::Hex(0xFFFFFF);
    friendsAmountText->SetText(ui::NumberText(std::ssize(playerData_)) + " / " + ui::NumberText(maxPlayers));
    statusText->SetKey(canStart ? "friendly.lobby.all_ready" : "friendly.lobby.ready_count",
                       {ui::NumberText(ready), ui::NumberText(maxPlayers - 1)});
}

void Popup_Lobby::ShowOwner(const std::string& name, const std::string& avatarId) {
    adminNameText->SetText(name);
    assets::AvatarImage::SetAvatarIcon(*adminAvatarFace, avatarId);
}

void Popup_Lobby::ShowGuests(const std::vector<RoomPlayerInfo>& guests) {
    const std::size_t places = mockItemContent->Children().size();
    while (guestItems_.size() < std::min(guests.size(), places))
        guestItems_.push_back(&Templates::Build<AddedFriendItemPresenter>(*friendsContent));
    for (std::size_t place = 0; place < guestItems_.size(); ++place) {
        const bool isTaken = place < guests.size();
        guestItems_[place]->GetNode().SetActive(isTaken);
        mockItemContent->Child(place).At("Seat").SetActive(!isTaken);
        if (!isTaken) continue;
        guestItems_[place]->FillData(guests[place]);
        guestItems_[place]->SetStatus(guests[place].isPlayerReady);
        if (guests[place].uuid == Data<foundation::UUID>()) ShowOwnReadiness(guests[place].isPlayerReady);
    }
}

void Popup_Lobby::ShowOwnReadiness(bool isReady) {
    readyButton->GetNode().SetActive(!isReady);
    notReadyButton->GetNode().SetActive(isReady);
}

Task<> Popup_Lobby::SetReady(bool isReady) {
    if (auto& room = LobbyService().customMatch) room->SendReadyStatusToNakamaServer(isReady);
    ShowOwnReadiness(isReady);
    readyButton->interactable = notReadyButton->interactable = false;
    co_await RealSeconds(kReadyBlockSeconds);
    readyButton->interactable = notReadyButton->interactable = true;
}

Task<> Popup_Lobby::StartGame() {
    if (std::exchange(isStarting_, true)) co_return;
    ui::Loading loading(Texts::Get("friendly.starting"));
    const int lobbyId = StoredId(Data<foundation::LastFriendlyLobbyID>());
    std::vector<std::string> players;
    for (auto& player : playerData_)
        players.push_back(player.uuid);
    auto match = co_await (identifier_ == SetupLobby::Group ? CreateGroupMatchRequest(lobbyId, players).Send()
                                                            : CreateFriendlyMatchRequest(lobbyId, players).Send());
    if (match && LobbyService().customMatch) {
        foundation::LogInfo("CreateFriendlyMatchRequest Created : {}", match->matchID);
        LobbyService().customMatch->RequestStart();
        co_await RealSeconds(kLongestStartSeconds);  // the match's scene ends this popup before that
    } else {
        foundation::LogWarning("CreateFriendlyMatchRequest Failed : {}", match.text);
    }
    isStarting_ = false;
    const bool isExplained = match.status == 403 && !match.detail.empty();
    ui::Toast(isExplained ? match.detail : Texts::Get("friendly.lobby.not_started"));
}

Task<bool> Popup_Lobby::LoadFriends() {
    auto& manager = FriendlyMatchMetaManager::Get();
    if (!co_await manager.SendRequest()) co_return false;
    onlineFriendsText->SetKey("friendly.lobby.invite_count", {ui::NumberText(std::ssize(manager.GetAllFriends()))});
    co_return true;
}

Task<> Popup_Lobby::OpenFriendStatusPopup() {
    ui::Loading loading(Texts::Get("busy.friends"));
    if (!co_await LoadFriends())
        ui::Toast(ui::ToastKey::DataFetchError);
    else if (auto* popup = Popups().OpenPopup<Popup_FriendStatus>())
        popup->Setup(FriendlyMatchMetaManager::Get().GetAllFriends());
}

void Popup_Lobby::OpenSettingPopup() {
    if (auto* popup = Popups().OpenPopup<Popup_FriendlyMatchSetting>()) popup->Setup();
}

void Popup_Lobby::OpenLastChangedPopup() {
    const bool isGuest = IsNotOwner(), isInGroup = identifier_ == SetupLobby::Group;
    const std::string who = isGuest ? "Guest" : "Owner";
    const std::string where = isInGroup ? "Group" : "FriendlyMatch";
    std::vector<std::string> pictures{"crown", "clipboard", "check"};
    if (isGuest)
        pictures.push_back("thumbs_up");
    else if (!isInGroup)
        pictures.push_back("letter");
    if (!isGuest) pictures.push_back("rocket");
    pictures.push_back("gift");
    ShowLobbyGuide(Texts::Get("friendly.guide.MessageTextFor" + who + "In" + where), pictures);
}

void Popup_Lobby::ClosePopup() {
    ui::Popup_Message::Show({.Title = Texts::Get("friendly.leave.title"),
                             .Content = Texts::Get(IsNotOwner() ? "friendly.leave.guest" : "friendly.leave.owner"),
                             .Kind = ui::DialogKind::Leaving,
                             .Leaves = ui::DialogAnswer::Cancel,
                             .ConfirmButtonTitle = Texts::Get("friendly.leave.no"),
                             .CancelButtonTitle = Texts::Get("friendly.leave.yes"),
                             .ConfirmButtonAction = [] {},
                             .CancelButtonAction = {this, &Popup_Lobby::Leave}});
}

void Popup_Lobby::Leave() {
    if (identifier_ == SetupLobby::Group && !IsNotOwner())
        DeleteGroupLobbyRequest(StoredId(Data<foundation::LastFriendlyLobbyID>())).SendRequest();
    LobbyService().LeaveLobby();
    Close({}, kCloseDelay);
}

/// Redraws the room when the relay's list changes. A list without the owner closes the lobby.
class Popup_LobbyController final : public Component {
public:
    static const TypeOf<Popup_LobbyController> type;
    void OnCreate() override {
        foundation::Listen<hosted::OnInLobbyPlayersUpdated>(this, &Popup_LobbyController::OnRoomUpdated);
    }

private:
    void OnRoomUpdated() {
        auto& popup = *GetNode().Find<Popup_Lobby>();
        const std::size_t before = popup.Players().size();
        popup.UpdateLobbyPanel();
        if (popup.Players().size() > before) foundation::PlaySound(foundation::SoundType::SelectPlayer);
        if (std::ranges::any_of(popup.Players(), &RoomPlayerInfo::isHost)) return;
        foundation::LogInfo("Owner Left the Lobby");
        foundation::Raise(OnLobbyClosedEvent(), &popup);
    }
};

const TypeOf<Popup_LobbyController> Popup_LobbyController::type{"Features.FriendlyMatch.Popup_LobbyController", {}};

}  // namespace lobby
