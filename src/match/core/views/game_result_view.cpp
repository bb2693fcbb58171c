/*
 * Fills the views that tell how a match ended: the role revealed at a seat, the winner on the
 * table, and the result popup with its teams and amounts. The type tables bind each class's
 * references to names, and the setters follow those references without checking them.
 * GameResultView::AddTeam builds a ResultTeamView, which builds one ResultPlayerView per player
 * and hands the side's colour down to it. The pictures of a side or a result come from its asset,
 * so callers pass just the enum value.
 */
#include "match/core/views/game_result_view.h"

#include "assets/avatars/avatar_image.h"
#include "engine/draw/prepared_pictures.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "match/core/assets/asset_table.h"
#include "match/core/texts/locale_provider.h"
#include "matchside/feedback/match_feedback_star_row_view.h"
#include "ui/util/first_frames.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::Data;

namespace match {

// A template addresses a reference by the name given here, so a reference added to the class needs
// its entry too.
const TypeOf<RevealedRoleView> RevealedRoleView::type{
    "Vorn.RevealedRoleView",
    {Base<VornView>(), Field("content", &RevealedRoleView::content),
     Field("playerRoleText", &RevealedRoleView::playerRoleText), Field("boarder", &RevealedRoleView::boarder),
     Field("medal", &RevealedRoleView::medal)}};
const TypeOf<WinnerView> WinnerView::type{"Vorn.WinnerView",
                                          {Base<VornView>(), Field("rays", &WinnerView::rays),
                                           Field("emblem", &WinnerView::emblem), Field("title", &WinnerView::title)}};
const TypeOf<OpenGameResultButtonView> OpenGameResultButtonView::type{
    "Vorn.OpenGameResultButtonView",
    {Base<VornView>(), Field("button", &OpenGameResultButtonView::button),
     Field("text", &OpenGameResultButtonView::text)}};
const TypeOf<ResultPlayerView> ResultPlayerView::type{
    "Vorn.ResultPlayerView",
    {Base<VornView>(), Field("portrait", &ResultPlayerView::portrait),
     Field("playerName", &ResultPlayerView::playerName), Field("medal", &ResultPlayerView::medal),
     Field("roleName", &ResultPlayerView::roleName)}};
const TypeOf<ResultTeamView> ResultTeamView::type{
    "Vorn.ResultTeamView",
    {Base<VornView>(), Field("emblem", &ResultTeamView::emblem), Field("sideName", &ResultTeamView::sideName),
     Field("winnerBadge", &ResultTeamView::winnerBadge)}};
const TypeOf<GameResultView> GameResultView::type{
    "Vorn.GameResultView",
    {Base<PopupView>(), Field("continueButton", &GameResultView::continueButton),
     Field("talkButton", &GameResultView::talkButton), Field("resultTitle", &GameResultView::resultTitle),
     Field("winner", &GameResultView::winner), Field("won", &GameResultView::won), Field("lost", &GameResultView::lost),
     Field("teams", &GameResultView::teams), Field("resultTitleSprite", &GameResultView::resultTitleSprite),
     Field("resultFrameSprite", &GameResultView::resultFrameSprite), Field("avatarImage", &GameResultView::avatarImage),
     Field("seasonPassImage", &GameResultView::seasonPassImage), Field("coinCurrency", &GameResultView::coinCurrency),
     Field("cupCurrency", &GameResultView::cupCurrency),
     Field("seasonPassCurrency", &GameResultView::seasonPassCurrency),
     Field("starCurrency", &GameResultView::starCurrency),
     Field("matchFeedbackRow", &GameResultView::matchFeedbackRow)}};

void PrepareResult() {
    std::vector<std::string> pictures;
    // Takes the whole group of roles, and below every result, so nothing about the match that was
    // played has to be known here.
    for (auto& [role, look] : AssetTable::Group("RoleType").Members())
        pictures.push_back(look["icon"].String());
    for (auto& [result, look] : AssetTable::Group("GameResultAssetUniqueId").Members())
        for (const char* part : {"title", "frame"})
            pictures.push_back(look[part].String());
    engine::PreparePictures(pictures);
    ui::PreparePicturesOf("GameResultView");
}

// Not a coroutine itself: the content is switched on and shrunk to nothing during the call, and
// the returned task ends with the tween. OutBack runs a little past full size before it settles.
Task<> RevealedRoleView::playScaleUpAnimation() {
    content->SetActive(true);
    content->rect.scale = {0, 0};
    return Tween::Scale(*content, {1, 1}, 0.3).SetEase(Ease::OutBack).Finished();
}

void WinnerView::SetWinner(WinnerSide side, const std::string& text) {
    rays->color = GetAsset(side).color;
    emblem->sprite = GetAsset(side).emblem;
    title->SetText(text);
}

void OpenGameResultButtonView::SetOnButtonClickedAction(Callback<void()> action) {
    button->SetClick(this, std::move(action));
}

void ResultPlayerView::SetPlayer(const ResultPlayer& player, Color side) {
    assets::AvatarImage::SetAvatarIcon(*portrait, player.avatarId);
    portrait->grey = player.lives ? 0 : 1;
    // Gold marks the player's own row. Nothing here sets the colours back, which suits rows that
    // are built afresh for each player.
    if (player.own) portrait->ring = playerName->color = Color::Hex(0xFFD95A);
    playerName->SetText(player.name);
    roleName->SetText(player.roleName);
    roleName->color = side;
    medal->SetRole(player.role);
}

void ResultTeamView::SetTeam(WinnerSide side, bool won, const std::vector<ResultPlayer>& players) {
    auto& look = GetAsset(side);
    emblem->sprite = look.emblem;
    // The text's key ends in the enum's name, so a new or renamed side needs a text under the
    // matching key.
    sideName->SetText(Texts::Get("match.result.sides." + EnumName(side)));
    sideName->color = look.color;
    winnerBadge->SetActive(won);
    // Rows are appended in the order given. A second call on the same view would add its players
    // again below the first ones.
    for (auto& player : players)
        Templates::Build<ResultPlayerView>(GetNode()).SetPlayer(player, look.color);
}

void GameResultView::SetCurrencies(const GameReward& reward) {
    const auto count = [](Label& label, std::optional<int> amount, bool plusZero) {
        // Hides the label's parent, not just the label, so whatever stands beside the number goes
        // with it.
        label.GetNode().Parent()->SetActive(amount.has_value());
        if (!amount) return;
        // Runs on after this function has returned, so it holds its own copies of the flags. The
        // sign of the final amount is kept because the count passes through 0: a cup amount of 5
        // starts at "+0", one of -5 starts without the plus, and coins show a plus only once they
        // are above 0.
        const auto show = [&label, plusZero, loss = *amount < 0](double now) {
            // The tween yields fractions; rounding to the nearest makes 2.6 show as 3.
            const std::int64_t shown = std::llround(now);
            label.SetText((shown > 0 || (plusZero && !loss) ? "+" : "") + ui::NumberText(shown));
        };
        // A loss is tinted from the start; zero and gains are white.
        label.color = Color::Hex(*amount < 0 ? 0xFF9DB2 : 0xFFFFFF);
        show(0);
        // Ends a count still running from an earlier call, or two tweens would write to the same
        // label in turn.
        Tween::Kill(label);
        Tween::Number(label, 0, *amount, 3, show).SetEase(Ease::OutCubic);
    };
    count(*coinCurrency, reward.coin, false);
    count(*cupCurrency, reward.cup, true);
    count(*seasonPassCurrency, reward.seasonPass, true);
    count(*starCurrency, reward.star, true);
}

void GameResultView::SetGameResultSprite(GameResultAssetUniqueId result) {
    auto& asset = GetAsset(result);
    resultTitleSprite->sprite = asset.resultTitleSprite;
    resultFrameSprite->sprite = asset.resultFrameSprite;
    resultTitle->SetText(GetText(result));
    // Any result other than these two leaves both nodes off.
    won->SetActive(result == GameResultAssetUniqueId::PlayerWin);
    lost->SetActive(result == GameResultAssetUniqueId::PlayerLose);
    // Setting the result counts as the player having seen it, so this is reported at each call,
    // whether or not the popup is open yet.
    ReportResultSeen();
}

void GameResultView::ReportResultSeen() {
    analytics::FirstGames::OnResultShown(this);
    analytics::FtueFunnel::OnResultSeen(Data<foundation::RiziMatchId>());
}

// Teams stand in the order of the calls, and each call adds one more.
void GameResultView::AddTeam(WinnerSide side, bool hasWon, const std::vector<ResultPlayer>& players) {
    Templates::Build<ResultTeamView>(*teams).SetTeam(side, hasWon, players);
}

void GameResultView::SetTalkButtonAction(Callback<void()> action) { talkButton->SetClick(this, std::move(action)); }

void GameResultView::SetContinueButtonAction(Callback<void()> action) {
    continueButton->SetClick(this, std::move(action));
}
void GameResultView::SetPlayerAvatar(const std::string& avatarId) {
    assets::AvatarImage::SetAvatarIcon(*avatarImage, avatarId);
}

void GameResultView::ShowMatchFeedback() {
    // Hidden first, so that both early returns leave no empty row behind. Nothing further down in
    // this method switches it on again.
    matchFeedbackRow->SetActive(false);
    const std::string matchId = Data<foundation::RiziMatchId>();
    // Without a match id there is nothing to attach the feedback to.
    if (engine::IsBlank(matchId) || LocaleProvider::IsForeignLanguage()) return;
    Guarded("[MatchFeedback] not shown",
            [&] { matchFeedbackRow->Find<matchside::MatchFeedbackStarRowView>()->Offer(matchId); });
}

}  // namespace match
