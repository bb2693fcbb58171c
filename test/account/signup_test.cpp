#include "account/progress/first_steps.h"
#include "account/progress/signup_reward_flow.h"
#include "account/signin/login_signup_errors.h"
#include "account/signin/popup_enter_name.h"
#include "engine/device/store.h"
#include "engine/view/portrait.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/settings/flags_holder.h"
#include "inventory/wallet/currencies_image_config.h"
#include "rewards/receiver/reward_receiver_service_installer.h"
#include "test/support/account_test.h"
#include "ui/navigation/meta_hud_controller.h"
#include "ui/navigation/pages_holder_and_navigator.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/util/number_text.h"

namespace account {
namespace {

using namespace foundation;
using engine::Json;
using Errors = LoginSignupErrorMassages;
using Flow = SignupRewardFlow;

constexpr auto kUpdate = "/api/player/7/update/", kProfile = "/api/player/7/";

/// The counters at the top of the home screen.
struct Hud final : engine::Component, ui::MetaHUDController {
    void OnCreate() override {
        GetNode().rect.Stretch();
        for (std::string unit : {"coin", "gem"}) {
            engine::Node& pill = engine::Templates::Build("Pill", GetNode());
            pill.name = unit;
            sections[unit] = &pill;
            pill.rect.anchorMin = pill.rect.anchorMax = pill.rect.pivot = {0, 1};
            pill.rect.position = {32, unit == "coin" ? -40.0 : -128.0};
            pill.At("Icon").Find<engine::Image>()->sprite = engine::Sprite::Named(unit);
        }
        ServiceLocator::Register(this);
        UpdateHUDData();
    }
    void Show(const std::string& unit, int amount) {
        shown[unit] = amount;
        Section(unit)->At("Text").Find<engine::Label>()->SetText(ui::NumberText(amount));
    }
    void UpdateHUDData() override {
        if (suspended > 0) return;
        auto& wallet = ServiceLocator::Find<inventory::InventoryWalletContainer>();
        for (std::string unit : {"coin", "gem"})
            Show(unit, Flow::IsWalletMasked() ? 0 : wallet.AmountOf(unit));
    }
    void IncreseCoinOrGemCount(int amount, const std::string& unit, bool) override { Show(unit, shown[unit] + amount); }
    int GetCoinOrGemCount(const std::string& unit) const override { return shown.at(unit); }
    void SetCurrencyRefreshSuspended(bool on) override { suspended += on ? 1 : -1; }
    engine::Vec2 GetCoinOrGemPosition(const std::string& unit) const override {
        return Section(unit)->At("Icon").rect.WorldPosition();
    }
    engine::Vec2 GetPlayerAvatarPosition() const override { return {}; }
    engine::Node* Section(const std::string& unit) const { return sections.at(unit); }
    engine::Node* CoinSection() const override { return Section("coin"); }
    engine::Node* GemSection() const override { return Section("gem"); }
    engine::Node* PlayerInfo() const override { return nullptr; }
    void SetNameThemeVisible(bool) override {}
    void OnProfileClick(engine::Callback<void()>) override {}
    std::map<std::string, engine::Node*> sections;
    std::map<std::string, int> shown;
    int suspended = 0;
};

/// A new player on a home screen that has a start button.
struct SignUp : test::AccountTest {
    SignUp() {
        Service<inventory::CurrenciesImageConfig>();
        screen->Add<ui::PopupsCanvasHolderObject>();
        rewards::RewardReceiverServiceInstaller::Install();
        ReplaceData<ServerActiveAvatars>({"1", "2", "3", "4", "5", "6", "7", "8", "9"});
        ReplaceData<DefaultAvatars>({"1", "2", "3", "4", "5", "6", "7", "8"});
        SignIn(7, guest);
        analytics::FtueFunnel::OnGuestSignupSucceeded(Player(7, guest));
        http.On("GET", kProfile, Player(7, named));
        FlagsHolder::Get().IsMainMenuLoaded = true;
        ui::PageStripState::Get().currentPageIndex = int(ui::GamePages::HOME);
    }

