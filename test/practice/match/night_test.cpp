#include "practice/match/rules.h"

#include <gtest/gtest.h>

#include "test/practice/match/role_seats.h"

using namespace practice;

namespace {

using Dead = std::vector<int>;

Seats AllSeats() {
    Seats seats;
    for (int i = 0; i < kSeats; ++i)
        seats[std::size_t(i)] = {kRoles[std::size_t(i)], true, i == DieHard};
    return seats;
}

}  // namespace

TEST(PracticeNight, OrdersMeet) {
    struct Case {
        const char* what;
        NightOrders orders;
        Dead dead;
        int muted = kNobody;
    };
    const Case cases[] = {
        {"nobody acts", {}, {}},
        {"a shot kills", {.vavuzShot = Citizen}, {Citizen}},
        {"the doctor saves", {.vavuzShot = Citizen, .doctor_heal = Citizen}, {}},
        {"the doctor was elsewhere", {.vavuzShot = Citizen, .doctor_heal = Mayor}, {Citizen}},
        {"the doctor saves himself", {.vavuzShot = Doctor, .doctor_heal = Doctor}, {}},
        {"the die-hard stands a shot", {.vavuzShot = DieHard}, {}},
        {"but not two in one night", {.vavuzShot = DieHard, .finalShot = DieHard}, {DieHard}},
        {"a role named rightly kills", {.sensed = Mayor, .sensedRole = RoleType::MayorRoleType}, {Mayor}},
        {"and no doctor helps, nor a thick skin",
         {.sensed = DieHard, .sensedRole = RoleType::DieHardRoleType, .doctor_heal = DieHard},
         {DieHard}},
        {"a role named wrongly spares", {.sensed = Mayor, .sensedRole = RoleType::DoctorRoleType}, {}},
        {"the professional hits a vavuz", {.professionalShot = Normal}, {Normal}},
        {"whom their doctor heals", {.lecterHeal = Normal, .professionalShot = Normal}, {}},
        {"the professional pays for a citizen", {.professionalShot = Citizen}, {Professional}},
        {"and can't be saved", {.doctor_heal = Professional, .professionalShot = Citizen}, {Professional}},
        {"both shoot, in the order of the seats",
         {.vavuzShot = Professional, .professionalShot = GodFather},
         {GodFather, Professional}},
        {"a marked player dies", {.finalShot = Mayor}, {Mayor}},
        {"or is healed", {.doctor_heal = Mayor, .finalShot = Mayor}, {}},
        {"one is muted", {.vavuzShot = Psychiatrist, .mute = Mayor}, {Psychiatrist}, Mayor},
        {"the dead aren't muted", {.vavuzShot = Mayor, .mute = Mayor}, {Mayor}},
        {"a dizzy godfather misses", {.shooter = GodFather, .vavuzShot = Citizen, .dizzy = GodFather}, {}},
        {"and a dizzy heir", {.shooter = Normal, .vavuzShot = Citizen, .dizzy = Normal}, {}},
        {"a dizzy doctor heals nobody", {.vavuzShot = Citizen, .doctor_heal = Citizen, .dizzy = Doctor}, {Citizen}},
        {"a dizzy professional harms nobody", {.professionalShot = Citizen, .dizzy = Professional}, {}},
        {"a dizzy citizen dies as well", {.shooter = GodFather, .vavuzShot = Citizen, .dizzy = Citizen}, {Citizen}},
    };
    for (auto& c : cases) {
        auto outcome = Resolve(c.orders, AllSeats());
        EXPECT_EQ(outcome.dead, c.dead) << c.what;
        EXPECT_EQ(outcome.muted, c.muted) << c.what;
    }
    auto seats = AllSeats();
    seats[DieHard].hardened = false;
    EXPECT_EQ(Resolve({.vavuzShot = DieHard}, seats).dead, Dead{DieHard});
    EXPECT_TRUE(Resolve({.inquiry = true}, seats).inquiry);
    EXPECT_FALSE(Resolve({.inquiry = true, .dizzy = DieHard}, seats).inquiry);
}
