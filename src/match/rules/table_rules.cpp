#include "match/rules/table_rules.h"

namespace match::rules {

std::vector<RoleType> Deck(int seats) {
    using enum RoleType;
    constexpr std::array kCity{DoctorRoleType,  DetectiveRoleType,    MayorRoleType,  ProfessionalRoleType,
                               DieHardRoleType, PsychiatristRoleType, CitizenRoleType};
    seats = std::clamp(seats, 0, kSeats);
    const int vavuz = seats / 3;
    std::vector<RoleType> deck(kRoles.begin(), kRoles.begin() + vavuz);
    for (RoleType role : kRoles)
        if (!IsVavuz(role) && std::ranges::find(kCity, role) - kCity.begin() < seats - vavuz) deck.push_back(role);
    return deck;
}

int SeatOf(SeatList seats, RoleType role) {
    const auto found = std::ranges::find_if(seats, [role](auto& seat) { return seat.lives && seat.role == role; });
    return found == seats.end() ? kNobody : int(found - seats.begin());
}

int Shooter(SeatList seats) {
    for (RoleType role : kRoles)
        if (const int seat = SeatOf(seats, role); IsVavuz(role) && seat != kNobody) return seat;
    return kNobody;
}

std::vector<int> Round(SeatList seats, int day) {
    std::vector<int> round;
    for (std::size_t i = 0; i < seats.size(); ++i)
        if (const auto seat = (std::size_t(day - 1) + i) % seats.size(); seats[seat].lives) round.push_back(int(seat));
    return round;
}

std::optional<WinnerSide> Winner(SeatList seats) {
    const auto living = std::ranges::count_if(seats, &Seat::lives);
    const auto vavuz = std::ranges::count_if(seats, [](auto& seat) { return seat.lives && IsVavuz(seat.role); });
    if (vavuz == 0) return WinnerSide::Citizen;
    if (vavuz >= living - vavuz) return WinnerSide::Vavuz;
    return std::nullopt;
}

std::vector<int> MostVoted(const std::vector<int>& defendants, const std::map<int, int>& votesByDefendant) {
    std::vector<int> first;
    int most = 1;
    for (int defendant : defendants) {
        const int count = votesByDefendant.contains(defendant) ? votesByDefendant.at(defendant) : 0;
        if (count > most) first.clear();
        most = std::max(most, count);
        if (count == most) first.push_back(defendant);
    }
    return first;
}

}  // namespace match::rules
