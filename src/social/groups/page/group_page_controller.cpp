// The groups page: its column of invitations and groups, and the loader of their chats.
#include "engine/device/texts.h"
#include "engine/kernel/once_a_second.h"
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "net/http/refusal.h"
#include "net/socket/socket_io_manager.h"
#include "social/api/social_server_manager.h"
#include "social/chats/chat_facades.h"
#include "social/chats/social_manager.h"
#include "social/friends/friend_row.h"
#include "social/groups/chat/group_manager.h"
#include "social/groups/group_views.h"
#include "social/lists/create_tab_component.h"
#include "ui/navigation/single_page_controller.h"
#include "ui/popups/belongings.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using foundation::Listen;

namespace social::groups {
namespace {

// Null while no group chat is open, so callers test the result first.
CreateChatViewComponent* OpenGroupChat() { return CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Group); }

}  // namespace

// Builds the column from two lists, the invitations and the player's groups. LoadSections fetches
// and keeps them, and Map turns them into rows together with what the chat rooms hold at that
// moment. Because the lists are kept, a new message or match can redraw the rows without another
// request.
class CreateTab_GroupsService final : public CreateTabComponent {
public:
    static const TypeOf<CreateTab_GroupsService> type;

    ui::Identifiers::CreateTab Identifier() const override { return ui::Identifiers::CreateTab::Groups; }
    // Only the focused page loads. RebuildGroupsList and the chat loader's failure toast ask this
    // too.
    bool CanLoad() const override { return GetNode().FindAbove<ui::SinglePageController>()->isFocused; }

    /// Shows the rooms' last messages and unread counts as they are now.
    void ReloadGroups() {
        // Before the first load the kept lists are empty, and mapping them would wrongly show a
        // player without groups.
        if (!column->Sections().empty()) column->Update(Map());
    }

    /// Follows the news of a group's lobbies and matches until the list is loaded again.
    void ShowState(int groupId, tabItemStateType state) {
        using enum tabItemStateType;
        // News of a group that isn't in the list is dropped.
        const auto group = std::ranges::find(groups_, groupId, &GroupData::Id);
        if (group == groups_.end()) return;
        if (state == inGame) ++group->Active_matches;
        // A running match outweighs the other states: if a lobby closes while Active_matches is 1,
        // the group stays inGame rather than turning idle.
        if (group->Active_matches > 0) state = inGame;
        // Status counts from inGame, so inGame itself is stored as 0. RowOf adds the same offset
        // back. The list isn't sorted again here, so the group keeps its place in groups_.
        group->Status = int(state) - int(inGame);
        ReloadGroups();
    }

    Task<bool> GroupBtn_AcceptInvitationService(int groupId) {
        const ui::Loading loading(Texts::Get("busy.joining"));
        const auto response = co_await GroupServerManager::Get().AcceptGroupRequest(groupId);
        // EnterGroup rebuilds the list itself, so the rebuild below is needed only after a
        // refusal.
        if (response) EnterGroup(groupId);
        if (net::IsReasonedRefusal(response)) RebuildGroupsList();  // the invitation may be gone
        co_return true;
    }

    Task<bool> GroupBtn_DeclineInvitationService(int groupId) {
        const ui::Loading loading(Texts::Get("busy.sending"));
        const auto response = co_await GroupServerManager::Get().IgnoreGroupRequest(groupId);
        // A late failure passes without a toast. After a failure that isn't a reasoned refusal the
        // list isn't rebuilt, so the invitation stays and can be answered again.
        if (!response && !response.isLate) ui::ToastFailure(response);
        if (response || net::IsReasonedRefusal(response)) RebuildGroupsList();
        co_return true;
    }

private:
    // Statuses 0 to 2 are kept and groups with any other are left out of the list, since RowOf
    // turns the number straight into a tabItemStateType.
    static constexpr int kHighestStatus = 2;

