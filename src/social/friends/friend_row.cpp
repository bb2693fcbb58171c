#include "social/friends/friend_row.h"

#include "engine/device/texts.h"

#include "assets/avatars/avatar_image.h"
#include "engine/motion/tween.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/state_service.h"
#include "foundation/settings/player_name_localization.h"
#include "net/http/send_once.h"
#include "social/api/social_server_manager.h"
#include "social/chats/social_manager.h"
#include "social/friends/create_tab_friends.h"
#include "social/friends/popup_new_friend.h"
#include "social/lists/social_motion.h"
#include "social/profile/show_profile_service.h"
#include "ui/toasts/toasts.h"
#include "ui/util/player_golden_name.h"

using namespace engine;

namespace social {
namespace {

Task<> SendSuggestedRequest(int playerId) {
    CountFriendRequest("BySuggestion");
    const auto result = co_await SocialServerManager::Get().AddFriend({.playerId = std::to_string(playerId)});
    if (!result && !result.isLate) Popup_SocialMessage::Show(result.error);
}

Task<> SendAnswer(AcceptIgnoreSocialRequestBtn::Answer answer) {
    if (!co_await answer()) ui::Toast(ui::ToastKey::ServerConnectionError);
}

}  // namespace

const TypeOf<BlinkingFriend> BlinkingFriend::type{"Features.Social.BlinkingFriend",
                                                  {Field("glow", &BlinkingFriend::glow)}};

void BlinkingFriend::Execute(const BlinkingFriendDto& blink) {
    Stop();
    glow->GetNode().SetActive(true);
    if (blink.FadeRepeatTime <= 0) return;
    Tween::FadeRender(*glow, blink.FadeOutAmount, blink.FadeDuration)
        .SetEase(Ease::InOutSine)
        .SetLoops(2 * blink.FadeRepeatTime, Rounds::BackAndForth);
}

void BlinkingFriend::Stop() {
    Tween::Kill(*glow);
    glow->render_alpha = 0;
    glow->GetNode().SetActive(false);
}

const TypeOf<AcceptIgnoreSocialRequestBtn> AcceptIgnoreSocialRequestBtn::type{
    "Features.Social.AcceptIgnoreSocialRequestBtn",
    {Field("accept", &AcceptIgnoreSocialRequestBtn::accept), Field("ignore", &AcceptIgnoreSocialRequestBtn::ignore)}};

void AcceptIgnoreSocialRequestBtn::Bind(Lifetime& use, Answer onAccept, Answer onIgnore) {
    SetInteractable(true);
    for (const auto& [button, answer] : {std::pair(accept, onAccept), std::pair(ignore, onIgnore)})
        button->clicked.Add(&use, [this, &use, answer] {
            Lock(use).Forget();
            SendAnswer(answer).Forget();
        });
}

Task<> AcceptIgnoreSocialRequestBtn::Lock(Lifetime&) {
    SetInteractable(false);
    co_await Seconds(kLockSeconds);
    SetInteractable(true);
}

void AcceptIgnoreSocialRequestBtn::SetInteractable(bool interactable) {
    accept->interactable = interactable;
    ignore->interactable = interactable;
}

using SuggestionButton = SuggestedFriendRequestButton;

const TypeOf<SuggestedFriendRequestButton> SuggestedFriendRequestButton::type{
    "Features.Social.SuggestedFriendRequestButton",
    {Field("button", &SuggestionButton::button), Field("icon", &SuggestionButton::icon),
     Field("spinner", &SuggestionButton::spinner), Field("sentLabel", &SuggestionButton::sentLabel)}};

void SuggestedFriendRequestButton::Bind(int playerId, Lifetime& use) {
    auto& requests = foundation::ServiceLocator::Find<AddFriendRequesterService>();
    Show(requests.StateOfPlaymate(playerId));
    button->clicked.Add(&use, [this, &requests, playerId] {
        if (requests.StateOfPlaymate(playerId) != State::Idle) {
            net::OpenCall::RemindPlayer();
            return SocialMotion::Refuse(GetNode());
        }
        Show(State::Sending);
        SocialMotion::Press(GetNode());
        SendSuggestedRequest(playerId).Forget();
    });
    requests.ended.Add(&use, [this, &requests, playerId](int endedFor) {
        if (endedFor != playerId) return;
        Show(requests.StateOfPlaymate(playerId));
        if (requests.StateOfPlaymate(playerId) == State::Sent)
            SocialMotion::Bounce(GetNode());
        else
            SocialMotion::Refuse(GetNode());
    });
}

void SuggestedFriendRequestButton::Show(State state) {
    button->GetNode().SetActive(state != State::Sent);
    icon->SetActive(state == State::Idle);
    spinner->SetActive(state == State::Sending);
    sentLabel->SetActive(state == State::Sent);
}

const TypeOf<SendMessageButtonView> SendMessageButtonView::type{
    "Features.Social.SendMessageButtonView",
    {Field("icon", &SendMessageButtonView::icon), Field("spinner", &SendMessageButtonView::spinner)}};

void SendMessageButtonView::SetBusy(bool busy) {
    icon->SetActive(!busy);
    spinner->SetActive(busy);
}

const TypeOf<FriendTabItemBtn> FriendTabItemBtn::type{
    "Features.Social.FriendTabItemBtn",
    {Field("sendMessageButton", &FriendTabItemBtn::sendMessageButton), Operation("Execute", &FriendTabItemBtn::Execute),
     Operation("SendMessage", &FriendTabItemBtn::SendMessage)}};

void FriendTabItemBtn::Execute() {
    if (Item().Type != socialTabItemType::Friend) return OpenProfile();
    GetNode().FindAbove<CreateTab_FriendsService>()->friendMenu->Execute(
        {.MenuItems = {CreatePinUnpinDto()}, .OpenProfile = {this, &FriendTabItemBtn::OpenProfile}});
}

SetupMenuItemDto FriendTabItemBtn::CreatePinUnpinDto() const {
    auto* tab = GetNode().FindAbove<CreateTab_FriendsService>();
    return {.Identifier = ui::Identifiers::Identidier_MenuItem::PinUnpin,
            .Name = Texts::Get(Item().Pinned ? "friends.unpin" : "friends.pin"),
            .Icon = "ph_pin",
            .Action = {tab, [tab, playerId = Item().UserId] { tab->PinUnpin(playerId); }}};
}

void FriendTabItemBtn::OpenProfile() {
    SocialMotion::Press(GetNode());
    ShowProfileService::Get().Show(Item().UserId, {.rowType = Item().Type});
}

void FriendTabItemBtn::SendMessage() {
    if (sendMessageButton->Busy()) return;
    SocialMotion::Press(sendMessageButton->GetNode());
    OpenPrivateChat(
        {.PlayerId = std::to_string(Item().UserId),
         .OpponnentProfileName = Item().Name,
         .OpponnentProfileTheme = Item().ProfileTheme,
         .Avatar = Item().Avatar,
         .ShowBusy = {&RowPool::UseOf(GetNode()), [this](bool busy) { sendMessageButton->SetBusy(busy); }}});
}

using PlayerRow = SetupSocialTabItem_SocialService;

const TypeOf<SetupSocialTabItem_SocialService> SetupSocialTabItem_SocialService::type{
    "Features.Social.SetupSocialTabItem_SocialService",
    {Field("avatar", &PlayerRow::avatar), Field("name", &PlayerRow::name), Field("stateText", &PlayerRow::stateText),
     Field("onlineState", &PlayerRow::onlineState), Field("onlineStateImage", &PlayerRow::onlineStateImage),
     Field("PinIcon", &PlayerRow::PinIcon), Field("SendMessageButton", &PlayerRow::SendMessageButton),
     Field("acceptReject", &PlayerRow::acceptReject), Field("sendRequestButton", &PlayerRow::sendRequestButton)}};

void SetupSocialTabItem_SocialService::Setup(Lifetime& use) {
    using enum socialTabItemType;
    const SocialTabItemInfo& item = Item();
    GetNode().name = fmt::format("{}_{}", EnumName(item.Type), item.UserId);
    name->SetText(foundation::DisplayName(item.Name));
    ui::PlayerGoldenNameTheme::Apply(*name, item.ProfileTheme);
    assets::AvatarImage::SetAvatarIcon(*avatar, item.Avatar);
    SetStateColorAndText();
    GetNode().Find<BlinkingFriend>()->Stop();
    SendMessageButton->SetBusy(false);

    onlineState->SetActive(item.Type == Friend);
    PinIcon->SetActive(item.Type == Friend && item.Pinned);
    SendMessageButton->GetNode().SetActive(item.Type == Friend);
    acceptReject->GetNode().SetActive(item.Type == Requests);
    sendRequestButton->GetNode().SetActive(item.Type == PlayMate);
    if (item.Type == Requests) BindRequest(use);
    if (item.Type == PlayMate) sendRequestButton->Bind(item.UserId, use);
}

void SetupSocialTabItem_SocialService::SetStateColorAndText() {
    constexpr std::uint32_t kOffline = 0xA99BE3, kOnline = 0x4BE3A5, kInGame = 0xFFCB45;
    const tabItemStateType state = Item().State;
    const Color color = Color::Hex(state == tabItemStateType::online   ? kOnline
                                   : state == tabItemStateType::inGame ? kInGame
                                                                       : kOffline);
    const bool isFriend = Item().Type == socialTabItemType::Friend;
    stateText->SetKey("friends.state." + (isFriend ? EnumName(state) : EnumName(Item().Type)));
    stateText->color = color;
    onlineStateImage->color = color;
}

void SetupSocialTabItem_SocialService::BindRequest(Lifetime& use) {
    auto* tab = GetNode().FindAbove<CreateTab_FriendsService>();
    const int requestId = Item().Id;
    acceptReject->Bind(use, {tab, [=] { return tab->AcceptRequest(requestId); }},
                       {tab, [=] { return tab->IgnoreRequest(requestId); }});
}

const TypeOf<DownArrowBtn> DownArrowBtn::type{"Features.Social.DownArrowBtn",
                                              {Operation("Execute", &DownArrowBtn::Execute)}};

}  // namespace social
