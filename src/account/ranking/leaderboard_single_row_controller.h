#pragma once
#include "account/user/user_model.h"
#include "engine/kernel/record.h"
#include "engine/view/graphics.h"
#include "ui/util/tap_pause.h"

/// The row of every ranking: the boards, the events, the friends and the groups.
namespace account {

struct ClanDigstedDTO {
    std::string TagName;
    int ClanId = 0;
    std::string ClanUserRole;  // "owner" or "member"
    FIELDS((TagName, "tag"), (ClanId, "id"), (ClanUserRole, "role"))
    bool operator==(const ClanDigstedDTO&) const = default;
};

/// Reads an entry of a board's "top_players".
struct LeaderboardRowData {
    static constexpr int kOwnRow = -1;
    static constexpr int kNoRank = -1;

    int userId = 0;
    int rank = 0;
    int cupAmount = 0;
    int rewardAmount = 0;
    std::string avatarId, profileName, profileTheme;
    std::optional<ClanDigstedDTO> ClanDigstedDto;
    FIELDS(kLenient, (userId, "id"), rank, (cupAmount, "score"), (avatarId, "avatar.current"),
           (profileName, "profile_name"), (ClanDigstedDto, "clan"))
    void AfterRead(const engine::Json& from);
    bool operator==(const LeaderboardRowData&) const = default;

    /// The signed-in player's row.
    static LeaderboardRowData Own(int rank, int score);
};

struct LeaderboardProfileTheme {
    /// The signed-in player's golden name; empty when there is none, or it is hidden.
    static std::string ResolveMine();
};

/// A rank, a player and a score. A tap opens the profile. Templates: `Leaderboard_Row` and `Leaderboard_Own_Row`.
class LeaderboardSingleRowController final : public engine::Component {
public:
    static const engine::TypeOf<LeaderboardSingleRowController> type;
    void Setup(const LeaderboardRowData& row);
    void OnLeaderboardClick();
    int UserId() const { return userId_; }

private:
    static UserModel CreateUserAttributes(const LeaderboardRowData& row);
    void SetRankIcon(int rank);

    engine::Ref<engine::Label> cupAmount;
    engine::Ref<engine::Label> rewardAmount;  // optional; its parent is hidden without a reward
    engine::Ref<engine::Label> rankText;
    engine::Ref<engine::Image> medalIcon;
    engine::Ref<engine::Label> medalRank;
    std::vector<std::string> rankIcons;
    bool notFromChatView = true;
    int userId_ = 0;
    ui::TapPause taps_;
};

}  // namespace account
