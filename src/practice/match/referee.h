#pragma once
#include <functional>
#include <random>
#include <set>

#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/votes.h"
#include "match/transport/packet/packet.h"
#include "practice/match/rules.h"
#include "practice/match/story.h"

namespace practice {

/// What the people at a table own, by seat.
struct Wallets {
    /// None for a practice player, who bids with play money.
    std::function<std::optional<int>(int seat)> coins = [](int) { return std::nullopt; };
    std::function<void(int seat, int amount)> add;
    std::function<std::optional<int>(int seat)> cups = [](int) { return std::nullopt; };
};

/// Leads one match by the whole rules, from the dealing of the roles to its winner (resources/practice/rules.md tells
/// them to players). It speaks and listens in the contract's messages, seat by seat, so nobody learns what isn't theirs
/// to know, and has neither sockets nor a clock: who owns it tells the time.
///
///     Referee referee(rules, id, seed, [&](int seat, const Message& message) { ... });
///     referee.Begin(now);
///     referee.HandleRequest(3, NormalEliminationVoteDemandRequest());
///     referee.Advance(now);            // as often as one likes, at the latest at referee.Due()
class Referee {
public:
    static constexpr int kWatchers = -1;  // the spectators, who all get the public messages
    using Send = std::function<void(int seat, const match::Message& message)>;

    Referee(MatchRules rules, match::Guid id, std::uint64_t seed, Send send);
    Referee(const Referee&) = delete;

    void AddMaster() { led_ = true; }                              // before Begin
    int Size() const { return kSeats + led_; }                     // the seats that are told, with the game master's
    void Begin(DateTime now, const std::vector<RoleType>& roles);  // by seat
    void Advance(DateTime now);
    DateTime Due() const { return due_; }
    void Hurry() { rules_ = Hurried(rules_); }
    /// Handles a player's request. Returns false, and sends nothing, if it isn't allowed now.
    bool HandleRequest(int seat, const match::Message& request);

    /// Votes are shorter while no person is asked.
    void SetPeople(std::function<bool(int seat)> isPerson) { isPerson_ = std::move(isPerson); }
    void SetWallets(Wallets wallets) { wallets_ = std::move(wallets); }
    /// For a bidder who comes back and may have missed a refund.
    void RestateCoins(int seat);

    bool Over() const { return story_ && story_->Done(); }
    std::optional<WinnerSide> Winner() const { return winner_; }
    const Seats& AllSeats() const { return seats_; }
    int Day() const { return day_; }
    int Speaker() const { return speaker_; }  // nobody between the turns and at night
    match::MatchRewards RewardOf(int seat) const;
    int MasterScore() const;  // the sum of the players' ratings
    match::MatchRewards MasterReward() const;

private:
    // The course of a match, in referee.cpp, referee_day.cpp, referee_night.cpp and referee_cards.cpp.
    Story<> Play();
    Story<> Introduce();
    Story<> Finish();
    Story<> PlayDay();
    template <class Turn> Story<> Speak(int seat, int next, double seconds, bool challenges);
    Story<std::vector<int>> Accuse();
    template <class Turn, class WatchersTurn, class Demand> Story<int> CountHands(int candidate, int next);
    Story<> Judge(std::vector<int> defendants);
    Story<bool> AskMayor(std::vector<int> defendants);  // true when the mayor has ended the trial
    Story<std::vector<int>> Vote(std::vector<int> defendants);
    Story<> Eliminate(int seat);
    Story<> PlayNight();
    Story<> Dawn(NightOutcome outcome, int marked);
    Story<> ShakeHands();
    void ListenToCardTests();
    Story<> LastMove(int holder);
    template <class Announcement, class Offer, class Use, class Apply>
    Story<bool> PlayCard(int holder, std::vector<int> seats, Apply apply);

    struct Night;

    // A request goes to the newest listener of its type. A listener lasts as long as its Subscription is kept.
    struct Listener {
        const match::WireType* type;
        std::function<bool(int seat, const match::Message&)> handle;
    };
    using Subscription = std::shared_ptr<void>;
    template <class R, class F> [[nodiscard]] Subscription Listen(F handle) {
        auto listener = std::make_shared<Listener>(Listener{
            &match::WireTypeOf<R>(), [handle = std::move(handle)](int seat, const match::Message& message) mutable {
                return bool(handle(seat, *message.Body<R>()));
            }});
        listeners_.push_back(listener);
        return listener;
    }
    void ListenToReactions();
    using Cooldowns = std::array<DateTime, kSeats>;
    /// True during a cooldown; otherwise starts one.
    bool Throttled(Cooldowns& cooldowns, int seat, double seconds);

    template <class T> void SendTo(int seat, T response) {
        response.MatchId = id_;
        send_(seat, match::GeneralResponseModel<T>{std::move(response)});
    }
    template <class T> void Broadcast(T response) {
        response.MatchId = id_;
        match::Message message = match::GeneralResponseModel<T>{std::move(response)};
        for (int seat = kWatchers; seat < Size(); ++seat)
            send_(seat, message);
    }

