/*
 * Presets the new player's name and age range, then launches the game, waits for the home page,
 * notes the player's id and closes the popups.
 */
#include "test/support/home_test.h"

#include "foundation/data/data_manager.h"

namespace test {

HomeTest::HomeTest() {
    server.Change("new_player.json", "profile.profile_name", "سارا");
    server.Change("new_player.json", "profile.age_range", 2);
}

void HomeTest::ComeHome() {
    Launch();
    if (const auto home = ComesHome(); !home) throw std::runtime_error(home.message());
    me = std::stoll(foundation::Data<foundation::ID>());
    Settle(1);
    foundation::Popups().CloseAllPopups();
    Settle();
}

}  // namespace test
