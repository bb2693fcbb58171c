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
            this, [this](const News& news) { ShowToast(ui::ToastKey::FriendRequestReceived, news); });
        social.OnFriendRequestAccepted.Add(this, [this](const News& news) {
            using Requests = social::AddFriendRequesterService;
            if (news.sender.id) foundation::ServiceLocator::Find<Requests>().BeginFriendship(news.sender.id);
            ShowToast(ui::ToastKey::FriendRequestAccepted, news);
        });
    }

private:
    using News = net::SocialSocketmessageResponse;
    void ShowToast(ui::ToastKey what, const News& news) {
        latest_[what] = news.sender.profile_name;
        if (!showing_ || showing_->Done()) showing_ = ShowOneByOne();
        if (auto& scheduler = ui::MetaPageRefreshScheduler::Instance) scheduler->RequestRefresh(ui::GamePages::SOCIAL);
    }
    /// Of many that come together, each kind's last is shown. The page of friends has them all.
    engine::Task<> ShowOneByOne() {
        constexpr float kSeconds = 2, kFadeSeconds = 1;
        while (!latest_.empty()) {
            const auto next = latest_.extract(latest_.begin());
            ui::Toast(next.key(), {next.mapped()}, kSeconds);
            co_await engine::Seconds(kSeconds + kFadeSeconds);
        }
    }

    std::map<ui::ToastKey, std::string> latest_;  // names that are still to be shown
    std::optional<engine::Task<>> showing_;
};

}  // namespace lobby
