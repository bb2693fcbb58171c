/*
 * Fills one row of a ranking and answers a tap on it. The row data is either read from a server
 * entry, which AfterRead completes, or made by Own for the signed-in player. Setup writes the
 * score and the reward itself, hands name, avatar and clan tag on as a UserModel, and lets
 * SetRankIcon choose between medal and number. It also keeps the user id, by which a later tap
 * decides whose profile to open.
 */
#include "account/ranking/leaderboard_single_row_controller.h"

#include "account/lookup/show_profile_requested.h"
#include "account/user/user_model_container.h"
#include "account/user/user_presenters.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/feature_switches.h"
#include "ui/navigation/meta_hud_controller.h"
#include "ui/util/number_text.h"

using namespace engine;
using namespace foundation;

namespace account {

using RankingRow = LeaderboardSingleRowController;
// A template may lack rewardAmount, which is why Setup checks it before use.
const TypeOf<LeaderboardSingleRowController> LeaderboardSingleRowController::type{
    "Features.LayerThree.Leaderboard.LeaderboardSingleRowController",
    {Field("cupAmount", &RankingRow::cupAmount), Optional("rewardAmount", &RankingRow::rewardAmount),
     Field("rankText", &RankingRow::rankText), Field("medalIcon", &RankingRow::medalIcon),
     Field("medalRank", &RankingRow::medalRank), Field("rankIcons", &RankingRow::rankIcons),
     Field("notFromChatView", &RankingRow::notFromChatView),
     Operation("OnLeaderboardClick", &RankingRow::OnLeaderboardClick)}};

void LeaderboardRowData::AfterRead(const Json& from) {
    // The theme is not among the FIELDS, so it is taken from the raw entry here.
    profileTheme = ProfileThemeReader::ReadThemeNameFrom(from);
    auto* clans = ServiceLocator::TryFind<ClanActivationService>();
    // With the clan gone, CreateUserAttributes leaves the tag out.
    if (!clans || !clans->IsActive()) ClanDigstedDto.reset();
}

LeaderboardRowData LeaderboardRowData::Own(int rank, int score) {
    // kOwnRow stands in for the real id, and OnLeaderboardClick knows it. The reward stays 0,
    // which hides its line.
    return {.userId = kOwnRow,
            .rank = rank,
            .cupAmount = score,
            .avatarId = Data<AvatarID>(),
            .profileName = Data<ProfileName>(),
            .profileTheme = LeaderboardProfileTheme::ResolveMine()};
}

std::string LeaderboardProfileTheme::ResolveMine() {
    auto* user = ServiceLocator::TryFind<UserModelContainer>();
    if (!user) return "";
    const auto& profile = user->User().profile;
    return profile && profile->isNameThemeVisible ? profile->theme : "";
}

void LeaderboardSingleRowController::Setup(const LeaderboardRowData& row) {
    // The tap pause starts afresh only when the row goes to another player; new data for the same
    // player leaves it alone.
    if (std::exchange(userId_, row.userId) != row.userId) taps_.Reset();
    cupAmount->SetText(ui::NumberText(row.cupAmount));
    if (rewardAmount) {
        rewardAmount->GetNode().Parent()->SetActive(row.rewardAmount > 0);
        // The left-to-right mark keeps the plus sign in front of the number within right-to-left
        // text.
        rewardAmount->SetText("\u200E+" + ui::NumberText(row.rewardAmount));
    }
    UserPresenterBuilder::BuildPresentersForUserAttributes(GetNode(), CreateUserAttributes(row));
    SetRankIcon(row.rank);
}

UserModel LeaderboardSingleRowController::CreateUserAttributes(const LeaderboardRowData& row) {
    UserModel user{.id = row.userId,
                   .profile = UserProfile{.name = row.profileName, .theme = row.profileTheme},
                   .cosmetic = UserCosmetic{.avatar = row.avatarId}};
    if (const auto& clan = row.ClanDigstedDto) {
        const TagTopAsset top = clan->ClanUserRole == "owner" ? TagTopAsset::Crown : TagTopAsset::None;
        user.tag = UserTag{.tagName = clan->TagName, .tagCosmetic = {.top = top}};
    }
    return user;
}

void LeaderboardSingleRowController::SetRankIcon(int rank) {
    // Ranks count from 1 and icons from 0: with three icons, rank 3 takes rankIcons[2] and rank 4
    // shows its number. kNoRank is below the range, so it gets no medal but a dash.
    const bool hasMedal = rank >= 1 && rank <= int(rankIcons.size());
    medalIcon->GetNode().SetActive(hasMedal);
    rankText->GetNode().SetActive(!hasMedal);
    if (hasMedal) {
        medalIcon->sprite = Sprite::Named(rankIcons[std::size_t(rank - 1)]);
        medalRank->SetText(ui::NumberText(rank));
    }
    rankText->SetText(rank == LeaderboardRowData::kNoRank ? "-" : ui::NumberText(rank));
}

void LeaderboardSingleRowController::OnLeaderboardClick() {
    if (!taps_.IsAllowedToClickAgain()) return;
    // The player's own row can carry kOwnRow or, on a board from the server, the real id. Both
    // lead to the own profile.
    if (userId_ != LeaderboardRowData::kOwnRow && std::to_string(userId_) != Data<ID>())
        Raise(ShowProfileRequested(userId_, notFromChatView), this);
    else if (auto* hud = ServiceLocator::TryFind<ui::MetaHUDController>())
        hud->OnProfileClick();
}

}  // namespace account
