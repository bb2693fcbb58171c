#pragma once

/// The variants of each kind of facade component. `Null` is a component that nobody has set up.
namespace ui::Identifiers {

// The social page and the chats
enum class CreateTab { Null, Friends, Groups, ReduvOdRandom, ReduvOdGroup };
enum class Identifier_ExpandCollapseListBtn { Null, Requests, Friend, PlayMate, Group, GroupRequests };
enum class Identifier_FriendTabItemType {
    Null,
    Requests,
    Friend,
    PlayMate,
    RequestEmpty,
    FriendEmpty,
    PlayMateEmpty,
    GroupsEmpty,
    Group,
    GroupRequests
};
enum class Identifier_Menu { Null, ChatMoreMenu, Friends, ChatRoom, GroupMember };
enum class Identidier_MenuItem {
    Null,
    RemoveFriend,
    RemoveHistory,
    PinUnpin,
    PinUnpinChatRoom,
    Promote,
    Demote,
    Kick,
    Nickname,
    MuteUnmute
};
enum class RefreshFriendTab { Null, Social, Group };
enum class PinUnpinPlayer { Null, Social };
enum class Identifier_RefreshSocialData { Null, Friends, Leaderboard, Chats, Groups };
enum class SetupSocialTabItem { Null, Social, Group };
enum class ChatView { Null, Social, Group };

// Groups, and what they share with the social page
enum class GroupBtn {
    Null,
    EditName,
    Search,
    EditNameSetting,
    UpdateGroup,
    DeleteGroup,
    OpenSettingPanel,
    SearchInGroupTab,
    CreateGroupInGroupTab,
    AcceptInvitation,
    DeclineInvitation,
    CreateLobby,
    OpenChatBox,
    OpenChoseStickers,
    OpenGroupMatches,
    OpenGiftsTab,
    OpenAddMember,
    GroupProfileJoinOpen,
    GroupProfileJoinRequestOnly,
    GroupProfileJoinClose,
    GroupProfileLeave,
    JoinLobbyInGroupMatch,
    ConfirmChangeAvatar,
    OpenAvatarChange,
    OpenRoadmap,
    SpectateMatchInGroupMatch,
    SaveGroupShop
};
enum class SetupProfile { Null, Group };
enum class SetupChooseSticker { Null, Group };
enum class SetupGroupMatch { Null, Group };
enum class SetupNotification { Null, Group };
enum class DonationHistory { Null, Group };
enum class DonationLeaderboard { Null, Group };
enum class Roadmap { Null, Group };
enum class SetupShop { Null, Group };
enum class RefreshSocialTabByScroll { Null, Friends, Groups, ReduvOd };
enum class InitializeChatlist { Null, Social, Group };
enum class Identifier_ShowProfile { Null, ChatView, SocialLeaderboard, GroupView, GroupMemberView, Base };
enum class SetupMessage { Null, System, Donation };
enum class GroupChatBtn { Null, JoinLobby };
enum class GroupProfileBtn { Null, Nickname, Shop, Achievements };
enum class Reward { Null, Searchable, Sticker, Coin, CustomLobby, PermanentOffer, TimeLimitedOffer };
enum class SetupShopPanel { Null, VIP, Banner, Avatar, Sticker };
enum class SetupItem { Null, GroupShopAvatar, GroupShopBanner, GroupShopVIP, GroupShopSticker };
enum class SelectItem { Null, GroupBannerInShop, GroupAvatarInShop };
enum class HandleItemSelection { Null, GroupAvatarPanel, GroupBannerPanel };
enum class Save { Null, GroupShop };
enum class BuyShopPackage { Null, GroupShop };

// Paged lists and live matches
enum class Paginate { Null, ChatView, GroupView, ReduvOdRandom, ReduvOdGroup };
enum class SetupReduvOdItem { Null, Random, Group };
enum class SetupPlayer { Null, ReduvOd };

// The game master's actions
enum class Kick { Null, Instant, EndOfNight };
enum class Warning { Null, Public, Private };
enum class Silent { Null, Silent };
enum class Skip { Null, Player };
enum class VotePermission { Null, VotePermission };
enum class SpeakPermission { Null, SpeakPermission };
enum class SetActive { Null, GodAbility, GodVoice, GodPanel };
enum class SetData { Null, GodPresenter };
enum class Rate { Null, GodReport, GodActScore, GodOverallScore };

// Choices and states of the same screens that select no action
enum class SetupLobby { Group, FriendlyMatch };
enum class GroupMatchRowItemStatus { Null, Spectate, JoinLobby, LobbyIsFull };
enum class SendSocialRequest { Null, SendFirendRequest, SendAddMemberRequest };
enum class PinUnpin { Null, Player, ChatRoom };
enum class ChatRoomItemView { Null, Social };
enum class ActiveDeactiveMenuSocial { Null };
enum class SetupSocialPart { Null, Social };
enum class ViewMoreFriendBtn { Null, Social };
enum class Shop { Null, Group };
enum class ShopPanel { Null, VIP, Banner, Avatar, Sticker };
enum class Show { Null, Popup };

}  // namespace ui::Identifiers
