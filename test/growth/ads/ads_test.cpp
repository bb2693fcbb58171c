/*
 * Checks the advertising features from the served configuration to what the player sees and what
 * is counted. Ads signs in, serves configuration entries and gathers the CustomId of each
 * SponsoredAdEvent into one text, which TakeCounted hands over and clears. Pictures come from
 * AdPictures, which loads with a delay and can fail, so tests reach both the waiting and the
 * missing case. A typical test serves an entry, loads the service, settles, taps, and then
 * compares counts, links and open popups.
 */
#include "assets/images/remote_image.h"
#include "assets/images/remote_sprite_source.h"
#include "engine/device/store.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/settings/flags_holder.h"
#include "growth/ads/ad_presenter.h"
#include "growth/ads/native_ads.h"
#include "growth/ads/popup_ad_play.h"
#include "growth/ads/popup_sponsored_ad.h"
#include "net/cache/common_configuration_provider.h"
#include "test/support/account_test.h"
#include "test/support/recording_device.h"
#include "ui/home/home_board.h"
#include "ui/navigation/navigation_events.h"

using namespace engine;
using foundation::Raise;

namespace growth {
namespace {

/// Serves the game's own art by its name, and caches it. "gone" isn't there.
struct AdPictures final : Object, assets::RemoteSpriteSource {
    // Nothing is ready before a Fetch has cached it; until then, and for a missing picture, the
    // result is an empty Sprite.
    Sprite TryGetReady(const std::string& url) override { return cached.contains(url) ? Sprite::Named(url) : Sprite(); }
    Task<Sprite> Load(const std::string& url) override { return Fetch(url); }
    // The address is taken by value because the coroutine goes on after a wait, when the caller's
    // string may be gone.
    Task<Sprite> Fetch(std::string url) {
        co_await Seconds(0.1);
        if (url != "gone" && !url.empty()) cached.insert(url);
        co_return TryGetReady(url);
    }
    std::set<std::string> cached;
};

struct Ads : test::AccountTest {
    Ads() {
        SignIn(7);
        Service<net::CommonConfigurationProvider>();
        // An event without a name still adds a bare semicolon, so the text shows how many events
        // came and in which order.
        foundation::Listen<analytics::SponsoredAdEvent>(&home,
                                                        [this](auto& event) { counted += event.CustomId + ";"; });
    }
    void ServeEntry(const std::string& entry) {
        http.On("GET", "/api/common/configuration/", Json::Parse(R"([{"json_config": [)" + entry + "]}]"));
    }
    std::vector<ui::HomeIcon> Icons() { return home.Icons(ui::HomeIcon::Side::Right); }
    std::string TakeCounted() {
        // Settling first lets delayed counts arrive, so they belong to this step and not to the
        // next one.
        Settle();
        return std::exchange(counted, "");
    }
    Node& Build(const std::string& json) { return Template::Parse(json).Build(*screen); }

