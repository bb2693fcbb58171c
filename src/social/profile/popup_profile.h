#pragma once
#include "account/signin/signup_signin_select_avatar_controller.h"
#include "account/user/profile_toggles.h"
#include "engine/view/button.h"
#include "inventory/screen/inventory_main.h"
#include "rewards/achievements/achievement_models.h"
#include "social/api/friendship_requests.h"
#include "social/profile/show_profile_service.h"
#include "ui/popups/base_popup.h"

namespace social {

/// What a profile shows besides the player's record.
struct PlayerBadges {
    /// Nothing after a failure.
    static engine::Task<std::optional<PlayerBadges>> Load(int userId);

    rewards::OtherUserAchievmentsModel achievements;
    rewards::AllAchievementDataModel allAchievement;
};

struct LoadedProfile {
    PlayerProfile player;
    engine::Task<std::optional<PlayerBadges>> badges;  // perhaps still on their way
};

struct FriendControls {
    bool addFriend = false, unfriend = false, chat = false;

    static FriendControls For(const PlayerProfile& player, bool isFriend, const ProfileOrigin& origin);
    bool operator==(const FriendControls&) const = default;
};

/// What both profile popups show of a player (template `Profile_Card`).
class ProfileCard final : public engine::Component {
public:
    static const engine::TypeOf<ProfileCard> type;

    void ShowCounts(const PlayerProfile& player);
    /// Asks again for badges that didn't come.
    engine::Task<> ShowBadgesOnceKnown(LoadedProfile profile);
    void ShowName(const std::string& displayName, const std::string& theme);
    /// One that the player doesn't own shows as a dark silhouette.
    void SetAvatar(const std::string& avatarId, bool isOwnedAvatar = true);

    engine::Ref<engine::Label> profileName, id;
    engine::Ref<engine::Node> zolvaneId, dataSection;

private:
    /// A badge for the highest achievement of each kind. They fade in one after another.
    void ShowAchievements(const PlayerBadges& badges);
    void ShowBadgesAreUnknown();

    engine::Ref<engine::Image> avatar;
    engine::Ref<engine::Label> trophyAmount, medalAmount, playerWinsAsVavuz, playerWinsAsCity;
    engine::Ref<engine::Node> AchivementParent;
    engine::Ref<engine::Label> noAchievements;
};

/// The choice of an avatar, inside the own profile.
class EditProfileAvatarPopup final : public engine::Component {
public:
    static const engine::TypeOf<EditProfileAvatarPopup> type;

    /// `saved` gets the avatar once the server has taken it.
    void Setup(std::string current, engine::Callback<void(std::string, bool)> setAvatarTemp,
               engine::Callback<void(std::string)> saved);
    void OnConfirmButtonClick() { Save().Forget(); }

private:
    engine::Task<> Save();

    engine::Ref<account::SignupSignInSelectAvatarController> avatarList;
    engine::Callback<void(std::string)> saved_;
    std::string avatarID_;  // the last one tapped
};

/// A player's profile: the own one, another player's, or just the choice of an avatar. Call one `Setup`.
class Popup_Profile final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_Profile> type;
    enum class AfterSaving { ShowProfile, Close };

    Popup_Profile& SetupOwn(const LoadedProfile& profile);
    Popup_Profile& Setup(const LoadedProfile& profile, const ProfileOrigin& origin);
    void SetupAvatarChooser(engine::Callback<void(std::string)> setCurrentSelectedAvatarId);

    /// Enters the choice of an avatar, or leaves it.
    void EditAvatar(AfterSaving afterSaving);
    void Back() override;

private:
    void ShowStoredProfile();
    void ShowOwnName(bool isThemeVisible);
    void ShowAvatarChoice(bool shown);
    void ShowFriendControls();
    engine::Task<> LearnFriends();
    engine::Task<> AskForNamePrice();
    engine::Task<> SendFriendRequest();
    engine::Task<> Report();

    // The buttons.
    void BackButtonOnclick() { Back(); }
    void OnEditAvatarButtonClick() { EditAvatar(AfterSaving::ShowProfile); }
    void OnEditNameButtonClick() { AskForNamePrice().Forget(); }
    void FriendRequest() { SendFriendRequest().Forget(); }
    void Unfriend();
    void OnPrivateChatClick();
    void OnClickSeeAllAchievements();
    void OnReportButtonPressed() { Report().Forget(); }

    engine::Ref<ProfileCard> card;
    engine::Ref<inventory::InventoryMain> inventoryMain;
    engine::Ref<EditProfileAvatarPopup> editProfileAvatarPopup;
    engine::Ref<engine::Node> myPlayerSection, otherPlayersSection, editButtons, backButton;
    engine::Ref<engine::Node> friendStatus, unfriendBtn, btnPrivateChat, reportOption;
    engine::Ref<account::ProfileHiddingTagPresenter> profileHiddingTagPresenter;
    engine::Ref<account::ProfileGoldenNameTogglePresenter> profileGoldenNameTogglePresenter;

    PlayerProfile player_;
    ProfileOrigin origin_;
    bool itsMe_ = false;
    bool isChoosingAvatar_ = false;
};

/// The compact profile of a seat in a hosted match.
class Popup_InGamePlayProfile final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_InGamePlayProfile> type;

    Popup_InGamePlayProfile& Setup(const LoadedProfile& profile, bool isInChatView);
    void SendFriendRequest() { AddFriend(playerId_).Forget(); }
    /// A toast tells how it went.
    static engine::Task<> AddFriend(int playerId);

private:
    engine::Ref<ProfileCard> card;
    engine::Ref<engine::Node> buttons;
    int sortingLayerInChat = 10, sortingLayerInGamePlay = -10;
    int playerId_ = -1;
};

}  // namespace social
