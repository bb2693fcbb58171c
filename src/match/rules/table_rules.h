#pragma once
#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <span>

#include "match/transport/contract/types.h"

// The rules that the practice server's referee and a hosting client have in common.
namespace match::rules {

constexpr int kNobody = -1;
/// A full table: ten players, each with a role of their own.
constexpr int kSeats = 10;
/// The seat of a game master, in a match that has one. It has no role and doesn't count among the living.
constexpr int kMaster = kSeats;
constexpr std::array<RoleType, kSeats> kRoles{RoleType::GodFatherRoleType,    RoleType::DoctorLecterRoleType,
                                              RoleType::NormalVavuzRoleType,  RoleType::CitizenRoleType,
                                              RoleType::DetectiveRoleType,    RoleType::DoctorRoleType,
                                              RoleType::PsychiatristRoleType, RoleType::DieHardRoleType,
                                              RoleType::MayorRoleType,        RoleType::ProfessionalRoleType};
constexpr bool IsVavuz(RoleType role) {
    return role == RoleType::GodFatherRoleType || role == RoleType::DoctorLecterRoleType ||
           role == RoleType::NormalVavuzRoleType;
}
constexpr WinnerSide SideOf(RoleType role) { return IsVavuz(role) ? WinnerSide::Vavuz : WinnerSide::Citizen; }
/// What the detective is told. The godfather looks like a citizen.
constexpr bool LooksGuilty(RoleType role) { return IsVavuz(role) && role != RoleType::GodFatherRoleType; }

/// The roles of a table of up to ten, in the order of kRoles. A third of them are vavuz.
std::vector<RoleType> Deck(int seats);
/// The roles in a new order, by seat.
template <class Random> std::vector<RoleType> Deal(Random& random, int seats = kSeats) {
    std::vector<RoleType> roles = Deck(seats);
    std::ranges::shuffle(roles, random);
    return roles;
}

/// Raised hands that bring a player to trial, or a lone defendant out of the game.
constexpr int HandsNeeded(int living) { return std::max(2, living / 2); }

struct Seat {
    RoleType role{};
    bool lives = true;
    bool hardened = false;  // the die-hard, until the first shot
};
using SeatList = std::span<const Seat>;

/// The living player with that role, or nobody.
int SeatOf(SeatList seats, RoleType role);
/// The shot belongs to the godfather, then to the doctor of the vavuz, then to the last of them.
int Shooter(SeatList seats);
/// The living in the order in which they speak. The first seat moves on each day; days count from 1.
std::vector<int> Round(SeatList seats, int day);
/// The city has won when no vavuz is left; the vavuz when they are as many as the others.
std::optional<WinnerSide> Winner(SeatList seats);
/// The defendants with the most votes, in their order; none when nobody has a vote.
std::vector<int> MostVoted(const std::vector<int>& defendants, const std::map<int, int>& votesByDefendant);

}  // namespace match::rules