    void ComeHome() {
        engine::Node& page = screen->AddChild("Home");
        page.rect.Stretch();
        hud = &page.AddChild("Hud").Add<Hud>();
        engine::Template::Parse(R"({"name": "Page", "anchor": "stretch", "FirstSteps": {"start": "Start"}, "children": [
            {"name": "Start", "template": "Button_Gold", "at": [0, -500], "size": [820, 190], "children": [{"name": "Text", "Label": {"text": "@home.start"}}]}]})")
            .Build(page);
        Settle();
    }
    /// A kill and another start, in which the server tells this of the player: only what lies on the device is left.
    void Restart(const Json& player) {
        screen->DestroyChildren();
        popups->CloseAllPopups();
        loop.Frame();
        engine::Preferences::Reload();
        engine::Secrets::Reload();
        ServiceLocator::UnRegister<DataManager>();
        Service<DataManager>();
        ReplaceData<ServerActiveAvatars>({"1", "2", "3", "4", "5"});
        SignIn(7, player);
        ComeHome();
    }
    bool RewardIsThere() {
        return RunUntil(
                   [&] {
                       return Shows(engine::Texts::Get("Global.General.Texts.TapToCollectRewards")) && Shows("۵۰۰");
                   },
                   8) &&
               (Settle(1), true);
    }
    void Take() { engine::Pointer::Tap(engine::Vec2{270, 500}); }
    bool StartGlows(double within = 8) {
        return RunUntil([&] { return screen->Named("ForcedStartHighlight") != nullptr; }, within);
    }
    void Fill(const std::string& name) {
        popups->GetPopup<Popup_EnterName>()->GetNode().Named("Name")->Find<engine::TextInput>()->Set(name);
        Tap("Above");
        Tap("Accept");
    }

    const Json wallet = Json::Array({{{"currency", {{"id", 1}, {"type", 0}, {"name", "coin"}}}, {"amount", 500}},
                                     {{"currency", {{"id", 2}, {"type", 0}, {"name", "gem"}}}, {"amount", 5}}});
    const Json guest{{"profile_name", ""}, {"created_time", epoch / 1000}, {"age_range", 0}, {"wallet", wallet}};
    const Json named{{"profile_name", "سارا"}, {"avatar", {{"current", "2"}}}, {"age_range", 2}, {"wallet", wallet}};
    engine::Ref<Hud> hud;
};

TEST_F(SignUp, ANewPlayerGetsAProfileAndTheRewardForIt) {
    http.On("POST", kUpdate, Player(7, named));
    ComeHome();
    ASSERT_TRUE(popups->GetPopup<Popup_EnterName>());
    EXPECT_EQ(hud->shown["coin"], 0) << "it is a surprise";
    Picture("signup_1_form");
    PressBack();
    ASSERT_TRUE(popups->GetPopup<Popup_EnterName>()) << "there is no way around it";
    Tap("Read");
    Picture("signup_2_rules");
    PressBack();
    Fill(" سارا ");
    engine::Pointer::Tap(popups->GetPopup<Popup_EnterName>()->GetNode().FindAll<SignupAvatarChoice>()[3]->GetNode());
    Picture("signup_3_filled");
    Tap("Submit");
    EXPECT_EQ(http.Last("POST", kUpdate).Body(), (Json{{"profile_name", "سارا"}, {"avatar", {{"current", "2"}}}}));
    EXPECT_EQ(http.calls[0].Body(), (Json{{"age_range", 2}}));

    ASSERT_TRUE(RewardIsThere());
    EXPECT_FALSE(popups->GetPopup<Popup_EnterName>());
    EXPECT_EQ(hud->shown["coin"], 0);
    Picture("reward_1");
    Take();
    loop.Run(0.5);
    EXPECT_EQ(hud->shown["coin"], 0) << "they are on their way";
    Picture("reward_2");
    ASSERT_TRUE(StartGlows());
    EXPECT_EQ(hud->shown, (std::map<std::string, int>{{"coin", 500}, {"gem", 5}}));
    EXPECT_EQ(hud->suspended, 0);
    Picture("start_glows");
    Tap("Start");
    EXPECT_FALSE(Flow::IsActive());
    EXPECT_FALSE(StartGlows(0.1));
}

