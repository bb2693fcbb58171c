#pragma once
#include "foundation/application/account_lifetime.h"
#include "foundation/services/service_locator.h"
#include "net/http/main_server_request.h"

namespace social {

enum class ReferralRewardType { Coin, Gem, Avatar, Supporter, Sticker };

struct ReferralRewardDataStructure {
    ReferralRewardType type = ReferralRewardType::Coin;
    std::string rewardAmount;    // "x100"
    std::string rewardAvatarID;  // of an avatar or a sticker
};

/// One invitation and its rewards.
struct ReferralRowItemDataStructure {
    std::vector<ReferralRewardDataStructure> referralRewards;
    int placement = 0;  // from 1
    bool done = false;  // a player has joined for it
    std::string avatarName, avatarID;
};
using ReferralRows = std::vector<ReferralRowItemDataStructure>;

/// Rewards of other kinds are left out. Throws when the response is no list.
ReferralRows ReadReferralRows(const engine::Json& steps);

/// The last item of the newcomer's package.
struct ReferralDeepLinkResponse {
    std::string rewardName;
    int rewardAmount = 0;
    bool isGivenBefore = false;  // the answer that named it was lost
    FIELDS()
    void AfterRead(const engine::Json& from);
};

struct GetReferralRowsRequest : net::Request<std::vector<engine::Json>> {
    GetReferralRowsRequest() : Request(GET, "/api/player/referral/rewards/") {}
};

struct SendReferralInvitationRequest : net::Request<ReferralDeepLinkResponse> {
    explicit SendReferralInvitationRequest(const std::string& code)
        : Request(POST, "/api/player/referral/use/", {{"referral_code", code}}) {}
};

/// Loads the player's invitations, keeps their icon on the home page, and redeems the link that the game was opened by.
class ReferralManager final : public engine::Object, public foundation::Service {
public:
    ReferralManager();

    /// False after a failure; the rows stay as they were.
    engine::Task<bool> LoadReferralRows();
    const ReferralRows& GetReferralRows() const { return *rows_; }

    /// The text that invites a friend, with the player's own link.
    static std::string ShareText();
    void UpdateHomeIcon();

private:
    void RedeemStoredCode();
    engine::Task<> InvitedPlayerUsingReferralDeepLink(std::string code);

    foundation::PerAccount<ReferralRows> rows_;
    std::optional<engine::Task<>> redeeming_;
};

}  // namespace social
