#pragma once
#include "account/ranking/leaderboard_single_row_controller.h"
#include "social/api/friendship_requests.h"
#include "ui/lists/list_view.h"

namespace social {

/// The friends and the player by their cups. With equal cups the player stands last.
std::vector<account::LeaderboardRowData> RankFriends(const SocialUsers& friends, account::LeaderboardRowData own);

/// The friends' ranking. It loads whenever it is shown.
class CreateSocialLeaderboard final : public engine::Component {
public:
    static const engine::TypeOf<CreateSocialLeaderboard> type;

    static void RefreshIfShown();
    void Execute();

    void OnCreate() override { list->retryClicked.Add(this, &CreateSocialLeaderboard::Execute); }
    void OnEnable() override { Execute(); }

private:
    engine::Task<> Load();
    void Show(const SocialUsers& friends);

    engine::Ref<ui::ListView> list;
    engine::Ref<account::LeaderboardSingleRowController> ownRow;
    std::vector<account::LeaderboardRowData> rows_;
    engine::Lifetime loading_{this};
};

}  // namespace social
