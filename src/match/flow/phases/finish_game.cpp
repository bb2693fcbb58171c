#include "match/flow/phases/finish_game.h"

#include "match/core/entry/leaving.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/views/footers.h"
#include "match/flow/role_mappings.h"
#include "match/transport/contract/session.h"

using engine::Task;
using Sounds = match::SoundTypeAssetUniqueIdentifier;
using Banners = match::PhaseAnnouncerAssetUniqueIdentifiers;

namespace match {

void FinishGamePresenter::Present(const SpectatorFinishGameResponse& finish) {
    if (!model_->IsSpectator) return;
    FinishGameResponse same;
    same.rolePlayers = finish.rolePlayers;
    same.side = finish.side;
    Present(same);
}

Task<> FinishGamePresenter::Finish(FinishGameResponse finish) {
    started_ = true;
    winner_ = finish.side;
    rewards_ = finish.playerRewards;
    if (model_->IsGameMaster()) screen_->GetOrCreate<GameMasterFooterView>().Hide();
    cleaner_->CleanState<InGameShopState>();
    cleaner_->CleanState<PlayerExitState>();
    co_await AnnounceWinner(finish.side);
    co_await RevealRoles(finish.rolePlayers);
    PlayCleanSheet(finish);
    auto& button = screen_->GetOrCreate<OpenGameResultButtonView>();
    if (model_->IsSpectator) button.SetOnButtonClickedAction([] { GoHome(); });
    else button.SetOnButtonClickedAction({this, &FinishGamePresenter::OpenResult});
}

Task<> FinishGamePresenter::AnnounceWinner(WinnerSide side) {
    if (side != WinnerSide::Independent) sounds_->PlaySFXSound(side == WinnerSide::Citizen ? Sounds::CityWin : Sounds::VavuzWin).Forget();
    return announcer_->PresentPhaseAnnouncerAsync(side == WinnerSide::Citizen ? Banners::CitizenWin : side == WinnerSide::Vavuz ? Banners::VavuzWin : Banners::IndependentWin);
}

/// One seat after another.
Task<> FinishGamePresenter::RevealRoles(std::vector<PlayerRoleDto> players) {
    for (auto& player : players) {
        if (player.Role == RoleType::None || !seats_->TryGetView<PlayerInfoParentView>(player.PlayerId)) continue;
        auto& role = seats_->GetOrCreateView<RevealedRoleView>(player.PlayerId);
        role.SetRoleText(RoleMappings::GetRoleName(player.Role));
        role.SetRoleSideCosmetic(GetAsset(RoleMappings::GetSide(player.Role)));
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
    const bool won = model_->IsGameMaster() || RoleMappings::GetSide(model_->MyRole) == winner_;
    result_->SetGameResultSprite(won ? GameResultAssetUniqueId::PlayerWin : GameResultAssetUniqueId::PlayerLose);
    result_->SetCurrencies({.coin = rewards_.coin, .cup = rewards_.cups, .seasonPass = rewards_.seasonPassToken, .star = rewards_.star});
    result_->SetContinueButtonAction([] { GoHome(); });
    result_->SetTalkButtonAction({this, [this] { server_->SendGeneralRequest(JoinToChatRoomRequest()); }});
    result_->SetTalkButtonInteractable(!talk_is_over_);
    if (auto me = model_->Players.find(model_->MyLogicalId); me != model_->Players.end()) result_->SetPlayerAvatar(me->second.AvatarId);
    result_->OpenPopup();
    result_->ShowMatchFeedback();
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
