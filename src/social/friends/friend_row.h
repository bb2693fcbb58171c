#pragma once
#include "engine/view/button.h"
#include "social/friends/add_friend_requester_service.h"
#include "social/lists/social_column.h"
#include "social/lists/social_menu.h"

/// A row of the friends tab (template `Friend_Row`), and its controls.
namespace social {

struct BlinkingFriendDto {
    int FadeRepeatTime = 3;
    double FadeDuration = 0.3;
    double FadeOutAmount = 0.2;
};

/// Points out a friend who was just accepted.
class BlinkingFriend final : public engine::Component {
public:
    static const engine::TypeOf<BlinkingFriend> type;

    void Execute(const BlinkingFriendDto& blink);
    void Stop();

private:
    engine::Ref<engine::Graphic> glow;
};

/// The two buttons that answer a request (template `Accept_Ignore`). After a tap both are locked for a while.
class AcceptIgnoreSocialRequestBtn final : public engine::Component {
public:
    static const engine::TypeOf<AcceptIgnoreSocialRequestBtn> type;
    static constexpr double kLockSeconds = 10;

    /// Sends the answer. False shows the toast for a failure of which the player doesn't know yet.
    using Answer = engine::Callback<engine::Task<bool>()>;
    void Bind(engine::Lifetime& use, Answer onAccept, Answer onIgnore);

private:
    engine::Task<> Lock(engine::Lifetime& use);
    void SetInteractable(bool interactable);

    engine::Ref<engine::Button> accept, ignore;
};

/// Sends a playmate a friend request. The state is asked of the service, so it survives the row's reuse.
class SuggestedFriendRequestButton final : public engine::Component {
public:
    static const engine::TypeOf<SuggestedFriendRequestButton> type;
    using State = AddFriendRequesterService::State;

    void Bind(int playerId, engine::Lifetime& use);

private:
    void Show(State state);

    engine::Ref<engine::Button> button;
    engine::Ref<engine::Node> icon, spinner, sentLabel;
};

/// A friend's chat button. It shows a spinner while the conversation is being opened.
class SendMessageButtonView final : public engine::Component {
public:
    static const engine::TypeOf<SendMessageButtonView> type;

    bool Busy() const { return spinner->ActiveSelf(); }
    void SetBusy(bool busy);

private:
    engine::Ref<engine::Node> icon, spinner;
};

/// What taps on a player's row do.
class FriendTabItemBtn final : public engine::Component {
public:
    static const engine::TypeOf<FriendTabItemBtn> type;

    void Execute();
    void SendMessage();

private:
    const SocialTabItemInfo& Item() const { return GetNode().Find<SetupSocialTabItemComponent>()->Item(); }
    SetupMenuItemDto CreatePinUnpinDto() const;
    void OpenProfile();

    engine::Ref<SendMessageButtonView> sendMessageButton;
};

class SetupSocialTabItem_SocialService final : public SetupSocialTabItemComponent {
public:
    static const engine::TypeOf<SetupSocialTabItem_SocialService> type;

private:
    void Setup(engine::Lifetime& use) override;
    void SetStateColorAndText();
    void BindRequest(engine::Lifetime& use);

    engine::Ref<engine::Image> avatar;
    engine::Ref<engine::Label> name, stateText;
    engine::Ref<engine::Node> onlineState, PinIcon;
    engine::Ref<SendMessageButtonView> SendMessageButton;
    engine::Ref<engine::Graphic> onlineStateImage;
    engine::Ref<AcceptIgnoreSocialRequestBtn> acceptReject;
    engine::Ref<SuggestedFriendRequestButton> sendRequestButton;
};

/// A hint arrow that goes when it is tapped.
class DownArrowBtn final : public engine::Component {
public:
    static const engine::TypeOf<DownArrowBtn> type;

    void Execute() { GetNode().SetActive(false); }
};

}  // namespace social
