#pragma once
#include "foundation/services/game_events.h"
#include "net/socket/socket_io_manager.h"
#include "social/friends/add_friend_requester_service.h"
#include "ui/navigation/meta_page_refresh_scheduler.h"
#include "ui/toasts/toasts.h"

namespace lobby {

/// Tells at once who wants to be the player's friend and who has agreed, and has the page of friends loaded anew.
class FriendNews final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    FriendNews() { foundation::ServiceLocator::Find<foundation::EventManager>().Register(this); }
    void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
        if (!event.As<foundation::GameFeaturesSetupSuccess>()) return;
        auto& social = foundation::ServiceLocator::Find<net::SocketIOManager>();
        social.OnFriendRequestReceived.Add(
            this, [](const News& news) { ShowToast(ui::ToastKey::FriendRequestReceived, news); });
        social.OnFriendRequestAccepted.Add(this, [](const News& news) {
            using Requests = social::AddFriendRequesterService;
            if (news.sender.id) foundation::ServiceLocator::Find<Requests>().BeginFriendship(news.sender.id);
            ShowToast(ui::ToastKey::FriendRequestAccepted, news);
        });
    }

private:
    using News = net::SocialSocketmessageResponse;
    static void ShowToast(ui::ToastKey what, const News& news) {
        ui::Toast(what, {news.sender.profile_name}, 2);
        if (auto& scheduler = ui::MetaPageRefreshScheduler::Instance) scheduler->RequestRefresh(ui::GamePages::SOCIAL);
    }
};

}  // namespace lobby