    // Gives nullopt if either request fails or the GroupManager is missing, and then the lists of
    // the previous load stay as they were.
    Task<std::optional<SocialSections>> LoadSections() override {
        if (!GroupManager::TryGet()) co_return std::nullopt;
        auto invitationsRequest = GroupServerManager::Get().ReceivedInvitations();
        auto groupsRequest = GroupServerManager::Get().MyGroups();
        auto invitations = co_await invitationsRequest;
        auto groups = co_await groupsRequest;
        // Looked up again, because the manager may have gone while the requests were awaited.
        GroupManager* rooms = GroupManager::TryGet();
        if (!invitations || !groups || !rooms) co_return std::nullopt;
        requests_ = *invitations;
        groups_ = *groups;
        std::erase_if(groups_, [](auto& group) { return group.Status < 0 || group.Status > kHighestStatus; });
        // The newest invitations come first. Groups are ordered by falling Status, and the stable
        // sort leaves groups of equal Status in the order in which the server sent them.
        std::ranges::stable_sort(requests_, std::greater(), &ReceivedInvitaitionDto::CreatedTime);
        std::ranges::stable_sort(groups_, std::greater(), &GroupData::Status);
        // The rooms are brought in step before Map runs, because RowOf reads the last message and
        // the unread count from them.
        rooms->KeepInStep(groups_);
        co_return Map();
    }

    SocialSections Map() const {
        using enum socialTabItemType;
        constexpr int kShownRequests = 10, kShownGroups = 20;
        // The rows below are added by position: 0 is the invitations, 1 is the groups.
        SocialSections sections{{"friends.sections.requests", RequestEmpty, kShownRequests},
                                {"groups.title", GroupsEmpty, kShownGroups}};
        for (const auto& invitation : requests_) {
            SocialTabItemInfo row = RowOf(invitation.Group, GroupRequests);
            // Puts the inviter's name where a chat's last message would be. The System type makes
            // Preview show the line without a sender in front.
            row.LastMessage = {.text = GroupStaticTexts::Get("invited_by", {invitation.Inviter.profile_name}),
                               .type = MessageType::System};
            sections[0].Add(std::move(row));
        }
        for (const GroupData& group : groups_)
            sections[1].Add(RowOf(group, Group));
        return sections;
    }

    static SocialTabItemInfo RowOf(const GroupData& group, socialTabItemType rowType) {
        // State undoes the offset of ShowState: Status 0 becomes inGame, 1 the enum value after
        // it.
        SocialTabItemInfo row{.Type = rowType,
                              .Name = group.Name,
                              .Avatar = group.Image,
                              .State = tabItemStateType(int(tabItemStateType::inGame) + group.Status),
                              .Id = group.Id,
                              .Pinned = std::ranges::count(foundation::Data<foundation::PinnedGroup>(), group.Id) > 0,
                              .Level = group.Level,
                              .ActiveMatches = group.Active_matches};
        const GroupManager* rooms = GroupManager::TryGet();
        const ChatRoom room = rooms ? rooms->FindChat(std::to_string(group.Id)) : nullptr;
        // Without a manager, a room or any message, the row keeps its default last message and
        // unread count.
        if (!room || room->messages.empty()) return row;
        row.LastMessage = {room->lastMessage.sender.profileName, room->lastMessage.message, room->lastMessage.Type};
        row.UnreadMessages = room->notSeenMessagesCount.value_or(0);
        return row;
    }

    std::vector<ReceivedInvitaitionDto> requests_;
    std::vector<GroupData> groups_;
};

const TypeOf<CreateTab_GroupsService> CreateTab_GroupsService::type{"Features.Groups.CreateTab_GroupsService",
                                                                    {Base<CreateTabComponent>()}};

/// Brings the groups' rooms up to date: all of them, or the one that is about to open.
class InitializeChatList_GroupService final : public InitializeChatListComponent {
public:
    static const TypeOf<InitializeChatList_GroupService> type;

    ui::Identifiers::InitializeChatlist Identifier() const override {
        return ui::Identifiers::InitializeChatlist::Group;
    }

    /// Loads a group's newest messages under the overlay, and then opens its chat.
    void OpenGroup(int groupId) {
        constexpr auto kRetryAfter = std::chrono::seconds(30);
        // A second tap does nothing while a group is being opened or a chat is already open.
        if (!GroupManager::TryGet() || loading_ || OpenGroupChat()) return;
        const auto running = fixingCache.find(std::to_string(groupId));
        // fixingCache holds the time at which each room's history was asked for. A request 10
        // seconds old makes the player wait, while one of 30 seconds or more counts as lost and is
        // made again. That matters because a newer run can end a request before it has removed its
        // entry.
        if (running != fixingCache.end() && foundation::Utility::GetDateTimeUtc() - running->second < kRetryAfter)
            return ui::Toast(ui::ToastKey::PleaseTryAgainLater);
        loading_.emplace(Texts::Get("busy.group"));
        // Kept in a member as well as passed to Execute, so that Operation can put it back when a
        // reload of all rooms comes in between.
        opening_ = {groupId, {this, [this, groupId](bool isGone) { CreateChatView(groupId, isGone); }}};
        Execute(opening_);
    }

private:
    void CreateChatView(int groupId, bool isGone) {
        // Lifts the overlay first, whichever way this ends. A reload that was put off starts a
        // frame later at the earliest, so it can't get in the way of the lookup below.
        EndOpening();
        const ChatRoom room = Manager().FindChat(std::to_string(groupId));
        // With the group gone or its room missing there is no chat to open, so the list is
        // refreshed instead.
        if (isGone || !room) return RebuildGroupsList();
        Templates::Build("CreateChatView_GroupService", *groupChatArea)
            .Find<CreateChatViewComponent>()
            ->Execute({.Chat = room});
    }

