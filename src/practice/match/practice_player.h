#pragma once
#include <functional>
#include <random>
#include <set>

#include "match/rules/choices.h"
#include "practice/match/hearing.h"

namespace practice {

/// Plays a seat as a person might: it hears what the seat hears, thinks it over for a moment, and asks the referee for
/// what it wants. It knows nothing else of the match.
class PracticePlayer {
public:
    using Act = std::function<void(const match::Message& request)>;
    PracticePlayer(int seat, const MatchRules& rules, Temper temper, std::uint64_t seed, Act act);

    void HandleMessage(const match::Message& message, DateTime now);
    /// Runs the actions that are due. Must not be called from within HandleMessage.
    void Advance(DateTime now);
    void Hurry() { pace_ = rules_.hurry; }
    /// Somebody talks, whom it can't understand.
    void HearSpeech(int speaker) { mind_.SpokeAloud(speaker); }
    /// Doesn't shoot this player in the first night: nobody's first match is over before it has begun.
    void SpareFirstNight(int seat) { spared_.insert(seat); }
    DateTime Due() const { return plans_.empty() ? DateTime::max() : plans_.begin()->first; }

private:
    /// Schedules an action a random number of seconds from now. The referee refuses it if it is too late.
    void Schedule(double from, double to, std::function<void()> action);
    template <class R> void SendRequest(R request) { act_(match::GeneralGameRequestModel<R>{{}, std::move(request)}); }
    template <class R> void Choose(double from, double to, int target) {
        Schedule(from, to, [=, this] {
            R request;
            request.TargetId = target;
            SendRequest(request);
        });
    }
    Choices Decide() { return {mind_, temper_, random_}; }
    bool WithChance(double chance) { return Decide().WithChance(chance); }
    double Between(double from, double to) { return Decide().Between(from, to); }

    // Each acts on the messages that concern it.
    void TakeTurn(const match::Message& message);
    void Converse(const match::Message& message);
    void CastVote(const match::Message& message);
    void DecideAsMayor(const match::Message& message);
    void PlayChaos(const match::Message& message);
    void FollowAuction(const match::Message& message);
    void ActAtNight(const match::Message& message);
    /// Whom `choose` picks, or if that one is spared, whom it picks among the others.
    template <class Choose> int ChooseVictim(std::vector<int> among, Choose choose);
    void RateMaster(const match::Message& message);
    void UseCard(const match::Message& message);

    /// Who is silenced points at nobody, until the day's talk is over.
    bool IsSilenced() const { return mind_.silenced == mind_.seat; }
    void Introduce();
    void Talk(bool defence);
    int ChooseSuspect();
    int ChooseFriend();
    double Argue(double at, int who, match::PingType type);
    void EndTurn();
    void Listen(int speaker);
    void RaiseHand(const match::PlayerTurnDto& turn, bool trial);
    void SendPing(int who, match::PingType type);
    void SchedulePing(double from, double to, int who, match::PingType type);
    void SendSticker();
    void SendReason(Grounds reason);
    void AnswerWithEmote(const match::PlayerPingResponse& ping);

    MatchRules rules_;
    Temper temper_;
    double pace_ = 1;  // how many times faster than usual it acts
    std::mt19937_64 random_;
    Act act_;
    Mind mind_;
    std::mt19937_64 emoteRandom_;  // apart, so that emotes don't change the course of a seeded match
    DateTime now_;
    std::multimap<DateTime, std::function<void()>> plans_;
    std::set<int> spared_;
    int challenger_ = kNobody;  // who asked me for a challenge in my turn
    bool mayChallenge_ = false;
    double bidLimit_ = 0;  // for today's last turn
    int bidsSeen_ = 0;     // a planned bid is dropped when the auction has moved on
};

}  // namespace practice
