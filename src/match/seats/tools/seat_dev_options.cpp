#include "foundation/devtools/dev_options.h"
#include "match/seats/menu/seat_menu.h"
#include "match/seats/tools/avatar_changer_tool.h"
#include "match/tools/dev_tool.h"

namespace match {
namespace {

using Tool = AvatarChangerTool;
constexpr auto kGroup = "Match Seats";

const devtools::DevelopmentOptionsDefinition kAvatarChangerOptions{
    "Vorn.AvatarChangerTool",
    {
        {kGroup, "Start Game", [] { Tool::Get().StartGame(); }},
        {kGroup, "Rejoin Start Game", [] { Tool::Get().RejoinStartGame(); }},
        {kGroup,
         "Start Game With Master",
         [](int id, int isMe) { Tool::Get().StartGameWithMaster(id, isMe); },
         {"gameMasterId", "amIGameMaster"}},
        {kGroup, "Rejoin Start Game With Master", [] { Tool::Get().RejoinStartGameWithMaster(); }},
        {kGroup, "Set Avatar", [](int id, int avatar) { Tool::Get().SetAvatar(id, avatar); }, {"playerId", "avatarId"}},
        {kGroup,
         "Change Player Name",
         [](int id, std::string name) { Tool::Get().ChangePlayerName(id, name); },
         {"playerId", "playerName"}},
        {kGroup, "Blind Day Speaking", Tool::ShowPlayerSpeaking, {"current"}},
        {kGroup, "Day Speaking", Tool::ShowNormalDayPlayerSpeaking, {"current"}},
        {kGroup, "Day Speaking With Next", Tool::ShowNormalDayPlayerSpeakingWithNext, {"current", "next"}},
        {kGroup, "Game Master Speaking", Tool::GameMasterSpeaking, {"gameMasterId"}},
        {kGroup, "Offer Challenge", [](int is) { Tool::ShowChallengeIfAvailable(is); }, {"isChallengeAvailable"}},
        {kGroup, "Request Challenge", Tool::ShowChallengeRequestIcon, {"current"}},
        {kGroup, "Accept Challenge", Tool::ShowAcceptedChallengeRequest, {"current"}},
        {kGroup,
         "Shop Purchase",
         [](int succeeded, std::string item) { Tool::InGameShopPurchase(succeeded, item); },
         {"isPurchasedSucceed", "itemIdentifier"}},
    }};

void ShowInGameProfile(int logicalId) { DevTool::Running<InGameProfilePresenter>().Present(logicalId).Forget(); }
void ShowReport(int logicalId) { DevTool::Running<InGameReportPresenter>().Present(logicalId).Forget(); }
void ShowSmallMenu(int logicalId) {
    DevTool::Running<SeatMenu>().ShowBubbleOption(logicalId, InGameBubbleOptionPopupView::type);
}

const devtools::DevelopmentOptionsDefinition kSeatMenuOptions{
    "Vorn.SeatMenuDevTool",
    {
        {kGroup, "Show Profile", ShowInGameProfile, {"logicalId"}},
        {kGroup, "Show Report", ShowReport, {"logicalId"}},
        {kGroup, "Show Small Menu", ShowSmallMenu, {"logicalId"}},
    }};

}  // namespace
}  // namespace match
