#include "match/flow/phases/finish_game.h"

#include "assets/avatars/avatar_image.h"
#include "match/core/entry/leaving.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/views/footers.h"
#include "match/flow/role_mappings.h"
#include "match/transport/contract/session.h"

using engine::Task;
using Sounds = match::SoundTypeAssetUniqueIdentifier;
using Banners = match::PhaseAnnouncerAssetUniqueIdentifiers;

namespace match {
namespace {

Banners BannerOf(WinnerSide winner) {
    return winner == WinnerSide::Citizen ? Banners::CitizenWin : winner == WinnerSide::Vavuz ? Banners::VavuzWin : Banners::IndependentWin;
}

void ShowRole(RevealedRoleView& view, RoleType role) {
    view.SetRoleText(RoleMappings::GetRoleName(role));
    view.SetRoleSideCosmetic(GetAsset(RoleMappings::GetSide(role)));
}

}  // namespace

void FinishGamePresenter::Present(const SpectatorFinishGameResponse& finish) {
    if (!model_->IsSpectator) return;
    FinishGameResponse same;
    same.rolePlayers = finish.rolePlayers;
    same.side = finish.side;
    Present(same);
}

Task<> FinishGamePresenter::Finish(FinishGameResponse finish) {
    started_ = true;
    finish_ = finish;
    if (model_->IsGameMaster()) screen_->GetOrCreate<GameMasterFooterView>().Hide();
    cleaner_->CleanState<InGameShopState>();
    cleaner_->CleanState<PlayerExitState>();
    cleaner_->CleanState<DaySpeakingState>();  // what the last phase has left at the seats, where the roles come now
    cleaner_->CleanState<VotingTurnState>();
    cleaner_->CleanState<VoteResultAnnouncementState>();
    co_await AnnounceWinner(finish.side);
    co_await RevealRoles(finish.rolePlayers);
    PlayCleanSheet(finish);
    auto& button = screen_->GetOrCreate<OpenGameResultButtonView>();
    if (model_->IsSpectator) button.SetOnButtonClickedAction([] { GoHome(); });
    else button.SetOnButtonClickedAction({this, &FinishGamePresenter::OpenResult});
}

Task<> FinishGamePresenter::AnnounceWinner(WinnerSide side) {
    if (side != WinnerSide::Independent) sounds_->PlaySFXSound(side == WinnerSide::Citizen ? Sounds::CityWin : Sounds::VavuzWin).Forget();
    return announcer_->PresentPhaseAnnouncerAsync(BannerOf(side));
}

/// One seat after another.
Task<> FinishGamePresenter::RevealRoles(std::vector<PlayerRoleDto> players) {
    for (auto& player : players) {
        if (player.Role == RoleType::None || !seats_->TryGetView<PlayerInfoParentView>(player.PlayerId)) continue;
        auto& role = seats_->GetOrCreateView<RevealedRoleView>(player.PlayerId);
        ShowRole(role, player.Role);
        co_await role.playScaleUpAnimation();
    }
}

/// The narrator praises winners who have lost none of their own. Of the plain roles, the first player stands for all.
void FinishGamePresenter::PlayCleanSheet(const FinishGameResponse& finish) {
    std::set<RoleType> seen;
    for (auto& player : finish.rolePlayers) {
        if (player.Role == RoleType::None || player.Role == RoleType::GameMasterRoleType || RoleMappings::GetSide(player.Role) != finish.side) continue;
        if (seen.insert(player.Role).second && !model_->IsAlive(player.PlayerId)) return;
    }
    if (finish.side != WinnerSide::Independent)
        sounds_->PlaySFXSound(finish.side == WinnerSide::Vavuz ? Sounds::VavuzCleanSheet : Sounds::CityCleanSheetWin).Forget();
}

void FinishGamePresenter::OpenResult() {
    if (result_) return;
    result_ = &screen_->Create<GameResultView>();
    const bool won = model_->IsGameMaster() || RoleMappings::GetSide(model_->MyRole) == finish_.side;
    result_->SetGameResultSprite(won ? GameResultAssetUniqueId::PlayerWin : GameResultAssetUniqueId::PlayerLose);
    result_->SetWinner(GetText(BannerOf(finish_.side)));
    const MatchRewards& rewards = finish_.playerRewards;
    result_->SetCurrencies({.coin = rewards.coin, .cup = rewards.cups, .seasonPass = rewards.seasonPassToken, .star = rewards.star});
    result_->SetContinueButtonAction([] { GoHome(); });
    result_->SetTalkButtonAction({this, [this] { server_->SendGeneralRequest(JoinToChatRoomRequest()); }});
    result_->SetTalkButtonInteractable(!talk_is_over_);
    if (auto me = model_->Players.find(model_->MyLogicalId); me != model_->Players.end()) result_->SetPlayerAvatar(me->second.AvatarId);
    ShowPlayers(*result_).Forget();
    result_->OpenPopup();
    result_->ShowMatchFeedback();
}

/// The winners first; who didn't see the end is grey.
Task<> FinishGamePresenter::ShowPlayers(GameResultView& result) {
    std::vector<PlayerRoleDto> players = finish_.rolePlayers;
    std::ranges::stable_partition(players, [&](auto& player) { return RoleMappings::GetSide(player.Role) == finish_.side; });
    std::vector<engine::Ref<RevealedRoleView>> roles;
    for (auto& player : players) {
        auto who = model_->Players.find(player.PlayerId);
        if (who == model_->Players.end() || player.PlayerId == model_->GameMasterId) continue;
        auto& view = result.AddPlayer();
        assets::AvatarImage::SetAvatarIcon(*view.portrait, who->second.AvatarId);
        view.portrait->grey = model_->IsAlive(player.PlayerId) ? 0 : 1;
        view.playerName->SetText(who->second.Name);
        ShowRole(*view.role, player.Role);
        roles.push_back(view.role);
    }
    co_await engine::Seconds(0.3);
    for (auto& role : roles) {
        role->playScaleUpAnimation().Forget();
        co_await engine::Seconds(0.08);
    }
}

void FinishGamePresenter::OnPostMatchWindowEnded() {
    talk_is_over_ = true;
    if (result_) result_->SetTalkButtonInteractable(false);
}

void FinishGamePresenter::GoHome() {
    MetaNavigator::NavigateToMeta();
    MatchDataCleaner::CleanMatch();
}

}  // namespace match
