#pragma once
#include <set>

#include "match/rules/table_rules.h"

namespace match::rules {

/// How a computer player is, each from 0 to 1. It belongs to the person, not to the match.
struct Temper {
    double bold = 0.5, warm = 0.5, playful = 0.5, steady = 0.5;
    static Temper Of(std::int64_t player);
};

/// Why somebody is accused or trusted. All but the first two are facts that the whole table has seen.
enum class Grounds {
    Hunch,
    LooksHonest,
    WasSilent,       // on the last day
    AccusedCitizen,  // or voted against one, as it turned out
    DefendedVavuz,
    AccusedMe,
    AccusedVavuz,  // in favour of them
    DefendedMe,
};

/// What a computer player makes of the others, from nothing but what its seat has heard.
class Mind {
public:
    Mind(int seat, Temper temper, std::uint64_t seed, int seats = kSeats);

    // What the seat hears. Seats must be those of players.
    void DayBegan(int number);
    void TalkEnded();
    void VoteBegan(int on);
    void Voted(int voter);  // against the candidate
    void Accused(int who, int whom);
    void Defended(int who, int whom);
    void Liked(int who);  // the speaker
    void Disliked(int who);
    /// Nobody here understands what is said, only that somebody talks.
    void SpokeAloud(int who);
    void VotedOut(int who);
    void DiedAtNight(int who);
    void Exposed(int who, RoleType role);
    void Inspected(int who) { inspected_ = who; }  // the next result is about them
    void InspectionAnswered(bool guilty);
    void InquiryAnswered(int vavuzOut);

    RoleType Role() const { return known[std::size_t(seat)]; }
    bool Vavuz() const { return IsVavuz(Role()); }
    bool Mate(int who) const { return Vavuz() && IsVavuz(known[std::size_t(who)]); }
    std::vector<int> Others() const;                                               // the living, without this seat
    int Talk(int who) const { return heard_.contains(who) ? heard_.at(who) : 0; }  // of a player, today
    /// How likely a player looks to be one of the vavuz. The vavuz ask what the city thinks.
    double Chance(int who) const;
    Grounds GroundsAgainst(int who) const;
    Grounds GroundsFor(int who) const;
    /// How much this player wants another out, from 0 to 1.
    double Grudge(int who) const;
    int Most(const std::vector<int>& among, auto value) const {
        return among.empty() ? kNobody : *std::ranges::max_element(among, {}, value);
    }

    const int seat, seats;
    std::vector<RoleType> deck = Deck(seats);  // the match's roles
    std::array<RoleType, kSeats> known{};
    std::set<int> dead, inspections;
    int day = 0, speaker = kNobody, candidate = kNobody, hands = 0;
    int silenced = kNobody;  // by the psychiatrist, until the day's talk ends
    std::vector<int> defendants;
    std::array<std::array<double, kSeats>, kSeats> says{};  // what each has let know of another: against is above 0
    std::map<int, int> offered;                             // hands in the chaos

private:
    double Trust(int who) const;
    void Doubt(int who, double more) {
        if (who != seat) doubt_[std::size_t(who)] += more;
    }
    void Said(int who, int of, double against);
    void Covers(int who, int whom, double doubt);
    void Learn(int who, double vavuz);  // what somebody was, from -1 for the city to 1

    Temper temper_;
    std::array<double, kSeats> doubt_{};
    std::map<int, int> heard_;                    // how often something was said of a player today
    std::map<std::pair<int, int>, int> insists_;  // accusations of one by another today
    std::set<int> vocal_;                         // who let know anything today
    std::set<int> talkers_;                       // who has ever spoken aloud
    std::set<int> silent_;                        // who did not, on the last day
    std::set<int> citizens_, vavuz_;              // what those who are out, or exposed, are known to have been
    std::set<int> votedOut_;
    int inspected_ = kNobody;
};

}  // namespace match::rules
