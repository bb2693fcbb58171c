#include "settings/popup/popup_user_costume_settings_settings.h"

#include "settings/player/settings_manager.h"
#include "settings/popup/volume_control.h"
#include "settings/sound/audio_manager.h"
#include "test/support/account_test.h"
#include "test/support/recording_device.h"
#include "ui/popups/game_play_theme_selection_popup.h"

using namespace engine;
using foundation::SettingData;

namespace {

struct SettingsPopupTest : test::AccountTest {
    SettingsPopupTest() {
        settings::SoundConfigurer::RegisterSelf(foundation::ServiceLocator::Find<foundation::ConfigurationManager>());
        Service<settings::SettingsManager>();
        Templates::Build<settings::AudioManager>(Root());
        SignIn(7, {{"is_searchable", true}});
        http.On("GET", "/api/notification-settings/", engine::Json::Object());
        popup = &Open<settings::Popup_UserCostumeSettings_Settings>().Setup();
    }
    bool Searchable() { return popup->GetNode().At("Panel/Body/Choices/Searchable").Find<Toggle>()->On(); }
    Ref<settings::Popup_UserCostumeSettings_Settings> popup;
};

TEST_F(SettingsPopupTest, KeepsWhatIsSetAtOnce) {
    Screen::Resize(1080, 1920);
    Picture("settings");
    for (int i = 0; i < 11; ++i)
        Tap("Less");
    EXPECT_EQ(SettingData::Stored().musicVolume, 0) << "the newest control named so is the music's";
    EXPECT_EQ(SettingData::Stored().sfxVolume, 1);
    EXPECT_TRUE(popup->GetNode().At("Panel/Body/Volumes/Music/Picture/Off").Active());
    Tap("More");
    EXPECT_FLOAT_EQ(SettingData::Stored().musicVolume, 0.1f);
    Tap("Narrator");
    Tap("Numbers");
    EXPECT_FALSE(SettingData::Stored().ravisVoice);
    EXPECT_FALSE(SettingData::Stored().showPlayerRandomName);
    EXPECT_FALSE(Has("Theme"));
    EXPECT_FALSE(Has("Delete"));
    Tap("Credits");
    Picture("credits");
    EXPECT_TRUE(Shows("Vazirmatn"));
}

TEST_F(SettingsPopupTest, OffersTheThemeOnlyWhereThePlayerMayChangeIt) {
    struct Themes final : Object, ui::GamePlayThemeSelectionService {
        bool mayChange = false;
        bool CanUserChangeGameplayTheme() override { return mayChange; }
        bool ShouldAskToSelectTheme() override { return false; }
        bool ShouldShowNewArtThemeForGamePlay() override { return false; }
        void SelectArtTheme(ui::GamePlayTheme, ui::GameplayThemeSelectorSection) override {}
    };
    auto& themes = foundation::ServiceLocator::Register(Make<Themes>());
    popup->Setup();
    EXPECT_FALSE(Has("Theme"));
    themes.mayChange = true;
    popup->Setup();
    EXPECT_TRUE(Has("Theme"));
}

TEST_F(SettingsPopupTest, SupportIsAMailAboutThisDeviceOrAPage) {
    test::RecordingDevice device;
    Tap("Support");
    foundation::SetData<foundation::SupportButtonCustomUrl>(std::string("https://help.example"));
    Tap("Support");
    ASSERT_EQ(device.links.size(), 2u);
    EXPECT_TRUE(device.links[0].starts_with("mailto:support@")) << device.links[0];
    EXPECT_TRUE(Device::MayOpen(device.links[0]));
    EXPECT_EQ(device.links[1], "https://help.example");
}

TEST_F(SettingsPopupTest, WithoutAMailProgramTheAddressIsShown) {
    test::RecordingDevice device;
    Tap("Support");
    App::focused.Raise(false);
    Settle(2);
    EXPECT_FALSE(Shows("support@")) << "a mail program came to the front";
    Tap("Support");
    Settle(2);
    Picture("support_address");
    Tap("کپی نشانی");
    EXPECT_EQ(device.clipboard, "support@gloamtide.example");
}

TEST_F(SettingsPopupTest, TheServerDecidesWhetherOthersFindThePlayer) {
    constexpr const char* kUpdate = "/api/player/7/update/";
    http.On("POST", kUpdate, Player(7, {{"is_searchable", false}}));
    Tap("Searchable");
    EXPECT_EQ(http.calls.back().Body(), (Json{{"is_searchable", false}}));
    EXPECT_FALSE(Searchable());
    EXPECT_FALSE(SettingData::Stored().searchable);
    http.On("POST", kUpdate, Player(7, {{"is_searchable", false}}));
    Tap("Searchable");
    EXPECT_FALSE(Searchable()) << "it shows what the server says, whatever was asked for";
}

}  // namespace
