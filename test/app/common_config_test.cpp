/*
 * Checks how a configuration document turns into a CommonConfigDto, and what the start of the game
 * makes of it. The first fixture hands small JSON texts straight to GetCommonConfigsResponseData,
 * so its tests cover trimming, defaults, conversions and faults. The second launches the game
 * against the practice server and follows a document through the fetch, the copy on the device,
 * the stored data fields and the update gate. Those tests change the served document with
 * Configure and then either launch or load "Intro", since the game has to ask again before a
 * change can show.
 */
#include "app/config/common_config_data_collector.h"
#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/feature_switches.h"
#include "net/cache/common_configuration_provider.h"
#include "test/support/recording_device.h"
#include "test/support/start_test.h"

namespace app {
namespace {

using engine::Json;
using foundation::ServiceLocator;
using practice::Fault;
using D = CommonConfigDto;

// The reader takes a list whose first item is the document, so Read wraps the given members as
// [{...}]. Other outer shapes make it throw, as the last lines of OneFaultCostsOnlyItsOwnValue
// show.
struct CommonConfig : test::GameTest {
    static D Read(const std::string& members) {
        return GetCommonConfigsResponseData(Json::Parse("[{" + members + "}]"));
    }
    // The text lands between the brackets of the list, so it may hold two entries parted by a
    // comma, or none: "" becomes "json_config": [], which is how the table below asks for a
    // default.
    static D Entry(const std::string& entry) { return Read(R"("json_config": [)" + entry + "]"); }
};

TEST_F(CommonConfig, ReadsEachEntryAsTheServerMeansIt) {
    // Values of several types share one table because the function in each row turns its field
    // into Json. It is a plain function pointer, so the lambdas may not capture anything.
    struct Case {
        std::string entry;
        Json (*shown)(const D&);
        Json wanted;
    };
    // Letter case counts in the market's value: "ZOVUV" is read as 2 and "zovuv" as 3, while a
    // document with no such entry leaves 0.
    const auto market = [](const D& d) { return Json(d.GoogleplayMarketType); };
    // The flag may stand on the entry or inside its config, and a false in either place turns
    // reminders off, even when the other says true. With neither they stay on.
    const auto reminders = [](const D& d) { return Json(d.IsLocalNotificationActive); };
    // The address is trimmed, so one made of blanks comes out empty instead of as an address of
    // two spaces.
    const auto clans = [](const D& d) { return Json(d.ClanChatSocketUrl); };
    // Two entry names feed this one field and the later entry decides: v3 followed by v2 gives
    // false, v2 followed by v3 gives true.
    const auto god = [](const D& d) { return Json(d.IsGodAvtive); };
    // No entry at all means active, but an entry that is present without a flag means inactive.
    // The two cases must not be folded into one default.
    const auto emotes = [](const D& d) { return Json(d.IsEmoteFeatureActive); };
    // The name is trimmed before it is compared, but its letter case counts, so
    // "Kill_timeout_midgame" leaves the default of 4. A number written as text, "9", is read as 9.
    const auto kill = [](const D& d) { return Json(d.KillTimeout); };
    // A timeout of 0 is treated like none and gives the default of 7, whereas 3 is taken as it is.
    const auto search = [](const D& d) { return Json(d.MatchmakerTimeout); };
    // Here a trailing space in the name is enough for the entry not to be recognised, unlike the
    // name of the kill timeout. Trimming is a matter of the single entry and not a rule for all of
    // them.
    const auto splash = [](const D& d) { return Json(d.IsSplashScreenADActive); };
    // An empty entry text shows the default of a field. The last rows cover lists: items that are
    // not text are turned into text, so 7 becomes "7", and two entries of the same name add up, so
    // the reasons 1 and none give [1, 0].
    const std::vector<Case> cases{
        {R"({"name": " kill_timeout_midgame ", "config": {"mins": "9"}})", kill, 9},
        {R"({"name": "kill_timeout_midgame"})", kill, 4},
        {R"({"name": "Kill_timeout_midgame", "config": {"mins": 9}})", kill, 4},
        {"", search, 7},
        {R"({"name": "matchmaker_socket_config", "config": {"matchmaker_timeout": 3}})", search, 3},
        {R"({"name": "matchmaker_socket_config", "config": {"matchmaker_timeout": 0}})", search, 7},
        {R"({"name": "loading_screen_ad", "is_active": true, "config": {}})", splash, true},
        {R"({"name": "loading_screen_ad ", "is_active": true, "config": {}})", splash, false},
        {R"({"name": "googleplay_market", "config": {"market": "ZOVUV"}})", market, 2},
        {R"({"name": "googleplay_market", "config": {"market": "zovuv"}})", market, 3},
        {"", market, 0},
        {R"({"name": "local_notification_activation", "is_active": false, "config": {"is_active": true}})", reminders,
         false},
        {R"({"name": "local_notification_activation", "config": {"is_active": false}})", reminders, false},
        {R"({"name": "local_notification_activation"})", reminders, true},
        {R"({"name": "clan_socketio_config", "config": {"url": " ws://a/clan "}})", clans, "ws://a/clan"},
        {R"({"name": "clan_socketio_config", "config": {"url": "  "}})", clans, ""},
        {R"({"name": "god_active_v3", "config": {}}, {"name": "god_active_v2", "config": {}})", god, false},
        {R"({"name": "god_active_v2", "config": {}}, {"name": "god_active_v3", "config": {}})", god, true},
        {"", emotes, true},
        {R"({"name": "Emote_feature_activation", "config": {}})", emotes, false},
        {R"({"name": "advance_Notification", "config": {"is_active": false}})",
         [](const D& d) { return Json(d.IsAdvanceNotificationAvailable); }, true},
        {R"({"name": "authentication_methods_config", "config": {"authentication_methods": ["sms", 7]}})",
         [](const D& d) { return engine::ToJson(d.AuthenticationMethods); }, Json::Array({"sms", "7"})},
        {R"({"name": "cancel_match_config", "config": {"reasons_index": [{"reason": 1}]}}, {"name": "cancel_match_config", "config": {"reasons_index": [{}]}})",
         [](const D& d) { return engine::ToJson(d.CancelMatchReasonIndex); }, Json::Array({1, 0})},
    };
    // The entry's text is printed on a failure, as the rows have no names of their own.
    for (auto& [entry, shown, wanted] : cases)
        EXPECT_EQ(shown(Entry(entry)), wanted) << entry;

    auto popups =
        Entry(
            R"({"name": "startup_popups", "config": {"data": [{"title": "یک", "place": "Main-Menu"}, {"place": "shop", "should-halt": true}]}})")
            .MessagePopups;
    ASSERT_EQ(popups.size(), 2u);
    EXPECT_EQ(popups[0].place, MessagePopupFromServerPlace::MainMenu);
    // The first popup names no button, so this is the text that the reader puts in.
    EXPECT_EQ(popups[0].confirmButtonText, "باشه");
    // "Main-Menu" is recognised despite its hyphen, but "shop" comes out as Startup, so a popup
    // with such a place is still kept.
    EXPECT_EQ(popups[1].place, MessagePopupFromServerPlace::Startup);
    EXPECT_TRUE(popups[1].shouldHaltGame);
}

TEST_F(CommonConfig, ReadsTheServers) {
    auto d = Read(
        R"("servers": [{"name": "nakama", "url": "http://10.0.0.1:7350"}, {"name": "game_server", "url": "http://match.example:9300/x"},
        {"name": "photon_voice", "config": [{"name": "photon_voice_creds", "config": {"active": true}}]}])");
    EXPECT_EQ(d.NakamaServerIp, "10.0.0.1:7350");
    EXPECT_EQ(d.GameServerIp, "match.example");
    EXPECT_EQ(d.GameServerPort, 9300);
    // The voice server has no url of its own, just a nested list of entries, and the field then
    // holds this mark instead of being empty.
    EXPECT_EQ(d.photonVoiceUrl, "~");
    // Without a port in the address the scheme decides, and https stands for 443.
    EXPECT_EQ(Read(R"("servers": [{"name": "game_server", "url": "https://match.example"}])").GameServerPort, 443);
}

// Records are brought to a fixed shape: the id "3" becomes a number, "fee" is dropped, and members
// that the server left out appear as empty texts. Markets are kept as one JSON text, which is why
// they are parsed before the comparison, while links are Json records already.
TEST_F(CommonConfig, KeepsMarketsAndLinksAsRecords) {
    auto d = Read(R"("supported_markets": [{"id": "3", "name": "Myket", "fee": 1}],
        "social_media": [{"url": "https://a.example"}])");
    EXPECT_EQ(Json::Parse(d.SupportedMarkets), Json::Array({{{"id", 3}, {"name", "Myket"}, {"uuid", ""}}}));
    EXPECT_EQ(d.SocialMedia.at(0), (Json{{"name", ""}, {"url", "https://a.example"}, {"image", ""}}));
}

// The document says nothing about clan chat, so the host comes from a resource of the build, and
// the scheme, port 3000 and path are added to it.
TEST_F(CommonConfig, ABuildMayKnowTheClanChatItself) {
    const auto root = engine::Folders::Cache();
    engine::WriteFileSafely(root / "configuration/server_connection.json", R"({"clanChatHost": "chat.example"})");
    engine::Resources::AddRoot(root);
    EXPECT_EQ(Read("").ClanChatSocketUrl, "ws://chat.example:3000/clan");
    // The file must go again, or a later reading from this root would find a clan chat that its
    // document never named.
    std::filesystem::remove_all(root / "configuration");
}

// Bad values sit beside good ones on purpose. In the lobby entry "few" costs the minimum, but the
// maximum of 12 next to it is still read, and the two unusable addresses do not keep the socket
// server behind them from being found.
TEST_F(CommonConfig, OneFaultCostsOnlyItsOwnValue) {
    auto d = Read(R"("app_name": "Gloamtide", "last_bundle_version": "many", "social_media": 3,
        "json_config": [{"name": "afk_timeout", "config": {"duration": []}}, 5, {"name": "default_avatars", "config": {"avatar": "none"}},
                        {"name": "lobby_size_debug", "config": {"min_size": "few", "max_size": 12}}],
        "servers": [{"name": "nakama", "url": "ftp://x"}, {"name": "game_server", "url": "nowhere"}, {"name": "socket", "url": "http://s"}])");
    EXPECT_EQ(d.ServerConfAppName, "Gloamtide");
    EXPECT_EQ(d.LastBundleVersion, 0);
    EXPECT_EQ(d.MaxLobbySize, 12);
    EXPECT_EQ(d.SocketServerIp, "http://s");
    // Faults are reported as well as survived. A change that makes the reader more tolerant or
    // stricter about any of the values above alters this count.
    EXPECT_EQ(TakeErrors().size(), 7u);
    // A document with no object in the first place of a list is refused as a whole, rather than
    // read as one full of defaults.
    for (auto document : {"{}", "[]", "[7]", "null"})
        EXPECT_THROW(GetCommonConfigsResponseData(Json::Parse(document)), std::exception) << document;
}

struct CommonConfigStart : test::StartTest {
    // Counts requests that reached the practice server, so a configuration taken from memory or
    // from the device leaves the number as it was.
    std::size_t Fetches() { return server.Calls("GET /api/common/configuration/").size(); }
    bool Load() { return Result(ServiceLocator::Find<StartupConfiguration>().Load()).success; }
    /// As the next run of the game finds it: what was only in memory is gone.
    static void ForgetTheRun() { ServiceLocator::Find<net::CommonConfigurationProvider>().Invalidate(); }
    // Takes the value of each data field under its name, so that two moments can be compared
    // whole. A field that a reading forgets to restore then shows up without being named in the
    // test.
    static std::map<std::string, Json> AllData() {
        std::map<std::string, Json> all;
        for (auto category : engine::EnumAll<foundation::DataFieldCategory>())
            for (auto* field : ServiceLocator::Find<foundation::DataManager>().GetFieldsOfCategory(category))
                all[field->Name()] = field->GetValue();
        return all;
    }
};

TEST_F(CommonConfigStart, TheCopyOnTheDeviceSaysTheSameUntilTheServersChanges) {
    Configure(R"({"server_time_zone": "Asia/Kabul"})");
    Launch();
    ASSERT_TRUE(ComesHome());
    EXPECT_EQ(Fetches(), 2u) << "the partner's ads ask for it once more after the sign-in";
    EXPECT_TRUE(ServiceLocator::Find<foundation::NotebookActivationService>().IsActive());
    const auto first = AllData();
    EXPECT_EQ(first.at("ServerTimeZone"), Json("Asia/Kabul"));

    ForgetTheRun();
    // One text and one list are spoilt before loading. If Load left the old values alone or merged
    // into them, the comparison with the first state would fail.
    foundation::SetData<foundation::ServerTimeZone>("");
    foundation::ReplaceData<foundation::DefaultAvatars>({"of yesterday"});
    ASSERT_TRUE(Load());
    // Still two: with the memory emptied and no new request, the values can have come from the
    // copy on the device alone.
    EXPECT_EQ(Fetches(), 2u);
    EXPECT_EQ(AllData(), first);

    Configure(R"({"server_time_zone": "Asia/Baku"})");
    world.Load("Intro");  // asks for the versions
    loop.Run(0.1);
    ASSERT_TRUE(ComesHome());
    // The changed document costs exactly one more request.
    EXPECT_EQ(Fetches(), 3u);
    EXPECT_EQ(foundation::Data<foundation::ServerTimeZone>(), "Asia/Baku");
}

TEST_F(CommonConfigStart, WhoReturnsToARunningMatchAfterARestartHasItsVoice) {
    Launch();
    ASSERT_TRUE(ComesHome());  // the way back to the table asks for no servers
    EXPECT_TRUE(foundation::Data<foundation::PhotonVoiceActive>());
    EXPECT_EQ(foundation::Data<foundation::PhotonVoicePort>(), server.VoicePort());
}

TEST_F(CommonConfigStart, AnOldDocumentIsNotKeptAsTheNewVersion) {
    Launch();
    ASSERT_TRUE(ComesHome());
    Configure(R"({"server_time_zone": "Asia/Baku"})");
    world.Load("Intro");  // as after a sign-out
    loop.Run(0.1);
    ASSERT_TRUE(ComesHome());
    // Without this the new zone could come from memory, and the test would pass even if the old
    // document had been stored under the new version.
    ForgetTheRun();
    ASSERT_TRUE(Load());
    EXPECT_EQ(foundation::Data<foundation::ServerTimeZone>(), "Asia/Baku");
}

TEST_F(CommonConfigStart, AnAnswerThatIsNoConfigurationIsAskedForAnew) {
    // The answer has a good status but a body with no configuration in it. The player is told of a
    // failed connection, and no error is logged.
    server.Fail("GET /api/common/configuration/", Fault::Parse("200 []"));
    Launch();
    ASSERT_TRUE(Says("ارتباط با سرور برقرار نشد"));
    EXPECT_TRUE(TakeErrors().empty()) << "the game is not at fault";
    server.Heal();
    // Nothing is tapped between the healing and the arrival at home, so the game has to ask again
    // by itself.
    EXPECT_TRUE(ComesHome());
}

TEST_F(CommonConfigStart, AGuestSignsInAnewWhenGuestModeIsOver) {
    Launch();
    ASSERT_TRUE(ComesHome());
    // The same configuration is processed for both kinds of player: the token of a full account
    // survives the end of guest mode, and a guest's is emptied, which forces a new sign-in.
    for (bool guest : {false, true}) {
        foundation::SetData<foundation::IsUserGuest>(guest);
        foundation::SetData<foundation::PasswordToken>("p");
        D config;
        config.IsGuestActive = false;
        ServiceLocator::Find<CommonConfigDataCollector>().ProcessCommonData(config);
        EXPECT_EQ(foundation::Data<foundation::PasswordToken>().empty(), guest);
    }
}

TEST_F(CommonConfigStart, AnOldBuildIsSentToItsStore) {
    test::RecordingDevice device;
    Configure(R"({"json_config": []})");  // without the server's own words
    Launch();
    ASSERT_TRUE(ComesHome());
    // This build is number 1, made for the web site.
    const char *force = "به‌روزرسانی است", *offer = "نسخهٔ تازه آمد", *none = "";
    // The expected text is compared with none by address, not by content. Rows must therefore use
    // the three named pointers, as a literal "" might not be equal to none.
    struct Case {
        int minimum, last;
        std::string override_;
        const char* shown;
    };
    // With build 1, a minimum of 2 forces the update even if the last version is 0, and a last
    // version of 2 with a minimum of 1 just offers it. An override that is switched on for the
    // website replaces both numbers, so 9 and 9 with an override that names no versions show
    // nothing. One that is switched off, meant for another store or unreadable leaves the plain
    // numbers in force.
    const std::vector<Case> cases{
        {1, 1, "", none},
        {0, 0, "", none},
        {-1, -1, "", none},
        {1, 2, "", offer},
        {2, 2, "", force},
        {2, 0, "", force},
        {1, 1, R"({"versions": {"website": {"is_override": true, "last_version": 3, "minimum_supported_version": 0}}})",
         offer},
        {9, 9, R"({"versions": {"website": {"is_override": true}}})", none},
        {1, 2, R"({"versions": {"website": {"is_override": false, "minimum_supported_version": 5}}})", offer},
        {1, 1, R"({"versions": {"bazaar": {"is_override": true, "minimum_supported_version": 5}}})", none},
        {1, 2, "broken", offer},
        {1, 2, R"({"versions": 5})", offer},
    };
    for (auto& [minimum, last, override_, shown] : cases) {
        SCOPED_TRACE(fmt::format("{} {} {}", minimum, last, override_));
        foundation::SetData<foundation::ApplicationMinimumSupportedBundleVersion>(minimum);
        foundation::SetData<foundation::ApplicationLastBundleVersion>(last);
        foundation::SetData<foundation::OverrideForceUpdateData>(override_);
        auto gate = ServiceLocator::Find<StartupConfiguration>().HandleForceUpdateIfItsNeccessary();
        loop.Run(0.5);
        // The gate holds up the start for as long as its popup is unanswered, so it is done here
        // just in the rows that show nothing.
        EXPECT_EQ(gate.Done(), shown == none);
        if (shown == none) continue;
        EXPECT_TRUE(Shows(shown));
        EXPECT_EQ(Has("بعداً"), shown == offer);
        PressBack();
        EXPECT_TRUE(Shows(shown)) << "it must be answered";
        device.links.clear();
        Tap("به‌روزرسانی");
        EXPECT_EQ(device.links.size(), 1u);
        EXPECT_TRUE(Shows(shown)) << "for those who come back as they went";
        // Putting the update off is the one answer that opens the gate. A forced update has no
        // such button, and its gate keeps waiting even after the store was opened.
        if (shown == offer) Tap("بعداً");
        EXPECT_EQ(gate.Done(), shown == offer);
        // A forced gate is still waiting at this point. It is stopped and its popup closed so that
        // the next row starts with an empty screen.
        gate.Stop();
        foundation::Popups().CloseAllPopups();
        loop.Run(0.5);
    }
}

TEST_F(CommonConfigStart, TheServersOwnWordsOfferTheUpdate) {
    test::RecordingDevice device;
    // The title is blank, so the game's own title is expected, while button and content come from
    // the server. The picture between the two lines of content has an address that leads nowhere,
    // and the line after it must show all the same.
    Configure(R"j({"json_config": [{"name": "update_popup", "config": {"title": "  ", "update_button_text": "بزن بریم",
        "content": "میز گرد تازه\n![1080x540](https://nowhere.example/a.png)\nصدای شب"}}]})j");
    Launch();
    ASSERT_TRUE(ComesHome());
    foundation::Popups().CloseAllPopups();
    foundation::SetData<foundation::ApplicationLastBundleVersion>(2);
    for (bool forced : {false, true}) {
        SCOPED_TRACE(forced);
        // The last version is 2 in both rounds, so the minimum alone turns the offer of the first
        // round into the demand of the second.
        foundation::SetData<foundation::ApplicationMinimumSupportedBundleVersion>(forced ? 2 : 1);
        auto gate = ServiceLocator::Find<StartupConfiguration>().HandleForceUpdateIfItsNeccessary();
        loop.Run(0.5);
        EXPECT_TRUE(Shows(forced ? "به‌روزرسانی است" : "نسخهٔ تازه آمد")) << "a blank title is none";
        EXPECT_TRUE(Shows("صدای شب"));
        Picture(forced ? "update_forced" : "update_offered");
        device.links.clear();
        Tap("بزن بریم");
        EXPECT_EQ(device.links.size(), 1u);
        PressBack();
        // The server's words name no second button, so the offer gets one from the game, and the
        // forced popup gets none.
        EXPECT_EQ(Has("باشه"), !forced);
        if (!forced) Tap("باشه");
        EXPECT_EQ(gate.Done(), !forced);
        gate.Stop();
    }
}

}  // namespace
}  // namespace app