    void Operation() override {
        if (!GroupManager::TryGet()) return foundation::LogWarning("initialize Group faield.");
        // An empty dto asks for all rooms, and opening_ for a single one. A full reload that
        // arrives while a group is being opened is only noted in isReloadDue_, and EndOpening
        // starts it later.
        if (FixAllCaches()) {
            isReloadDue_ = true;
            if (loading_) {
                dto = opening_;  // the player waits for it, so the reload comes after it
                return;
            }
        }
        InitializeChatListComponent::Operation();
    }

    // Dereferences without a check, so callers must know that the GroupManager exists. The
    // coroutines below test for it again after each wait.
    GroupManager& Manager() override { return *GroupManager::TryGet(); }
    // A room is to be removed when its group isn't in the loader's last loaded list.
    bool RemoveCache(int id) override { return !std::ranges::count(groups_, id, &GroupData::Id); }
    void ReloadChaches() override { createTab->ReloadGroups(); }

    void StartGivingData() override {
        // Ends what is left of the previous run. The history requests share this lifetime, so
        // answers meant for an older run don't mix with the new one.
        run_.End();
        LoadSummaries(run_).Forget();
    }

    void AppendOrFixCache(const std::string& id, int unreadCount) override {
        // Noted before the request starts. OpenGroup reads the time, and LoadHistory removes the
        // entry once the answer is there.
        fixingCache[id] = foundation::Utility::GetDateTimeUtc();
        LoadHistory(id, unreadCount, run_).Forget();
    }

    Task<> LoadSummaries(Lifetime&) {
        auto groupsRequest = GroupServerManager::Get().MyGroups();
        auto summaryRequest = GroupServerManager::Get().GetGroupChatSummary();
        auto groups = co_await groupsRequest;
        auto summary = co_await summaryRequest;
        if (!groups || !summary || !GroupManager::TryGet()) co_return Fail("initialize Group faield. " + summary.text);
        // Has to be read before KeepInStep, which may change the rooms.
        const bool hadRooms = !Manager().chatList.empty();
        groups_ = *groups;
        Manager().KeepInStep(groups_);

        std::vector<SummeryModel> rooms;
        // Rooms named in the summary are always loaded. The others are loaded only on a first run,
        // when no room existed yet. With groups 5 and 8 and a summary of 3 unread in 8, the first
        // run loads both, 5 with a count of 0, and a later run loads 8 alone.
        for (const GroupData& group : groups_) {
            const auto unread = std::ranges::find(*summary, group.Id, &GroupChatSummaryDto::GroupId);
            if (unread != summary->end())
                rooms.push_back({group.Id, unread->Count});
            else if (!hadRooms)
                rooms.push_back({group.Id, 0});
        }
        // When a single room was asked for, the rest of the work is left to FixSpecificCache, and
        // isReloadDue_ stays as it is.
        if (!FixAllCaches()) co_return FixSpecificCache(rooms);
        SocialCacheDto::KeepOnly(groups_);
        for (const SummeryModel& room : rooms)
            AppendOrFixCache(std::to_string(room.Id), room.Count);
        // With rooms to load, the flag stays set until LoadHistory has the last answer. Without
        // any, nothing would clear it later, so it is cleared here.
        isReloadDue_ = !rooms.empty();
    }

    // Takes the id by value, because the coroutine outlives the string that its caller passed by
    // reference.
    Task<> LoadHistory(std::string id, int unreadCount, Lifetime&) {
        auto page = co_await GroupServerManager::Get().ListChats({id});
        // Removed before the answer is checked, so a failed request doesn't keep the player from
        // trying again at once.
        fixingCache.erase(id);
        // In a full run the reload has ended when no room is left in fixingCache, whether or not
        // this last request succeeded.
        if (FixAllCaches() && fixingCache.empty()) isReloadDue_ = false;
        if (!page || !GroupManager::TryGet()) co_return Fail("InitializeChatList : Faild : " + page.text);
        Manager().ApplyHistory(id, ChatHistoryModelGroup(id, *page), unreadCount);
        CheckInitializeWillBeCompelete(id);
    }

