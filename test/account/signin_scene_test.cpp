#include "account/auth/authentication_method_repository_service.h"
#include "account/signin/login_signup_errors.h"
#include "account/signin/scene/guest_signup_and_signin_flow_handler.h"
#include "account/signin/single_avatar_controller.h"
#include "foundation/services/game_events.h"
#include "test/support/account_test.h"
#include "ui/texts/message_popup_texts.h"

namespace account {
namespace {

using namespace foundation;
using engine::Json;
using Errors = LoginSignupErrorMassages;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

constexpr auto kSignupCode = "/api/player/signup/mobile/";
constexpr auto kRename = "/api/player/8/change/profile_name/";
constexpr auto kSaveProfile = "/api/player/8/update/";

struct SigninScene : test::AccountTest {
    SigninScene() {
        Listen<AuthenticatedSuccessfully_GameStartupEvent>(screen.Get(), [this](auto&) { ++signIns; });
        SetData<IsEmailActiveForNewLogin>(true);
        ReplaceData<DefaultAvatars>(std::vector<std::string>{"1", "2", "3"});
        ReplaceData<ServerActiveAvatars>(std::vector<std::string>{"1", "2", "3", "5"});
    }
    void Begin(const std::vector<std::string>& methodNames = {"sms"}) {
        methods.AddAuthenticationMethods(methodNames);
        if (scene) scene->Destroy();
        scene = &engine::Templates::Build("PhoneSignupVerification", Root());
        popups->canvas = &scene->At("Popups");
        Settle();
    }
    void Type(const std::string& text) { world.Find<engine::TextInput>()->Set(text); }
    void SendNumber(const std::string& number = "09123456789") {
        Type(number);
        Tap("Send Code");
    }

    AuthenticationMethodRepositoryService& methods = Service<AuthenticationMethodRepositoryService>();
    int signIns = 0;
    engine::Ref<engine::Node> scene;
};

TEST_F(SigninScene, TheFirstPageFollowsGuestModeAndWhatWasLeftUnfinished) {
    const struct {
        bool guestMode, isGuest;
        int profileMissing;
        std::string control;
    } cases[] = {{true, true, -1, "As Guest"},
                 {false, true, -1, "Keep Account"},
                 {false, false, -1, "Send Code"},
                 {true, false, 1, "Women"},
                 {false, true, 1, "Women"}};
    for (auto& c : cases) {
        SetData<IsGuestModeAvailable>(c.guestMode);
        SetData<IsUserGuest>(c.isGuest);
        SetData<IsUserOTPVerifiedButHaventEnteredInfoYet>(c.profileMissing);
        Begin();
        for (auto control : {"As Guest", "Keep Account", "Send Code", "Women"})
            EXPECT_EQ(Has(control), c.control == control) << control << " on the page of " << c.control;
        EXPECT_FALSE(Has("Back")) << c.control;
    }

    SetData<IsUserOTPVerifiedButHaventEnteredInfoYet>(-1);
    SetData<IsUserGuest>(true);
    account->SignoutOfTheGame();
    SetData<IsGuestModeAvailable>(false);
    Begin();
    EXPECT_TRUE(Has("Keep Account")) << "a guest who signed out before guest mode ended";
}

TEST_F(SigninScene, AGuestEntersAfterAFailure) {
    Begin({});
    EXPECT_FALSE(Has("By Mobile")) << "no method is configured";
    http.Once("POST", kGuest, {.body = "garbage"});
    http.On("POST", kGuest, Player(7));
    Tap("As Guest");
    Tap("تایید");
    EXPECT_TRUE(Shows(PopupTexts::message_ServerNotAvailable)) << "not an answer that can be read";
    EXPECT_EQ(signIns, 0);
    PressBack();
    Tap("As Guest");
    Tap("تایید");
    EXPECT_EQ(signIns, 1);
    EXPECT_TRUE(Data<IsUserGuest>());
    EXPECT_FALSE(Has("As Guest"));
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);

