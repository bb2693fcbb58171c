#include "social/friends/create_tab_friends.h"

#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "net/http/refusal.h"
#include "social/api/social_server_manager.h"
#include "social/chats/social_manager.h"
#include "social/friends/friend_row.h"
#include "social/lists/pins.h"
#include "social/lists/social_motion.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/meta_page_refresh_scheduler.h"
#include "ui/navigation/single_page_controller.h"
#include "ui/toasts/failure_text.h"

using namespace engine;

namespace social {
namespace {

constexpr int kShownRequests = 10, kShownFriends = 20, kShownPlaymates = 10;
constexpr double kFoldAwaySeconds = 0.25;

void SortNewestFirst(SocialUsers& users) {
    std::ranges::stable_sort(users, std::greater(), &SocialUsersDataStructure::createdTime);
}

/// Online, then in a match, then offline. A state that the game doesn't know is left out.
SocialUsers SortFriends(SocialUsers friends) {
    using Entry = SocialUsersDataStructure;
    SortNewestFirst(friends);
    SocialUsers sorted;
    for (const int status : {Entry::kOnline, Entry::kInMatch, Entry::kOffline})
        std::ranges::copy_if(friends, std::back_inserter(sorted), [&](auto& entry) { return entry.status == status; });
    return sorted;
}

void AddPlayers(SocialSection& section, const SocialUsers& users, socialTabItemType rowType,
                const std::vector<int>& pinned = {}) {
    for (const auto& entry : users) {
        const bool isFriend = rowType == socialTabItemType::Friend;
        section.Add({.Type = rowType,
                     .Name = entry.profile.ProfileName,
                     .ProfileTheme = entry.profile.ProfileTheme,
                     .Avatar = entry.profile.AvatarId,
                     .State = isFriend ? tabItemStateType(entry.status) : tabItemStateType::offline,
                     .Id = entry.id,
                     .UserId = entry.profile.ID,
                     .Pinned = std::ranges::count(pinned, entry.profile.ID) > 0});
    }
}

}  // namespace

std::vector<int> PlayerIdsOf(const SocialUsers& users) {
    std::vector<int> ids;
    for (const auto& entry : users)
        ids.push_back(entry.profile.ID);
    return ids;
}

void StoreFriends(const SocialUsers& friends) {
    const std::vector<int> known = foundation::Data<foundation::Friends>(), now = PlayerIdsOf(friends);
    foundation::ReplaceData<foundation::Friends>(now);
    for (const int player : known)
        if (!std::ranges::count(now, player))
            foundation::ServiceLocator::Find<AddFriendRequesterService>().EndFriendship(player);
}

SocialSections MapFriendSections(FriendLists lists, const std::vector<int>& pinned, int ownId) {
    using enum socialTabItemType;
    const std::vector<int> friendIds = PlayerIdsOf(lists.friends);
    std::erase_if(lists.playmates, [&](const auto& entry) {
        return entry.profile.ID == ownId || std::ranges::count(friendIds, entry.profile.ID) > 0;
    });
    SortNewestFirst(lists.requests);

    SocialSections sections{{"friends.sections.requests", RequestEmpty, kShownRequests},
                            {"friends.sections.friends", FriendEmpty, kShownFriends},
                            {"friends.sections.playmates", PlayMateEmpty, kShownPlaymates}};
    AddPlayers(sections[0], lists.requests, Requests);
    AddPlayers(sections[1], SortFriends(std::move(lists.friends)), Friend, pinned);
    AddPlayers(sections[2], lists.playmates, PlayMate);
    return sections;
}

const TypeOf<CreateTab_FriendsService> CreateTab_FriendsService::type{
    "Features.Social.CreateTab_FriendsService",
    {Base<CreateTabComponent>(), Field("friendMenu", &CreateTab_FriendsService::friendMenu),
     Field("maximumPinedPlayersCount", &CreateTab_FriendsService::maximumPinedPlayersCount)}};

CreateTab_FriendsService* CreateTab_FriendsService::Find() { return World::Get().Find<CreateTab_FriendsService>(true); }

static void RefreshSoon() {
    if (auto& scheduler = ui::MetaPageRefreshScheduler::Instance) scheduler->RequestRefresh(ui::GamePages::SOCIAL);
}

void CreateTab_FriendsService::Rebuild(CreateTabDto request) {
    request.ForceRebuild = true;  // a running build may have read the lists before the change
    if (CreateTab_FriendsService* tab = Find(); tab && tab->CanLoad()) return tab->Execute(std::move(request));
    RefreshSoon();
    request.CreateFriendTabEnded(false);
}

void CreateTab_FriendsService::OnCreate() {
    foundation::Listen<FriendRequestAnswered>(this, &CreateTab_FriendsService::Follow);
    auto* requests = foundation::ServiceLocator::TryFind<AddFriendRequesterService>();
    if (!requests) return;
    requests->friendshipEnded.Add(this, [this](int player) {
        const auto isOver = [player](const auto& entry) { return entry.profile.ID == player; };
        if (lists_ && std::erase_if(lists_->friends, isOver)) ShowInPlace();
    });
}

/// The answer may come from the inbox.
void CreateTab_FriendsService::Follow(const FriendRequestAnswered& answer) {
    if (!answer.requestId) return RefreshSoon();
    const auto newFriend = answer.newFriend ? std::optional(answer.newFriend) : std::nullopt;
    RemoveRequest(answer.requestId, {.BlinkUser = newFriend}).Forget();
}

bool CreateTab_FriendsService::CanLoad() const {
    const auto* page = GetNode().FindAbove<ui::SinglePageController>();
    return !page || page->CanRefreshData();
}

std::optional<SocialUsers> CreateTab_FriendsService::Friends() const {
    return lists_ ? std::optional(lists_->friends) : std::nullopt;
}

Task<std::optional<SocialSections>> CreateTab_FriendsService::LoadSections() {
    if (!CanLoad()) co_return std::nullopt;
    auto& server = SocialServerManager::Get();
    auto requests =
        WhenAll(std::vector{server.GetFriendRequests(), server.GetFriendsFromServer(), server.GetRecentlyPlaymate()});
    const auto lists = co_await requests;
    if (!lists[0] || !lists[1] || !lists[2]) co_return std::nullopt;
    Store({*lists[0], *lists[1], *lists[2]});
    co_return Map();
}

void CreateTab_FriendsService::OnBuilt(const CreateTabDto& request) {
    friendMenu->DisableMenu();
    if (!request.BlinkUser) return;
    // The list stays where the next request is answered.
    if (lists_->requests.empty()) column->ScrollTo(socialTabItemType::Friend, *request.BlinkUser);
    for (SetupSocialTabItemComponent* row : column->BuiltRows())
        if (row->Item().Type == socialTabItemType::Friend && row->Item().UserId == *request.BlinkUser)
            row->GetNode().Find<BlinkingFriend>()->Execute({});
}

void CreateTab_FriendsService::Store(FriendLists lists) {
    lists_ = std::move(lists);
    ++listsVersion_;
    StoreFriends(lists_->friends);
    FriendsUpdated.Raise(lists_->friends);
}

SocialSections CreateTab_FriendsService::Map() const {
    FriendLists lists = *lists_;
    if (const DirectChatPort* chat = SocialManager::TryGetDirectChat()) chat->OverlayPresence(lists.friends);
    return MapFriendSections(std::move(lists), foundation::Data<foundation::PinnedPlayer>(), OwnPlayerId());
}

void CreateTab_FriendsService::ShowInPlace() {
    if (lists_) column->Update(Map());
}

void CreateTab_FriendsService::Apply(FriendLists lists) {
    Store(std::move(lists));
    HideError();
    ShowInPlace();
}

void CreateTab_FriendsService::PinUnpin(int playerId) {
    MenuItemBtn_PinUnpinService::Operation(playerId, foundation::Data<foundation::Friends>(), maximumPinedPlayersCount);
    ShowInPlace();
}

Task<bool> CreateTab_FriendsService::AcceptRequest(int requestId) {
    const ui::Loading loading(Texts::Get("busy.sending"));
    const auto request = std::ranges::find(lists_->requests, requestId, &SocialUsersDataStructure::id);
    const int senderId = request == lists_->requests.end() ? 0 : request->profile.ID;
    auto response = co_await SocialServerManager::Get().AcceptFriendRequest(requestId, senderId);
    if (!response) {
        const bool isTold = std::ranges::count(AcceptFriendRequest::kShownReasons, response.code) > 0;
        TellUnanswered(requestId, response, isTold);
    }
    co_return true;
}

Task<bool> CreateTab_FriendsService::IgnoreRequest(int requestId) {
    const ui::Loading loading(Texts::Get("busy.sending"));
    const auto response = co_await SocialServerManager::Get().IgnoreFriendRequest(requestId);
    if (!response) TellUnanswered(requestId, response);
    co_return true;
}

/// A request that is gone goes from the list, too. One that only lacks a place among the friends can be accepted later.
void CreateTab_FriendsService::TellUnanswered(int requestId, const net::RawReply& reply, bool isTold) {
    if (!isTold && !reply.isLate) ui::ToastFailure(reply);
    if (net::IsReasonedRefusal(reply) && reply.code != "you_have_reach_friend_limit")
        RemoveRequest(requestId, {}).Forget();
}

// The row goes first, so that it is gone even if the rebuild fails.
Task<> CreateTab_FriendsService::RemoveRequest(int requestId, CreateTabDto rebuild) {
    if (!lists_) co_return;
    for (SetupSocialTabItemComponent* row : column->BuiltRows())
        if (row->Item().Type == socialTabItemType::Requests && row->Item().Id == requestId)
            SocialMotion::FoldAway(row->GetNode(), {});
    co_await Seconds(kFoldAwaySeconds);
    std::erase_if(lists_->requests, [&](const auto& entry) { return entry.id == requestId; });
    ShowInPlace();
    Rebuild(std::move(rebuild));
}

Task<bool> FriendsPageDataRefresher::Refresh(CreateTab_FriendsService& tab) {
    using Server = SocialServerManager;
    const int version = tab.ListsVersion();
    std::vector<SocialUsers> lists;
    for (const auto load : {&Server::GetFriendRequests, &Server::GetFriendsFromServer, &Server::GetRecentlyPlaymate}) {
        if (!tab.CanLoad()) co_return false;
        auto list = co_await (Server::Get().*load)();
        if (!list) co_return false;
        lists.push_back(std::move(*list));
    }
    // A build that has ended meanwhile knows better, such as the one after a request was accepted.
    if (tab.ListsVersion() != version) co_return true;
    const SocialSections before = tab.column->Sections();
    tab.Apply({lists[0], lists[1], lists[2]});
    Count(before, tab.column->Sections());
    co_return true;
}

void FriendsPageDataRefresher::Count(const SocialSections& before, const SocialSections& now) {
    bool isUnchanged = true;
    for (std::size_t index = 0; index < std::min(before.size(), now.size()); ++index) {
        const auto& older = before[index].rows;
        const auto& newer = now[index].rows;
        if (older == newer) continue;
        isUnchanged = false;
        std::map<int, const SocialTabItemInfo*> known;
        for (const SocialTabItemInfo& row : older)
            known[row.UserId] = &row;
        const auto isKnown = [&](const SocialTabItemInfo& row) { return known.contains(row.UserId); };
        if (older.size() != newer.size() || !std::ranges::all_of(newer, isKnown)) {
            ++RebuildCount;
            continue;
        }
        if (!std::ranges::equal(older, newer, {}, &SocialTabItemInfo::UserId, &SocialTabItemInfo::UserId))
            ++ReorderedSectionCount;
        UpdatedRowCount += int(std::ranges::count_if(newer, [&](auto& row) { return *known[row.UserId] != row; }));
    }
    SkippedUnchangedCount += isUnchanged;
}

}  // namespace social
