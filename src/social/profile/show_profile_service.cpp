/*
 * Opens profiles for player ids that come from an event, from the developer options or from direct
 * calls. Show and ShowOwn both go through Open and share opening_, so only one of their openings
 * runs at a time. ShowInMatch hands its task to the caller and stands outside that guard. Both
 * paths load the player and the badges first, and only then open and fill a popup.
 */
#include "social/profile/show_profile_service.h"

#include "account/auth/user_account_manager.h"
#include "account/lookup/show_profile_requested.h"
#include "engine/device/texts.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/log.h"
#include "social/api/social_server_manager.h"
#include "social/profile/popup_profile.h"
#include "ui/links/redirect_gate.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;
using foundation::Data;
using foundation::Popups;
using foundation::ServiceLocator;

namespace social {
namespace {

// The player's own profile is put together from stored data without a request, so only another
// player's can come back empty.
Task<std::optional<PlayerProfile>> LoadPlayer(int userId) {
    if (userId == OwnPlayerId())
        co_return PlayerProfile{.ID = userId,
                                .ZolvaneID = Data<foundation::ZolvaneID>(),
                                .AvatarId = Data<foundation::AvatarID>(),
                                .ProfileName = Data<foundation::ProfileName>(),
                                .CupCount = Data<foundation::CupCount>(),
                                .CityWins = Data<foundation::PlayerWinsAsCity>(),
                                .VavuzWins = Data<foundation::PlayerWinsAsVavuz>()};
    co_return co_await ServiceLocator::Find<account::UserAccountManager>().GetOtherUserProfile(std::to_string(userId));
}

/// Behind the loading overlay, which doesn't wait long for the badges. After a failure the player has been told.
Task<std::optional<LoadedProfile>> LoadProfile(int userId) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    const ui::Loading loading(Texts::Get("busy.profile"));
    // Asked for before the player, so the limit below starts after the player has arrived and adds
    // to the time the badges have already had.
    auto badges = PlayerBadges::Load(userId);
    if (const auto player = co_await LoadPlayer(userId)) {
        constexpr double kLongestWait = 3;
        // Badges that need one more second end the wait after one, and badges that need ten are
        // left behind after three. They are passed on either way, so the popup may receive them
        // unfinished.
        co_await engine::WhenAny(badges, engine::RealSeconds(kLongestWait));
        co_return LoadedProfile{*player, badges};
    }
    ui::Popup_Message::Show({.Title = PopupTexts::title_ReferralRequestError,
                             .Content = PopupTexts::message_ReferralRequestError,
                             .Kind = ui::DialogKind::Error});
    co_return std::nullopt;
}

void OpenAvatarChooser() {
    if (auto* popup = Popups().OpenPopup<Popup_Profile>()) popup->SetupAvatarChooser({});
}

// Built during static initialization, so the lambdas look the service up only when an option is
// run.
const devtools::DevelopmentOptionsDefinition kProfileOptions{
    "Features.Profile.ProfileDevOptions",
    {{"Profile", "Open Profile", [](int id) { ShowProfileService::Get().Show(id); }, {"player id"}},
     {"Profile",
      "Open Match Profile",
      [](int id) { return ShowProfileService::Get().ShowInMatch(id, false); },
      {"player id"}},
     {"Profile", "Open Avatar Chooser", OpenAvatarChooser}}};

}  // namespace

ShowProfileService::ShowProfileService() {
    foundation::Listen<account::ShowProfileRequested>(this, [this](const account::ShowProfileRequested& request) {
        Show(request.userId, {.notFromChatView = request.notFromChatView});
    });
}

void ShowProfileService::Show(int userId, ProfileOrigin origin) {
    // Comes before the checks for other players, so the own profile neither uses up the tap pause
    // nor changes lastUserId_.
    if (userId == -1 || userId == OwnPlayerId()) return ShowOwn();
    if (opening_ && !opening_->Done()) return;
    // Stores the new id and compares the old one. Taps on 7, 7 and 9 reset the pause for the first
    // 7 and for 9, while the second 7 still has to wait.
    if (std::exchange(lastUserId_, userId) != userId) taps_.Reset();
    if (!taps_.IsAllowedToClickAgain()) return;
    foundation::LogInfo("ShowProfile userId : {}", userId);
    opening_ = Open(userId, origin, {});
}

void ShowProfileService::ShowOwn(Callback<void()> opened) {
    // While another profile is opening the call is dropped, and `opened` is never called.
    if (!opening_ || opening_->Done()) opening_ = Open(OwnPlayerId(), {}, std::move(opened));
}

Task<> ShowProfileService::Open(int userId, ProfileOrigin origin, Callback<void()> opened) {
    // Has to exist before the load, because it is asked afterwards whether the popup may still
    // open.
    const ui::AwaitedScreen screen;
    const auto profile = co_await LoadProfile(userId);
    // A failed load, a screen that forbids it and a popup that didn't open all end as null, and
    // then `opened` isn't called.
    auto* popup = profile && screen.MayOpen() ? Popups().OpenPopup<Popup_Profile>() : nullptr;
    if (!popup) co_return;
    if (userId == OwnPlayerId())
        popup->SetupOwn(*profile);
    else
        popup->Setup(*profile, origin);
    opened();
}

// Takes the id as it is, without the special meaning of -1, and uses neither opening_ nor the tap
// pause.
Task<> ShowProfileService::ShowInMatch(int userId, bool isInChatView) {
    const ui::AwaitedScreen screen;
    const auto profile = co_await LoadProfile(userId);
    if (auto* popup = profile && screen.MayOpen() ? Popups().OpenPopup<Popup_InGamePlayProfile>() : nullptr)
        popup->Setup(*profile, isInChatView);
}

}  // namespace social