    world.Find<GuestSignupAndSigninFlowHandler>()->ProceedToSteProfileSettings();
    Settle();
    EXPECT_TRUE(Has("Women"));
}

TEST_F(SigninScene, AKnownNumberSignsInAndEachFailureLeavesThePlayerWhereTheyWere) {
    Begin({"userpassword", "sms", "bale"});
    Picture("signin_choice");
    Tap("By Mobile");
    Tap("Back");
    Tap("By Mobile");
    SendNumber("0912345678");
    EXPECT_TRUE(Shows(Errors::InvalidPhoneNumber));
    EXPECT_TRUE(http.calls.empty());
    Picture("signin_number");

    http.On("GET", kExists, {{"detail", "slow down"}}, 429);
    SendNumber();
    Tap("Sms");
    EXPECT_EQ(popups->GetOpenPopupCount(), 1u) << "one reason, one message";
    PressBack();

    http.Once("GET", kExists, {{"detail", "no"}}, 500);
    http.On("GET", kExists, {{"detail", true}});
    http.Once("POST", kSigninCode, {{"detail", "no"}}, 500);
    http.On("POST", kSigninCode, Json::Object());
    for (std::string failure : {std::string(Errors::loginSignupServerError), {PopupTexts::title_SigninError}}) {
        SendNumber();
        EXPECT_FALSE(Has("Password")) << "there is no step for it";
        Tap("Sms");
        EXPECT_TRUE(Shows(failure)) << failure;
        EXPECT_TRUE(Shows(PopupTexts::message_ServerNotAvailable)) << "and nothing of too many requests";
        PressBack();
    }
    SendNumber("۰۹۱۲ ۳۴۵ ۶۷۸۹");
    Tap("Sms");
    EXPECT_EQ(http.Last("POST", kSigninCode).Body()["mobile_number"], Json("09123456789"));
    Tap("Other Way");
    Tap("Bale");
    EXPECT_EQ(http.Last("POST", kSigninCode).Body()["otp_mode"], Json("bale"));
    Picture("signin_code");

    http.On("POST", kVerify, Player(8));
    Type("12345");
    Tap("Confirm");
    EXPECT_EQ(signIns, 1);
    EXPECT_TRUE(account->IsUserLoggedIn());
    EXPECT_EQ(Data<IsThisUsersFirstGameplaySession>(), -1);
}

TEST_F(SigninScene, TheBackKeyLeadsStepByStepAndTheNumberIsKept) {
    http.On("GET", kExists, {{"detail", true}});
    http.On("POST", kSigninCode, Json::Object());
    Begin();
    Tap("By Mobile");
    SendNumber();
    ASSERT_TRUE(Has("Confirm"));
    PressBack();
    EXPECT_TRUE(Has("Send Code"));
    PressBack();
    EXPECT_TRUE(Has("By Mobile"));
    PressBack();
    EXPECT_TRUE(Shows(PopupTexts::title_ExitApp));
    PressBack();

    Begin();
    Tap("By Mobile");
    EXPECT_TRUE(Shows("09123456789")) << "the phone has closed the game while its player read the code";
}

TEST_F(SigninScene, ANewNumberGetsAProfileAndPaysNothingForASecondTry) {
    Begin();
    http.On("GET", kExists, {{"detail", false}});
    http.On("POST", kSignupCode, Json::Object());
    http.On("POST", kVerify, Player(8, {{"profile_name", ""}}));
    Tap("By Mobile");
    SendNumber();
    Type("12345");
    Tap("Confirm");
    Picture("signin_avatar");
    EXPECT_TRUE(std::ranges::any_of(world.FindAll<SingleAvatarController>(), [](auto* tile) {
        return tile->Id() == "2" && tile->GetNode().Active();
    })) << "the first face is on the tab that shows";
    Tap("ادامه");
    Type("سارا");
    Tap("Submit");
    EXPECT_TRUE(Shows(Errors::confirmRules));
    Tap("Accept");
    EXPECT_FALSE(Shows(Errors::confirmRules));
    Picture("signin_name");

    http.On("POST", kRename, Player(8, {{"profile_name", "سارا"}}));
    http.Once("POST", kSaveProfile, {{"code", "taken"}, {"detail", "این نام مجاز نیست"}}, 403);
    http.On("POST", kSaveProfile, Player(8, {{"profile_name", "سارا"}}));
    Tap("Submit");
    EXPECT_TRUE(Shows("این نام مجاز نیست"));
    EXPECT_TRUE(UserAccountManager::HasUnfinishedSignup());
    EXPECT_EQ(signIns, 0);
    Tap("Submit");
    EXPECT_EQ(http.Count("POST", kRename), 1u) << "a second name would cost coins";
    EXPECT_EQ(http.Last("POST", kSaveProfile).Body()["avatar"]["current"], Json("2"));
    EXPECT_FALSE(UserAccountManager::HasUnfinishedSignup());
    EXPECT_EQ(Data<IsThisUsersFirstGameplaySession>(), 1);
    EXPECT_EQ(signIns, 1);
}

TEST_F(SigninScene, AGuestWhoseTimeIsOverConfirmsWhatANumberWillDo) {
    SetData<IsGuestModeAvailable>(false);
    SetData<IsUserGuest>(true);
    SetData<AfterGuestIsOverMessageForOldMobile>("known number");
    SetData<AfterGuestIsOverMessageForNewMobile>("new number");
    Begin();
    Tap("Other Account");
    Tap("Back");
    Tap("Keep Account");
    http.Once("GET", kExists, {{"detail", true}});
    SendNumber();
    EXPECT_TRUE(Shows("known number"));
    Tap("بازگشت");
    EXPECT_EQ(http.calls.size(), 1u) << "no code is requested";

    http.On("GET", kExists, {{"detail", false}});
    http.On("POST", kSignupCode, Json::Object());
    http.On("POST", "/api/player/signup/mobile/guest_verify/", Player(7));
    SendNumber();
    EXPECT_TRUE(Shows("new number"));
    Tap("تایید");
    Type("12345");
    Tap("Confirm");
    EXPECT_EQ(signIns, 1);
    EXPECT_FALSE(Data<IsUserGuest>());
}

}  // namespace
}  // namespace account
