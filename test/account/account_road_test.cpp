#include "account/user/user_model_update_requester.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "test/support/account_test.h"
#include "test/support/practice_server.h"

namespace account {
namespace {

using namespace foundation;

/// The account with a server that keeps its own books.
struct AccountRoad : test::AccountTest {
    AccountRoad() { ServiceLocator::Find<net::ServerConnection>().SetUrl(server.Address()); }
    std::string CodeFor(const std::string& number) {
        return server.Do([&] { return server.store.Get(0, "code " + number)["code"].String(); });
    }
    std::string Player() const {
        const int coins = ServiceLocator::Find<inventory::InventoryWalletContainer>().AmountOf("coin");
        return fmt::format("{} {} {}", Data<ID>(), me->User().profile->name, coins);
    }
    bool WalletAnswers() { return Await(ServiceLocator::Find<inventory::WalletDataGetterRequestService>().Refresh()); }
    test::PracticeServer server;
};

TEST_F(AccountRoad, APlayerWhoSignsOutFindsEverythingAgain) {
    Await(account->AuthenticateUser());
    ASSERT_TRUE(Await(account->SignUpUserNameProfile("سارا")).success);
    ASSERT_TRUE(Await(account->SignUpUserAvatarProfile("5")).success);
    ASSERT_EQ(Await(account->SendSyncMobileRequest("0912", "sms")), "");
    EXPECT_NE(Await(account->SendSyncMobileVerifyRequest("0912", "wrong")), "");
    ASSERT_EQ(Await(account->SendSyncMobileVerifyRequest("0912", CodeFor("0912"))), "");
    const std::string sara = Player();
    EXPECT_TRUE(sara.ends_with(" سارا 500")) << sara;

    account->SignoutOfTheGame();
    ASSERT_TRUE(Await(account->SignupGuest()));
    EXPECT_NE(Player(), sara) << "the device has a new guest";

    EXPECT_EQ(Await(account->DoesThisAccountExistWithMobile("0912")), true);
    ASSERT_TRUE(Await(account->SigninByMobile("0912", "sms")));
    ASSERT_TRUE(Await(account->VerifyNormalAccountOTP("0912", CodeFor("0912"))));
    EXPECT_EQ(Player(), sara);
    EXPECT_EQ(Data<AvatarID>(), "5");
    Await(account->AuthenticateUser());
    EXPECT_EQ(Player(), sara) << "the next start";
}

TEST_F(AccountRoad, AChangeWhoseAnswerWasLostHasNotFailed) {
    Await(account->AuthenticateUser());
    const auto change = [&](const char* fault, const char* avatar) {
        server.Fail("POST /api/player/{id}/update/", practice::Fault::Parse(fault));
        return Await(account->ChangeAvatarIDAndProfileName("", avatar)).success;
    };
    EXPECT_TRUE(change("drop x1", "5"));
    EXPECT_EQ(Data<AvatarID>(), "5");
    EXPECT_FALSE(change("503 busy x1", "4"));
    EXPECT_EQ(Data<AvatarID>(), "5");
    EXPECT_EQ(server.Calls("POST /api/player/{id}/update/").size(), 2u) << "nothing is sent twice";

    server.Fail("POST /api/player/{id}/change/profile_name/", practice::Fault::Parse("drop x1"));
    EXPECT_TRUE(Await(account->SendEditProfileNameRequest("سارا  شب")).success) << "the server keeps one blank";
}

TEST_F(AccountRoad, AChangeIsTakenBackWhileAnEarlierOneIsStillChecked) {
    Await(account->AuthenticateUser());
    for (const char* call : {"POST /api/player/{id}/update/", "GET /api/player/{id}/"})
        server.Fail(call, practice::Fault::Parse("drop"));
    const auto avatar = account->ChangeAvatarIDAndProfileName("", "5");
    loop.Run(2);
    ASSERT_FALSE(avatar.Done());
    const UserProfile now = *me->User().profile;
    UserProfile wanted = now;
    wanted.isNameThemeVisible = !now.isNameThemeVisible;
    EXPECT_FALSE(Await(UserModelUpdateRequester::RequestUserModelUpdate(now, wanted)));
    server.Heal();
    EXPECT_TRUE(Await(avatar).success);
}

TEST_F(AccountRoad, TimeGoesByWithoutTheCallersNotice) {
    Await(account->AuthenticateUser());
    const std::string player = Player();
    struct {
        const char* what;
        int days;
        std::size_t renewals, signIns;
    } cases[] = {{"a day", 1, 1, 0}, {"a long holiday", 400, 2, 1}};
    for (auto& c : cases) {
        epoch += std::int64_t(c.days) * 86'400'000;
        loop.Frame();
        EXPECT_TRUE(WalletAnswers()) << c.what;
        EXPECT_EQ(server.Calls("POST /api/player/token/refresh/").size(), c.renewals) << c.what;
        EXPECT_EQ(server.Calls("POST /api/player/signin/username/").size(), c.signIns) << c.what;
        EXPECT_EQ(Player(), player) << c.what;
    }
}

}  // namespace
}  // namespace account
