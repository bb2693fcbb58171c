/*
 * Two tables of development options for driving the match's seats by hand. Each row gives a group,
 * a label, a callable and the names of its arguments. The first table passes its calls on to
 * AvatarChangerTool. The second finds running presenters, menus and view factories through
 * DevTool::Running and shows or hides things at the seat with the given logicalId.
 */
#include "foundation/devtools/dev_options.h"
#include "match/core/views/seat_forms.h"
#include "match/seats/menu/seat_menu.h"
#include "match/seats/tools/avatar_changer_tool.h"
#include "match/seats/widgets/action_views.h"
#include "match/seats/widgets/bomb_view.h"
#include "match/seats/widgets/item_views.h"
#include "match/tools/dev_tool.h"

namespace match {
namespace {

using Tool = AvatarChangerTool;
constexpr auto kGroup = "Match Seats";

// Non-static members of the tool are wrapped in lambdas, so Tool::Get() runs when an option is
// used and not while this table is built at start-up. Static ones go in directly. The argument
// names follow the order of the parameters, so change both together.
const devtools::DevelopmentOptionsDefinition kAvatarChangerOptions{
    "Vorn.AvatarChangerTool",
    {
        {kGroup, "StartGame", [] { Tool::Get().StartGame(); }},
        {kGroup, "RejoinStartGame", [] { Tool::Get().RejoinStartGame(); }},
        {kGroup,
         "StartGameWithMaster",
         [](int id, int isMe) { Tool::Get().StartGameWithMaster(id, isMe); },
         {"gameMasterId", "amIGameMaster"}},
        {kGroup, "RejoinStartGameWithMaster", [] { Tool::Get().RejoinStartGameWithMaster(); }},
        {kGroup, "SetAvatar", [](int id, int avatar) { Tool::Get().SetAvatar(id, avatar); }, {"playerId", "avatarId"}},
        {kGroup,
         "ChangePlayerName",
         [](int id, std::string name) { Tool::Get().ChangePlayerName(id, name); },
         {"playerId", "playerName"}},
        {kGroup, "ShowPlayerSpeaking", Tool::ShowPlayerSpeaking, {"current"}},
        {kGroup, "ShowNormalDayPlayerSpeaking", Tool::ShowNormalDayPlayerSpeaking, {"current"}},
        {kGroup, "ShowNormalDayPlayerSpeakingWithNext", Tool::ShowNormalDayPlayerSpeakingWithNext, {"current", "next"}},
        {kGroup, "GameMasterSpeaking", Tool::GameMasterSpeaking, {"gameMasterId"}},
        {kGroup,
         "ShowChallengeIfAvailable",
         [](int is) { Tool::ShowChallengeIfAvailable(is); },
         {"isChallengeAvailable"}},
        {kGroup, "ShowChallengeRequestIcon", Tool::ShowChallengeRequestIcon, {"current"}},
        {kGroup, "ShowAcceptedChallengeRequest", Tool::ShowAcceptedChallengeRequest, {"current"}},
        {kGroup,
         "InGameShopPurchase",
         [](int succeeded, std::string item) { Tool::InGameShopPurchase(succeeded, item); },
         {"isPurchasedSucceed", "itemIdentifier"}},
    }};

// Forget lets the task run on by itself; the option returns without waiting for it.
void ShowInGameProfile(int logicalId) { DevTool::Running<InGameProfilePresenter>().Present(logicalId).Forget(); }
void ShowReport(int logicalId) { DevTool::Running<InGameReportPresenter>().Present(logicalId).Forget(); }
void ShowSmallMenu(int logicalId) {
    DevTool::Running<SeatMenu>().ShowBubbleOption(logicalId, InGameBubbleOptionPopupView::type);
}

// Views that no match shows by itself.

template <class V> V& ViewAt(int logicalId) {
    // Creates the view if the seat has none yet, so an option also works at a seat where such a
    // view has never been shown.
    return DevTool::Running<PlayerInfoVornViewFactory>().GetOrCreateView<V>(logicalId);
}
void ShowBomb(int logicalId, int isShown) {
    auto& bomb = ViewAt<BombAttachedToPlayerView>(logicalId);
    // The flag arrives as an int, and every value but 0 shows the bomb.
    if (isShown)
        bomb.Show();
    else
        bomb.Hide();
}
/// Closes with a tap.
void ShowMenuButton(int logicalId, std::string text) {
    auto& button = ViewAt<PlayerContextMenuButtonView>(logicalId);
    button.SetButtonText(text);
    // The view goes along with the lambda because the lambda holds it by reference. Setting the
    // action replaces the earlier one, so using the option twice still leaves a single handler.
    button.SetButtonOnClickAction({&button, [&button] { button.Hide(); }});
    button.Show();
}
// Uses GetView, not GetOrCreateView: it asks for a chair that is already there. The task is handed
// back to the caller instead of being forgotten.
engine::Task<> HideChair(int logicalId) {
    return DevTool::Running<PlayerChairVornViewFactory>().GetView<DecorativeChairView>(logicalId).HideWithAnimation();
}

const devtools::DevelopmentOptionsDefinition kSeatMenuOptions{
    "Vorn.SeatMenuDevTool",
    {
        {kGroup, "ShowInGameProfile", ShowInGameProfile, {"logicalId"}},
        {kGroup, "ShowReport", ShowReport, {"logicalId"}},
        {kGroup, "Show Small Menu", ShowSmallMenu, {"logicalId"}},
        {kGroup, "Use Second Forms", [](int are) { SeatForms::Get().useSecondForms = are != 0; }, {"areUsed"}},
        {kGroup, "Show Bomb", ShowBomb, {"logicalId", "isShown"}},
        {kGroup, "Show Menu Button", ShowMenuButton, {"logicalId", "text"}},
        {kGroup, "Hide Chair", HideChair, {"logicalId"}},
    }};

}  // namespace
}  // namespace match