    // The game master, in referee_master.cpp. Without one these do nothing.
    Story<> SeatMaster();
    void OpenRating(bool open);
    void ListenToMaster();
    template <class R, class F> Subscription OnAction(F act);
    template <class UsedUp> bool Spend(int& used, int limit);
    bool RevokeVote(int target);
    bool MayVote(int seat) const;
    void GrantActions(int speaker);
    Story<double> LetMasterStepIn(int speaker, int next);
    Story<> LetMasterSpeak(int next);
    Story<> DismissAtDawn();
    Story<> Dismiss(std::vector<int> seats);
    void TellMasterTheEnd(const std::vector<match::PlayerRoleDto>& roles);
    bool led_ = false;
    struct {
        bool mayAct = false;                     // during a player's speech
        bool skipped = false, reserved = false;  // that speech; one of the game master's after it
        int removedNow = kNobody;
        double speechLeft = 0;  // seconds, when that removal cut the speech short
        std::vector<int> removedAtDawn, withoutVote;
        int removals = 0, votesRevoked = 0, speeches = 0;  // used so far
        std::map<int, int> scores;                         // by seat
        std::vector<Subscription> subscriptions;
    } master_;

    // The auction, in referee_auction.cpp.
    void ListenToBids();
    void OpenAuction();
    std::optional<match::CannotBuySpecialChallengeReason> TakeBid(int seat);  // why not, if it is refused
    Story<> CloseAuction();
    void Pay(int seat, int amount);
    void SendCoins(int seat);
    struct Auction {
        int owner = kNobody, paid = 0;
        int price = 0;  // of the next bid
    };
    std::optional<Auction> auction_;  // while it is open
    Wallets wallets_;
    std::function<bool(int seat)> isPerson_ = [](int) { return false; };
    std::set<int> bidders_;  // the people who have paid in this match

    struct Pause {
        Referee& referee;
        DateTime until;
        bool await_ready() const { return until <= referee.now_; }
        void await_suspend(std::coroutine_handle<> caller) {
            referee.waiting_ = caller;
            referee.due_ = until;
        }
        void await_resume() const {}
    };
    DateTime TimeAfter(double seconds) const {
        return now_ + foundation::TimeSpan(std::int64_t(seconds * 1000 / rules_.speed));
    }
    Pause Wait(double seconds) { return {*this, TimeAfter(seconds)}; }
    void EndPause() { due_ = now_; }  // ends the pause

    Seat& At(int seat) { return seats_[std::size_t(seat)]; }
    const Seat& At(int seat) const { return seats_[std::size_t(seat)]; }
    bool Lives(int seat) const { return seat >= 0 && seat < kSeats && At(seat).lives; }
    std::vector<int> Living(int without = kNobody) const;
    std::vector<int> Dead() const;
    std::vector<int> LivingOfSide(bool vavuz) const;  // the living of one side
    int SeatOf(RoleType role) const;                  // nobody when that player has left the game
    std::vector<int> Round() const;                   // the living, from the one who begins today
    template <class T> const T& PickRandom(const std::vector<T>& from) {
        return from[std::uniform_int_distribution<std::size_t>(0, from.size() - 1)(random_)];
    }
    bool Decided();  // whether a side has won

    MatchRules rules_;
    match::Guid id_;
    std::mt19937_64 random_;
    Send send_;
    DateTime now_, due_ = DateTime::max();
    std::coroutine_handle<> waiting_;
    std::vector<std::weak_ptr<Listener>> listeners_;
    std::vector<Subscription> subscriptions_;  // for the whole match
    // One for each kind, as the client's buttons rest; for accusations and defences, one for each player they are
    // about.
    Cooldowns thumbs_{}, stickers_{}, emotes_{};
    std::array<Cooldowns, kSeats> pings_{};
    std::vector<match::EmoteRecordData> lastEmotes_;  // one for each seat that was hit, for those who rejoin

    Seats seats_;
    std::optional<WinnerSide> winner_;
    int day_ = 0, speaker_ = kNobody;
    bool daylight_ = false;
    std::vector<match::LastMoveCardType> cards_;  // the last is the next
    int challenges_ = 0;                          // left for today
    std::vector<int> challenged_;                 // who had one today
    int muted_ = kNobody;                         // today
    int immune_ = kNobody, accused_ = kNobody;    // by the green path and the red carpet, for one day
    int marked_ = kNobody, dizzy_ = kNobody;      // by the final shot and vertigo, for the coming night
    bool sleepless_ = false;                      // no night comes
    bool mayorDone_ = false;
    int doctorSelf_ = 0, lecterSelf_ = 0, inquiries_ = 0;
    int lastMuted_ = kNobody;
    match::LastInquiryData inquiry_;
    std::optional<Story<>> story_;  // declared last, so that it is destroyed first
};

/// Sets a message's time window, whatever its members are called.
template <class T> T WithWindow(T message, DateTime start, DateTime end) {
    if constexpr (requires { message.StartTime; }) {
        message.StartTime = start;
        message.EndTime = end;
    } else if constexpr (requires { message.Start; }) {
        message.Start = start;
        message.End = end;
    }
    return message;
}
/// The same for the seats to choose from.
template <class T> T WithTargets(T message, std::vector<int> seats) {
    if constexpr (requires { message.AvailablePlayers; })
        message.AvailablePlayers = std::move(seats);
    else
        message.AvailableTargets = std::move(seats);
    return message;
}
inline bool Has(const std::vector<int>& seats, int seat) { return std::ranges::find(seats, seat) != seats.end(); }

}  // namespace practice
