#pragma once
#include "account/ranking/leaderboard_single_row_controller.h"
#include "foundation/application/keep_current.h"
#include "social/api/friendship_requests.h"
#include "ui/lists/list_view.h"

namespace social {

/// The friends and the player by their cups. With equal cups the player stands last.
std::vector<account::LeaderboardRowData> RankFriends(const SocialUsers& friends, account::LeaderboardRowData own);

/// The friends' ranking. It loads whenever it is shown: a friend may have come a moment ago.
class CreateSocialLeaderboard final : public engine::Component {
public:
    static const engine::TypeOf<CreateSocialLeaderboard> type;

    static void RefreshIfShown();
    void OnCreate() override;
    void OnEnable() override { question_->Ask(); }

private:
    engine::Task<bool> Load();
    void Show(const SocialUsers& friends);

    engine::Ref<ui::ListView> list;
    engine::Ref<account::LeaderboardSingleRowController> ownRow;
    engine::Ref<foundation::CurrentQuestion> question_;
    std::vector<account::LeaderboardRowData> rows_;
};

}  // namespace social
