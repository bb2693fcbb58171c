/*
 * Lets a practice player bid for the day's last speaking turn. The opening of the auction fixes a
 * limit for the day, and an opening price or another player's accepted bid plans a bid some
 * seconds ahead. The plans share the counter `bidsSeen_`, by which one that has been overtaken
 * drops itself.
 */
#include "match/transport/contract/challenges.h"
#include "practice/match/practice_player.h"

namespace practice {

using namespace match;

/// On some days a player wants the last word, and keeps bidding up to a limit of their own.
void PracticePlayer::FollowAuction(const Message& message) {
    auto consider = [this](const std::vector<Inventory::Currency>& prices, double from, double to) {
        // Counts up even when the price is too high, so an older plan is dropped too: one made as
        // bid 3 does nothing once the counter stands at 4.
        const int bid = ++bidsSeen_;
        if (prices.empty() || prices.front().amount > bidLimit_) return;
        Schedule(from, to, [this, bid] {
            if (bid == bidsSeen_) SendRequest(BidOnSpecialChallengeRequest());
        });
    };
    Dispatch(
        message,
        [&](const SpecialChallengeAuctionOpenedResponse& m) {
            // A limit of 0 keeps the player out, as an opened auction has a price above 0.
            bidLimit_ = WithChance(rules_.auction_interest) ? Between(rules_.auction_price, rules_.auction_limit) : 0;
            consider(m.initialPriceOptions, 8, 26);  // people get the first chance
        },
        [&](const SpecialChallengeBidAcceptedResponse& m) {
            if (m.newOwnerPlayerId == mind_.seat)
                ++bidsSeen_;
            else
                consider(m.nextChallengePriceOptions, 3, 10);
        },
        [&](const SpecialChallengeAuctionWonResponse&) { ++bidsSeen_; },
        [&](const SpecialChallengeAuctionEndedResponse&) { ++bidsSeen_; },
        [&](const SpecialChallengeSpeakingResponse& m) {
            mayChallenge_ = false;
            if (m.PlayerTurnDto.CurrentTurn == mind_.seat)
                Talk(false);
            else
                Listen(m.PlayerTurnDto.CurrentTurn);
        });
}

}  // namespace practice
