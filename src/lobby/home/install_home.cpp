#include "lobby/home/install_home.h"

#include "account/auth/user_account_manager.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_setup.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/link_opening.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "lobby/home/popup_tutorial.h"
#include "match/core/entry/leaving.h"
#include "net/socket/socket_io_manager.h"
#include "settings/popup/popup_user_costume_settings_settings.h"
#include "ui/home/home_board.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/meta_page_refresh_scheduler.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/toasts.h"
#include "ui/util/first_frames.h"

using namespace engine;
using foundation::Raise;
using foundation::ServiceLocator;

namespace lobby {

using Item = ui::HamburgerMenuItems;

const TypeOf<Popup_Tutorial> Popup_Tutorial::type{
    "Features.HUD.Popup_Tutorial", {Base<ui::BasePopup>(), Operation("ClosePopup", &Popup_Tutorial::ClosePopup)}};

namespace {

void OpenTutorial() {
    Raise(analytics::VisitTextTutorialPage());
    foundation::Popups().OpenPopup<Popup_Tutorial>();
}

void OpenSettings() {
    if (auto* settings = foundation::Popups().OpenPopup<settings::Popup_UserCostumeSettings_Settings>())
        settings->Setup();
    Raise(analytics::VisitSettingPage());
}

Task<> UpdateData(account::UserAccountManager& account) {
    ui::Loading loading;
    auto profile = account.GetThisUserProfile();
    co_await profile;
}

Task<> Logout(account::UserAccountManager& account) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    auto leaves = ui::Popup_Message::Ask({.Title = PopupTexts::title_Logout,
                                          .Content = PopupTexts::message_Logout,
                                          .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_Logout,
                                          .CancelButtonTitle = PopupTexts::cancelButtonTitle_Logout});
    if (!co_await leaves) co_return;
    Raise(foundation::UserLogout(), &account);
    account.SignoutOfTheGame();
}

/// Each time the home screen has started. The wallet is brought up to date, and who comes from a match sees the new
/// cups and experience.
class Homecoming final : public Object, public foundation::Service, public foundation::EventListener {
public:
    Homecoming() { ServiceLocator::Find<foundation::EventManager>().Register(this); }
    void OnEvent(const foundation::GameEvent& event, Object*) override {
        if (event.As<match::LeavingMatch>()) fromMatch_ = true;
        if (!event.As<foundation::MainMenuLoaded_GameStartupEvent>()) return;
        analytics::FirstGames::OnHomeStarted(fromMatch_, this);
        if (std::exchange(fromMatch_, false))
            ServiceLocator::Find<account::UserAccountManager>().GetThisUserProfile().Forget();
        ShowWallet().Forget();
    }

private:
    Task<> ShowWallet() {
        auto refreshed = ServiceLocator::Find<inventory::WalletDataGetterRequestService>().RefreshIfStale();
        if (co_await refreshed) Raise(foundation::WalletDataWasUpdated(), this);
    }
    bool fromMatch_ = false;
};

/// The music of the home screen, and of the search for a match that a player's device hosts.
class HomeMusic final : public Object, public foundation::Service, public foundation::EventListener {
public:
    HomeMusic() { ServiceLocator::Find<foundation::EventManager>().Register(this); }
    void OnEvent(const foundation::GameEvent& event, Object*) override {
        const bool home =
            event.As<foundation::MainMenuLoaded_GameStartupEvent>() || event.As<foundation::MatchMakingStateClosed>();
        const bool search = event.As<foundation::MatchMakingStateLoaded>();
        if (!home && !search && !event.As<foundation::UserLogout>()) return;
        auto* sound = ServiceLocator::TryFind<foundation::SoundPort>();
        if (!sound) return;
        sound->StopMusic();
        if (home || search)
            sound->ShufflePlayMusic(home ? foundation::SceneName::Meta : foundation::SceneName::MatchMaking, 1);
    }
};

/// Tells at once who wants to be the player's friend and who has agreed, and has the page of friends loaded anew.
class FriendNews final : public Object, public foundation::Service, public foundation::EventListener {
public:
    FriendNews() { ServiceLocator::Find<foundation::EventManager>().Register(this); }
    void OnEvent(const foundation::GameEvent& event, Object*) override {
        if (!event.As<foundation::GameFeaturesSetupSuccess>()) return;
        auto& social = ServiceLocator::Find<net::SocketIOManager>();
        social.OnFriendRequestReceived.Add(this,
                                           [](const News& news) { Tell(ui::ToastKey::FriendRequestReceived, news); });
        social.OnFriendRequestAccepted.Add(this,
                                           [](const News& news) { Tell(ui::ToastKey::FriendRequestAccepted, news); });
    }

private:
    using News = net::SocialSocketmessageResponse;
    static void Tell(ui::ToastKey what, const News& news) {
        ui::Toast(what, {news.sender.profile_name}, 2);
        if (auto& scheduler = ui::MetaPageRefreshScheduler::Instance) scheduler->RequestRefresh(ui::GamePages::SOCIAL);
    }
};

/// The web page with the video; a build without one has no such entry.
std::string TutorialVideo() { return foundation::ConfigurationFile("home").Get("tutorial_video", ""); }

}  // namespace

void InstallHome() {
    ui::LoadPictures("Meta").Forget();
    foundation::AddServices<Homecoming, HomeMusic, FriendNews>();
    ui::HomeBoard& board = ServiceLocator::Find<ui::HomeBoard>();
    auto& account = ServiceLocator::Find<account::UserAccountManager>();
    board.Serve(Item::TEXT_TUTORIAL, [] { OpenTutorial(); });
    board.Serve(Item::SETTINGS, [] { OpenSettings(); });
    board.Serve(Item::UPDATE_DATA, {&account, [&account] { UpdateData(account).Forget(); }});
    board.Serve(Item::LOGOUT, {&account, [&account] { Logout(account).Forget(); }});
    if (!TutorialVideo().empty())
        board.Serve(Item::VIDEO_TUTORIAL, [] {
            Raise(analytics::VisitVideoTutorialPage());
            foundation::ApplicationOpenUrlHelper::OpenUrl(TutorialVideo());
        });
}

}  // namespace lobby
