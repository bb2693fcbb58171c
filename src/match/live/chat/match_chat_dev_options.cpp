#include "foundation/devtools/dev_options.h"
#include "match/live/chat/match_chat_presenters.h"

namespace match {
namespace {

Chat::ChatMessage SampleChatMessage(std::string content, int playerId, RoleType role) {
    return {.Message = std::move(content),
            .TimeSpan = std::chrono::minutes(3),
            .Sender = {.ProfileName = "آزمایشگر", .AvatarId = "100", .LogicalId = playerId, .RoleName = role}};
}

void ShowChat() {
    auto* presenter = MatchObjects::TryFind<MatchChatPanelPresenter>();
    if (!presenter) return foundation::LogWarning("The chat needs a running match");
    const auto message = SampleChatMessage("این یک برای تست عملکرد این بخش است", 3, RoleType::DieHardRoleType);
    const JoinedChatResponse joined{.JoinedPlayer = MatchObjects::TryFind<GameModel>()->MyLogicalId,
                                    .ChannelId = "sample",
                                    .History = {.ChatMessages = {message, message}}};
    presenter->Present(GeneralResponseModel<JoinedChatResponse>{joined});
    MatchObjects::TryFind<GameModel>()->ChatRoomId.clear();  // the real chat names its own channel later
}

void AddMessageChat(std::string content, int playerId, std::string roleType) {
    auto* presenter = MatchObjects::TryFind<MatchChatMessagePresenter>();
    if (!presenter) return foundation::LogWarning("The chat needs a running match");
    const RoleType role = engine::EnumValue<RoleType>(roleType).value_or(RoleType::None);
    presenter->AddMessage(SampleChatMessage(std::move(content), playerId, role));
}

const devtools::DevelopmentOptionsDefinition kMatchChatDevTool{
    "Vorn.MatchChatDevTool",
    {{"Match Chat", "Show Chat", ShowChat},
     {"Match Chat", "Add Message Chat", AddMessageChat, {"content", "playerId", "roleType"}}}};

}  // namespace
}  // namespace match
