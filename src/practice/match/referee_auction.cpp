// The auction for the day's last speaking turn. It is open during the day's round of speeches. A bid pays the asked
// price at once, and the owner before it gets their coins back.
#include "practice/match/referee.h"

namespace practice {

using namespace match;

namespace {
std::vector<Inventory::Currency> Coins(int amount) { return {{.name = "coin", .amount = amount}}; }
}  // namespace

void Referee::ListenToBids() {
    subscriptions_.push_back(Listen<BidOnSpecialChallengeRequest>([this](int seat, auto&) {
        if (auto refusal = TakeBid(seat)) SendTo(seat, CannotBuySpecialChallengeResponse{.reason = *refusal});
        return true;
    }));
}

void Referee::OpenAuction() {
    if (rules_.auction_price <= 0) return;
    auction_ = Auction{.price = rules_.auction_price};
    Broadcast(SpecialChallengeAuctionOpenedResponse{.initialPriceOptions = Coins(auction_->price)});
}

std::optional<CannotBuySpecialChallengeReason> Referee::TakeBid(int seat) {
    using enum CannotBuySpecialChallengeReason;
    if (!auction_) return AuctionClosed;
    if (seat >= kSeats) return Failed;
    if (!Lives(seat)) return IsDead;
    if (seat == muted_) return IsMutedByPsychiatrist;
    if (seat == auction_->owner) return AlreadyBought;
    if (auto coins = wallets_.coins(seat); coins && *coins < auction_->price) {
        SendCoins(seat);  // the client thought that it had more
        return InsufficientBidCredit;
    }
    const Auction before = *auction_;
    auction_ = Auction{.owner = seat, .paid = before.price, .price = before.price + rules_.auction_step};
    Pay(seat, -before.price);
    if (before.owner != kNobody) Pay(before.owner, before.paid);
    Broadcast(SpecialChallengeBidAcceptedResponse{.newOwnerPlayerId = seat,
                                                  .nextChallengePriceOptions = Coins(auction_->price)});
    return std::nullopt;
}

/// The owner speaks. One who no longer can is refunded.
Story<> Referee::CloseAuction() {
    if (!auction_) co_return;
    const Auction result = *std::exchange(auction_, std::nullopt);
    if (Lives(result.owner) && !winner_) {
        Broadcast(SpecialChallengeAuctionWonResponse{.winnerPlayerId = result.owner});
        co_await Wait(rules_.auction_won);
        co_await Speak<SpecialChallengeSpeakingResponse>(result.owner, kNobody, rules_.auction_speech, false);
    } else if (result.owner != kNobody) {
        Pay(result.owner, result.paid);
    }
    Broadcast(SpecialChallengeAuctionEndedResponse());
}

void Referee::Pay(int seat, int amount) {
    if (!wallets_.coins(seat)) return;
    wallets_.add(seat, amount);
    bidders_.insert(seat);
    SendCoins(seat);
}

void Referee::SendCoins(int seat) {
    SendTo(seat, UpdateInventoryResponse{.newInventory = Coins(*wallets_.coins(seat))});
}

void Referee::RestateCoins(int seat) {
    if (bidders_.contains(seat)) SendCoins(seat);
}

}  // namespace practice
