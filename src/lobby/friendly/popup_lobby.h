#pragma once
#include "engine/view/widgets.h"
#include "hosted/relay/vavuz_meta_gameplay_data_holder.h"
#include "lobby/friendly/lobby_events.h"
#include "ui/popups/base_popup.h"

namespace lobby {

/// A guest's place in the lobby.
class AddedFriendItemPresenter final : public engine::Component {
public:
    static const engine::TypeOf<AddedFriendItemPresenter> type;
    void FillData(const hosted::RoomPlayerInfo& guest);
    void SetStatus(bool isReady);

private:
    engine::Ref<engine::Image> avatarFace;
    engine::Ref<engine::Node> readyImage;
    engine::Ref<engine::Label> friendName;
};

/// The room: its owner waits until nine guests are ready, and starts the match.
class Popup_Lobby final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_Lobby> type;
    /// Does nothing when the player is in no lobby.
    static void Open(SetupLobby identifier);
    void Setup(SetupLobby identifier);
    void Back() override { ClosePopup(); }
    void ClosePopup();  // asks first
    void UpdateLobbyPanel();
    const std::vector<hosted::RoomPlayerInfo>& Players() const { return playerData_; }

private:
    void ShowOwner(const std::string& name, const std::string& avatarId);
    void ShowGuests(const std::vector<hosted::RoomPlayerInfo>& guests);
    void ShowOwnReadiness(bool isReady);
    bool IsNotOwner() const;

    engine::Task<> SetReady(bool isReady);
    engine::Task<> StartGame();
    engine::Task<bool> LoadFriends();
    engine::Task<> OpenFriendStatusPopup();
    void OpenSettingPopup();
    void OpenLastChangedPopup();
    void Leave();

    engine::Ref<engine::Image> adminAvatarFace, userImage;
    engine::Ref<engine::Label> titleText, adminNameText, friendsAmountText, onlineFriendsText, statusText;
    engine::Ref<engine::Node> friendsContent, mockItemContent, statusInsteadOfInviting;
    engine::Ref<engine::Button> onlineFriendsButton, startGameButton, readyButton, notReadyButton;
    int maxPlayers = 10;

    SetupLobby identifier_ = SetupLobby::FriendlyMatch;
    std::vector<hosted::RoomPlayerInfo> playerData_;
    std::vector<engine::Ref<AddedFriendItemPresenter>> guestItems_;
    bool isStarting_ = false;
};

void ShowLobbyGuide(const std::string& text, const std::vector<std::string>& pictures);

}  // namespace lobby