    /// A run in the background, while another page shows, fails quietly.
    void Fail(const std::string& logLine) {
        foundation::LogWarning(logLine);
        // A failed opening must not leave the overlay up. In a run without an overlay this does
        // nothing.
        EndOpening();
        if (createTab->CanLoad()) ui::Toast(ui::ToastKey::DataFetchError);
    }

    void EndOpening() {
        if (!loading_) return;
        // Must come before the reload: ReloadAll gives up while loading_ is set, and Operation
        // would put the reload off again.
        loading_.reset();
        if (isReloadDue_) ReloadAll().Forget();
    }

    Task<> ReloadAll() {
        co_await NextFrame();  // this may run in a callback of `dto`
        // The player may have tapped another group during that frame. The reload is then skipped,
        // but isReloadDue_ is still set, so the end of that opening starts it.
        if (!loading_) Execute({});
    }

    Ref<CreateTab_GroupsService> createTab;
    Ref<Node> groupChatArea;
    // The loader's own list, from its latest MyGroups answer. It is separate from the list that
    // the tab shows.
    std::vector<GroupData> groups_;
    std::optional<ui::Loading> loading_;  // while a tapped group is opened
    InitializeChatListDto opening_;
    bool isReloadDue_ = false;  // a reload of all rooms was asked for and hasn't ended
    Lifetime run_{this};
};

using GroupChatLoader = InitializeChatList_GroupService;

const TypeOf<GroupChatLoader> GroupChatLoader::type{
    "Features.Groups.InitializeChatList_GroupService",
    {Base<InitializeChatListComponent>(), Field("createTab", &GroupChatLoader::createTab),
     Field("groupChatArea", &GroupChatLoader::groupChatArea)}};

/// The row of a group, or of an invitation to one.
class SetupSocialTabItem_GroupService final : public SetupSocialTabItemComponent {
public:
    static const TypeOf<SetupSocialTabItem_GroupService> type;

private:
    void Setup(Lifetime& use) override {
        const SocialTabItemInfo& item = Item();
        const bool isInvitation = item.Type == socialTabItemType::GroupRequests;
        GetNode().name = fmt::format("{}_{}", EnumName(item.Type), item.Id);
        groupAvatar->sprite = GroupPicture(assets::AssetKind::GroupAvatar, item.Avatar);
        groupNameText->SetText(item.Name);
        groupCommentText->SetText(Preview(item.LastMessage));
        // Shows one less than the level in the data, and never below 0: 5 is shown as 4, and both
        // 1 and 0 as 0.
        groupLevelText->SetKey("groups.level", {ui::NumberText(std::max(0, item.Level - 1))});
        const bool isReadyToPlay = item.State == tabItemStateType::readyToPlay;
        // Invitations never show the match badge. A group shows it while a match runs or when it
        // is ready to play, and a running match decides the text.
        activeMatch->SetActive(!isInvitation && (item.ActiveMatches > 0 || isReadyToPlay));
        groupStateText->SetKey(item.ActiveMatches > 0 ? "groups.in_match" : "groups.ready_to_play");
        // Hides the label's parent, so that whatever surrounds the number disappears along with
        // it.
        unseenMessagesText->GetNode().Parent()->SetActive(item.UnreadMessages > 0);
        unseenMessagesText->SetText(ui::NumberText(item.UnreadMessages));
        acceptIgnoreRequest->GetNode().SetActive(isInvitation);
        auto* tab = GetNode().FindAbove<CreateTab_GroupsService>();
        // The id is copied into the handlers, so they answer the invitation that was bound and
        // don't read the row's item later.
        acceptIgnoreRequest->Bind(use, {tab, [tab, id = item.Id] { return tab->GroupBtn_AcceptInvitationService(id); }},
                                  {tab, [tab, id = item.Id] { return tab->GroupBtn_DeclineInvitationService(id); }});
    }

