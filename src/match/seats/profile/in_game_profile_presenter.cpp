#include "match/seats/profile/in_game_profile_presenter.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "match/seats/profile/in_game_profile_view.h"
#include "social/friends/add_friend_requester_service.h"

using namespace engine;
using foundation::ServiceLocator;

namespace match {

constexpr double kToastSeconds = 3, kCopiedToastSeconds = 1.5;

Task<> InGameProfilePresenter::Present(int logicalId) {
    const int serverId = model_->Players.at(logicalId).ServerId;
    const int number = ++newestRequest_, phase = phase_->Number();
    auto request =
        ServiceLocator::Find<account::PlayerProfileGetterRequestService>().SendRequest(std::to_string(serverId));
    const auto profile = co_await request;
    if (number != newestRequest_ || !phase_->OnlySpeechesSince(phase)) co_return;
    if (!profile || profile->Avatar.Current.empty() || !IsDigits(profile->Avatar.Current)) {
        toasts_->Show(Texts::Get("seat_menu.profile.failed"), kToastSeconds);
        co_return;
    }

    auto& card = screen_->Create<InGameProfileView>();
    card.SetProfile(*profile);
    card.SetSendFriendRequestAction({this, [this, serverId] { SendFriendRequest(serverId).Forget(); }});
    card.SetZolvaneIdClickAction(
        {this, [this] { toasts_->Show(Texts::Get("seat_menu.profile.copied"), kCopiedToastSeconds); }});
    cleaner_->RegisterViewToGetClean<OverSeatsState>(card);
    card.OpenPopup();
}

Task<> InGameProfilePresenter::SendFriendRequest(int serverId) {
    auto& requester = ServiceLocator::Find<social::AddFriendRequesterService>();
    const auto result = co_await requester.SendRequest({.playerId = std::to_string(serverId)});
    const char* outcome = result                   ? "seat_menu.friend.sent"
                          : result.isFriendAlready ? "toast_messages.AlreadyFriends"
                                                   : "seat_menu.friend.failed";
    toasts_->Show(Texts::Get(outcome), kToastSeconds);
}

}  // namespace match
