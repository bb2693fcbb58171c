#include "match/flow/phases/finish_game.h"

#include "engine/view/draw_ahead.h"
#include "match/core/entry/leaving.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/texts/player_names.h"
#include "match/core/views/footers.h"
#include "match/flow/role_mappings.h"
#include "match/seats/widgets/identity_views.h"
#include "net/cache/image_load_manager.h"
#include "seasons/pass/loading/season_pass_ui_data_container_service.h"

using engine::Task;
using Sounds = match::SoundTypeAssetUniqueIdentifier;
using Banners = match::PhaseAnnouncerAssetUniqueIdentifiers;

namespace match {
namespace {

Banners BannerOf(WinnerSide winner) {
    return winner == WinnerSide::Citizen ? Banners::CitizenWin
           : winner == WinnerSide::Vavuz ? Banners::VavuzWin
                                         : Banners::IndependentWin;
}

/// A player whose role isn't told belongs to neither of the two sides.
WinnerSide TeamOf(const PlayerRoleDto& player) {
    return player.Role == RoleType::None ? WinnerSide::Independent : RoleMappings::GetSide(player.Role);
}

/// The template's own picture stays when the season's can't be loaded.
engine::Task<> ShowSeasonToken(GameResultView& result) {
    auto& images = foundation::ServiceLocator::Find<net::ImageLoadManager>();
    if (const engine::Sprite icon = co_await images.TryDownloadImageFromURL(seasons::SeasonPages().currencyImageURL))
        result.SetupSeasonPassCurrencyImage(icon);
}

}  // namespace

void FinishGamePresenter::Present(const FinishGameResponse& finish) {
    if (finish_) return;
    finish_ = finish;
    if (!model_->IsSpectator) PrepareResult();
    Finish().Forget();
}

void FinishGamePresenter::Present(const SpectatorFinishGameResponse& finish) {
    if (model_->IsSpectator) Present(FinishGameResponse{.rolePlayers = finish.rolePlayers, .side = finish.side});
}

Task<> FinishGamePresenter::Finish() {
    ClearTable();
    co_await AnnounceWinner();
    co_await RevealRoles();
    PlayCleanSheet();
    ShowContinueButton();
}

void FinishGamePresenter::ClearTable() {
    if (model_->IsGameMaster()) screen_->GetOrCreate<GameMasterFooterView>().Hide();
    timer_->ResetTimer();
    title_->SetRawTitle(engine::Texts::Get("match.result.over"));
}

Task<> FinishGamePresenter::AnnounceWinner() {
    const WinnerSide side = finish_->side;
    if (side != WinnerSide::Independent)
        sounds_->PlaySFXSound(side == WinnerSide::Citizen ? Sounds::CityWin : Sounds::VavuzWin).Forget();
    co_await announcer_->PresentPhaseAnnouncerAsync(BannerOf(side));
    screen_->Create<WinnerView>().SetWinner(side, GetText(BannerOf(side)));
}

/// One seat after another. The role takes the clan's place.
Task<> FinishGamePresenter::RevealRoles() {
    for (auto& player : finish_->rolePlayers) {
        if (!seats_->TryGetView<PlayerInfoParentView>(player.PlayerId)) continue;
        if (auto* clan = seats_->TryGetView<PlayerTagView>(player.PlayerId)) clan->GetNode().SetActive(false);
        auto& view = seats_->GetOrCreateView<RevealedRoleView>(player.PlayerId);
        view.SetRoleText(RoleMappings::GetRoleName(player.Role));
        view.SetRoleSideCosmetic(GetAsset(TeamOf(player)));
        view.medal->SetRole(player.Role);
        co_await view.playScaleUpAnimation();
    }
}

/// The narrator praises winners who have lost none of their own. Where several have one role, the first stands for all.
void FinishGamePresenter::PlayCleanSheet() {
    const WinnerSide winner = finish_->side;
    if (winner == WinnerSide::Independent) return;
    std::set<RoleType> seen{RoleType::GameMasterRoleType};
    for (auto& player : finish_->rolePlayers)
        if (TeamOf(player) == winner && seen.insert(player.Role).second && !model_->IsAlive(player.PlayerId)) return;
    sounds_->PlaySFXSound(winner == WinnerSide::Vavuz ? Sounds::VavuzCleanSheet : Sounds::CityCleanSheetWin).Forget();
}

void FinishGamePresenter::ShowContinueButton() {
    auto& button = screen_->GetOrCreate<OpenGameResultButtonView>();
    if (!model_->IsSpectator) return button.SetOnButtonClickedAction({this, &FinishGamePresenter::OpenResult});
    button.SetText("match.result.continue");
    button.SetOnButtonClickedAction([] { GoHome(); });
}

void FinishGamePresenter::OpenResult() {
    if (result_) return;
    result_ = &screen_->Create<GameResultView>();
    const WinnerSide winner = finish_->side;
    const bool won = model_->IsGameMaster() || RoleMappings::GetSide(model_->MyRole) == winner;
    result_->SetGameResultSprite(won ? GameResultAssetUniqueId::PlayerWin : GameResultAssetUniqueId::PlayerLose);
    result_->SetWinner(GetText(BannerOf(winner)));
    if (auto me = model_->Players.find(model_->MyLogicalId); me != model_->Players.end())
        result_->SetPlayerAvatar(me->second.AvatarId);

    std::array sides{WinnerSide::Citizen, WinnerSide::Vavuz};
    if (winner == WinnerSide::Vavuz) std::ranges::reverse(sides);  // the winners first
    for (WinnerSide side : sides)
        result_->AddTeam(side, side == winner, PlayersOf(side));

    const MatchRewards& rewards = finish_->playerRewards;
    const auto tokens = seasons::IsAnySeasonPassActive() ? std::optional(rewards.seasonPassToken) : std::nullopt;
    result_->SetCurrencies({.coin = rewards.coin, .cup = rewards.cups, .seasonPass = tokens, .star = rewards.star});
    if (tokens) ShowSeasonToken(*result_).Forget();
    result_->SetContinueButtonAction([] { GoHome(); });
    result_->SetTalkButtonAction({this, [this] { talk_->Join(); }});
    result_->SetTalkButtonInteractable(!talkIsOver_);
    ShowResult().Forget();
}

/// It is too much to be drawn for the first time in one frame.
Task<> FinishGamePresenter::ShowResult() {
    constexpr int kFramesToDraw = 5;
    engine::DrawAhead(result_->GetNode());
    for (int frame = 0; frame < kFramesToDraw; ++frame)
        co_await engine::NextFrame();
    if (!result_) co_return;
    result_->OpenPopup();
    result_->ShowMatchFeedback();
}

std::vector<ResultPlayer> FinishGamePresenter::PlayersOf(WinnerSide side) const {
    std::vector<ResultPlayer> players;
    for (auto& player : finish_->rolePlayers) {
        const int id = player.PlayerId;
        const auto who = model_->Players.find(id);
        if (TeamOf(player) != side || who == model_->Players.end() || id == model_->GameMasterId) continue;
        players.push_back({.name = ShownName(*model_, id),
                           .avatarId = who->second.AvatarId,
                           .roleName = RoleMappings::GetRoleName(player.Role),
                           .role = player.Role,
                           .lives = model_->IsAlive(id),
                           .own = id == model_->MyLogicalId});
    }
    return players;
}

void FinishGamePresenter::OnPostMatchWindowEnded() {
    talkIsOver_ = true;
    if (result_) result_->SetTalkButtonInteractable(false);
}

void FinishGamePresenter::GoHome() {
    MetaNavigator::NavigateToMeta();
    MatchDataCleaner::CleanMatch();
}

}  // namespace match
