#include "match/rules/night.h"

#include <set>

namespace match::rules {

NightOutcome Resolve(NightOrders orders, SeatList seats) {
    if (int dizzy = orders.dizzy; dizzy != kNobody) {
        if (dizzy == orders.shooter) orders.vavuzShot = orders.sensed = kNobody;
        switch (seats[std::size_t(dizzy)].role) {
        case RoleType::DoctorLecterRoleType: orders.lecterHeal = kNobody; break;
        case RoleType::DoctorRoleType: orders.doctor_heal = kNobody; break;
        case RoleType::ProfessionalRoleType: orders.professionalShot = kNobody; break;
        case RoleType::PsychiatristRoleType: orders.mute = kNobody; break;
        case RoleType::DieHardRoleType: orders.inquiry = false; break;
        default: break;
        }
    }

    NightOutcome outcome{.inquiry = orders.inquiry};
    std::set<int> dead;
    auto shoot = [&](int target) {
        if (target == kNobody || target == orders.doctor_heal || target == orders.lecterHeal) return;
        if (seats[std::size_t(target)].hardened && !outcome.hardHit)
            outcome.hardHit = true;
        else
            dead.insert(target);
    };
    if (orders.sensed == kNobody)
        shoot(orders.vavuzShot);
    else if (seats[std::size_t(orders.sensed)].role == orders.sensedRole)
        dead.insert(orders.sensed);
    shoot(orders.finalShot);
    if (int target = orders.professionalShot; target != kNobody) {
        if (IsVavuz(seats[std::size_t(target)].role))
            shoot(target);
        else
            for (int i = 0; i < int(seats.size()); ++i)
                if (seats[std::size_t(i)].role == RoleType::ProfessionalRoleType) dead.insert(i);
    }
    outcome.dead.assign(dead.begin(), dead.end());
    if (!dead.contains(orders.mute)) outcome.muted = orders.mute;
    return outcome;
}

}  // namespace match::rules
