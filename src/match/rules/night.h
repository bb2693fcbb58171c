#pragma once
#include "match/rules/table_rules.h"

namespace match::rules {

/// How often in a match a doctor may heal himself, and the die-hard may ask who is out.
constexpr int kSelfHeals = 1, kInquiries = 2;

/// What the night's people want, each a seat or nobody.
struct NightOrders {
    int shooter = kNobody;  // the one of the vavuz whose turn it is to shoot
    int vavuzShot = kNobody;
    int sensed = kNobody;  // in place of the shot: the godfather names a player's role
    RoleType sensedRole{};
    int lecterHeal = kNobody, doctor_heal = kNobody;
    int professionalShot = kNobody;
    int mute = kNobody;
    bool inquiry = false;
    int finalShot = kNobody;  // whom a card's holder marked by day
    int dizzy = kNobody;      // whose own order goes astray
};

struct NightOutcome {
    std::vector<int> dead;  // in the order of the seats
    int muted = kNobody;
    bool inquiry = false;
    bool hardHit = false;  // the die-hard stood a shot
};

/// All orders are carried out at once: who dies tonight still acts.
///
/// - A shot kills, unless one of the two doctors heals its target, or it is the first that the die-hard takes.
/// - A role named rightly kills its player, and no doctor helps. A wrong name spares everybody.
/// - The professional who shoots a citizen dies in the citizen's place, and no doctor helps.
/// - Who dies is not muted.
NightOutcome Resolve(NightOrders orders, SeatList seats);

}  // namespace match::rules
