#pragma once
#include <random>

#include "match/rules/mind.h"

namespace match::rules {

/// What a computer player decides, by its mind and by chance. The order of the draws is part of a seeded match.
class Choices {
public:
    Choices(Mind& mind, Temper temper, std::mt19937_64& random) : mind_(mind), temper_(temper), random_(random) {}

    bool WithChance(double chance) { return std::uniform_real_distribution<>()(random_) < chance; }
    double Between(double from, double to) { return std::uniform_real_distribution<>(from, to)(random_); }
    int PickRandom(const std::vector<int>& among) { return among.empty() ? kNobody : among[random_() % among.size()]; }

    int Suspect(const std::vector<int>& among);
    int Trusted(const std::vector<int>& among) const;
    /// Whom the vavuz would fear.
    int Outspoken(const std::vector<int>& among) const;
    RoleType GuessRole(int who);
    /// Whether to vote against a player: to bring them to trial, or in the trial to remove them.
    bool RaisesHand(int who, bool trial);
    int Handshake(const std::vector<int>& among) const;

    // In a hosted match, where a player can do no more while another speaks.
    enum class Reaction { None, Like, Dislike };
    Reaction ReactTo(int speaker);
    bool AsksForChallenge() { return WithChance(0.04); }
    bool GrantsChallenge() { return WithChance(0.75); }

    // The night. Each gives a seat or nobody.
    int GodfatherTarget(const std::vector<int>& among);
    bool UsesSixthSense() { return WithChance(0.12); }
    int LecterPatient(const std::vector<int>& among) const;
    int DoctorPatient(const std::vector<int>& among);
    int InspectionTarget(const std::vector<int>& among);
    int ProfessionalTarget(const std::vector<int>& among);
    bool Inquires() { return mind_.day > 1 && WithChance(0.7); }

    /// The mayor removes a defendant who looks guiltier than this, and cancels a vote among more innocent ones.
    static constexpr double kMayorRemoves = 0.88, kMayorCancels = 0.5;

private:
    Mind& mind_;
    Temper temper_;
    std::mt19937_64& random_;
};

}  // namespace match::rules
