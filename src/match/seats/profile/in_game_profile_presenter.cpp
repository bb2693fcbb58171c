/*
 * Opens a player's card with what the model knows, then completes it from a profile request, or
 * closes it with a toast if that fails. The last card is remembered, so opening another closes it
 * first.
 */
#include "match/seats/profile/in_game_profile_presenter.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "social/friends/add_friend_requester_service.h"

using namespace engine;
using foundation::ServiceLocator;

namespace match {

constexpr double kToastSeconds = 3, kCopiedToastSeconds = 1.5;

Task<> InGameProfilePresenter::Present(int logicalId) {
    const PlayerVisualAttributes& who = model_->Players.at(logicalId);
    const std::string id = std::to_string(who.ServerId);
    // Held apart from card_, which may belong to another player by the time the answer comes.
    const engine::Ref<InGameProfileView> card = &OpenCard(who);
    const auto profile = co_await ServiceLocator::Find<account::PlayerProfileGetterRequestService>().SendRequest(id);
    // The player may have closed the card during the request; the answer is then dropped without a
    // toast.
    if (!card || card->IsClosing()) co_return;
    // A profile whose avatar is empty or not a number counts as failed too.
    if (profile && !profile->Avatar.Current.empty() && IsDigits(profile->Avatar.Current))
        co_return card->SetProfile(*profile);
    card->ClosePopup();
    toasts_->Show(Texts::Get("seat_menu.profile.failed"), kToastSeconds);
}

InGameProfileView& InGameProfilePresenter::OpenCard(const PlayerVisualAttributes& who) {
    if (card_) card_->ClosePopup();
    auto& card = screen_->Create<InGameProfileView>();
    card_ = &card;
    card.SetPlayer(who);
    // The id is copied, so the button doesn't depend on `who` staying around.
    card.SetSendFriendRequestAction({this, [this, serverId = who.ServerId] { SendFriendRequest(serverId).Forget(); }});
    card.SetZolvaneIdClickAction(
        {this, [this] { toasts_->Show(Texts::Get("seat_menu.profile.copied"), kCopiedToastSeconds); }});
    cleaner_->RegisterViewToGetClean<OverSeatsState>(card);
    card.OpenPopup();
    return card;
}

Task<> InGameProfilePresenter::SendFriendRequest(int serverId) {
    auto& requester = ServiceLocator::Find<social::AddFriendRequesterService>();
    const auto result = co_await requester.SendRequest({.playerId = std::to_string(serverId)});
    // Being friends already matters only when the request didn't succeed, and gets its own text.
    const char* outcome = result                   ? "seat_menu.friend.sent"
                          : result.isFriendAlready ? "toast_messages.AlreadyFriends"
                                                   : "seat_menu.friend.failed";
    toasts_->Show(Texts::Get(outcome), kToastSeconds);
}

}  // namespace match
