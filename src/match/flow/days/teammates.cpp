#include "match/flow/days/teammates.h"

#include "match/core/model/gameplay_states.h"
#include "match/core/texts/player_names.h"
#include "match/flow/role_mappings.h"
#include "match/seats/widgets/identity_views.h"

namespace match {

void TeammatesIntroductionNightPresenter::Present(const GeneralResponseModel<IntroNightVisiblePlayersResponse>& intro) {
    Introduce(intro.response.visiblePlayers);
    NameMates(intro.response.visiblePlayers);
    sounds_->PlayMultipleSound({SoundTypeAssetUniqueIdentifier::WakeupVavuz}).Forget();
}

void TeammatesIntroductionNightPresenter::Introduce(const std::vector<PlayerRoleDto>& players) {
    if (model_->MyTeammates.empty()) model_->MyTeammates = players;
    for (auto& player : players)
        MarkSeat(player.PlayerId, player.Role);
    if (!model_->IsSpectator) MarkSeat(model_->MyLogicalId, model_->MyRole);
}

void TeammatesIntroductionNightPresenter::NameMates(const std::vector<PlayerRoleDto>& players) {
    if (model_->IsSpectator || !RoleMappings::IsVavuz(model_->MyRole)) return;
    TableNotice notice{.Title = engine::Texts::Get("match_roles.mates")};
    for (auto& mate : players) {
        if (mate.PlayerId == model_->MyLogicalId || !model_->Players.contains(mate.PlayerId)) continue;
        if (!notice.Players.empty()) notice.Text += "\n";
        notice.Text += ShownName(*model_, mate.PlayerId) + ": " + RoleMappings::GetRoleName(mate.Role);
        notice.Players.push_back(mate.PlayerId);
    }
    if (!notice.Players.empty()) cleaner_->RegisterViewToGetClean<HideRoleCosmeticViewsState>(notices_->Show(notice));
}

/// The number and the name stay red for the rest of the match, the hat goes with the night.
void TeammatesIntroductionNightPresenter::MarkSeat(int player, RoleType role) {
    if (!hats_->Show(player, role)) return;
    seats_->GetView<PlayerNumberView>(player).SetPlayerNumberIconAsVavuz();
    seats_->GetView<PlayerNameView>(player).SetPlayerNameBackgroundAsVavuz();
}

bool VavuzHats::Show(int player, RoleType role) {
    if (!RoleMappings::IsVavuz(role) || !model_->Players.contains(player)) return false;
    auto& hat = seats_->GetOrCreateView<PlayerRoleCosmeticView>(player);
    cleaner_->RegisterViewToGetClean<HideRoleCosmeticViewsState>(hat);
    if (role == RoleType::GodFatherRoleType)
        hat.SetPlayerRoleCosmeticAsGodFather();
    else if (role == RoleType::DoctorLecterRoleType)
        hat.SetPlayerRoleCosmeticAsDoctorLecter();
    else
        hat.SetPlayerRoleCosmeticAsNormalVavuz();
    return true;
}

}  // namespace match
