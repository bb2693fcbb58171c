#pragma once
#include "engine/view/widgets.h"
#include "lobby/friendly/lobby_requests.h"
#include "ui/lists/list_view.h"
#include "ui/lists/pooled_list.h"
#include "ui/popups/base_popup.h"

namespace lobby {

struct FriendStatusData {
    std::string playerName, playerAvatarSprite;
    int inviteeId = 0;
    bool isSelected = false;
};

/// A friend's row, which a tap ticks.
class FriendStatusPresenterDataContainer final : public engine::Component {
public:
    static const engine::TypeOf<FriendStatusPresenterDataContainer> type;
    void Show(const FriendStatusData& data);

private:
    engine::Ref<engine::Image> avatarFace;
    engine::Ref<engine::Node> addStatus, acceptStatus;
    engine::Ref<engine::Label> playerNameText;
};

/// The lobby's owner ticks friends to invite them, or shares the lobby's link.
class Popup_FriendStatus final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_FriendStatus> type;
    void Setup(const std::vector<FriendDataDeserializer>& friends);
    const std::vector<FriendStatusData>& Friends() const { return friends_; }

private:
    using Row = FriendStatusPresenterDataContainer;
    void BindRow(Row& row, const FriendStatusData& data, int index, engine::Lifetime& use);
    void ShowSelection();
    void SelectDeselectPlayersHandler();
    void OpenInfoPopup();

    engine::Ref<ui::ListView> friendsContainer;
    engine::Ref<engine::Node> selectAllCheckMark;
    engine::Own<ui::PooledList<Row, FriendStatusData>> list_;
    std::vector<FriendStatusData> friends_;
};

/// Sends the invitations and the link.
class Popup_FriendStatusController final : public engine::Component {
public:
    static const engine::TypeOf<Popup_FriendStatusController> type;

private:
    void ConfirmSelection();
    void ShareLink();

    bool isConfirmed_ = false;
};

}  // namespace lobby