    // A chat line reads "Mia: hello", and a sticker shows a fixed word in place of its text.
    // System and LevelUp lines have no sender. A line with empty text gives an empty preview, even
    // if it is a sticker.
    static std::string Preview(const SocialTabItemInfo::ChatLine& line) {
        if (line.type == MessageType::System || line.type == MessageType::LevelUp) return line.text;
        if (line.text.empty()) return "";
        const std::string text = line.type == MessageType::Sticker ? GroupStaticTexts::Get("Sticker") : line.text;
        return line.sender + ": " + text;
    }

    // An invitation leads to the group's profile, because the player has no chat there yet. A
    // group is opened by the loader, which has to sit above the row in the node tree.
    void Open() {
        if (Item().Type == socialTabItemType::GroupRequests) return ShowGroupProfile(Item().Id);
        foundation::PlaySound(foundation::SoundType::OpenPopup);
        GetNode().FindAbove<GroupChatLoader>()->OpenGroup(Item().Id);
    }

    Ref<Image> groupAvatar;
    Ref<Label> groupNameText, groupCommentText, groupLevelText, groupStateText, unseenMessagesText;
    Ref<Node> activeMatch;
    Ref<AcceptIgnoreSocialRequestBtn> acceptIgnoreRequest;
};

using GroupRow = SetupSocialTabItem_GroupService;

const TypeOf<GroupRow> GroupRow::type{
    "Features.Groups.SetupSocialTabItem_GroupService",
    {Field("groupAvatar", &GroupRow::groupAvatar), Field("groupNameText", &GroupRow::groupNameText),
     Field("groupCommentText", &GroupRow::groupCommentText), Field("groupLevelText", &GroupRow::groupLevelText),
     Field("groupStateText", &GroupRow::groupStateText), Field("unseenMessagesText", &GroupRow::unseenMessagesText),
     Field("activeMatch", &GroupRow::activeMatch), Field("acceptIgnoreRequest", &GroupRow::acceptIgnoreRequest),
     Operation("Open", &GroupRow::Open)}};

// Turns socket events and app messages into updates, at three paces. New messages redraw the kept
// rows at most once a frame, bursts of list changes are gathered by OnceASecond, and the open
// group is fetched again after a pause. All rebuilding goes through RebuildGroupsList, which does
// nothing while the page isn't focused.
class GroupPageController final : public ui::SinglePageController {
public:
    static const TypeOf<GroupPageController> type;

    void OnCreate() override {
        Listen<OnGetChatGroup>(this, [this] { reloadGroups_.Ask(); });
        Listen<OnChatGroup>(this, [this] { reloadGroups_.Ask(); });
        Listen<SocialManagerIsReady>(this, [this] { Refresh(); });
        auto* socket = foundation::ServiceLocator::TryFind<net::SocketIOManager>();
        // Everything registered from here on depends on there being a socket service.
        if (!socket) return;
        const auto forget = [](const net::GroupEventResponse& event, const std::string& notice) {
            // The same events arrive when other members leave, and only the player's own departure
            // removes the group.
            if (event.user.id != OwnPlayerId()) return;
            // The notice comes before ForgetGroup, which closes the chat that this test looks for.
            if (OpenGroupChat() && event.GroupId() == OpenedGroupId()) ui::Toast(notice);
            ForgetGroup(event.GroupId());
        };
        using Event = net::GroupEventResponse;
        socket->OnGroupKiked.Add(this, [forget](const Event& event) { forget(event, event.message.message); });
        socket->OnMemberLeft.Add(this, [forget](const Event& event) {  // perhaps on another phone
            forget(event, Texts::Get("groups.chat.left"));
        });
        using Membership = net::GroupMembershipResponse;
        // These events share one payload type, so one handler serves them all. It is added besides
        // the handlers above, and OnMemberLeft and OnGroupKiked therefore run both.
        for (auto* news : {&socket->OnNewMember, &socket->OnMemberLeft, &socket->OnGroupKiked,
                           &socket->OnGroupLeveledUp, &socket->OnGroupPlayerDonated})
            news->AddEach(this, [this](const Event& event) {
                if (event.GroupId() == OpenedGroupId()) FollowOpenGroup();
            });
        Listen<foundation::LookAgain>(this, [this] {
            RebuildGroupsList();
            FollowOpenGroup();
        });
        socket->OnGroupInvited.Add(this, [this](const Membership&) { rebuildList_.Ask(); });
        socket->OnGroupRequestAccepted.Add(this, [](const Membership& news) { EnterGroup(news.group.id); });
        socket->OnGroupLeveledUp.Add(this, [this](const Event&) { rebuildList_.Ask(); });
        socket->OnGroupGameLobbyCreated.Add(this, [this](const net::GroupGameLobbyCreatedResponse& lobby) {
            createTab->ShowState(lobby.group.id, tabItemStateType::readyToPlay);
        });
        socket->OnGroupLobbyClosed.Add(this, [this](const net::GroupLobbyClosedResponse& lobby) {
            createTab->ShowState(lobby.group, tabItemStateType::idle);
        });
        socket->OnGroupGameStarted.Add(this, [this](const net::GroupGameStartedResponse& game) {
            createTab->ShowState(game.group.id, tabItemStateType::inGame);
        });
    }