    test::RecordingDevice device;
    // Members are initialised in this order before the constructor's body runs, so the home board
    // exists when the listener is tied to it.
    AdPictures& pictures = Service<AdPictures>();
    ui::HomeBoard& home = Service<ui::HomeBoard>();
    std::string counted;
};

TEST_F(Ads, SponsorsIconsDoWhatTheServerSays) {
    ServeEntry(R"({"name": "main_menu_ads_new", "config": {"main_menu_ads_new": [
      {"ad_image_url": "coin", "event_show": "show", "sponsored_ad_function": 1, "presenter_url": "https://a.example/",
       "event_open_url": "link"},
      null, {"ad_image_url": "gone", "event_show": "never", "sponsored_ad_function": 5},
      {"popup_image_url": "gem", "image_only": {"popup_url": "https://b.example/"}, "event_open_popup": "open"}]}})");
    ASSERT_TRUE(Result(Service<SponsoredAdService>().Load()));
    // Four entries give three icons: the null is dropped, while the one whose picture can't be had
    // keeps its icon but doesn't count a showing.
    ASSERT_EQ(Icons().size(), 3u);
    Node& column = screen->AddChild("Column");
    // Building the icons twice, as when the home screen is rebuilt, must still count the showing
    // once.
    for (int rebuild = 0; rebuild < 2; ++rebuild)
        for (auto& icon : Icons())
            icon.setup(Templates::Build(icon.view, column));
    EXPECT_EQ(TakeCounted(), "show;");
    for (auto& icon : Icons())
        icon.action();
    EXPECT_EQ(TakeCounted(), "link;open;");
    EXPECT_FALSE(Has("Close"));
    // The picture leads to its address and closes the popup, although this ad has no closing
    // button.
    Tap("PopupImage");
    EXPECT_EQ(device.links, (std::vector<std::string>{"https://a.example/", "https://b.example/"}));
    EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(Ads, ASponsorsButtonsCloseOrLeadOn) {
    bool bansOpened = false;
    // The button with functionality 3 leads to this handler and leaves the popup open, since the
    // other button can still be tapped afterwards.
    home.Serve(ui::HamburgerMenuItems::REPORT_REASONS, {&home, [&] { bansOpened = true; }});
    auto ad = FromJson<SponsoredAdDto>(Json::Parse(R"({"sponsored_ad_popup_style": 1, "closable_option": true,
      "popup_image_url": "gem", "image_text_button": {"popup_description": "words"}, "buttons": {"buttons": [
        {"title": "odd", "functionality": 7, "color": -3}, {"title": "bans", "functionality": 3, "color": 1}]}})"));
    Open<Popup_SponsoredAd>().Setup(ad);
    Settle();
    EXPECT_FALSE(Shows("words"));
    Tap("bans");
    EXPECT_TRUE(bansOpened);
    Tap("odd");
    EXPECT_EQ(TakeCounted(), ";") << "a closing button counts even without a name";
    Open<Popup_SponsoredAd>().Setup(ad);
    Settle();
    Tap("Close");
    EXPECT_EQ(TakeCounted(), "");
    EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(Ads, ThePartnerStartsOnlyWhenAllowedAndShowsOneIcon) {
    auto& service = Service<AdPlayService>();
    auto& icon = Service<AdPlayIconPresenter>();
    // The outer entry is active but the inner config is not, and the inner switch is enough to
    // disable the service.
    ServeEntry(R"({"name": "adplay_config", "is_active": true, "config": {"is_active": false}})");
    Result(service.LoadConfig());
    EXPECT_TRUE(service.IsDisabled());

    const std::string list = "/api/partner-ads/list/";
    // A weight of zero keeps the first ad from being drawn, while an ad without a weight takes
    // part. That makes the weighted draw certain here.
    http.On("POST", list, Json::Parse(R"([{"id": 1, "weight": 0, "title": "never", "icon_url": "gem"},
                                          {"id": 2, "title": "drawn", "icon_url": "coin", "image_url": "gone"}])"));
    ServeEntry(R"({"name": "adplay_config", "config": {"popup_button_show_type": "weight_based", "app_key": " k "}})");
    Result(service.LoadConfig());
    // Two requests for the same icon must leave one on the board.
    icon.ShowWhenReady();
    icon.ShowWhenReady();
    Settle();
    EXPECT_EQ(http.Last("POST", list).Body()["app_key"], Json("k"));
    ASSERT_EQ(Icons().size(), 1u);
    EXPECT_EQ(Icons()[0].text, "drawn");

    // An id that matches no ad is ignored and opens nothing.
    AdPlayIconPresenter::OnIconClicked(-1);
    EXPECT_FALSE(popups->CurrentPopup());
    Icons()[0].action();
    // A second tap while the popup is open must not put another one on top.
    Icons()[0].action();
    EXPECT_EQ(popups->GetOpenPopupCount(), 1u);
    EXPECT_TRUE(RunUntil([&] { return !popups->CurrentPopup(); })) << "its picture can't be had";
}

TEST_F(Ads, NativeSlotsCountOnTheirScreensInEveryScene) {
    // MetaMainPage counts as soon as its scene stands. MatchJoinFlow is inactive, so its picture
    // stays hidden, yet its showing is still counted when a search begins.
    foundation::SetData<foundation::NativeAdConfigsJsonnedCollection>(R"([
      {"id": "MetaMainPage", "isActive": true, "nativeAdUrl": "coin", "event_show": "home"},
      {"id": "MatchJoinFlow", "isActive": false, "nativeAdUrl": "gem", "event_show": "wait"}, {"id": "nowhere"}])");
    // The second round shows that a new scene counts afresh and isn't affected by the slots
    // destroyed with the first.
    for (int scene = 0; scene < 2; ++scene) {
        Node& root = Build(R"({"name": "Scene", "NativeAdConfigManager": {}, "children": [
          {"name": "A", "template": "NativeAdShowLogic", "NativeAdShowLogic": {"id": "MetaMainPage"}},
          {"name": "B", "template": "NativeAdShowLogic", "NativeAdShowLogic": {"id": "MatchJoinFlow"}}]})");
        EXPECT_EQ(TakeCounted(), "home;");
        Raise(analytics::SimpleMatchMakingStarted());
        EXPECT_TRUE(root.At("A/NativeAdImage").Active());
        EXPECT_FALSE(root.At("B/NativeAdImage").Active());
        Raise(analytics::ModeratorMatchMakingStartedAsGod());
        Raise(ui::ReturnToHomeEvent());
        // Two kinds of search began in a row, but the waiting screen counts once before home
        // counts again.
        EXPECT_EQ(TakeCounted(), "wait;home;");
        root.Destroy();
    }
    // Broken JSON yields no configurations instead of an exception.
    foundation::SetData<foundation::NativeAdConfigsJsonnedCollection>("[{");
    EXPECT_FALSE(NativeAdConfigManager::GetNativeAdConfigs());
}

