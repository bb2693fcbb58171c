/*
 * Fills the profile popups for the player's own profile, for another player's and for a seat in a
 * match, and runs the actions behind their buttons. Each setup hands the counts, name, avatar and
 * badges to a shared card. Badges may arrive later than the rest, so a task of their own fills
 * them in. The buttons for another player are worked out again from the stored friends, the origin
 * of the profile and the state of the friend request whenever one of these is reported to change.
 * Choosing an avatar is a mode of the large popup, which previews on the same card until it is
 * saved or left.
 */
#include "social/profile/popup_profile.h"

#include "account/auth/user_account_manager.h"
#include "account/user/user_model_container.h"
#include "assets/avatars/avatar_image.h"
#include "assets/images/remote_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/util/retry_pause.h"
#include "net/http/send_report.h"
#include "rewards/achievements/achievement_manager.h"
#include "social/api/social_server_manager.h"
#include "social/friends/popup_new_friend.h"
#include "social/friends/popup_remove_friend.h"
#include "social/profile/popup_edit_profile_name.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/late_outcome.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"
#include "ui/util/player_golden_name.h"

using namespace engine;
using foundation::Data;
using foundation::Popups;
using foundation::ServiceLocator;

namespace social {
namespace {

/// Outside a match a report names no match, and has the one general reason.
struct ReportProfileRequest : net::Request<> {
    static constexpr int kInappropriateBehaviour = 4;