    Task<> PrepareState() override {
        // Must be set before Refresh, because the rebuild asks CanLoad, which reads it.
        isFocused = true;
        createTab->column->Reveal();
        Refresh();
        co_return;
    }

    // The chat hides the HUD and the bar, so it can't stay open behind another page.
    Task<> OnBeforeStateChange() override {
        // Cleared before the chat closes, so a rebuild asked for on the way out finds the page
        // unfocused and is skipped.
        isFocused = false;
        if (auto* chat = OpenGroupChat()) chat->OnBack();
        co_return;
    }

    void OnBackButtonPressed() override {
        // With a chat open, back closes only the chat. The page handles the next press.
        if (auto* chat = OpenGroupChat()) return chat->OnBack();
        SinglePageController::OnBackButtonPressed();
    }

private:
    /// Its chat and popups show members, roles, the level and the wallet.
    void FollowOpenGroup() {
        // Ends the wait that the previous event began, so a burst leads to one request. Events at
        // 0, 0.4 and 0.8 seconds give a single fetch at about 1.8 seconds.
        news_.End();
        LoadOpenGroup(news_).Forget();
    }

    static Task<> LoadOpenGroup(Lifetime&) {
        constexpr double kPauseForMore = 1;
        co_await RealSeconds(kPauseForMore);
        // Checked after the pause, since the player may have closed the chat and the popups
        // meanwhile. The group's id is read this late for the same reason.
        const bool isShown = OpenGroupChat() || World::Get().Find<GroupPopup>();
        if (isShown) GroupServerManager::Get().RetrieveGroup(OpenedGroupId()).Forget();
    }

    void Refresh() {
        // Depends on the SocialManager, so Refresh also runs when SocialManagerIsReady arrives.
        downContainer->SetActive(SocialManager::TryGet() != nullptr);
        RebuildGroupsList();
    }

    Ref<CreateTab_GroupsService> createTab;
    Ref<Node> downContainer;
    Lifetime news_{this};
    OnceASecond rebuildList_{{this, [] { RebuildGroupsList(); }}};
    OnceAFrame reloadGroups_{{this, [this] { createTab->ReloadGroups(); }}};
};

const TypeOf<GroupPageController> GroupPageController::type{
    "Features.Groups.GroupPageController",
    {Base<ui::SinglePageController>(), Field("createTab", &GroupPageController::createTab),
     Field("downContainer", &GroupPageController::downContainer)}};

// A page that isn't shown builds its column when the player comes.
void RebuildGroupsList() {
    auto* tab = CreateTabComponent::Find(ui::Identifiers::CreateTab::Groups);
    if (tab && tab->CanLoad()) tab->Execute({.ForceRebuild = true});
}

void EnterGroup(int groupId) {
    // Joins the group's socket room. Unlike the page's OnCreate, this uses Find and counts on the
    // socket service being there.
    foundation::ServiceLocator::Find<net::SocketIOManager>().Emit("join_rooms", {{"rooms", Json::Array({groupId})}});
    RebuildGroupsList();
}

// Clears away what belongs to a group the player is no longer in: its room, its popups, its
// belongings and its chat. Popups are compared by the id they took in OnStart, so those of other
// groups stay open. If the group's chat is open, closing it is the last step, and otherwise the
// list is rebuilt here.
void ForgetGroup(int groupId) {
    if (GroupManager* rooms = GroupManager::TryGet()) rooms->RemoveRoom(std::to_string(groupId));
    for (GroupPopup* popup : World::Get().FindAll<GroupPopup>())
        if (popup->GroupId() == groupId) popup->Closing();
    ui::Belongings::Get().Close(OwnerKey(groupId));
    if (auto* chat = OpenGroupChat(); chat && chat->Id() == std::to_string(groupId)) return chat->OnBack();
    RebuildGroupsList();
}

}  // namespace social::groups