TEST_F(Ads, TheSplashPictureShowsFromTheStartAfterItsDownload) {
    Preferences::Set("IsSplashScreenADActive", 1);
    Preferences::Set("ImageUrl", "coin");
    auto splash = [&](const std::string& place) -> Node& {
        // The place is stored before the build, so the presenter finds it when it starts.
        Preferences::Set("ImagePlace", place);
        Node& root = Build(
            R"({"name": "Splash", "ADPresenter": {"aDPosition": "SplashScreen", "aDPlaceImage": "Ad", "aDObject": "Ad"},
          "children": [{"name": "Ad", "active": false, "Image": {}}, {"name": "A"}, {"name": "B"}]})");
        Settle();
        return root.At("Ad");
    };
    EXPECT_FALSE(splash("1").Active());
    // Until the start ads are finished the picture stays hidden; splashes built afterwards show
    // it.
    FinishStartAds();
    Settle();
    EXPECT_TRUE(splash("1").Active());
    // The place is an index among the siblings, so 1 puts the ad behind A. The text 1x isn't a
    // number and ends up at index 2.
    EXPECT_EQ(splash("1").Index(), 1u);
    EXPECT_EQ(splash("1x").Index(), 2u);
    EXPECT_TRUE(foundation::FlagsHolder::Get().IsSplashScreenADShown);
}

TEST_F(Ads, AHostedTableLoopsOverThePicturesThatCame) {
    auto& table = Service<GameScreenAdService>().GameScreenAdDto;
    table = {.IsActive = true, .AdMode = GameScreenAdMode::Loop, .GameScreenAdsData = {{"gone", 5, "never", ""}}};
    Templates::Build("Hosted_Table_Sponsor", *screen);
    Settle(10);  // would never return if a loop without pictures went on
    // The table is a reference into the service, so the next sponsor built sees the added picture.
    table->GameScreenAdsData.push_back({"coin", 5, "show", "first"});
    Templates::Build("Hosted_Table_Sponsor", *screen);
    Settle(3);
    EXPECT_EQ(TakeCounted(), "");
    Settle(10);
    // The missing picture is passed over without a count. The good one comes round twice: its
    // showing counts both times, its fourth field once.
    EXPECT_EQ(TakeCounted(), "show;first;show;");
}

TEST_F(Ads, ASlideShowEndsWithItsImageAtAnyMoment) {
    for (double seconds : {0.5, 1.5, 2.5}) {  // fading in, shown, fading out
        Node& node = screen->AddChild("Sponsor");
        // The pointer keeps the show alive after its node is destroyed, so the show itself has to
        // notice that its image is gone.
        const auto show = Make<AdSlideShow>(node.Add<Image>(), AdSlideShow::Options{1, 1, assets::RemoteImage::Load});
        show->Start({.AdMode = GameScreenAdMode::Loop, .GameScreenAdsData = {{"coin", 1, "show", ""}}});
        Settle(seconds);
        node.Destroy();
        // Drops what was counted while the image still existed; the loop may add nothing after
        // that.
        TakeCounted();
        Settle(5);
        EXPECT_EQ(TakeCounted(), "");
    }
}

}  // namespace
}  // namespace growth
