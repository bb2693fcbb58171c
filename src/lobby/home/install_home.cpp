/*
 * Fills the home menu and registers the services that the home page uses. InstallHome hands the
 * HomeBoard one callback for each entry, and those callbacks open a popup, raise a navigation
 * event or start a task on the user's account. Refreshing and logging out are coroutines started
 * with Forget(), so no caller receives their result; the player sees a toast or the logout itself.
 * The account is looked up once and captured by reference, so it has to outlive the board's
 * callbacks.
 */
#include "lobby/home/install_home.h"

#include "account/auth/user_account_manager.h"
#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_setup.h"
#include "foundation/services/game_events.h"
#include "foundation/util/link_opening.h"
#include "hosted/popups/popup_rules.h"
#include "lobby/home/audio_events_listener.h"
#include "lobby/home/friend_news.h"
#include "lobby/home/homecoming.h"
#include "lobby/home/popup_tutorial.h"
#include "net/http/server_connection.h"
#include "settings/popup/popup_user_costume_settings_settings.h"
#include "ui/home/home_board.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/navigation_events.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/toasts.h"
#include "ui/util/first_frames.h"

using namespace engine;
using foundation::Raise;
using foundation::ServiceLocator;

namespace lobby {

using Item = ui::HamburgerMenuItems;

namespace {

void OpenSettings() {
    // OpenPopup may give back no popup, so Setup is called only on one that was opened.
    if (auto* settings = foundation::Popups().OpenPopup<settings::Popup_UserCostumeSettings_Settings>())
        settings->Setup();
}

// `loading` lives in the coroutine's frame, so it lasts through the request and goes when the
// coroutine ends, whichever toast was shown.
Task<> UpdateData(account::UserAccountManager& account) {
    ui::Loading loading(Texts::Get("busy.refreshing"));
    if (co_await account.GetThisUserProfile())
        ui::Toast(Texts::Get("home.data_updated"));
    else
        ui::Toast(ui::ToastKey::DataFetchError);
}

// Nothing changes until the question is answered: a refusal returns before the event and the
// sign-out. Guests are asked with a text of their own.
Task<> Logout(account::UserAccountManager& account) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    if (!co_await ui::Popup_Message::Ask({.Title = PopupTexts::title_Logout,
                                          .Content = account.HasGuestAccount()
                                                         ? Texts::Get("home.logout_guest")
                                                         : std::string(PopupTexts::message_Logout),
                                          .Kind = ui::DialogKind::Leaving,
                                          .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_Logout,
                                          .CancelButtonTitle = PopupTexts::cancelButtonTitle_Logout}))
        co_return;
    // The event comes before the sign-out, so a listener that Raise calls directly still finds the
    // account signed in.
    Raise(foundation::UserLogout(), &account);
    account.SignoutOfTheGame();
}

/// The web page with the video: an address, or a path of the main server. A build without one has no such entry.
std::string TutorialVideo() {
    const std::string page = foundation::ConfigurationFile("home").Get("tutorial_video", "");
    // A setting such as "/help/video" gets the server's base URL in front. Anything else is
    // returned unchanged, and so is the empty default for a missing setting.
    return page.starts_with('/') ? ServiceLocator::Find<net::ServerConnection>().GetBaseUrl() + page : page;
}

}  // namespace

void InstallHome() {
    // Not awaited: the installation goes on while the pictures load.
    ui::LoadPictures("Meta").Forget();
    foundation::AddServices<Homecoming, AudioEventsListener, FriendNews>();
    ui::HomeBoard& board = ServiceLocator::Find<ui::HomeBoard>();
    auto& account = ServiceLocator::Find<account::UserAccountManager>();
    board.Serve(Item::TEXT_TUTORIAL, [] { foundation::Popups().OpenPopup<Popup_Tutorial>(); });
    board.Serve(Item::RULES, [] { foundation::Popups().OpenPopup<hosted::Popup_Rules>(); });
    board.Serve(Item::GROUP, [] { Raise(ui::GoToGroupPageEvent()); });
    board.Serve(Item::SETTINGS, [] { OpenSettings(); });
    board.Serve(Item::UPDATE_DATA, {&account, [&account] { UpdateData(account).Forget(); }});
    board.Serve(Item::LOGOUT, {&account, [&account] { Logout(account).Forget(); }});
    // Whether the entry exists is decided once, here; the address itself is worked out again at
    // each press.
    if (!TutorialVideo().empty())
        board.Serve(Item::VIDEO_TUTORIAL, [] { foundation::ApplicationOpenUrlHelper::OpenUrl(TutorialVideo()); });
}

}  // namespace lobby
