#include "account/auth/authentication_method_repository_service.h"
#include "account/signin/email_authentication_service.h"
#include "account/signin/linking/popup_enter_otp.h"
#include "account/signin/linking/popup_register_email.h"
#include "account/signin/linking/sync_account_flow_presenter.h"
#include "foundation/util/utility.h"
#include "test/support/account_test.h"
#include "ui/texts/message_popup_texts.h"

namespace account {
namespace {

using namespace foundation;
using engine::Json;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

constexpr auto kEmailCode = "/api/player/sync_email/";
constexpr auto kOwnNumber = "09120000007";

struct Linking : test::AccountTest {
    Linking() {
        Service<AuthenticationMethodRepositoryService>();
        Service<EmailAuthentication_Service>();
        SignIn(7, {{"mobile_number", kOwnNumber}});
        SetData<IsEmailActiveForNewLogin>(true);
        SetData<IsMobileActiveForNewLogin>(true);
        engine::Templates::Build("Account_Buttons", *screen);
    }
    void Enter(const std::string& text, const std::string& button = "Confirm") {
        world.FindAll<engine::TextInput>().back()->Set(text);
        Tap(button);
    }
    void BeginSwitchByMobile() {
        Tap("Switch Account");
        Tap("Mobile");
        Enter("09123456789");
    }
};

TEST_F(Linking, ANumberWithoutAnAccountGetsNoCode) {
    http.On("GET", kExists, {{"detail", false}});
    BeginSwitchByMobile();
    EXPECT_TRUE(Shows(PopupTexts::message_mobileNotFound));
    EXPECT_EQ(http.calls.size(), 1u);
}

TEST_F(Linking, AfterTooManyWrongCodesThePlayerIsToldToWait) {
    http.On("GET", kExists, {{"detail", true}});
    http.On("POST", kSigninCode, Json::Object());
    BeginSwitchByMobile();
    loop.Run(Popup_EnterOtp::kSecondsToWait + 1);
    http.On("POST", kSigninCode, {{"detail", "too many"}}, 429);
    Tap("ارسال دوباره");
    EXPECT_TRUE(Shows(PopupTexts::message_SignupError));
    EXPECT_FALSE(Shows(PopupTexts::message_CommonConfigGetFailed));
}

TEST_F(Linking, NothingChangesBeforeTheCodeIsVerified) {
    http.On("GET", kExists, {{"detail", true}});
    http.On("POST", kSigninCode, Json::Object());
    BeginSwitchByMobile();
    loop.Run(Popup_EnterOtp::kSecondsToWait + 1);
    Tap("ارسال دوباره");
    Tap("ارسال دوباره");
    EXPECT_EQ(http.Count("POST", kSigninCode), 2u) << "the wait began again";

    for (auto refusal : {test::FakeHttp::Script{403, "{}"}, {200, "garbage"}, {200, "{}"}}) {
        http.Once("POST", kVerify, refusal);
        Enter("12345");
        EXPECT_TRUE(Shows(PopupTexts::title_VerifyOTPExpired)) << refusal.body;
        EXPECT_EQ(Data<ID>() + Data<MobileNumber>() + scenes->went, std::string("7") + kOwnNumber);
        PressBack();
    }

    http.On("POST", kVerify, Player(8, {{"mobile_number", "09123456789"}}));
    Enter("12345");
    EXPECT_EQ(Data<ID>() + " " + Data<MobileNumber>() + " " + scenes->went, "8 09123456789 Intro");
    EXPECT_TRUE(Shows("بارگزاری حساب کاربری"));
}

TEST_F(Linking, ATakenNumberIsOfferedAndMayBeDeclined) {
    auto& flow = *world.Find<SyncAccountFlowPresenter>();
    flow.StartSyncMobileFlow();
    flow.StartSyncMobileFlow();
    EXPECT_EQ(popups->GetOpenPopupCount(), 1u);
    http.On("GET", kExists, {{"detail", true}});
    http.On("GET", "/api/player/7/", Player(7, {{"mobile_number", kOwnNumber}}));
    Enter("09123456789");
    Settle();
    Tap("انصراف");
    EXPECT_EQ(http.calls.size(), 2u) << "whether it exists, and whether it is the player's own";
    EXPECT_TRUE(Shows("09123456789")) << "it may be corrected";
}

TEST_F(Linking, ANumberStaysUntilItsCodeIsSent) {
    http.Once("GET", kExists, Json::Object(), 503);
    http.On("GET", kExists, {{"detail", true}});
    http.Once("POST", kSigninCode, Json::Object(), 503);
    http.On("POST", kSigninCode, Json::Object());
    BeginSwitchByMobile();
    for (int failures = 0; failures < 2; ++failures) {
        EXPECT_FALSE(popups->GetPopup<Popup_EnterOtp>());
        PressBack();
        ASSERT_TRUE(Shows("09123456789"));
        Tap("Confirm");
    }
    EXPECT_TRUE(popups->GetPopup<Popup_EnterOtp>());
    EXPECT_EQ(popups->GetOpenPopupCount(), 1u);
}

TEST_F(Linking, TheOwnNumberIsLinkedThoughTheAnswerToItsCodeWasLost) {
    SetData<SyncedMobile>("");
    world.Find<SyncAccountFlowPresenter>()->StartSyncMobileFlow();
    http.On("GET", kExists, {{"detail", true}});
    http.On("GET", "/api/player/7/", Player(7, {{"mobile_number", "09123456789"}}));
    http.On("GET", "/api/player/wallet/", Json::Array());
    Enter("09123456789");
    Settle();
    EXPECT_FALSE(Has("انصراف"));
    EXPECT_FALSE(Shows("09123456789")) << "its popup has closed";
    EXPECT_EQ(Data<SyncedMobile>(), "09123456789");
}

TEST_F(Linking, ATakenAddressKeepsItsPopupOpen) {
    http.On("POST", kEmailCode, Json::Object(), 409);
    Tap("Link Account");
    Tap("Email");
    Enter("sara@example.com");
    EXPECT_TRUE(Shows(PopupTexts::message_emailAlreadyInUsed));
    PressBack();
    EXPECT_TRUE(Shows("sara@example.com"));
    EXPECT_EQ(Data<SyncedEmail>(), "");
}

TEST_F(Linking, TheWaitOfTheSingleWindowOutlivesIt) {
    auto secondsLeft = [] { return Data<NextCodeResendTime>() - Utility::GetCurrentUnixTime(); };
    http.On("POST", kEmailCode, Json::Object());
    http.On("POST", "/api/player/sync_email/verify/", Json::Object());
    Open<Popup_RegisterEmail>();
    Enter("sara@example", "Send Code");
    EXPECT_TRUE(Shows(RegisterEmailStaticTexts::emailFormatIsInvalid));
    Picture("email_window");
    Enter(" sara@example.com ", "Send Code");
    EXPECT_NEAR(secondsLeft(), 120, 2);
    PressBack();

    loop.Run(30);
    Open<Popup_RegisterEmail>();
    Enter("sara@example.com", "Send Code");
    EXPECT_LT(secondsLeft(), 90);
    Enter("");
    EXPECT_TRUE(Shows(RegisterEmailStaticTexts::enteredOtpIsNotValid));
    EXPECT_FALSE(Has("Resend"));
    loop.Run(90);
    EXPECT_TRUE(Has("Resend"));
    Enter(" ۱۲۳۴۵ ");
    EXPECT_EQ(http.calls.back().Body(), (Json{{"email", "sara@example.com"}, {"otp", "12345"}}));
    EXPECT_TRUE(Shows("موفقیت"));
}

}  // namespace
}  // namespace account
