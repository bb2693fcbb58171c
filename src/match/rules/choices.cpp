#include "match/rules/choices.h"

namespace match::rules {

/// Feelings vary a little from one moment to the next.
int Choices::Suspect(const std::vector<int>& among) {
    std::map<int, double> grudge;
    for (int who : among)
        grudge[who] = mind_.Grudge(who) + Between(0, 0.12);
    return mind_.Most(among, [&](int who) { return grudge[who]; });
}

int Choices::Trusted(const std::vector<int>& among) const {
    return mind_.Most(among, [&](int who) { return -mind_.Grudge(who); });
}

int Choices::Outspoken(const std::vector<int>& among) const {
    return mind_.Most(among, [&](int who) {
        double voice = 0;
        for (double word : mind_.says[std::size_t(who)])
            voice += std::abs(word);
        return voice * 0.08 - mind_.Chance(who);
    });
}

RoleType Choices::GuessRole(int who) {
    if (auto known = mind_.known[std::size_t(who)]; known != RoleType::None) return known;
    std::vector<RoleType> left = mind_.deck;
    if (const auto own = std::ranges::find(left, mind_.Role()); own != left.end()) left.erase(own);
    std::erase_if(left, [&](RoleType role) { return IsVavuz(role) != (mind_.Chance(who) > 0.5); });
    return left.empty() ? RoleType::DoctorRoleType : left[random_() % left.size()];
}

/// Everybody has some they would like to hear, and many go along when hands are up already. In a long match people
/// grow impatient; else one in which nobody dies at night would never end.
bool Choices::RaisesHand(int who, bool trial) {
    constexpr int kPatientDays = 5;
    constexpr double kCareOnFirstDay = 0.3;
    auto others = mind_.Others();
    auto worse = std::ranges::count_if(others, [&](int other) { return mind_.Grudge(other) > mind_.Grudge(who); });
    double rank = double(worse) / double(others.size());  // 0 is the worst
    double urge = trial ? 2.2 * mind_.Grudge(who) - 0.25 : 0.85 - 2.3 * rank;
    if (mind_.day == 1) urge -= kCareOnFirstDay;
    urge += 0.13 * mind_.hands * (1.2 - temper_.steady);
    urge += 0.12 * std::max(0, mind_.day - kPatientDays);
    return WithChance(urge);
}

Choices::Reaction Choices::ReactTo(int speaker) {
    constexpr double kReactChance = 0.6;
    const double grudge = mind_.Grudge(speaker);
    const bool dislikes = grudge > 0.5 && WithChance(kReactChance);
    const bool likes = (mind_.Mate(speaker) || grudge < 0.3) && WithChance(kReactChance);
    if (likes) return Reaction::Like;
    return dislikes ? Reaction::Dislike : Reaction::None;
}

/// The vavuz take any hand that is held out; the others the one they fear less, in doubt the one held out.
int Choices::Handshake(const std::vector<int>& among) const {
    const int me = mind_.seat;
    return mind_.Most(among, [&](int who) {
        double heldOut = mind_.offered.contains(who) && mind_.offered.at(who) == me ? 1 : 0;
        return mind_.Vavuz() ? heldOut - mind_.says[std::size_t(who)][std::size_t(me)] * 0.1
                             : heldOut * 0.05 - mind_.Chance(who);
    });
}

int Choices::GodfatherTarget(const std::vector<int>& among) {
    return WithChance(0.3) ? Outspoken(among) : PickRandom(among);
}

int Choices::LecterPatient(const std::vector<int>& among) const {
    return mind_.Most(among, [&](int who) { return mind_.Chance(who); });
}

int Choices::DoctorPatient(const std::vector<int>& among) {
    return WithChance(0.75) ? Outspoken(among) : PickRandom(among);
}

int Choices::InspectionTarget(const std::vector<int>& among) {
    auto unknown = among;
    std::erase_if(unknown, [&](int who) { return mind_.inspections.contains(who); });
    const int target = unknown.empty() ? PickRandom(among) : Suspect(unknown);
    mind_.inspections.insert(target);
    mind_.Inspected(target);
    return target;
}

int Choices::ProfessionalTarget(const std::vector<int>& among) {
    const int target = Suspect(among);
    return mind_.Chance(target) > 0.72 - 0.1 * temper_.bold ? target : kNobody;
}

}  // namespace match::rules
