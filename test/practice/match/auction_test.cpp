#include <gtest/gtest.h>

#include "practice/match/table.h"

using namespace practice;
using namespace match;

namespace {

using Reason = CannotBuySpecialChallengeReason;

/// Two people with 100 coins each, who do nothing but bid. The first turn costs 20, each later one 10 more.
struct AuctionTable {
    std::map<int, std::vector<Message>> sent;
    std::array<int, 2> coins{100, 100};
    DateTime now{std::chrono::hours(1)};
    Table table;

    explicit AuctionTable(double interest = 0, bool led = false)
        : table({.auction_interest = interest}, Guid::New(), 5, Guests(led), {},
                [this](int seat, const Message& message) { sent[seat].push_back(message); }) {
        auto coinsOf = [this](int seat) { return seat < 2 ? std::optional(coins[std::size_t(seat)]) : std::nullopt; };
        table.SetWallets({coinsOf, [this](int seat, int amount) { coins.at(std::size_t(seat)) += amount; }});
        table.Join(0);
        table.Join(1);
        if (led) table.Join(kMaster);
        table.Advance(now);
    }
    static std::vector<Table::Guest> Guests(bool led) {
        std::vector<Table::Guest> guests;
        for (int i = 0; i < kSeats + led; ++i)
            guests.push_back({{.sId = i + 1}, i < 2 || i == kMaster});
        return guests;
    }
    template <class T> std::vector<T> All(int seat) {
        std::vector<T> found;
        for (auto& message : sent[seat])
            if (auto* body = message.Body<T>()) found.push_back(*body);
        return found;
    }
    template <class T> T Await() {
        const auto before = All<T>(0).size();
        while (All<T>(0).size() == before) {
            if (table.Finished()) throw std::runtime_error("the match is over");
            table.Advance(now = std::max(now, table.Due()));
        }
        return All<T>(0).back();
    }
    template <class R> bool Ask(int seat, R request) {
        return table.HandleRequest(seat, GeneralGameRequestModel<R>{{}, std::move(request)});
    }
    /// The reason, if it is refused.
    std::optional<Reason> Bid(int seat) {
        sent[seat].clear();
        Ask(seat, BidOnSpecialChallengeRequest());
        const auto refusals = All<CannotBuySpecialChallengeResponse>(seat);
        return refusals.empty() ? std::nullopt : std::optional(refusals.front().reason);
    }
    int ToldCoins(int seat) {
        const auto updates = All<UpdateInventoryResponse>(seat);
        return updates.empty() ? -1 : updates.back().newInventory.at(0).amount;
    }
};

}  // namespace

TEST(PracticeAuction, ChargesTheBidderRefundsTheOwnerBeforeAndLetsTheLastOneSpeak) {
    AuctionTable at;
    EXPECT_EQ(at.Bid(0), Reason::AuctionClosed);
    at.Await<SpecialChallengeAuctionOpenedResponse>();
    EXPECT_EQ(at.Bid(0), std::nullopt);
    EXPECT_EQ(at.ToldCoins(0), 80);
    EXPECT_EQ(at.ToldCoins(1), -1) << "a wallet is private";
    EXPECT_EQ(at.Bid(0), Reason::AlreadyBought);

    at.coins[1] = 29;
    EXPECT_EQ(at.Bid(1), Reason::InsufficientBidCredit);
    EXPECT_EQ(at.coins, (std::array{80, 29}));
    at.coins[1] = 30;
    EXPECT_EQ(at.Bid(1), std::nullopt);
    EXPECT_EQ(at.coins, (std::array{100, 0}));
    EXPECT_EQ(at.ToldCoins(0), 100);
    EXPECT_EQ(at.All<SpecialChallengeBidAcceptedResponse>(0).back().nextChallengePriceOptions.at(0).amount, 40);

    EXPECT_EQ(at.Await<SpecialChallengeAuctionWonResponse>().winnerPlayerId, 1);
    EXPECT_EQ(at.Bid(0), Reason::AuctionClosed);
    EXPECT_EQ(at.Await<SpecialChallengeSpeakingResponse>().PlayerTurnDto.CurrentTurn, 1);
    at.Await<SpecialChallengeAuctionEndedResponse>();
    EXPECT_EQ(at.coins, (std::array{100, 0}));
}

TEST(PracticeAuction, PracticePlayersOutbidButSpendNothingOfAnAbsentPerson) {
    AuctionTable at(1);
    at.Await<SpecialChallengeAuctionOpenedResponse>();
    at.Bid(1);
    at.table.Leave(1);
    at.Await<SpecialChallengeSpeakingResponse>();
    const auto bids = at.All<SpecialChallengeBidAcceptedResponse>(0);
    ASSERT_GT(bids.size(), 1u);
    EXPECT_EQ(std::ranges::count(bids, 1, &SpecialChallengeBidAcceptedResponse::newOwnerPlayerId), 1);
    EXPECT_EQ(at.coins[1], 100);

    at.coins[1] = 75;  // spent elsewhere
    at.sent[1].clear();
    at.table.Join(1);
    EXPECT_EQ(at.All<UpdateInventoryResponse>(1).size(), 1u);
    EXPECT_EQ(at.ToldCoins(1), 75);
}

TEST(PracticeAuction, AnOwnerWhoIsSentAwayGetsThePriceBack) {
    AuctionTable at(0, true);
    at.Await<SpecialChallengeAuctionOpenedResponse>();
    EXPECT_EQ(at.Bid(kMaster), Reason::Failed);
    at.Bid(1);
    ASSERT_TRUE(at.Ask(kMaster, GameMasterInstantEliminationRequest{{.Target = 1}}));
    at.Await<DayPlayerSpeakingResponse>();
    EXPECT_EQ(at.Bid(1), Reason::IsDead);
    at.Await<SpecialChallengeAuctionEndedResponse>();
    EXPECT_EQ(at.coins[1], 100);
    EXPECT_TRUE(at.All<SpecialChallengeSpeakingResponse>(0).empty());
}
