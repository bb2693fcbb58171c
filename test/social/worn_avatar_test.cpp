/*
 * Checks, with a full start against a simulated server, that a borrowed avatar is worn while its
 * loan lasts and gives way to avatar "1" afterwards, both in the local data and on the server's
 * card.
 */
#include "account/auth/user_account_manager.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "practice/wardrobe/holdings.h"
#include "test/support/start_test.h"

namespace {

using WornAvatar = test::StartTest;

TEST_F(WornAvatar, ComesOffWhenItsLoanEnds) {
    using foundation::AvatarID;
    using foundation::Data;
    Launch();
    ASSERT_TRUE(ComesHome());
    const auto player = std::stoll(Data<foundation::ID>());
    practice::Holdings(server, player).Lend("avatar_101", 1, 20);
    server.players.Change(player, {{"avatar", {{"current", "101"}}}});
    foundation::ServiceLocator::Find<account::UserAccountManager>().GetThisUserProfile().Forget();
    foundation::ServiceLocator::Find<inventory::WalletDataGetterRequestService>().Refresh().Forget();
    // These 5 stay within the loan's 20; the later 20 bring the total to 25, past its end.
    test::RunFor(5, 0.1);
    foundation::Raise(foundation::WalletDataWasUpdated());
    EXPECT_EQ(Data<AvatarID>(), "101");

    test::RunFor(20, 0.1);
    EXPECT_EQ(Data<AvatarID>(), "1");
    EXPECT_EQ(server.players.Card(player)["avatar"]["current"].String(), "1");
}

}  // namespace
