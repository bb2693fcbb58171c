#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "account/auth/account_requests.h"
#include "account/auth/authentication_method_repository_service.h"
#include "engine/device/device.h"
#include "engine/device/store.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "test/support/account_test.h"
#include "test/support/full_disk.h"
#include "ui/texts/message_popup_texts.h"

namespace account {
namespace {

using namespace foundation;
using engine::Json;
using Texts = ui::MessagePopupTitleAndContentContainer;

constexpr const char* kPassword = "/api/player/signin/username/";
constexpr const char* kRefresh = "/api/player/token/refresh/";

struct Accounts : test::AccountTest {
    /// Notes the events of a class.
    template <class E> struct Heard final : engine::Object, EventListener {
        Heard() { ServiceLocator::Find<EventManager>().Register(this); }
        void OnEvent(const GameEvent& event, engine::Object*) override { times += event.As<E>() != nullptr; }
        int times = 0;
    };
    static Json Expired(const char* token) {
        return {{"code", "token_not_valid"}, {"messages", Json::Array({Json{{"token_type", token}}})}};
    }
    static std::string Credentials() {
        return Data<AccessToken>() + " " + Data<RefreshToken>() + " " + Data<JwtToken>() + " " + Data<PasswordToken>();
    }
    /// What a game finds that starts after this one was killed: the files as they are.
    static void Restart() {
        engine::Preferences::Reload();
        engine::Secrets::Reload();
        ServiceLocator::UnRegister<DataManager>();
        Service<DataManager>();
    }
};

TEST_F(Accounts, ANewDeviceGetsAGuestWhoComesBack) {
    http.On("POST", kGuest, Player(7));
    http.On("POST", kPassword, Player(7));
    auto joined = engine::Make<Heard<GuestSignupSucceeded>>();
    auto first = account->AuthenticateUser(), second = account->AuthenticateUser();
    Await(first);
    Await(second);
    ASSERT_EQ(http.Count("POST", kGuest), 1u) << "both wait for the same";
    EXPECT_EQ(http.calls.back().Body(),
              (Json{{"device_id", Data<DeviceID>()}, {"current_market", "Website"}, {"current_bundle", 1}}));
    EXPECT_EQ(joined->times, 1);
    EXPECT_EQ(Data<ID>() + Data<ProfileName>(), "7Player 7");
    EXPECT_EQ(Credentials(), "access-7 refresh-7 jwt-7 password-7");
    EXPECT_EQ(ServiceLocator::Find<inventory::InventoryWalletContainer>().AmountOf("coin"), 700);
    EXPECT_EQ(me->User().profile->name, "Player 7");

    Restart();
    Await(account->AuthenticateUser());
    EXPECT_EQ(http.calls.back().Body(), (Json{{"username", "g7"}, {"password", "password-7"}}));
    EXPECT_EQ(http.calls.back().Header("Authorization"), "");
    EXPECT_EQ(http.Count("POST", kGuest), 1u);
}

TEST_F(Accounts, ThePasswordGoesWithTheNameThatItBelongsTo) {
    http.On("POST", kPassword, Player(7, {{"mobile_number", "0912"}}));
    struct {
        const char* what;
        const char* number;
        int complete;
        const char* typed;
        const char* name;
    } cases[] = {
        {"a guest", "", -1, "", "g7"},
        {"a player with a number", "0912", 1, "0912", "0912"},
        {"another number was typed, and its code never came", "0912", 1, "0935", "g7"},
        {"known by an e-mail address alone", "", 1, "", "g7"},
    };
    for (auto& c : cases) {
        SignIn(7, {{"mobile_number", c.number}});
        SetData<IsUserAuthenticatedProperly>(c.complete);
        SetData<MobileNumber>(c.typed);
        Restart();
        Await(account->AuthenticateUser());
        EXPECT_EQ(http.calls.back().Body()["username"], Json(c.name)) << c.what;
    }
}

TEST_F(Accounts, AFailedSignInMustBeAnsweredAndIsTriedAgain) {
    http.On("POST", kGuest, test::FakeHttp::Script{.delay = 20});
    auto shown = engine::Make<Heard<SignupErrorShown>>();
    auto done = account->AuthenticateUser();
    ASSERT_TRUE(RunUntil([&] { return Shows(Texts::title_AuthenticationFailed); }, 30));
    Picture("sign_in_failed");
    PressBack();
    EXPECT_TRUE(Shows(Texts::title_AuthenticationFailed));
    EXPECT_EQ(shown->times, 1);
    http.On("POST", kGuest, {{"detail", "slow down"}}, 429);
    Tap("confirm");
    ASSERT_TRUE(RunUntil([&] { return Shows(Texts::message_SignupError); })) << "the question gives the reason";
    EXPECT_EQ(popups->GetOpenPopupCount(), 1u);
    http.On("POST", kGuest, Player(7));
    Tap("confirm");
    Await(done);
    EXPECT_EQ(Data<ID>(), "7");
}

TEST_F(Accounts, ARefusedAccountStaysUntilThePlayerChoosesAnotherWayIn) {
    for (auto [code, status] : {std::pair("invalid_credentials", 401), {"user_not_found", 404}}) {
        SCOPED_TRACE(code);
        SignIn(7);
        http.calls.clear();
        http.On("POST", kPassword, {{"code", code}}, status);
        auto done = account->AuthenticateUser();
        ASSERT_TRUE(RunUntil([&] { return Shows("راه دیگر"); }));
        loop.Run(5);
        Picture("sign_in_refused");
        EXPECT_EQ(http.Count("POST", kPassword), 1u) << "its own response starts no other sign-in";
        Tap("confirm");
        ASSERT_TRUE(RunUntil([&] { return http.Count("POST", kPassword) == 2 && Shows("راه دیگر"); }));
        EXPECT_EQ(Data<PasswordToken>(), "password-7");

        const engine::Ref<engine::Object> lifetime = &AccountLifetime();
        loop.Run(1);
        Tap("راه دیگر");
        loop.Run(1);
        EXPECT_FALSE(lifetime);
        EXPECT_EQ(Data<ID>() + Data<PasswordToken>(), "");
        EXPECT_EQ(std::exchange(scenes->went, ""), "Intro");
    }
}

TEST_F(Accounts, ANewGuestIsNotStoredOverAnotherPlayer) {
    SignIn(7);
    SetData<HasChooseName>(true);
    SetData<PasswordToken>("");
    const engine::Ref<engine::Object> lifetime = &AccountLifetime();
    http.On("POST", kGuest, Player(8));
    Await(account->AuthenticateUser());
    EXPECT_EQ(Data<ID>(), "8");
    EXPECT_FALSE(lifetime);
    EXPECT_FALSE(Data<HasChooseName>());
    EXPECT_EQ(http.Last("POST", kGuest).Header("Authorization"), "") << "the old token could only be refused";
}

TEST_F(Accounts, AnOddProfileLeavesWhatOpensTheAccount) {
    SignIn(7);
    for (const char* odd :
         {R"({"credentials": {}})", R"({"credentials": {"token": {"a": [1]}, "access": 5, "jwt": null}})",
          R"({"credentials": {"token": "", "refresh": []}})", R"({"credentials": 1, "username": {"a": 1}})",
          R"({"credentials": null, "username": ""})"}) {
        http.On("GET", "/api/player/7/", Player(7, Json::Parse(odd)));
        EXPECT_TRUE(Await(account->GetThisUserProfile())) << odd;
        EXPECT_EQ(Data<UserName>() + " " + Credentials(), "g7 access-7 refresh-7 jwt-7 password-7") << odd;
    }
}

TEST_F(Accounts, WhatLastOpenedTheAccountOpensItAgain) {
    const Json refusal{{"code", "invalid_credentials"}};
    const auto expectSignInAfter = [&](int refusals) {
        http.calls.clear();
        for (int i = 0; i < refusals; ++i)
            http.Once("POST", kPassword, refusal, 401);
        http.On("POST", kPassword, Player(7));
        Await(account->AuthenticateUser());
        EXPECT_EQ(http.Count("POST", kPassword), std::size_t(refusals) + 1);
        EXPECT_EQ(http.Last("POST", kPassword).Body(), (Json{{"username", "g7"}, {"password", "password-7"}}));
        EXPECT_EQ(Data<UserName>() + " " + Data<PasswordToken>(), "g7 password-7");
    };
    http.On("POST", kGuest, Player(7));
    Await(account->AuthenticateUser());

    engine::Preferences::Clear();
    Restart();
    ASSERT_EQ(Data<UserName>(), "") << "the plain file is lost, the secrets are not";
    expectSignInAfter(1);

    http.On("GET", "/api/player/7/", Player(7, {{"username", "###"}, {"credentials", {{"token", "###"}}}}));
    EXPECT_TRUE(Await(account->GetThisUserProfile()));
    Restart();
    ASSERT_EQ(Data<PasswordToken>(), "###");
    expectSignInAfter(2);
}

TEST_F(Accounts, WhoLeavesAFailedSignInLeavesTheGame) {
    http.On("POST", kGuest, {{"code", "broken"}}, 500);
    bool quits = false;
    engine::App::quitting.Add(me, [&] { quits = true; });
    auto done = account->AuthenticateUser();
    ASSERT_TRUE(RunUntil([&] { return Shows(Texts::title_AuthenticationFailed); }));
    Tap("cancel");
    EXPECT_THROW(Await(done), engine::Cancelled);
    EXPECT_EQ(http.Count("POST", kGuest), 1u);

    popups->CloseAllPopups();
    SignIn(7);
    quits = false;
    http.On("POST", kPassword, {{"code", "broken"}}, 500);
    done = account->AuthenticateUser();
    ASSERT_TRUE(RunUntil([&] { return Shows(Texts::title_AuthenticationFailed); }));
    EXPECT_FALSE(Shows("راه دیگر")) << "only a refusal asks for another way in";
    Tap("cancel");
    loop.Run(1);
    EXPECT_EQ(Data<ID>(), "7");
}

TEST_F(Accounts, OnAFullDiskNoGuestIsMade) {
    engine::Device::Use(nullptr);  // the one before may have stored its id elsewhere
    http.On("POST", kGuest, Player(7));
    std::optional<test::FullDisk> disk(std::in_place);
    auto done = account->AuthenticateUser();
    ASSERT_TRUE(RunUntil([&] { return Shows("حافظهٔ این دستگاه پر است"); }));
    Picture("full_disk");
    Tap("confirm");
    EXPECT_TRUE(Shows("حافظهٔ این دستگاه پر است")) << "still full";
    EXPECT_EQ(http.Count("POST", kGuest), 0u);

    disk.reset();
    Tap("confirm");
    Await(done);
    EXPECT_EQ(Data<ID>(), "7");
    EXPECT_FALSE(TakeErrors().empty());
    const std::string id = engine::Device::Get().Id();
    engine::Device::Use(nullptr);
    Restart();
    EXPECT_EQ(engine::Device::Get().Id(), id);
    EXPECT_EQ(Data<PasswordToken>(), "password-7");
}

TEST_F(Accounts, AStaleTokenIsRenewedOnceForAllWhoWait) {
    SignIn(7);
    for (int i = 0; i < 3; ++i)
        http.Once("GET", kWallet, Expired("access"), 401);
    http.On("GET", kWallet, Json::Array());
    http.On("POST", kRefresh, {{"access", "access-new"}});
    std::vector<engine::Task<net::Reply<inventory::WalletDataGetterResponse>>> asked;
    for (int i = 0; i < 3; ++i)
        asked.push_back(inventory::WalletDataGetterRequest().Send());
    for (auto& task : asked)
        EXPECT_TRUE(Await(task));
    EXPECT_EQ(http.Count("POST", kRefresh), 1u);
    EXPECT_EQ(http.Last("POST", kRefresh).Body(), (Json{{"refresh", "refresh-7"}, {"device_id", Data<DeviceID>()}}));
    EXPECT_EQ(http.calls.back().Header("Authorization"), "Bearer access-new");
}

TEST_F(Accounts, WhatARenewalComesTo) {
    const Json fresh{{"access", "access-again"}, {"refresh", "r"}, {"jwt", "j"}, {"token", "password-7"}};
    http.On("POST", kPassword, Player(7, {{"credentials", fresh}}));
    struct {
        const char* what;
        Json answer;
        int status;
        bool succeeds;
        std::size_t signIns;
        const char* token;
    } cases[] = {
        {"too old", {{"detail", "Token is invalid or expired"}}, 401, true, 1, "access-again"},
        {"an answer without a token", Json::Object(), 200, false, 0, "access-7"},
        {"out of order", {{"detail", "try later"}}, 500, false, 0, "access-7"},
        {"an unknown player", {{"code", "user_not_found"}}, 404, true, 1, "access-again"},
    };
    for (auto& c : cases) {
        SignIn(7);
        http.calls.clear();
        http.Once("GET", kWallet, Expired("access"), 401);
        http.On("GET", kWallet, Json::Array());
        http.On("POST", kRefresh, c.answer, c.status);
        EXPECT_EQ(bool(Await(inventory::WalletDataGetterRequest().Send())), c.succeeds) << c.what;
        EXPECT_EQ(http.Count("POST", kPassword), c.signIns) << c.what;
        EXPECT_EQ(Data<AccessToken>(), c.token) << c.what;
    }

    // The server refuses the refresh token of its own accord: a sign-in follows without anybody's doing.
    http.Once("GET", kWallet, Expired("refresh"), 401);
    EXPECT_FALSE(Await(inventory::WalletDataGetterRequest().Send()));
    EXPECT_TRUE(RunUntil([&] { return http.calls.back().path == kPassword; }));
}

TEST_F(Accounts, ACodeSignsInToAnotherAccount) {
    SignIn(7);
    SetData<HasChooseName>(true);
    SetData<IsUserAuthenticatedProperly>(1);
    http.On("POST", "/api/player/resend/mobile/", Json::Object());
    http.On("POST", kVerify, {{"code", "otp_expired"}}, 400);
    ASSERT_TRUE(Await(account->SigninByMobile("0912", OtpMode(AuthenticationMethod::Sms))));
    EXPECT_EQ(http.calls.back().Body(), (Json{{"mobile_number", "0912"},
                                              {"device_id", Data<DeviceID>()},
                                              {"otp_mode", "sms"},
                                              {"current_market", "Website"},
                                              {"current_bundle", 1}}));
    EXPECT_FALSE(Await(account->VerifyNormalAccountOTP("0912", "11111")));
    EXPECT_TRUE(Shows(Texts::title_VerifyOTPExpired));
    EXPECT_EQ(Credentials(), "access-7 refresh-7 jwt-7 password-7") << "the present player stays";
    EXPECT_TRUE(Data<HasChooseName>());

    // An answer that comes too late must not bring the old account back, nor may its refused requests go out for the
    // new one.
    http.On("GET", "/api/player/7/", test::FakeHttp::Script{.body = Player(7).Text(), .delay = 3});
    http.On("GET", kWallet, Expired("access"), 401);
    http.On("POST", kRefresh, test::FakeHttp::Script{.body = R"({"access": "access-old"})", .delay = 3});
    http.On("POST", kVerify, Player(9, {{"mobile_number", "0912"}}));
    auto late = account->GetThisUserProfile();
    auto refused = inventory::WalletDataGetterRequest().Send();
    EXPECT_TRUE(Await(account->VerifyNormalAccountOTP("0912", "11111")));
    EXPECT_THROW(Await(late), engine::Cancelled);
    EXPECT_THROW(Await(refused), engine::Cancelled);
    loop.Run(5);
    EXPECT_EQ(Credentials(), "access-9 refresh-9 jwt-9 password-9");
    EXPECT_EQ(Data<ID>() + " " + me->User().profile->name, "9 Player 9");
    EXPECT_FALSE(Data<HasChooseName>()) << "that was the other player";
    EXPECT_EQ(http.Count("GET", kWallet), 1u);
}

TEST_F(Accounts, ASignInByNumberAndPasswordCarriesOnlyTheHeadersThatItHas) {
    SignIn(7);
    http.On("POST", "/api/player/signin/mobile/", Player(7));
    Await(SigninWithMobilePasswordTokenRequest("0912", "secret", "1.2", "device", "", 3).Send());
    EXPECT_EQ(http.calls.back().Header("version"), "1.2");
    EXPECT_EQ(http.calls.back().Header("zone") + http.calls.back().Header("Authorization"), "");
}

TEST_F(Accounts, SigningOutLeavesNothingBehind) {
    SignIn(7, {{"mobile_number", "0912"}});
    http.On("GET", kWallet, Expired("refresh"), 401);
    http.On("POST", kPassword, test::FakeHttp::Script{.body = Player(7).Text(), .delay = 3});
    Await(inventory::WalletDataGetterRequest().Send());  // a sign-in is on its way
    const std::string device = Data<DeviceID>();
    account->SignoutOfTheGame();
    EXPECT_EQ(scenes->went, "Intro");
    loop.Run(5);
    for (bool restarted : {false, true}) {
        if (restarted) Restart();
        EXPECT_EQ(Credentials() + Data<ID>() + Data<UserName>() + Data<MobileNumber>() + Data<ProfileName>(), "   ")
            << restarted;
        EXPECT_EQ(Data<DeviceID>(), device) << "a guest's account hangs on it";
    }
    EXPECT_FALSE(me->User().profile);
    http.On("GET", kWallet, Expired("access"), 401);
    EXPECT_FALSE(Await(inventory::WalletDataGetterRequest().Send()));
    EXPECT_EQ(http.Count("POST", kRefresh), 0u) << "there is no token to renew";

    EXPECT_THROW(Await(account->AuthenticateUser()), engine::Cancelled);
    EXPECT_EQ(scenes->went, "PhoneSignupVerification") << "the player says how to go on";
}

/// A process goes from account to account without end and is killed at any moment.
TEST_F(Accounts, AGameThatIsKilledCanSignInAgain) {
    const Json players[] = {Player(7), Player(8)};
    const auto file = engine::Folders::Persistent() / "preferences.json";
    SignIn(7);
    for (int round = 0; round < 20; ++round) {
        engine::Preferences::Reload();  // ends the writing threads, whose locks would stay held in the new process
        engine::Secrets::Reload();
        const auto before = std::filesystem::last_write_time(file);
        pid_t game = fork();
        if (game == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            for (int i = 0;; ++i)
                ProfileResponseDeserializer::CacheData(players[i % 2]);
        }
        EXPECT_TRUE(RunUntil([&] { return std::filesystem::last_write_time(file) != before; }, test::kHoldClock));
        usleep(useconds_t(500 * round));
        kill(game, SIGKILL);
        waitpid(game, nullptr, 0);
        Restart();
        const std::string pair = Data<UserName>() + " " + Data<PasswordToken>();
        EXPECT_TRUE(pair == "g7 password-7" || pair == "g8 password-8" || Data<PasswordToken>().empty()) << pair;
    }
}

TEST_F(Accounts, LinksANumber) {
    SignIn(7);
    http.On("GET", "/api/player/7/", Player(7));
    const char *ask = "/api/player/sync-mobile-number/", *confirm = "/api/player/sync-mobile-number-verify/";
    const std::string general = Texts::message_ServerNotAvailable, refused = engine::Texts::Get("refusals.other");
    struct {
        const char* call;
        Json answer;
        int status;
        std::string complaint;
    } cases[] = {
        {ask, Json::Object(), 200, ""},          {ask, {{"detail", "taken"}}, 409, Texts::message_mobileAlreadyInUsed},
        {ask, {{"code", "odd"}}, 409, refused},  {confirm, {{"detail", "wrong"}}, 403, Texts::message_verifyOTPInvalid},
        {confirm, Json::Object(), 200, general}, {confirm, Player(7, {{"mobile_number", "0912"}}), 200, ""},
    };
    for (auto& c : cases) {
        http.On("POST", c.call, c.answer, c.status);
        auto complaint = c.call == ask ? account->SendSyncMobileRequest("0912", "sms")
                                       : account->SendSyncMobileVerifyRequest("0912", "1");
        EXPECT_EQ(Await(complaint), c.complaint) << c.call << c.status;
    }
    EXPECT_EQ(me->User().identification->phoneNumber, "0912");
}

TEST_F(Accounts, ACodeThatIsSpentBecauseTheAnswerGotLostHasLinkedTheNumber) {
    SignIn(7);
    const std::string wrong = Texts::message_verifyOTPInvalid;
    http.On("POST", "/api/player/sync-mobile-number-verify/", {{"detail", "wrong"}}, 403);
    http.On("GET", "/api/player/7/", Player(7));
    EXPECT_EQ(Await(account->SendSyncMobileVerifyRequest("09123456789", "1")), wrong);
    http.On("GET", "/api/player/7/", Player(7, {{"mobile_number", "+989123456789"}}));
    for (const char* typed : {"09123456789", "0912 345 6789", "+98 912 345 67 89"})
        EXPECT_EQ(Await(account->SendSyncMobileVerifyRequest(typed, "1")), "") << typed;
    EXPECT_EQ(Await(account->SendSyncMobileVerifyRequest("09120000000", "1")), wrong);
}

TEST_F(Accounts, ACodeIsNotSentTwiceInARow) {
    SetData<MobileNumber>("0912");
    SetData<NextCodeResendTime>(engine::UnixSeconds() + 60);
    EXPECT_FALSE(account->CanResendCode("0912"));
    loop.Run(62);
    EXPECT_TRUE(account->CanResendCode("0912"));
    SetData<NextCodeResendTime>(engine::UnixSeconds() + 60);
    EXPECT_TRUE(account->CanResendCode("0935"));
    EXPECT_EQ(Data<NextCodeResendTime>(), 0);
}

TEST_F(Accounts, KeepsOtherPlayersForTwoHours) {
    http.On("GET", "/api/player/12/",
            {{"id", 12},
             {"profile_name", "Sara"},
             {"avatar", {{"current", "3"}}},
             {"cup", 40},
             {"profile_theme", {{"slug", "gold"}}}});
    auto first = Await(account->GetOtherUserProfile("12", true));
    ASSERT_TRUE(first);
    EXPECT_EQ(first->ProfileName + first->AvatarId + first->ProfileTheme, "Sara3gold");
    loop.Run(7190, 10);
    EXPECT_EQ(Await(account->GetOtherUserProfile("12")), first);
    EXPECT_EQ(http.Count("GET", "/api/player/12/"), 1u);
    loop.Run(20, 10);
    http.On("GET", "/api/player/12/", Json::Object(), 500);
    EXPECT_FALSE(Await(account->GetOtherUserProfile("12")));
}

TEST_F(Accounts, ChangesTheOwnProfile) {
    SignIn(7);
    auto updated = engine::Make<Heard<UserProfileWasUpdated>>();
    const char *update = "/api/player/7/update/", *rename = "/api/player/7/change/profile_name/";
    http.On("POST", update, Player(7, {{"avatar", {{"current", "5"}}}}));
    EXPECT_TRUE(Await(account->ChangeAvatarIDAndProfileName("", "5")).success);
    EXPECT_EQ(http.calls.back().Body(), (Json{{"avatar", {{"current", "5"}}}}));
    EXPECT_TRUE(Await(account->ChangeUserProfileAgeRange(2)));
    EXPECT_EQ(http.calls.back().Body(), (Json{{"age_range", 2}}));
    http.On("POST", rename, {{"code", "taken"}}, 400);
    EXPECT_FALSE(Await(account->SendEditProfileNameRequest("Sara")).success);
    EXPECT_EQ(Data<AvatarID>() + Data<ProfileName>(), "5Player 7");
    EXPECT_EQ(updated->times, 2);
    http.On("GET", rename, Json::Object());
    EXPECT_EQ(Await(account->SendGetChangeProfileRequest())->changeProfileCost, 1000);

    http.Once("POST", rename, {.fault = engine::HttpResponse::Fault::Dropped});
    http.On("GET", "/api/player/7/", Player(7, {{"profile_name", "Sara"}}));
    EXPECT_TRUE(Await(account->SendEditProfileNameRequest("Sara ")).success) << "a server may cut the spaces off";
}

TEST_F(Accounts, ALateAnswerTakesNoChangeBack) {
    SignIn(7);
    const char *profile = "/api/player/7/", *update = "/api/player/7/update/";
    const Json renamed = Player(7, {{"profile_name", "Sara"}});
    http.Once("GET", profile, {.body = Player(7).Text(), .delay = 3});
    http.On("GET", profile, renamed);
    http.On("POST", update, renamed);
    const auto late = account->GetThisUserProfile();
    EXPECT_TRUE(Await(account->ChangeAvatarIDAndProfileName("Sara", "")).success);
    EXPECT_TRUE(Await(late));
    EXPECT_EQ(Data<ProfileName>() + " " + me->User().profile->name, "Sara Sara");
    EXPECT_EQ(http.Count("GET", profile), 2u);

    // Neither does the answer to another change.
    const Json both = Player(7, {{"profile_name", "Sara"}, {"avatar", {{"current", "5"}}}, {"is_searchable", false}});
    http.Once("POST", update, {.body = Player(7, {{"is_searchable", false}}).Text(), .delay = 3});
    http.On("POST", update, Player(7, {{"avatar", {{"current", "5"}}}}));
    http.On("GET", profile, both);
    const auto slow = SaveProfileChanges({{"is_searchable", false}});
    EXPECT_TRUE(Await(account->ChangeAvatarIDAndProfileName("", "5")).success);
    EXPECT_TRUE(Await(slow).success);
    EXPECT_EQ(Data<AvatarID>() + Data<ProfileName>(), "5Sara");
}

TEST_F(Accounts, ReadsWhatEverItCanOfAPlayer) {
    SignIn(7, {{"mode", "trial"},
               {"vavuz_wins", "3"},
               {"city_wins", Json::Array()},
               {"city_loses", 4},
               {"app_id", "x"},
               {"wallet", "none"}});
    EXPECT_EQ(Data<IsUserOnTrialMode>(), 1);
    EXPECT_EQ(Data<TotalPlayedGamesCount>(), 7);
    Json bare{{"id", 7}, {"cohort", {}}};
    ProfileResponseDeserializer::CacheData(bare);
    EXPECT_EQ(Credentials(), "access-7 refresh-7 jwt-7 password-7") << "nobody took them away";
    EXPECT_EQ(Data<GameAppId>() + Data<CohortName>(), "xNaN");
    EXPECT_EQ(Data<SessionNumber>(), -1);
    for (auto none : {Json(), Json::Array(), Json::Object()})
        EXPECT_THROW(ProfileResponseDeserializer::CacheData(none), engine::JsonError);
}

TEST_F(Accounts, OffersTheConfiguredWaysForACode) {
    auto& ways = Service<AuthenticationMethodRepositoryService>();
    ways.AddAuthenticationMethods({"email", "none"});
    EXPECT_TRUE(ways.HasNoAuthMethod());
    EXPECT_EQ(OtpMode(Await(ways.ChooseForCode())), "sms");
    ways.AddAuthenticationMethods({"SMS", "bale", "sms", "UserPassword"});
    auto chosen = ways.ChooseForCode();
    Picture("code_way");
    EXPECT_FALSE(Has("Password"));
    Tap("Bale");
    EXPECT_EQ(OtpMode(Await(chosen)), "bale");
    auto none = ways.ChooseForCode();
    PressBack();
    EXPECT_EQ(Await(none), AuthenticationMethod::None);
}

TEST_F(Accounts, KeepsCredentialsOutOfTheLogAndThePlainFile) {
    std::string log;
    auto old = std::exchange(logReader, [&](LogLevel, const std::string& line) { log += line; });
    http.On("POST", kGuest, Player(7));
    http.On("POST", kPassword, Player(7));
    Await(account->AuthenticateUser());
    Await(account->AuthenticateUser());
    ServiceLocator::Find<DataManager>().PrintAllFields();
    logReader = old;
    engine::Preferences::Flush();
    std::ifstream file(engine::Folders::Persistent() / "preferences.json");
    std::string plain((std::istreambuf_iterator<char>(file)), {});
    for (auto secret : {"access-7", "refresh-7", "jwt-7", "password-7"}) {
        EXPECT_EQ(log.find(secret), log.npos) << secret;
        EXPECT_EQ(plain.find(secret), plain.npos) << secret;
    }
    EXPECT_NE(log.find("g7"), log.npos);
}

}  // namespace
}  // namespace account