TEST_F(SignUp, TheFormSaysKindlyWhatIsMissing) {
    ComeHome();
    auto& name = *popups->GetPopup<Popup_EnterName>()->GetNode().Named("Name")->Find<engine::TextInput>();
    Tap("Submit");
    EXPECT_TRUE(Shows("چند سال داری")) << "without an age the button is off";
    Tap("Under");
    EXPECT_FALSE(Shows("چند سال داری"));
    Tap("Submit");
    EXPECT_TRUE(Shows(Errors::confirmRules));
    Tap("Accept");
    EXPECT_FALSE(Shows(Errors::confirmRules)) << "it is mended";
    Tap("Submit");
    name.Set("س");
    EXPECT_FALSE(Shows(Errors::chooseUsername)) << "it is mended";
    struct {
        const char* name;
        std::string says;
    } cases[] = {
        {"", Errors::chooseUsername},
        {"   ", Errors::chooseUsername},
        {"س", Errors::chooseLongerUsername},
        {"سارا!", Errors::profileNamePatternIncorrect},
        {"\tسارا\xC2\xA0", Errors::profileNamePatternIncorrect},
    };
    for (auto& c : cases) {
        name.Set(c.name);
        Tap("Submit");
        EXPECT_TRUE(Shows(c.says)) << "'" << c.name << "'";
    }
    Picture("signup_error");
    EXPECT_TRUE(http.calls.empty());
    name.Set("سارا سارا سار");
    EXPECT_EQ(name.Text(), "سارا سارا سا") << "no longer than a name may be";

    http.On("POST", kUpdate, {{"detail", "no"}}, 500);
    name.Set("دوازده حرفی");
    Tap("Submit");
    Settle(4);
    EXPECT_TRUE(Shows("سن تو ثبت نشد"));
    http.Once("POST", kUpdate, Player(7, guest));
    Tap("Submit");
    Settle(4);
    EXPECT_TRUE(Shows(ui::MessagePopupTitleAndContentContainer::message_ServerNotAvailable))
        << "the age went through, the name didn't";
    EXPECT_EQ(Data<AgeClassificationCode>(), 1);
    EXPECT_EQ(name.Text(), "دوازده حرفی") << "all that was entered stays";
    EXPECT_FALSE(Flow::IsActive());
    http.On("POST", kUpdate, Player(7, named));
    Tap("Submit");
    EXPECT_TRUE(RewardIsThere());
}

TEST_F(SignUp, TheFaceInTheMiddleIsTheChosenOne) {
    ComeHome();
    auto& popup = popups->GetPopup<Popup_EnterName>()->GetNode();
    engine::ScrollView& view = *popup.Named("Avatars")->Find<engine::ScrollView>();
    auto chosen = [&] {
        std::string all;
        for (auto* choice : popup.FindAll<SignupAvatarChoice>()) {
            auto& picture = *choice->GetNode().FindBelow<engine::Portrait>();
            if (choice->GetNode().Named("Tick")->ActiveSelf()) all += picture.sprite.name;
        }
        return all;
    };
    EXPECT_EQ(chosen(), "avatar_1") << "the first man";
    auto drag = [&](double by) {
        const engine::Vec2 from = engine::LocalToScreen(view.GetNode(), view.GetNode().rect.Local().Center());
        engine::Pointer::Down(from);
        for (int i = 1; i <= 5; ++i) {
            engine::Pointer::Move(from + engine::Vec2{by * i / 5, 0});
            loop.Frame();
        }
        engine::Pointer::Up(from + engine::Vec2{by, 0});
        Settle();
    };
    drag(150);
    EXPECT_EQ(chosen(), "avatar_3") << "pulled to the right comes what is on the left";
    const double rest = view.Normalized().x;
    drag(20);
    EXPECT_EQ(chosen(), "avatar_3");
    EXPECT_NEAR(view.Normalized().x, rest, 1e-6) << "it springs back";
    drag(-5000);
    EXPECT_EQ(chosen(), "avatar_8") << "the last woman comes first";
    engine::Pointer::Wheel(engine::LocalToScreen(view.GetNode(), {}), -2);
    Settle();
    EXPECT_EQ(chosen(), "avatar_6");
}

