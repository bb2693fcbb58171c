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

TEST(PracticeNight, orders_meet) {
    struct Case {
        const char* what;
        NightOrders orders;
        Dead dead;
        int muted = kNobody;
    };
    const Case cases[] = {
        {"nobody acts", {}, {}},
        {"a shot kills", {.vavuz_shot = Citizen}, {Citizen}},
        {"the doctor saves", {.vavuz_shot = Citizen, .doctor_heal = Citizen}, {}},
        {"the doctor was elsewhere", {.vavuz_shot = Citizen, .doctor_heal = Mayor}, {Citizen}},
        {"the doctor saves himself", {.vavuz_shot = Doctor, .doctor_heal = Doctor}, {}},
        {"the die-hard stands a shot", {.vavuz_shot = DieHard}, {}},
        {"but not two in one night", {.vavuz_shot = DieHard, .final_shot = DieHard}, {DieHard}},
        {"a role named rightly kills", {.sensed = Mayor, .sensed_role = RoleType::MayorRoleType}, {Mayor}},
        {"and no doctor helps, nor a thick skin",
         {.sensed = DieHard, .sensed_role = RoleType::DieHardRoleType, .doctor_heal = DieHard},
         {DieHard}},
        {"a role named wrongly spares", {.sensed = Mayor, .sensed_role = RoleType::DoctorRoleType}, {}},
        {"the professional hits a vavuz", {.professional_shot = Normal}, {Normal}},
        {"whom their doctor heals", {.lecter_heal = Normal, .professional_shot = Normal}, {}},
        {"the professional pays for a citizen", {.professional_shot = Citizen}, {Professional}},
        {"and can't be saved", {.doctor_heal = Professional, .professional_shot = Citizen}, {Professional}},
        {"both shoot, in the order of the seats",
         {.vavuz_shot = Professional, .professional_shot = GodFather},
         {GodFather, Professional}},
        {"a marked player dies", {.final_shot = Mayor}, {Mayor}},
        {"or is healed", {.doctor_heal = Mayor, .final_shot = Mayor}, {}},
        {"one is muted", {.vavuz_shot = Psychiatrist, .mute = Mayor}, {Psychiatrist}, Mayor},
        {"the dead aren't muted", {.vavuz_shot = Mayor, .mute = Mayor}, {Mayor}},
        {"a dizzy godfather misses", {.shooter = GodFather, .vavuz_shot = Citizen, .dizzy = GodFather}, {}},
        {"and a dizzy heir", {.shooter = Normal, .vavuz_shot = Citizen, .dizzy = Normal}, {}},
        {"a dizzy doctor heals nobody", {.vavuz_shot = Citizen, .doctor_heal = Citizen, .dizzy = Doctor}, {Citizen}},
        {"a dizzy professional harms nobody", {.professional_shot = Citizen, .dizzy = Professional}, {}},
        {"a dizzy citizen dies as well", {.shooter = GodFather, .vavuz_shot = Citizen, .dizzy = Citizen}, {Citizen}},
    };
    for (auto& c : cases) {
        auto outcome = Resolve(c.orders, AllSeats());
        EXPECT_EQ(outcome.dead, c.dead) << c.what;
        EXPECT_EQ(outcome.muted, c.muted) << c.what;
    }
    auto seats = AllSeats();
    seats[DieHard].hardened = false;
    EXPECT_EQ(Resolve({.vavuz_shot = DieHard}, seats).dead, Dead{DieHard});
    EXPECT_TRUE(Resolve({.inquiry = true}, seats).inquiry);
    EXPECT_FALSE(Resolve({.inquiry = true, .dizzy = DieHard}, seats).inquiry);
}
