/*
 * Shows how a match ended, counts up what it brought, and leads either out of the match or into
 * the chat after it. Setup fills the page and keeps the result, from which StartChat later takes
 * the finish time, the seat and the chat road. ShowTeams adds the winner and both teams. It has to
 * come after Setup, because for a cancelled match it replaces the title that Setup wrote.
 */
#include "hosted/popups/popup_match_result.h"

#include "assets/avatars/avatar_image.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "hosted/chat/popup_friendly_chat.h"
#include "match/core/assets/match_assets.h"
#include "net/cache/image_load_manager.h"
#include "seasons/pass/loading/season_pass_ui_data_container_service.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

namespace hosted {

using namespace engine;
using foundation::Raise;
using foundation::ServiceLocator;
using match::WinnerSide;
using ResultPopup = Popup_MatchResult;

namespace {

// Counts the absolute value up from zero and puts the sign in front as text, so -15 runs from -0
// to -15. Fractions are cut off, so 14.9 still shows 14. An amount of zero stays a plain 0 without
// a sign.
void CountUp(Label& label, int amount) {
    constexpr double kSeconds = 2;
    label.SetText(ui::NumberText(0));
    if (amount == 0) return;
    Tween::Number(label, 0, std::abs(amount), kSeconds, [&label, sign = amount > 0 ? "+" : "-"](double shown) {
        label.SetText(sign + ui::NumberText(std::int64_t(shown)));
    }).SetRealTime();
}

// Hides the label's whole parent unless something was earned. Trophies and coins use CountUp
// directly, so a loss of them can be seen.
void CountUpIfEarned(Label& label, int amount) {
    label.GetNode().Parent()->SetActive(amount > 0);
    CountUp(label, amount);
}

}  // namespace

const TypeOf<Popup_MatchResult> Popup_MatchResult::type{
    "Features.Hosted.Popup_MatchResult",
    {Base<MatchPopup>(), Field("avatar", &ResultPopup::avatar), Field("frame", &ResultPopup::frame),
     Field("stateText", &ResultPopup::stateText),
     Field("seasonPassCurrencyImage", &ResultPopup::seasonPassCurrencyImage),
     Field("resultTitle", &ResultPopup::resultTitle), Field("winner", &ResultPopup::winner),
     Field("trophy", &ResultPopup::trophy), Field("coin", &ResultPopup::coin), Field("star", &ResultPopup::star),
     Field("seasonPassRewardAmountText", &ResultPopup::seasonPassRewardAmountText),
     Field("rewardParentObject", &ResultPopup::rewardParentObject), Field("won", &ResultPopup::won),
     Field("lost", &ResultPopup::lost), Field("teams", &ResultPopup::teams),
     Operation("OnContinueButtonPressed", &ResultPopup::OnContinueButtonPressed),
     Operation("StartChat", &ResultPopup::StartChat)}};

void Popup_MatchResult::Setup(const MatchResult& result) {
    // A copy is kept because StartChat needs it long after the caller's reference may be gone.
    result_ = result;
    Raise(analytics::ShowMatchResultPage(), this);
    // Stores the bare flag and not isGlad. A God whose isWin is false sees the winning look, yet a
    // loss is stored.
    foundation::SetData<foundation::LastMatchResult>(result.isWin);

    const bool isGod = result.me.myRole == RoleList::God;
    // God gets the winning look for any match that wasn't cancelled, whatever isWin says. A
    // cancelled match without isWin gets the losing look for everyone.
    const bool isGlad = result.isWin || (isGod && !result.isCancelled);
    const auto look = isGlad ? match::GameResultAssetUniqueId::PlayerWin : match::GameResultAssetUniqueId::PlayerLose;
    assets::AvatarImage::SetAvatarIcon(*avatar, result.avatarId);
    frame->sprite = match::GetAsset(look).resultFrameSprite;
    stateText->sprite = match::GetAsset(look).resultTitleSprite;
    resultTitle->SetText(isGod ? Texts::Get("hosted_popups.result.over") : match::GetText(look));
    won->SetActive(isGlad);
    lost->SetActive(!isGlad);
    // This picture says won or lost, which doesn't fit a cancelled match.
    stateText->GetNode().SetActive(!result.isCancelled);

    rewardParentObject->SetActive(result.showRewards);
    ActivateTrophy(!isGod);
    CountUp(*trophy, result.trophyCount);
    CountUp(*coin, result.coinCount);
    CountUpIfEarned(*star, result.starCount);
    CountUpIfEarned(*seasonPassRewardAmountText, result.seasonPassRewardCount);
    // Without a pass reward the row is hidden, so its icon isn't downloaded.
    if (result.seasonPassRewardCount > 0)
        SetupSeasonPassCurrencyImage(seasons::SeasonPages().currencyImageURL).Forget();
}

void Popup_MatchResult::ShowTeams(std::optional<WinnerSide> winningSide,
                                  const std::vector<match::ResultPlayer>& players) {
    // The text key is built from the enum's name, so Citizen reads hosted_popups.result.Citizen.
    // Renaming a WinnerSide value needs the same change in the texts.
    winner->SetKey("hosted_popups.result." + (winningSide ? EnumName(*winningSide) : "cancelled"));
    if (!winningSide) resultTitle->SetKey("hosted_popups.result.over");
    // Both teams are built even without a winner; an empty winningSide equals neither side, so
    // neither is marked as winning. A player whose role belongs to neither side appears in no
    // team.
    for (WinnerSide side : {WinnerSide::Citizen, WinnerSide::Vavuz}) {
        auto team = players;
        std::erase_if(team, [side](auto& player) { return match::rules::SideOf(player.role) != side; });
        Templates::Build<match::ResultTeamView>(*teams).SetTeam(side, side == winningSide, team);
    }
}

// Takes the url by value, since the task may outlive the caller's string. If no image comes back,
// the present sprite stays.
Task<> Popup_MatchResult::SetupSeasonPassCurrencyImage(std::string url) {
    if (const Sprite icon = co_await ServiceLocator::Find<net::ImageLoadManager>().TryDownloadImageFromURL(url))
        seasonPassCurrencyImage->sprite = icon;
}

void Popup_MatchResult::OnContinueButtonPressed() {
    // Further presses while the scene changes do nothing, so the event is raised and the change is
    // asked for once.
    if (std::exchange(isLeaving_, true)) return;
    Raise(analytics::OnContinueButtonPressedInResultPage(), this);
    ServiceLocator::Find<foundation::SceneController>().ChangeSceneToMetaAfterGameplaySession(
        {.mustWipeMatchId = true});
}

void Popup_MatchResult::StartChat() {
    if (foundation::Popups().GetPopup<Popup_FriendlyChat>()) return;
    Raise(analytics::OnChatButtonPressedInResultPage(), this);
    foundation::LogInfo("Chat Started");
    // Time spent on this page comes off the chat: after 40 seconds here the chat opens with 40
    // already spent. Once the total is reached, a toast appears instead.
    const int spentTime = int(foundation::Utility::GetSecondDiff(result_.gameFinishTime));
    if (spentTime >= Popup_FriendlyChat::kChatTotalTime) return ui::Toast(Texts::Get("hosted_popups.result.chat_over"));
    if (auto* chat = foundation::Popups().OpenPopup<Popup_FriendlyChat>())
        chat->Setup(ChatMode::AfterMatch, spentTime, result_.me, result_.chatRoad);
}

}  // namespace hosted
