#pragma once
#include <functional>
#include <random>

#include "practice/match/mind.h"

namespace practice {

/// Plays a seat as a person might: it hears what the seat hears, thinks it over for a moment, and asks the referee for
/// what it wants. It knows nothing else of the match.
class PracticePlayer {
public:
    using Act = std::function<void(const match::Message& request)>;
    PracticePlayer(int seat, const MatchRules& rules, Temper temper, std::uint64_t seed, Act act);

    void Hear(const match::Message& message, DateTime now);
    /// Does what is due. Must not be called while it hears.
    void Advance(DateTime now);
    DateTime Due() const { return plans_.empty() ? DateTime::max() : plans_.begin()->first; }

private:
    /// Plans something for so many seconds from now; what is in the way then, the referee will say.
    void Soon(double from, double to, std::function<void()> deed);
    template <class R> void Ask(R request) { act_(match::GeneralGameRequestModel<R>{{}, std::move(request)}); }
    template <class R> void Choose(double from, double to, int target) {
        Soon(from, to, [=, this] {
            R request;
            request.TargetId = target;
            Ask(request);
        });
    }
    bool Feels(double chance) { return std::uniform_real_distribution<>()(random_) < chance; }
    double Between(double from, double to) { return std::uniform_real_distribution<>(from, to)(random_); }
    int Any(const std::vector<int>& among) { return among.empty() ? kNobody : among[random_() % among.size()]; }

    void Talk(bool defence);
    void Listen(int speaker);
    void RaiseHand(const match::PlayerTurnDto& turn, bool trial);
    void ActAtNight(const match::Message& message);
    void UseCard(const match::Message& message);
    void Point(int who, match::PingType type);
    void Sticker();
    int Suspect(const std::vector<int>& among);
    int Trusted(const std::vector<int>& among);
    RoleType GuessRole(int who);

    MatchRules rules_;
    Temper temper_;
    std::mt19937_64 random_;
    Act act_;
    Mind mind_;
    DateTime now_;
    std::multimap<DateTime, std::function<void()>> plans_;
    int challenger_ = kNobody;  // who asked me for a challenge in my turn
    bool mayChallenge_ = false;
    std::set<int> inspected_;
};

}  // namespace practice
