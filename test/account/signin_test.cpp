#include "account/signin/email_authentication_service.h"
#include "account/signin/linking/popup_choose_email_or_mobile.h"
#include "account/signin/linking/popup_enter_email.h"
#include "account/signin/linking/popup_enter_mobile.h"
#include "account/signin/linking/popup_enter_otp.h"
#include "account/signin/login_signup_errors.h"
#include "account/signin/popup_age_consent.h"
#include "account/signin/scene/otp_verification_step.h"
#include "account/signin/signup_signin_select_avatar_controller.h"
#include "engine/device/store.h"
#include "foundation/data/loan_avatar_inventory.h"
#include "foundation/services/game_events.h"
#include "test/support/account_test.h"
#include "ui/texts/message_popup_texts.h"

namespace account {
namespace {

using namespace foundation;
using engine::Json;
using Errors = LoginSignupErrorMassages;
using Texts = ui::MessagePopupTitleAndContentContainer;

template <class Event> struct Heard final : engine::Object, EventListener {
    Heard() { ServiceLocator::Find<EventManager>().Register(this); }
    void OnEvent(const GameEvent& event, engine::Object*) override {
        if (event.As<Event>()) {
            ++times;
            id = Data<ID>();
        }
    }
    int times = 0;
    std::string id;  // who was signed in then
};

struct SignIns : test::AccountTest {
    SignIns() { SignIn(7); }
    void Type(const std::string& field, const std::string& text) {
        screen->Named(field)->Find<engine::TextInput>()->Set(text);
    }
};

// ---- One-time codes

TEST_F(SignIns, ACodeIsCheckedAndCanBeSentAgain) {
    auto& step = engine::Templates::Build<SigninSignupOtpVerficationStep>(*screen);
    int back = 0, profile = 0;
    auto signedIn = engine::Make<Heard<AuthenticatedSuccessfully_GameStartupEvent>>();
    const OtpVerificationStep::Setup sms{.phoneNumber = "09123456789",
                                         .notCorrectPhoneNumber = {screen.Get(), [&] { ++back; }}};
    step.Setup(sms, true, {screen.Get(), [&] { ++profile; }});
    loop.Run(0.5);
    EXPECT_TRUE(Shows("۱۲۰ ثانیه تا ارسال دوباره کد."));
    EXPECT_FALSE(Has("Resend"));
    EXPECT_FALSE(Has("Other Way"));

    for (auto wrong : {"", "۱۲a۴"}) {
        screen->Named("Code")->Find<engine::TextInput>()->content = engine::TextInput::Content::Standard;
        Type("Code", wrong);
        Tap("Confirm");
        EXPECT_TRUE(Shows(Errors::OTPInvalidInput)) << wrong;
    }
    EXPECT_TRUE(http.calls.empty());
    http.Once("POST", "/api/player/signup/mobile/verify/", {{"code", "otp_invalid"}}, 403);
    Type("Code", "۱۲۳۴۵");
    Tap("Confirm");
    EXPECT_TRUE(Shows(Errors::OTPInvalidInput));
    EXPECT_EQ(http.calls.back().Body()["otp"], Json("12345"));
    Picture("code_step");
    http.Once("POST", "/api/player/signup/mobile/verify/", {}, 408);
    Tap("Confirm");
    EXPECT_TRUE(Shows(Texts::message_ServerNotAvailable)) << "nobody has said that the code is wrong";
    http.Once("POST", "/api/player/signup/mobile/verify/", {{"code", "otp_invalid"}}, 403);
    Tap("Confirm");
    EXPECT_TRUE(Shows(Errors::OTPSpent)) << "the lost answer may have accepted it";
    EXPECT_TRUE(Has("Resend")) << "nobody waits two minutes for that";

    http.On("POST", "/api/player/signup/mobile/", {{"detail", "no"}}, 500);
    Tap("Resend");
    EXPECT_EQ(http.Last("POST", "/api/player/signup/mobile/").Body()["otp_mode"], Json("sms"));
    EXPECT_TRUE(Has("Resend")) << "no code has come, so nobody waits for one";

    http.On("POST", "/api/player/signup/mobile/verify/", Player(7, {{"profile_name", ""}}));
    Tap("Confirm");
    EXPECT_EQ(profile, 1);
    EXPECT_EQ(signedIn->times, 0) << "a new player has no profile yet";
    EXPECT_EQ(Data<IsUserOTPVerifiedButHaventEnteredInfoYet>(), 1);
    step.Setup(sms, false, {});
    Type("Code", "12345");
    Tap("Confirm");
    EXPECT_EQ(signedIn->times, 1);

    Tap("Wrong Number");
    EXPECT_EQ(back, 1);
    EXPECT_EQ(screen->Named("Code")->Find<engine::TextInput>()->Text(), "");
}

TEST_F(SignIns, AGuestProvesANumber) {
    auto& step = engine::Templates::Build<GuestMobileOtpVerficationStep>(*screen);
    int other = 0;
    auto signedIn = engine::Make<Heard<AuthenticatedSuccessfully_GameStartupEvent>>();
    step.Setup({.phoneNumber = "0912",
                .method = AuthenticationMethod::Bale,
                .notCorrectPhoneNumber = {},
                .changeAuthenticationMethod = engine::Callback<void()>{screen.Get(), [&] { ++other; }}});
    Tap("Other Way");
    EXPECT_EQ(other, 1);
    loop.Run(121);
    http.On("POST", "/api/player/guest/sync/", Player(8));
    Tap("Resend");
    EXPECT_EQ(http.calls.back().Body(),
              (Json{{"device_id", Data<DeviceID>()}, {"mobile_number", "0912"}, {"otp_mode", "bale"}}));
    EXPECT_EQ(Data<ID>(), "7");
    http.On("POST", "/api/player/signup/mobile/guest_verify/", {{"code", "broken"}}, 500);
    Type("Code", "1234");
    Tap("Confirm");
    EXPECT_TRUE(Shows(Texts::message_ServerNotAvailable)) << "the code may be right";
    http.On("POST", "/api/player/signup/mobile/guest_verify/", Player(7));
    Tap("Confirm");
    EXPECT_EQ(signedIn->times, 1);
}

TEST_F(SignIns, AGuestGetsANewCodeAfterTheAnswerToTheLastWasLost) {
    auto& step = engine::Templates::Build<GuestMobileOtpVerficationStep>(*screen);
    step.Setup({.phoneNumber = "0912", .notCorrectPhoneNumber = {}});
    loop.Run(121);
    http.On("POST", "/api/player/guest/sync/", {{"code", "not_found"}}, 404);  // the number is linked already
    http.On("POST", "/api/player/signup/mobile/", Json::Object());
    Tap("Resend");
    EXPECT_EQ(http.Count("POST", "/api/player/signup/mobile/"), 1u);
    EXPECT_FALSE(Shows(Texts::message_ServerNotAvailable));
}

TEST_F(SignIns, TooManyCodesAreToldAsSuchBelowThePopupToo) {
    auto& step = engine::Templates::Build<SigninSignupOtpVerficationStep>(*screen);
    step.Setup({.phoneNumber = "0912", .notCorrectPhoneNumber = {}}, true, {});
    http.On("POST", kVerify, {{"detail", "slow down"}}, 429);
    Type("Code", "1234");
    Tap("Confirm");
    PressBack();
    Settle();
    EXPECT_TRUE(Shows(Texts::message_SignupError));
}

TEST_F(SignIns, TheCountdownTellsEachSecondOnce) {
    auto& timer = Add<CountdownTimer>();
    std::string told;
    auto tick = [&](int seconds) { told += std::to_string(seconds) + " "; };
    auto end = [&] { told += "over"; };
    timer.StartCountdown(3, {&timer, tick}, {&timer, end});
    loop.Run(1.5);
    timer.ResetCountdown();
    loop.Run(2.5);
    timer.StartCountdown(2, {&timer, tick}, {&timer, end});
    loop.Run(5);
    EXPECT_EQ(told, "3 2 3 2 1 2 1 0 over");
    EXPECT_FALSE(timer.IsRunning());
    told.clear();
    timer.StartCountdown(0, {&timer, tick}, {&timer, end});
    EXPECT_EQ(told, "0 over");
}

// ---- Linking an address or a number

TEST_F(SignIns, WhatIsLinkedCantBeLinkedAgain) {
    SetData<SyncedEmail>("sara@example.com");
    SetData<SyncedMobile>("");
    SetData<IsEmailActiveForNewLogin>(true);
    SetData<IsMobileActiveForNewLogin>(true);
    auto linked = Open<Popup_ChooseEmailOrMobile>()
                      .SetupForSyncAccount("حسابت را نگه دار", "کدام را ثبت می‌کنی؟",
                                           {RewardType::Coin, 500}, {RewardType::Gem, 300})
                      .Answer();
    EXPECT_TRUE(Shows("۳۰۰"));
    Picture("choose_contact");
    Tap("Email");
    Tap("Mobile");
    EXPECT_EQ(Result(linked), ContactKind::Mobile);

    SetData<IsMobileActiveForNewLogin>(false);
    auto changed = Open<Popup_ChooseEmailOrMobile>()
                       .SetupForChangeAccount("ورود به حساب دیگر", "با کدام وارد می‌شوی؟")
                       .Answer();
    EXPECT_FALSE(Shows("۳۰۰"));
    EXPECT_FALSE(Has("Mobile")) << "the server has switched it off";
    Tap("Email");
    EXPECT_EQ(Result(changed), ContactKind::Email);
}

TEST_F(SignIns, EntriesAreCheckedBeforeTheyGoOn) {
    struct {
        const char* text;
        bool email, mobile, otp;
    } cases[] = {
        {"sara@example.com", true, false, false},
        {"a+b.c%d@ex-ample.co.ir", true, false, false},
        {"sara@example", false, false, false},
        {"sara@example.c", false, false, false},
        {"sara@@example.com", false, false, false},
        {"سارا@example.com", false, false, false},
        {"0912 345 6789", false, true, false},
        {"+989123456789", false, true, false},
        {"091234567", false, false, true},
        {"123", false, false, true},
        {"12", false, false, false},
        {"1234567890", false, false, false},
        {"12a4", false, false, false},
        {"", false, false, false},
    };
    for (auto& c : cases) {
        EXPECT_EQ(Popup_EnterEmail::IsValidEmail(c.text), c.email) << c.text;
        EXPECT_EQ(Popup_EnterMobile::IsValidMobileNumber(c.text), c.mobile) << c.text;
        EXPECT_EQ(Popup_EnterOtp::IsValidOtp(c.text), c.otp) << c.text;
    }

    std::string entered;
    auto take = [&](const std::string& text) { entered = text; };
    auto& popup = Open<Popup_EnterMobile>();
    popup.Setup({"شماره موبایل", "شماره‌ات را بنویس.", RewardDto{RewardType::Gem, 300}},
                {screen.Get(), take});
    Type("Input", "0912");
    Tap("Confirm");
    EXPECT_TRUE(Shows("شماره وارد شده صحیح نمیباشد"));
    EXPECT_TRUE(Shows("۳۰۰ الماس"));
    Picture("enter_mobile");
    Type("Input", " ۰۹۱۲ 345 6789 ");
    Tap("Confirm");
    EXPECT_EQ(entered, "09123456789");
    EXPECT_TRUE(popups->GetPopup<Popup_EnterMobile>()) << "the flow closes it";
}

TEST_F(SignIns, AnotherCodeAfterAMinute) {
    int again = 0;
    Open<Popup_EnterOtp>().Setup({"کد تأیید", "کدی را که برایت فرستادیم بنویس."}, {screen.Get(), [&] { ++again; }}, {});
    auto& counter = *screen->Named("Counter")->Find<engine::Label>();
    for (auto& [seconds, shows] : {std::pair(0.5, "۶۰ثانیه"), {1.0, "۵۹ثانیه"}, {58.6, "۰ثانیه"}}) {
        loop.Run(seconds);
        EXPECT_EQ(counter.Text(), shows);
    }
    Tap("ارسال دوباره");
    EXPECT_EQ(again, 0);
    EXPECT_EQ(counter.Text(), "ارسال مجدد");
    Picture("enter_code");
    Tap("ارسال دوباره");
    EXPECT_EQ(again, 1);
}

TEST_F(SignIns, EMailAnswersReachThePlayerOnce) {
    auto& mail = Service<EmailAuthentication_Service>();
    constexpr auto kSync = "/api/player/sync_email/", kVerify = "/api/player/sync_email/verify/";
    const std::string refused = engine::Texts::Get("refusals.other");
    http.On("GET", "/api/player/7/", Player(7));
    struct {
        int status;
        const char* code;
        std::string sync, verify;
    } cases[] = {
        {200, "", "", ""},
        {409, "", Texts::message_emailAlreadyInUsed, Texts::message_ServerNotAvailable},
        {409, "busy", refused, refused},
        {403, "", Texts::message_ServerNotAvailable, Texts::message_verifyOTPInvalid},
        {400, "otp_expired", Texts::message_verifyOTPExpired, Texts::message_verifyOTPExpired},
        {500, "", Texts::message_ServerNotAvailable, Texts::message_ServerNotAvailable},
    };
    for (auto& c : cases) {
        for (auto path : {kSync, kVerify})
            http.On("POST", path, {{"code", c.code}}, c.status);
        EXPECT_EQ(Await(mail.SendSyncEmailRequest("a@b.ir")), c.sync) << c.status << c.code;
        EXPECT_EQ(Await(mail.SendVerifyOtpRequest("a@b.ir", "123")), c.verify) << c.status << c.code;
    }
    http.On("GET", "/api/player/exists/email/?email=a%2Bb%40c.ir", {{"detail", true}});
    EXPECT_TRUE(Await(mail.DoesThisEmailExist("a+b@c.ir")));
}

TEST_F(SignIns, TheServerSaysWhatLinkingEarns) {
    auto& mail = Service<EmailAuthentication_Service>();
    auto package = [](const char* name, const Json& amount) {
        return Json::Array({{{"items", Json::Array({{{"amount", amount}, {"currency", {{"name", name}}}}})}}});
    };
    http.On("GET", "/api/reward/package/list_with_item/?type=23", package("Coin pack", 700));
    http.On("GET", "/api/reward/package/list_with_item/?type=21", Json::Array());
    EXPECT_TRUE(Await(mail.SendGettingRewardRequest()));
    EXPECT_EQ(mail.EmailRewardDto.RewardCount, 700);
    EXPECT_EQ(mail.MobileRewardDto.RewardCount, 300) << "there is none: the one that is known stays";
    http.On("GET", "/api/reward/package/list_with_item/?type=23", package("GEM", nullptr));
    http.On("GET", "/api/reward/package/list_with_item/?type=21", {{"detail", "no"}}, 500);
    EXPECT_FALSE(Await(mail.SendGettingRewardRequest()));
    EXPECT_EQ(mail.EmailRewardDto.RewardType, RewardType::Gem);
    EXPECT_EQ(mail.EmailRewardDto.RewardCount, 0);
}

TEST_F(SignIns, AnEMailAddressOpensAnotherAccount) {
    auto& mail = Service<EmailAuthentication_Service>();
    constexpr auto kVerify = "/api/player/signup/email/verify/";
    auto leaves = engine::Make<Heard<AccountIsLeaving>>();
    http.On("POST", kVerify, {{"detail", "no"}}, 403);
    EXPECT_EQ(Await(mail.SendVerifyOtpChangeEmailRequest("a@b.ir", "1")), std::string(Texts::message_verifyOTPInvalid));
    http.On("POST", kVerify, Json{{"detail", "ok"}});
    EXPECT_NE(Await(mail.SendVerifyOtpChangeEmailRequest("a@b.ir", "1")), "") << "this is no player";
    EXPECT_EQ(Data<ID>() + scenes->went, "7");
    EXPECT_EQ(leaves->times, 0);

    http.On("POST", kVerify, Player(8));
    EXPECT_EQ(Await(mail.SendVerifyOtpChangeEmailRequest("a@b.ir", "1")), "");
    EXPECT_EQ(leaves->id, "7") << "who leaves can still say goodbye";
    EXPECT_EQ(Data<ID>() + Data<PasswordToken>(), "8password-8");
    EXPECT_EQ(Data<IsUserAuthenticatedProperly>(), 1);
    EXPECT_EQ(scenes->went, "Intro");
    engine::Secrets::Reload();
    ServiceLocator::UnRegister<DataManager>();
    Service<DataManager>();
    EXPECT_EQ(Data<PasswordToken>(), "password-8") << "a kill right after it doesn't lose the account";
}

// ---- Age and avatars

TEST_F(SignIns, AgeIsAskedOnceInARun) {
    http.On("POST", "/api/player/7/update/", {{"detail", "no"}}, 500);
    http.On("GET", "/api/player/7/", Player(7));
    SetData<AgeClassificationCode>(2);
    EXPECT_TRUE(Popup_AgeConsent::AskIfUnknown().Done()) << "it is known";
    SetData<AgeClassificationCode>(0);
    auto asked = Popup_AgeConsent::AskIfUnknown();
    Tap("Yes");
    PressBack();
    engine::Pointer::Tap(engine::Vec2{20, 20});
    Settle();
    ASSERT_TRUE(popups->GetPopup<Popup_AgeConsent>()) << "first it is read";
    Settle(2);
    Picture("age");
    Tap("No");
    Await(asked);
    EXPECT_EQ(http.Last("POST", "/api/player/7/update/").Body(), (Json{{"age_range", 1}}));
    EXPECT_TRUE(Popup_AgeConsent::AskIfUnknown().Done()) << "even if that couldn't be told";
}

TEST_F(SignIns, AvatarsThatAreOwnedComeFirst) {
    ReplaceData<ServerActiveAvatars>({"9", "", "14", "5", "1", "2", "4", "6", "3"});
    ReplaceData<DefaultAvatars>({"1", "2", "3"});
    ServiceLocator::Find<DataManager>().GetFieldOfType<AvatarInventory>().ReplaceValue({"5", "20"});
    SetData<AvatarWithExpirationInventory>(
        engine::ToJson(std::vector<LoanAvatarInventory>{{"5", "2027-01-01T00:00:00+00:00"}}));
    engine::Node& card = screen->AddChild("Card");
    card.rect.SetSize({960, 960});
    card.Add<engine::Panel>().style = "popup";
    auto& grid = engine::Templates::Get("Avatar_Grid").Build(card);
    std::string picked;
    bool may = true;
    grid.Find<SignupSignInSelectAvatarController>()->Setup(
        {screen.Get(), [&](const std::string& id, bool ok) { picked += id + (ok ? "+ " : "- "); }},
        {screen.Get(), [&] { return may; }});
    auto tiles = [&](const char* page) {
        std::string ids;
        for (auto* tile : grid.At(page).FindAll<SingleAvatarController>())
            ids += tile->Id() + " ";
        return ids;
    };
    EXPECT_EQ(tiles("Pages/Men"), "5 1 3 9 14 ");
    EXPECT_EQ(tiles("Pages/Women"), "2 4 6 ");
    auto tap = [&](int place) {
        Settle();
        engine::Pointer::Tap(grid.At("Pages/Men/Content").Child(std::size_t(place)));
        Settle();
    };
    tap(3);
    EXPECT_TRUE(Shows(engine::Texts::Get("account_entry.avatar_not_owned")));
    EXPECT_FALSE(grid.At("Confirm").Find<engine::Button>()->interactable);
    tap(3);
    Picture("avatar_grid");
    tap(0);
    may = false;
    tap(1);
    EXPECT_EQ(picked, "9- 5+ ") << "the chosen one can't be tapped again";
    EXPECT_TRUE(grid.At("Confirm").Find<engine::Button>()->interactable);
}

}  // namespace
}  // namespace account
