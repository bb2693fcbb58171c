/*
 * Opens a group's chat screen and joins three sources of data on it. The conversation supplies the
 * messages and outlives the screen: `Operation` takes back the one that `OnDestroy` left behind,
 * or makes a new one. The server's group data arrives through the `retrieved` event and reaches
 * the header, the leader's controls and the rows' roles in `ShowDetails`. The chat list's entry in
 * `dto.Chat` supplies the kept messages and the read counters.
 */
#include "social/groups/chat/create_chat_view_group_service.h"

#include "foundation/data/data_manager.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "ui/navigation/navigation_events.h"

namespace social::groups {

using namespace engine;
using GroupChat = CreateChatView_GroupService;

const TypeOf<CreateChatView_GroupService> CreateChatView_GroupService::type{
    "Features.Groups.CreateChatView_GroupService",
    {Base<CreateChatViewComponent>(), Field("header", &GroupChat::header), Field("chatScreen", &GroupChat::chatScreen),
     Field("AddMemberBtn", &GroupChat::AddMemberBtn), Field("matchesButton", &GroupChat::matchesButton),
     Field("lobbyNotice", &GroupChat::lobbyNotice), engine::Operation("OpenProfile", &GroupChat::OpenProfile)}};

void CreateChatView_GroupService::Operation() {
    foundation::SetData<foundation::LastOpenedGroup>(GroupId());
    // The name must be the one under which the conversation was left, so both sides build it with
    // `NameFor`.
    chat_ = chat::LeftConversations::Take<GroupConversation>(GroupConversation::NameFor(Id()));
    if (!chat_) chat_ = Make<GroupConversation>(Id());
    header->ShowAppearance(SocialCacheDto::Find(Id()).value_or(SocialCacheDto{.Avatar = dto.Chat->avatar}));
    // Subscribed before `OnUpdateLevelBar` sends the request, so that its answer can't be missed.
    GroupServerManager::Get().retrieved.Add(this, &CreateChatView_GroupService::ShowDetails);
    OnUpdateLevelBar();
    CreateChatViewComponent::Operation();

    chatScreen->List().ConfigureRows({.myText = "GroupChatMessageView", .otherText = "GroupChatMessageView"});
    chatScreen->List().ReportClicked.Add(this, [](std::string id) { ReportMessageMenu::Report(id).Forget(); });
    chatScreen->List().AvatarClicked.Add(this,
                                         [](int playerId) { chat::ProfileOpenerAdapter().OpenProfile(playerId); });
    chatScreen->InputBar().SetDonateCouponButtonVisible(false);
    chatScreen->openStickers = [] { OpenStickers(); };
    // Kept messages go into the conversation before the screen shows it. The newest page is
    // requested here only when nothing was kept.
    chat_->ShowKept(dto.Chat->messages);
    chatScreen->Show(*chat_);
    if (dto.Chat->messages.empty()) chatScreen->LoadNewest();

    foundation::Listen<ui::GoToHomeEvent>(this, [this] { OnBack(); });
    auto& lobbies = GroupLobbyHooks::Get();
    matchesButton->SetActive(lobbies.openMatches.Alive());
    lobbies.chatOpened.Raise(GroupId(), *lobbyNotice);
}

void CreateChatView_GroupService::ReadChat() {
    // The exchange empties the unseen count as it reads it, so a second call adds nothing. With 40
    // read and 3 unseen the first call gives 43, and the next one leaves 43.
    dto.Chat->ReadMessges += std::exchange(dto.Chat->notSeenMessagesCount, std::nullopt).value_or(0);
    if (GroupManager* rooms = GroupManager::TryGet()) rooms->UpdateChatListCache();
    foundation::Raise(OnGetChatGroup(), this);  // the group's row shows the number, too
}

void CreateChatView_GroupService::ShowDetails(const GroupResponse& group) {
    // The event is raised for every retrieved group, not just for this one.
    if (group.Id != GroupId()) return;
    group_ = group;
    header->Show(group);
    roomName->SetText(group.Name);
    AddMemberBtn->SetActive(group.IsLedByPlayer());
    SocialCacheDto::Of(group).Store();
    chat_->MessageActionsPresenter.CanDeleteAnyMessage = group.IsLedByPlayer();
    chatScreen->Refresh();
    chatScreen->List().RebindRows();  // with the members' roles
}

void CreateChatView_GroupService::OnSendSticker(const std::string& stickerId) {
    chatScreen->SendSticker({0, stickerId, stickerId});
}

void CreateChatView_GroupService::OnBack() {
    foundation::LogInfo("#CreateChatView_GroupService : OnBack");
    foundation::PlaySound(foundation::SoundType::ClosePopup);
    GetNode().Destroy();
    RebuildGroupsList();
}

}  // namespace social::groups