TEST_F(SignUp, NothingIsLostWhenTheGameIsKilled) {
    const test::FakeHttp::Script never{.delay = 60};
    ComeHome();
    popups->GetPopup<Popup_EnterName>()->GetNode().Named("Name")->Find<engine::TextInput>()->Focus();
    engine::Keyboard::Type("سار");
    Restart(guest);
    EXPECT_EQ(popups->GetPopup<Popup_EnterName>()->GetNode().Named("Name")->Find<engine::TextInput>()->Text(), "سار")
        << "what was typed";

    http.Once("POST", kUpdate, Player(7, guest));
    http.On("POST", kUpdate, never);
    Fill("سارا");
    Tap("Submit");
    EXPECT_EQ(http.Count("POST", kUpdate), 2u);
    Restart(guest);
    ASSERT_TRUE(popups->GetPopup<Popup_EnterName>()) << "the server didn't get the name";
    EXPECT_FALSE(Flow::IsActive());
    EXPECT_EQ(hud->shown["coin"], 0);
    EXPECT_EQ(popups->GetPopup<Popup_EnterName>()->GetNode().Named("Name")->Find<engine::TextInput>()->Text(), "سارا");

    http.Once("POST", kUpdate, Player(7, guest));
    Fill("سارا");
    Tap("Submit");
    Restart(named);
    EXPECT_FALSE(popups->GetPopup<Popup_EnterName>()) << "the server got it, its answer never came";
    ASSERT_TRUE(RewardIsThere()) << "so the reward is due";
    Restart(named);
    ASSERT_TRUE(RewardIsThere()) << "nobody has taken it yet";
    Take();
    loop.Run(0.2);
    Restart(named);
    EXPECT_TRUE(StartGlows()) << "taken; the coins are in the wallet";
    EXPECT_EQ(hud->shown["coin"], 500);
    Restart(named);
    EXPECT_TRUE(StartGlows());
    Tap("Start");
    Restart(named);
    EXPECT_FALSE(StartGlows(1));
}

TEST_F(SignUp, TheRewardBelongsToOneNewAccount) {
    http.On("POST", kUpdate, Player(7, named));
    ComeHome();
    Fill("سارا");
    Tap("Submit");
    ASSERT_TRUE(RewardIsThere());
    SignIn(8);
    EXPECT_FALSE(Flow::IsActive());
    EXPECT_FALSE(Flow::IsWalletMasked());
    SignIn(7, named);
    EXPECT_FALSE(Flow::IsActive()) << "it is over for good";

    SignIn(9, guest);
    EXPECT_FALSE(Flow::OnProfileSaving()) << "the second account on a device gets none";
    EXPECT_FALSE(Flow::IsWalletMasked());
}

TEST_F(SignUp, AnEmptyWalletIsNoReward) {
    ComeHome();
    Flow::OnProfileSaving();
    SignIn(7, {{"wallet", Json::Array()}});
    Flow::OnProfileSaveCompleted();
    EXPECT_TRUE(StartGlows());
    EXPECT_FALSE(Flow::IsRewardPending());
    screen->Named("Start")->Destroy();
    loop.Frame();
    loop.Frame();
    EXPECT_FALSE(StartGlows(0.1)) << "it goes with its button";
}

}  // namespace
}  // namespace account