    explicit ReportProfileRequest(int reported)
        : Request(POST, "/api/report/",
                  {{"description", ""}, {"reported", reported}, {"reason", Json::Array({kInappropriateBehaviour})}}) {}
};

// A user without a profile gets a default one, so callers can read the theme without a check.
account::UserProfile OwnNameTheme() {
    return ServiceLocator::Find<account::UserModelContainer>().User().profile.value_or(account::UserProfile());
}

/// Goes on to its end if the popup is closed meanwhile.
Task<net::RawReply> SaveAvatar(std::string avatarId) {
    auto& account = ServiceLocator::Find<account::UserAccountManager>();
    const net::RawReply saved = co_await account.ChangeAvatarIDAndProfileName("", avatarId);
    // A success in time has no toast, because the caller shows it by leaving the avatar choice.
    if (saved.isLate)
        ui::ToastLateOutcome(Texts::Get("profile.change_avatar"), saved.success);
    else if (!saved.success)
        ui::ToastFailure(saved);
    co_return saved;
}

bool IsFirstGameplaySession() { return Data<foundation::IsThisUsersFirstGameplaySession>() == 1; }

}  // namespace

Task<std::optional<PlayerBadges>> PlayerBadges::Load(int userId) {
    auto& manager = ServiceLocator::Find<rewards::AchievementManager>();
    // Both requests are made before the first await, so that they can be under way together.
    auto ownedRequest = manager.GetOtherUserAchivementRequest(userId);
    auto allRequest = manager.GetAllAchievement();
    const auto owned = co_await ownedRequest;
    const auto all = co_await allRequest;
    // The badges need both lists. If one is missing the whole load counts as failed, and a retry
    // asks for both again.
    if (!owned || !all) co_return std::nullopt;
    co_return PlayerBadges{*owned, *all};
}

FriendControls FriendControls::For(const PlayerProfile& player, bool isFriend, const ProfileOrigin& origin) {
    using enum socialTabItemType;
    // This comes first, so a friend never gets the add button, even when opened from a request
    // row. A row from the friends' list counts as a friend although the stored list may not have
    // the player yet. Opened from a chat, a friend gets no buttons at all.
    if (isFriend || origin.rowType == Friend)
        return {.unfriend = origin.notFromChatView, .chat = origin.notFromChatView};
    if (origin.rowType == Requests) return {};
    // A playmate can be added regardless of the search setting. For others only an explicit false
    // hides the button.
    return {.addFriend = origin.rowType == PlayMate || player.IsSearchable != false};
}

const TypeOf<ProfileCard> ProfileCard::type{
    "Features.Profile.ProfileCard",
    {Field("profileName", &ProfileCard::profileName), Field("id", &ProfileCard::id),
     Field("zolvaneId", &ProfileCard::zolvaneId), Field("dataSection", &ProfileCard::dataSection),
     Field("avatar", &ProfileCard::avatar), Field("trophyAmount", &ProfileCard::trophyAmount),
     Field("medalAmount", &ProfileCard::medalAmount), Field("playerWinsAsVavuz", &ProfileCard::playerWinsAsVavuz),
     Field("playerWinsAsCity", &ProfileCard::playerWinsAsCity),
     Field("AchivementParent", &ProfileCard::AchivementParent), Field("noAchievements", &ProfileCard::noAchievements)}};

void ProfileCard::ShowCounts(const PlayerProfile& player) {
    // A negative count is shown as zero: -1 becomes 0.
    const auto show = [](Label& label, std::int64_t count) { label.SetText(ui::NumberText(std::max(count, {}))); };
    show(*trophyAmount, player.CupCount);
    show(*playerWinsAsVavuz, player.VavuzWins);
    show(*playerWinsAsCity, player.CityWins);
}

Task<> ProfileCard::ShowBadgesOnceKnown(LoadedProfile profile) {
    constexpr double kLongestPause = 30;
    // Badges that are already here go straight to the card, without a flash of the placeholder.
    if (!profile.badges.Done()) ShowBadgesAreUnknown();
    auto badges = co_await profile.badges;
    // The loop has no limit on attempts and ends only when a load succeeds. The profile was passed
    // by value, so its id stays valid across the pauses, however long the caller's copy lives.
    for (foundation::RetryPause pause(kLongestPause); !badges;) {
        // Needed here too, since a first load that had already failed skipped the placeholder
        // above.
        ShowBadgesAreUnknown();
        co_await pause.Next();
        badges = co_await PlayerBadges::Load(profile.player.ID);
    }
    ShowAchievements(*badges);
}

void ProfileCard::ShowBadgesAreUnknown() {
    medalAmount->SetText("…");
    noAchievements->SetKey("profile.achievements_unknown");
}

void ProfileCard::ShowAchievements(const PlayerBadges& badges) {
    constexpr double kSecondsBetweenBadges = 0.5, kFadeSeconds = 1;
    const auto highest = badges.achievements.GetHighestAchievements(badges.allAchievement);
    // This counts the player's whole list, while the badges below are only the highest ones, so
    // the number can be larger than the row of badges.
    medalAmount->SetText(ui::NumberText(badges.achievements.otherUserAchievements.size()));
    noAchievements->SetKey("profile.no_achievements");
    noAchievements->GetNode().SetActive(highest.empty());
    double delay = 0;
    for (const auto& achievement : highest) {
        Node& badge = Templates::Build("Profile_Badge", *AchivementParent);
        CanvasGroup& group = *badge.Find<CanvasGroup>();
        // The first badge waits 0.5 seconds, the second 1 and the third 1.5. As a fade takes a
        // full second, neighbouring fades overlap.
        delay += kSecondsBetweenBadges;
        // The delay is captured by value, because the loop has raised it by the time a later
        // picture arrives. The fade is handed to the image loader as a callback instead of being
        // started here.
        const auto fadeIn = [&group, delay](auto&&...) { Tween::Fade(group, 1, kFadeSeconds).SetDelay(delay); };
        assets::RemoteImage::SetRemoteImage(*badge.Find<Image>(), achievement.imageModel.compeleteLink,
                                            {&group, fadeIn});
    }
}

void ProfileCard::ShowName(const std::string& displayName, const std::string& theme) {
    profileName->SetText(displayName);
    ui::PlayerGoldenNameTheme::Apply(*profileName, theme);
}

void ProfileCard::SetAvatar(const std::string& avatarId, bool isOwnedAvatar) {
    constexpr std::uint32_t kSilhouette = 0x141414;
    assets::AvatarImage::SetAvatarIcon(*avatar, avatarId);
    // The default colour has to be set again for an owned avatar, or the dark tint of a previously
    // tapped one would stay.
    avatar->color = isOwnedAvatar ? Color() : Color::Hex(kSilhouette);
}

const TypeOf<EditProfileAvatarPopup> EditProfileAvatarPopup::type{
    "Features.Profile.EditProfileAvatarPopup",
    {Field("avatarList", &EditProfileAvatarPopup::avatarList),
     Operation("OnConfirmButtonClick", &EditProfileAvatarPopup::OnConfirmButtonClick)}};

void EditProfileAvatarPopup::Setup(std::string current, Callback<void(std::string, bool)> setAvatarTemp,
                                   Callback<void(std::string)> saved) {
    saved_ = std::move(saved);
    // Forgets the tap of an earlier visit, so that confirming without a new tap saves nothing.
    avatarID_.clear();
    // Remembers the tapped id for saving and passes it on for display. Nothing goes to the server
    // until the player confirms.
    const auto preview = [this, setAvatarTemp](std::string avatarId, bool isOwned) {
        avatarID_ = avatarId;
        setAvatarTemp(avatarId, isOwned);
    };
    avatarList->Setup({this, preview}, [] { return true; }).ShowChosen(current);
    avatarList->SetConfirmButtonActive(false);
}

Task<> EditProfileAvatarPopup::Save() {
    if (avatarID_.empty()) co_return;
    const ui::Loading loading(Texts::Get("busy.saving"));
    const net::RawReply saved = co_await SaveAvatar(avatarID_);
    // A late success has had its toast in SaveAvatar. It doesn't call back, so it can't switch the
    // view or close the popup long after the tap.
    if (saved.success && !saved.isLate) saved_(avatarID_);
}

const TypeOf<Popup_Profile> Popup_Profile::type{
    "Features.Profile.Popup_Profile",
    {Base<ui::BasePopup>(),
     Field("card", &Popup_Profile::card),
     Field("editProfileAvatarPopup", &Popup_Profile::editProfileAvatarPopup),
     Field("inventoryMain", &Popup_Profile::inventoryMain),
     Field("myPlayerSection", &Popup_Profile::myPlayerSection),
     Field("otherPlayersSection", &Popup_Profile::otherPlayersSection),
     Field("editButtons", &Popup_Profile::editButtons),
     Field("backButton", &Popup_Profile::backButton),
     Field("friendStatus", &Popup_Profile::friendStatus),
     Field("unfriendBtn", &Popup_Profile::unfriendBtn),
     Field("btnPrivateChat", &Popup_Profile::btnPrivateChat),
     Field("reportOption", &Popup_Profile::reportOption),
     Field("profileHiddingTagPresenter", &Popup_Profile::profileHiddingTagPresenter),
     Field("profileGoldenNameTogglePresenter", &Popup_Profile::profileGoldenNameTogglePresenter),
     Operation("BackButtonOnclick", &Popup_Profile::BackButtonOnclick),
     Operation("OnEditAvatarButtonClick", &Popup_Profile::OnEditAvatarButtonClick),
     Operation("OnEditNameButtonClick", &Popup_Profile::OnEditNameButtonClick),
     Operation("FriendRequest", &Popup_Profile::FriendRequest),
     Operation("Unfriend", &Popup_Profile::Unfriend),
     Operation("OnPrivateChatClick", &Popup_Profile::OnPrivateChatClick),
     Operation("OnClickSeeAllAchievements", &Popup_Profile::OnClickSeeAllAchievements),
     Operation("OnReportButtonPressed", &Popup_Profile::OnReportButtonPressed)}};

Popup_Profile& Popup_Profile::SetupOwn(const LoadedProfile& profile) {
    // The stored player record stays unfilled on this path, so code that serves both kinds of
    // profile must look at this flag before it uses the player's id.
    itsMe_ = true;
    card->id->SetText("ID : " + Data<foundation::ZolvaneID>());
    card->ShowCounts(profile.player);
    card->ShowBadgesOnceKnown(profile).Forget();
    // The name and avatar come from the data on the device and not from the loaded profile, so the
    // same method can redraw them after each update.
    ShowStoredProfile();
    ShowAvatarChoice(false);
    inventoryMain->GetNode().SetActive(true);
    profileHiddingTagPresenter->Setup();
    profileGoldenNameTogglePresenter->Setup({this, &Popup_Profile::ShowOwnName});
    foundation::Listen<foundation::UserProfileWasUpdated>(this, &Popup_Profile::ShowStoredProfile);
    return *this;
}

Popup_Profile& Popup_Profile::Setup(const LoadedProfile& profile, const ProfileOrigin& origin) {
    // Kept first, because the friend controls, the listeners and the button actions all read the
    // player from this copy.
    player_ = profile.player;
    card->id->SetText(player_.ZolvaneID);
    card->SetAvatar(player_.AvatarId);
    card->ShowName(foundation::DisplayName(player_.ProfileName), player_.ProfileTheme);
    card->ShowCounts(profile.player);
    card->ShowBadgesOnceKnown(profile).Forget();

    // Must be set before the controls are shown, since they depend on where the profile was
    // opened.
    origin_ = origin;
    ShowFriendControls();
    // An empty list can mean that there are no friends or that they were never loaded. Both cases
    // ask the server, and the controls are drawn again when the answer comes.
    if (Data<foundation::Friends>().empty()) LearnFriends().Forget();
    auto& requests = ServiceLocator::Find<AddFriendRequesterService>();
    requests.ended.Add(this, [this](int player) {
        if (player == player_.ID) ShowFriendControls();
    });
    // Without clearing the row type, a profile opened from the friends' list would keep its
    // unfriend button, because the row alone counts as proof of friendship. Afterwards the add
    // button depends on whether the player is searchable.
    requests.friendshipEnded.Add(this, [this](int player) {
        if (player != player_.ID) return;
        origin_.rowType.reset();  // it was a friend's
        ShowFriendControls();
    });
    reportOption->SetActive(true);
    return *this;
}

/// This device doesn't know them before the friends' page has been opened.
Task<> Popup_Profile::LearnFriends() {
    constexpr double kLongestPause = 30;
    auto friends = co_await SocialServerManager::Get().GetFriendsFromServer();
    // Only a failed request is repeated. A successful answer with no friends in it ends the loop.
    for (foundation::RetryPause pause(kLongestPause); !friends;) {
        co_await pause.Next();
        friends = co_await SocialServerManager::Get().GetFriendsFromServer();
    }
    std::vector<int> ids;
    for (const auto& entry : *friends)
        ids.push_back(entry.profile.ID);
    foundation::MergeData<foundation::Friends>(ids);
    ShowFriendControls();
}

void Popup_Profile::ShowFriendControls() {
    const bool isFriend = std::ranges::count(Data<foundation::Friends>(), player_.ID) > 0;
    const auto controls = FriendControls::For(player_, isFriend, origin_);
    friendStatus->SetActive(controls.addFriend);
    unfriendBtn->SetActive(controls.unfriend);
    btnPrivateChat->SetActive(controls.chat);
    // The section goes away as a whole when no control is left, as for a row in the list of
    // requests.
    otherPlayersSection->SetActive(controls != FriendControls());

    using Requests = AddFriendRequesterService;
    // A request that was already sent leaves the button visible but disabled, with a text that
    // says so.
    const bool wasAsked = ServiceLocator::Find<Requests>().StateOf(player_.ID) == Requests::State::Sent;
    friendStatus->Find<Button>()->interactable = !wasAsked;
    friendStatus->At("Text").Find<Label>()->SetKey(wasAsked ? "friends.sent" : "profile.add_friend");
}

void Popup_Profile::SetupAvatarChooser(Callback<void(std::string)> setCurrentSelectedAvatarId) {
    // Each choice goes both to the card and to the caller, which has no other way to learn it from
    // this popup.
    const auto choose = [this, setCurrentSelectedAvatarId](std::string avatarId, bool isOwned) {
        card->SetAvatar(avatarId, isOwned);
        setCurrentSelectedAvatarId(avatarId);
    };
    itsMe_ = true;
    ShowAvatarChoice(true);
    // Showing the choice has just set this flag. Cleared, it lets Back take the ordinary way of a
    // popup instead of returning to a profile that was never filled.
    isChoosingAvatar_ = false;  // there is no profile to go back to
    backButton->SetActive(false);
    card->zolvaneId->SetActive(false);
    card->ShowName("", "");
    const std::string first = "2";
    // The caller hears of the starting avatar at once, so it has an id even if the player taps
    // nothing.
    choose(first, true);
    editProfileAvatarPopup->Setup(first, {this, choose}, {});
}

void Popup_Profile::ShowStoredProfile() {
    card->SetAvatar(Data<foundation::AvatarID>());
    ShowOwnName(OwnNameTheme().isNameThemeVisible);
}

// Visibility is a parameter because it has two sources: the user record for a redraw, and the
// toggle, which passes its state directly.
void Popup_Profile::ShowOwnName(bool isThemeVisible) {
    card->ShowName(foundation::DisplayName(Data<foundation::ProfileName>()),
                   isThemeVisible ? OwnNameTheme().theme : "");
}

void Popup_Profile::ShowAvatarChoice(bool shown) {
    // The flag and the visible parts change together here, and Back relies on the flag to know
    // what is on screen.
    isChoosingAvatar_ = shown;
    editProfileAvatarPopup->GetNode().SetActive(shown);
    for (const Ref<Node>& part : {card->dataSection, myPlayerSection, editButtons})
        part->SetActive(!shown);
}

void Popup_Profile::EditAvatar(AfterSaving afterSaving) {
    // A second press of the edit button leaves the choice in the same way as Back, which also
    // drops the preview.
    if (isChoosingAvatar_) return Back();
    ShowAvatarChoice(true);
    if (IsFirstGameplaySession()) foundation::Raise(analytics::AvatarSelectionFunnel(), this);
    // By the time this runs the card already shows the saved avatar as its preview, so returning
    // to the profile needs no redraw.
    const auto saved = [this, afterSaving](std::string) {
        if (afterSaving == AfterSaving::Close)
            Close({}, kCloseDelay);
        else
            ShowAvatarChoice(false);
    };
    // The preview goes straight to the card and leaves the stored avatar alone, which is what
    // allows it to be undone.
    editProfileAvatarPopup->Setup(Data<foundation::AvatarID>(), {card.Get(), &ProfileCard::SetAvatar}, {this, saved});
}

void Popup_Profile::Back() {
    // Back is offered from the inside out: first to the inventory, then to the avatar choice, and
    // only then to the popup itself.
    if (inventoryMain->Enabled() && inventoryMain->HandleBack()) return;
    if (!isChoosingAvatar_) return BasePopup::Back();
    if (IsFirstGameplaySession()) foundation::Raise(analytics::BackButtonAvatarSelectionFunnel(), this);
    ShowAvatarChoice(false);
    // Puts the stored avatar back in place of one that was only previewed.
    ShowStoredProfile();
}

Task<> Popup_Profile::AskForNamePrice() {
    const ui::Loading loading(Texts::Get("busy.price"));
    auto cost = co_await ServiceLocator::Find<account::UserAccountManager>().SendGetChangeProfileRequest();
    // Without a price the name popup doesn't open, so a player can't confirm a change whose cost
    // is unknown.
    if (!cost) co_return ui::ToastFailure(cost);
    if (auto* popup = Popups().OpenPopup<Popup_EditProfileName>()) popup->Setup(cost->changeProfileCost);
}

Task<> Popup_Profile::SendFriendRequest() {
    const ui::Loading loading(Texts::Get("busy.sending"));
    CountFriendRequest("ByProfile");
    const auto result = co_await SocialServerManager::Get().AddFriend({.playerId = std::to_string(player_.ID)});
    // Success and failure share one popup, and a late result opens none.
    if (!result.isLate) Popup_SocialMessage::Show(result ? Texts::Get("friends.add.sent") : result.error);
}

void Popup_Profile::Unfriend() {
    if (auto* popup = Popups().OpenPopup<Popup_RemoveFriend>())
        popup->Execute(player_.ID, card->profileName->Text(), *this);
}

void Popup_Profile::OnPrivateChatClick() {
    OpenPrivateChat({.PlayerId = std::to_string(player_.ID),
                     .OpponnentProfileName = player_.ProfileName,
                     .OpponnentProfileTheme = player_.ProfileTheme,
                     .Avatar = player_.AvatarId,
                     .CloseProfilePopup = {this, [this] { Close(); }}});
}

void Popup_Profile::OnClickSeeAllAchievements() {
    using Achievements = rewards::AchievementManager;
    // The own profile never fills the player's record, so its id can't be used here.
    ServiceLocator::Find<Achievements>().OpenPage(itsMe_ ? Achievements::kOwnPlayer : player_.ID);
}

Task<> Popup_Profile::Report() {
    // The question comes before the loading overlay is created, and a refusal ends here with
    // nothing sent.
    if (!co_await ui::Popup_Message::Ask(
            {.Title = Texts::Get("profile.report.title"), .Content = Texts::Get("profile.report.question")}))
        co_return;
    const ui::Loading loading(Texts::Get("busy.sending"));
    const net::RawReply reply = co_await net::SendReport(ReportProfileRequest(player_.ID));
    // A report that was accepted, even late, removes the option, so it can't be repeated from this
    // popup. After a failure the option stays for another try.
    if (reply.success) reportOption->SetActive(false);
    if (!reply.isLate) ui::Toast(reply.success ? Texts::Get("profile.report.submitted") : ui::FailureText(reply));
}

using SeatProfile = Popup_InGamePlayProfile;

const TypeOf<Popup_InGamePlayProfile> Popup_InGamePlayProfile::type{
    "Features.Profile.Popup_InGamePlayProfile",
    {Base<ui::BasePopup>(), Field("card", &SeatProfile::card), Field("buttons", &SeatProfile::buttons),
     Field("sortingLayerInChat", &SeatProfile::sortingLayerInChat),
     Field("sortingLayerInGamePlay", &SeatProfile::sortingLayerInGamePlay),
     Operation("SendFriendRequest", &SeatProfile::SendFriendRequest)}};

Popup_InGamePlayProfile& Popup_InGamePlayProfile::Setup(const LoadedProfile& profile, bool isInChatView) {
    playerId_ = profile.player.ID;
    Canvas& canvas = GetNode().FindOrAdd<Canvas>();
    canvas.own_order = true;
    canvas.layer = "Popup";
    // The same popup serves two screens and takes its place in the drawing order from where it was
    // opened: by default 10 in the chat and -10 in a match.
    canvas.order = isInChatView ? sortingLayerInChat : sortingLayerInGamePlay;
    card->id->SetText(profile.player.ZolvaneID);
    card->SetAvatar(profile.player.AvatarId);
    card->ShowName(profile.player.ProfileName, "");
    card->ShowCounts(profile.player);
    card->ShowBadgesOnceKnown(profile).Forget();
    // The id -1, which is also the field's initial value, stands for no player. Neither that seat
    // nor the player's own offers the buttons.
    buttons->SetActive(playerId_ != -1 && playerId_ != OwnPlayerId());
    return *this;
}

// Static and given the id by value, so it needs no open popup and can go on without one.
Task<> Popup_InGamePlayProfile::AddFriend(int playerId) {
    const auto result = co_await SocialServerManager::Get().AddFriend({.playerId = std::to_string(playerId)});
    if (result.isLate) co_return;
    if (result)
        ui::Toast(ui::ToastKey::FriendRequestSent);
    else if (!result.isFriendAlready)  // which has had its toast
        ui::Toast(result.error);
}

}  // namespace social
