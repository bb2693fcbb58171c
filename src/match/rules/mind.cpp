#include "match/rules/mind.h"

#include <cmath>
#include <random>

namespace match::rules {

namespace {

// What weighs how much, in doubt
constexpr double kSilence = 1, kInsistence = 0.6;
constexpr double kFirstSilence = 0.4;               // on the first day a newcomer may not know what to do
constexpr double kHunch = 0.85, kGoodReason = 1.4;  // an accusation
constexpr double kUnheardReply = 0.5;               // what a talker may have said in return, against what is known

}  // namespace

Temper Temper::Of(std::int64_t player) {
    std::mt19937_64 random(std::uint64_t(player) * 2654435761);
    std::uniform_real_distribution<> any(0.1, 0.9);
    return {any(random), any(random), any(random), any(random)};
}

Mind::Mind(int seat, Temper temper, std::uint64_t seed, int seats) : seat(seat), seats(seats), temper_(temper) {
    std::mt19937_64 random(seed);
    std::normal_distribution<> impression(0, 0.5);
    for (auto& doubt : doubt_)
        doubt = impression(random);
}

std::vector<int> Mind::Others() const {
    std::vector<int> others;
    for (int i = 0; i < seats; ++i)
        if (i != seat && !dead.contains(i)) others.push_back(i);
    return others;
}

double Mind::Chance(int who) const {
    if (!Vavuz() && known[std::size_t(who)] != RoleType::None) return IsVavuz(known[std::size_t(who)]) ? 1 : 0;
    return 1 / (1 + std::exp(0.7 - doubt_[std::size_t(who)]));  // three in nine to begin with
}

Grounds Mind::GroundsAgainst(int who) const {
    constexpr double kClearly = 0.6;  // more than a sign in passing
    const auto& said = says[std::size_t(who)];
    const auto isAgainst = [&](int of) { return said[std::size_t(of)] > kClearly; };
    const auto isFor = [&](int of) { return said[std::size_t(of)] < -kClearly; };
    if (std::ranges::any_of(vavuz_, isFor)) return Grounds::DefendedVavuz;
    if (std::ranges::any_of(citizens_, isAgainst)) return Grounds::AccusedCitizen;
    if (isAgainst(seat)) return Grounds::AccusedMe;
    return silent_.contains(who) ? Grounds::WasSilent : Grounds::Hunch;
}

Grounds Mind::GroundsFor(int who) const {
    const auto& said = says[std::size_t(who)];
    if (std::ranges::any_of(vavuz_, [&](int of) { return said[std::size_t(of)] > 0; })) return Grounds::AccusedVavuz;
    return said[std::size_t(seat)] < 0 ? Grounds::DefendedMe : Grounds::LooksHonest;
}

/// The vavuz go along with the table, and are a little softer on their own: who fights for friends is found out.
double Mind::Grudge(int who) const { return Mate(who) ? 0.92 * Chance(who) : Chance(who); }

double Mind::Trust(int who) const { return who == seat ? 0 : std::clamp(1.2 - 1.8 * Chance(who), 0.0, 1.0); }

void Mind::Said(int who, int of, double against) {
    vocal_.insert(who);
    says[std::size_t(who)][std::size_t(of)] += against;
    if (of == seat)
        Doubt(who, 0.4 * against);
    else
        // Each further voice counts less.
        Doubt(of, against * (0.25 + 0.45 * (1 - temper_.steady)) * Trust(who) / (1 + 0.6 * double(heard_[of]++)));
}

/// Two who always stand up for each other may have a reason. Who speaks aloud may have returned it in words, unless the
/// signs and votes say otherwise. So a talker among the vavuz is found out by the friends.
void Mind::Covers(int who, int whom, double doubt) {
    constexpr double kClearly = 0.1;
    const double reply = says[std::size_t(whom)][std::size_t(who)];
    if (reply > -kClearly) {
        if (reply > kClearly || !talkers_.contains(whom)) return;
        doubt *= kUnheardReply;
    }
    Doubt(who, doubt);
    Doubt(whom, doubt);
}

void Mind::Learn(int who, double vavuz) {
    constexpr double kSure = 0.7;
    if (std::abs(vavuz) > kSure) (vavuz > 0 ? vavuz_ : citizens_).insert(who);
    for (int i = 0; i < seats; ++i) {
        Doubt(i, -0.7 * vavuz * std::clamp(says[std::size_t(i)][std::size_t(who)], -2.0, 2.0));
        if (vavuz < 0)
            Doubt(i, std::clamp(says[std::size_t(who)][std::size_t(i)], -2.0, 2.0));  // an honest voice, it turns out
    }
}

void Mind::DayBegan(int number) {
    day = number;
    defendants.clear();
    heard_.clear();
    insists_.clear();
    vocal_.clear();
}

/// A player who stayed silent of their own will may be hiding something.
void Mind::TalkEnded() {
    silent_.clear();
    for (int who : Others())
        if (!vocal_.contains(who) && who != silenced) {
            silent_.insert(who);
            Doubt(who, day > 1 ? kSilence : kFirstSilence);
        }
    silenced = kNobody;
}

void Mind::VoteBegan(int on) {
    candidate = on;
    hands = 0;
}

void Mind::Voted(int voter) {
    ++hands;
    if (candidate != kNobody) Said(voter, candidate, 0.3);
}

void Mind::Accused(int who, int whom) {
    Said(who, whom, GroundsAgainst(whom) == Grounds::Hunch ? kHunch : kGoodReason);
    // Who insists seems to know something.
    if (++insists_[{who, whom}] == 3) Doubt(whom, kInsistence * Trust(who));
}

void Mind::Defended(int who, int whom) {
    Said(who, whom, -0.8);
    Covers(who, whom, 0.5);
}

void Mind::Liked(int who) {
    if (speaker == kNobody) return;
    Said(who, speaker, -0.15);
    Covers(who, speaker, 0.18);
}

void Mind::Disliked(int who) {
    if (speaker != kNobody) Said(who, speaker, 0.15);
}

void Mind::SpokeAloud(int who) {
    vocal_.insert(who);
    talkers_.insert(who);
}

void Mind::VotedOut(int who) {
    dead.insert(who);
    votedOut_.insert(who);
}

/// A death at night is mostly the work of the vavuz.
void Mind::DiedAtNight(int who) {
    dead.insert(who);
    Learn(who, -0.8);
}

void Mind::Exposed(int who, RoleType role) {
    known[std::size_t(who)] = role;
    Learn(who, IsVavuz(role) ? 1 : -1);
}

void Mind::InspectionAnswered(bool guilty) {
    if (inspected_ != kNobody) Doubt(inspected_, guilty ? 8 : -1.5);
}

void Mind::InquiryAnswered(int vavuzOut) {
    if (votedOut_.empty()) return;
    const double share = std::min(1.0, double(vavuzOut) / double(votedOut_.size()));
    for (int who : std::exchange(votedOut_, {}))
        Learn(who, 2 * share - 1);
}

}  // namespace match::rules
