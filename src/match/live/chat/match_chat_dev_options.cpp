/*
 * Registers two developer commands that put sample messages into the match chat without a server.
 * Both build a message with the same helper and pass it to the chat presenters: one opens the
 * panel through a joined-room response, the other adds a single message to a panel that is already
 * open.
 */
#include "foundation/devtools/dev_options.h"
#include "match/live/chat/match_chat_presenters.h"
#include "match/tools/dev_tool.h"

namespace match {
namespace {

Chat::ChatMessage SampleChatMessage(std::string content, int playerId, RoleType role) {
    return {.Message = std::move(content),
            .TimeSpan = std::chrono::minutes(3),
            .Sender = {.ProfileName = "آزمایشگر", .AvatarId = "100", .LogicalId = playerId, .RoleName = role}};
}

void ShowChat() {
    auto& model = DevTool::Running<GameModel>();
    const auto message = SampleChatMessage("این یک برای تست عملکرد این بخش است", 3, RoleType::DieHardRoleType);
    // Present fills an empty ChatRoomId from the response, so without this copy later messages
    // would go to the channel "sample".
    const std::string realChannel = model.ChatRoomId;
    // Present ignores a response whose JoinedPlayer isn't the own id.
    const JoinedChatResponse joined{
        .JoinedPlayer = model.MyLogicalId, .ChannelId = "sample", .History = {.ChatMessages = {message, message}}};
    DevTool::Running<MatchChatPanelPresenter>().Present(GeneralResponseModel<JoinedChatResponse>{joined});
    model.ChatRoomId = realChannel;
}

void AddMessageChat(std::string content, int playerId, std::string roleType) {
    const auto message = SampleChatMessage(std::move(content), playerId, DevTool::Role(roleType));
    DevTool::Running<MatchChatMessagePresenter>().AddMessage(message);
}

const devtools::DevelopmentOptionsDefinition kMatchChatDevTool{
    "Vorn.MatchChatDevTool",
    {{"Match Chat", "Show Chat", ShowChat},
     {"Match Chat", "Add Message Chat", AddMessageChat, {"content", "playerId", "roleType"}}}};

}  // namespace
}  // namespace match
