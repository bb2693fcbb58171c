/*
 * Defines the small types that several messages share: roles, last move cards, the winning side
 * and a player's turn. The enums for roles and cards get their own JsonForm, because they are
 * written as class names and not as plain values.
 */
#pragma once
#include "match/transport/contract/phases.h"

namespace match {

/// Roles and cards travel as names of classes. None is a member that was left empty.
enum class RoleType {
    // Has to stay first, so that an empty initializer such as Role{} means None.
    None,
    CitizenRoleType,
    DetectiveRoleType,
    DoctorRoleType,
    DieHardRoleType,
    GameMasterRoleType,
    PsychiatristRoleType,
    ProfessionalRoleType,
    GodFatherRoleType,
    MayorRoleType,
    NormalVavuzRoleType,
    DoctorLecterRoleType
};
enum class LastMoveCardType {
    None,
    GreenPathType,
    RedCarpetType,
    InsomniaType,
    VertigoType,
    BeautifulMindType,
    FinalShotType
};

// Has no None: a value-initialized side is Independent.
enum class WinnerSide { Independent, Vavuz, Citizen };

struct PlayerRoleDto : Record {
    int PlayerId = 0;
    RoleType Role{};
    FIELDS(PlayerId, Role)
};

struct PlayerTurnDto : Record {
    int CurrentTurn = 0, NextTurn = 0;  // seats; no next one is -1
    DateTime TurnStartTime, TurnEndTime;
    FIELDS(CurrentTurn, NextTurn, TurnStartTime, TurnEndTime)
};

}  // namespace match

// Has to be declared before anything uses JsonForm for this enum, or the compiler would
// instantiate the general template instead.
template <> struct engine::JsonForm<match::RoleType> {
    static void Read(const Json& from, match::RoleType& to);
    static Json Write(match::RoleType role);
};
template <> struct engine::JsonForm<match::LastMoveCardType> {
    static void Read(const Json& from, match::LastMoveCardType& to);
    static Json Write(match::LastMoveCardType card);
};
