#include "social/page/create_social_leaderboard.h"

#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "social/api/social_server_manager.h"
#include "social/page/social_page_controller.h"
#include "ui/lists/leaderboard_list_view.h"

using namespace engine;
using account::LeaderboardRowData;

namespace social {

const TypeOf<CreateSocialLeaderboard> CreateSocialLeaderboard::type{
    "Features.Social.CreateSocialLeaderboard",
    {Field("list", &CreateSocialLeaderboard::list), Field("ownRow", &CreateSocialLeaderboard::ownRow)}};

std::vector<LeaderboardRowData> RankFriends(const SocialUsers& friends, LeaderboardRowData own) {
    std::vector<LeaderboardRowData> rows;
    for (const auto& entry : friends)
        rows.push_back({.userId = entry.profile.ID,
                        .cupAmount = entry.profile.CupCount,
                        .avatarId = entry.profile.AvatarId,
                        .profileName = entry.profile.ProfileName,
                        .profileTheme = entry.profile.ProfileTheme});
    rows.push_back(std::move(own));
    std::ranges::stable_sort(rows, std::greater(), &LeaderboardRowData::cupAmount);
    int rank = 0;
    for (LeaderboardRowData& row : rows)
        row.rank = ++rank;
    return rows;
}

void CreateSocialLeaderboard::RefreshIfShown() {
    if (auto* leaderboard = World::Get().Find<CreateSocialLeaderboard>()) leaderboard->question_->Ask();
}

void CreateSocialLeaderboard::OnCreate() {
    question_ = &foundation::KeepCurrent(*this, {this, &CreateSocialLeaderboard::Load});
    list->retryClicked.Add(question_.Get(), &foundation::CurrentQuestion::Ask);
}

Task<bool> CreateSocialLeaderboard::Load() {
    if (rows_.empty()) list->SetState(ui::ListState::Loading);
    const std::optional<SocialUsers> loaded = co_await SocialServerManager::Get().GetFriendsFromServer();
    const std::optional<SocialUsers> friends = loaded ? loaded : SocialPageController::LatestFriends();
    if (friends)
        Show(*friends);
    else if (rows_.empty())
        list->SetState(ui::ListState::Failed);
    co_return loaded.has_value();
}

void CreateSocialLeaderboard::Show(const SocialUsers& friends) {
    using Row = account::LeaderboardSingleRowController;
    using enum ui::LeaderboardListView::Arrival;
    const auto arrival = rows_.empty() ? OneByOne : InPlace;
    auto own = LeaderboardRowData::Own(0, std::max(0, foundation::Data<foundation::CupCount>()));
    own.userId = OwnPlayerId();
    rows_ = RankFriends(friends, own);
    const int ownIndex = ui::LeaderboardListView::FindLocalPlayerIndex(rows_, &LeaderboardRowData::userId);

    list->SetState(ui::ListState::Rows);
    ownRow->GetNode().SetActive(true);
    ownRow->Setup(rows_.at(std::size_t(ownIndex)));
    auto& view = ui::LeaderboardListView::For(list->Content());
    view.SetPinnedRow(ownRow->GetNode());
    const auto bind = [this](Row& row, int index) { row.Setup(rows_[std::size_t(index)]); };
    view.SetRows<Row>("Leaderboard_Row", int(rows_.size()), {this, bind}, ownIndex, arrival);
}

}  // namespace social
