/*
 * Adds to a plain chat row what only a group knows: the sender's role and a gift's picture.
 * Neither is in the message itself, so binding looks them up in the screen above the row.
 */
#include "social/groups/chat/group_chat_message_view.h"

#include "social/groups/chat/create_chat_view_group_service.h"
#include "social/groups/group_views.h"

namespace social::groups {

using namespace engine;

const TypeOf<GroupChatMessageView> GroupChatMessageView::type{
    "Features.Groups.GroupChatMessageView",
    {Base<ChatTextMessageItemVornView>(), Field("AdminText", &GroupChatMessageView::AdminText),
     Field("gift", &GroupChatMessageView::gift)}};

void GroupChatMessageView::BindContent() {
    ChatTextMessageItemVornView::BindContent();
    // Dereferenced without a check, so this row can only be used below a
    // `CreateChatView_GroupService`.
    const auto& chat = *GetNode().FindAbove<CreateChatView_GroupService>();
    const GroupRole role = chat.Group().RoleOf(item_.AuthorId);
    AdminText->SetText(role < GroupRole::Admin
                           ? ""
                           : GroupStaticTexts::Get(role == GroupRole::Owner ? "OwnerMessage" : "AdminMessage"));
    SetupMessage_DonationService(chat.Conversation().GiftOf(item_.ServerMessageId));
}

void GroupChatMessageView::SetupMessage_DonationService(const std::string& picture) {
    // Set in both directions, since a row is bound again by `RebindRows` and may have shown
    // something else.
    gift->GetNode().SetActive(!picture.empty());
    gift->sprite = picture.empty() ? Sprite() : GroupPicture(assets::AssetKind::GroupGift, picture);
    bubble->GetNode().Find<Panel>()->style = !picture.empty() ? "chat.event" : item_.IsMine ? "chat.own" : "chat.other";
}

}  // namespace social::groups
