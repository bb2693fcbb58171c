/*
 * Checks how a player is let into a match, let back into one or turned away, with scripted answers
 * from the web server and a relay that the tests drive by hand. The flow turns the name of the
 * wanted match type into an id, asks whether the player may join and keeps the address it is given
 * in shared data; a refusal becomes a pop-up. The later tests add the waiting page, which opens a
 * session with the relay and then reacts to its callbacks. Pop-ups and shared data outlive a
 * single step, so the tests close or set them anew in between.
 */
#include "engine/app/app.h"
#include "engine/device/store.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/setting_data.h"
#include "lobby/join/can_join_data.h"
#include "lobby/join/god_mode_match_join_flow_handler_service.h"
#include "lobby/join/match_join_flow_page.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/join/tip_bar_config.h"
#include "test/support/account_test.h"
#include "test/support/recording_device.h"
#include "ui/navigation/navigation_events.h"
#include "ui/popups/popup_message.h"

using namespace engine;
using namespace lobby;
using foundation::Data;
using foundation::ServiceLocator;
using foundation::SetData;

namespace {

/// A relay that does what the test says.
struct RelayClient final : Object, RelayMatchSearch {};
// Keeps the callbacks it is handed instead of searching, so the test decides when a match is
// found, when leaving is shut off and when a return is complete. The flags and the list of players
// record what was asked of it.
struct Relay final : foundation::AbstractMetaGameplayPort {
    void SetupANewGameplaySession(bool) override { session = true; }
    void TerminateGameplaySession(bool) override { session = false; }
    void TerminateGameplayPhoton(bool) override {}
    void RequestToFindMatch(MatchFound found_, Callback<void()> disable) override {
        found = found_;
        disableBack = disable;
    }
    // Goes through the ordinary request, so the callbacks are kept in the same two fields and
    // asMaster alone tells the two kinds of search apart.
    void GodModeRequestToFindMatch(MatchFound to, Callback<void()> disable) override {
        RequestToFindMatch(to, disable);
        asMaster = true;
    }
    void RequestToConnectToNakama(Callback<void()>) override {}
    // The id carries the name of its node after a dot. The web addresses in these tests use just
    // the part before it, m1.
    std::string GetMatchId() override { return "m1.nakama-node-1"; }
    bool DoesUserHaveOngoingMatchIdCached() override { return false; }
    void RejoinPreviousMatch(const std::string&, Callback<void()> done) override { rejoined = done; }
    void PingPort() override {}
    void MakeThePlayersPresentationDataReadyForGameplay(const std::vector<foundation::RoomPlayerData>& list,
                                                        bool again) override {
        players = list;
        isRejoining = again;
    }
    void MakeThePlayersPresentationDataInLobby(const std::string&) override {}
    void OnMatchJoinFailureFromMiddleware() override { ++failures; }
    bool session = false, asMaster = false, isRejoining = false;
    int failures = 0;
    MatchFound found;
    Callback<void()> disableBack, rejoined;
    std::vector<foundation::RoomPlayerData> players;
};

struct MatchJoinFlowTest : test::AccountTest {
    // The name "simple" leads to id 5, which is why the questions about joining go to
    // /api/match/type/5/.
    MatchJoinFlowTest() {
        SignIn(7);
        SetData<foundation::DesiredMatchTypeName>("simple");
        http.On("GET", "/api/match/type/", Json::Array({{{"id", 5}, {"name", "simple"}}}));
    }
    // The third server repeats the name of the voice settings under another type, with port 1. The
    // expected port 5055 therefore shows that the type of a server decides whether its settings
    // count.
    static Json Servers() {
        return Json::Parse(R"({"servers": [
            {"type": {"name": "nakama2"}, "ip": "10.0.0.1", "port": 7350,
             "config": [{"name": "nakama2_client_key", "config": {"key": "relay-key", "scheme": "https"}}]},
            {"type": {"name": "photon_voice"},
             "config": [{"name": "photon_voice_creds", "config": {"active": true, "url": "voice.example", "port": 5055}}]},
            {"type": {"name": "other"}, "config": [{"name": "photon_voice_creds", "config": {"port": 1}}]}]})");
    }
    MatchTypeDataProviderService& types = Service<MatchTypeDataProviderService>();
    MatchJoinFlowHandlerService& flow = Service<MatchJoinFlowHandlerService>();
};

TEST_F(MatchJoinFlowTest, WhoMayJoinKnowsWhere) {
    http.Once("GET", "/api/match/type/5/can_join/", Servers());
    EXPECT_TRUE(Result(flow.CheckIfCanUserCanJoinAMatch()));
    EXPECT_EQ(flow.GetJoinFlowState(), MatchJoinFlowState::AllowedToMakeMatch);
    EXPECT_EQ(Data<foundation::NakamaIP>(), "10.0.0.1");
    EXPECT_EQ(Data<foundation::NakamaServerKey>(), "relay-key");
    EXPECT_TRUE(Data<foundation::PhotonVoiceActive>());
    EXPECT_EQ(Data<foundation::PhotonVoicePort>(), 5055);
    EXPECT_TRUE(flow.CheckingTrueTheHostAndPortBeforeJoinOfSpectatorToTheMatch());

    // An empty list of servers still lets the player in, but it must wipe the address of the
    // answer before. Otherwise a spectator would be sent to the host of an earlier match.
    http.Once("GET", "/api/match/type/5/can_join/", {{"servers", Json::Array()}});
    EXPECT_TRUE(Result(flow.CheckIfCanUserCanJoinAMatch()));
    EXPECT_EQ(Data<foundation::NakamaIP>(), "");
    EXPECT_EQ(Data<foundation::NakamaPort>(), 0);
    EXPECT_FALSE(flow.CheckingTrueTheHostAndPortBeforeJoinOfSpectatorToTheMatch());
}

TEST_F(MatchJoinFlowTest, ARefusalSaysWhy) {
    // The end lies 2 days, 5 minutes and 30 seconds ahead. The text names 02 days and 05 minutes:
    // the hours are left out because they are zero, and the odd 30 seconds keep the minute from
    // changing while the test runs.
    const std::int64_t end = epoch / 1000 + 2 * 86400 + 5 * 60 + 30;
    const Json blocked{{"code", "you_are_blocked"},
                       {"block_info", {{"un_block_time", end}, {"block_reason", "بی‌احترامی سر میز"}}}};
    const char* blockedText =
        "تا ۰۲ روز ۰۵ دقیقه دیگر نمی‌توانی بازی کنی. بی‌احترامی سر میز";
    // A block counts even when it comes with status 200. An unknown code shows the server's own
    // detail if there is one and a general text if not, while an answer that can't be read or
    // names no servers counts as an unavailable server. A request that times out has a text of its
    // own.
    struct {
        const char* name;
        test::FakeHttp::Script answer;
        const char* text;
    } cases[] = {
        {"credits", {403, R"({"code": "not_enough_credits"})"}, "موجودی کافی نیست"},
        {"blocked", {403, blocked.Text()}, blockedText},
        {"blocked_by_a_success", {200, blocked.Text()}, blockedText},
        {"blocked_without_an_end",
         {403, R"({"code": "you_are_blocked"})"},
         "فعلاً نمی‌توانی بازی کنی."},
        {"cups", {403, R"({"code": "not_enough_cups"})"}, "هنوز جام کافی نداری"},
        {"unavailable", {403, R"({"code": "server_not_available"})"}, "سرور در دسترس نیست"},
        {"maintenance", {503, R"({"code": "maintenance_mode", "detail": "تا ساعت ده"})"}, "تا ساعت ده"},
        {"in_game", {403, R"({"code": "ALREADY_IN_GAME"})"}, "سر بازی هستی"},
        {"other", {403, R"({"code": "strange"})"}, "ورود به بازی نشد"},
        {"other_explained", {403, R"({"code": "strange", "detail": "فقط امروز نه"})"}, "فقط امروز نه"},
        {"garbage", {200, "<html>"}, "سرور در دسترس نیست"},
        {"broken_server", {200, R"({"servers": [3]})"}, "سرور در دسترس نیست"},
        {"nothing", {200, "{}"}, "سرور در دسترس نیست"},
        {"silence", {.fault = HttpResponse::Fault::TimedOut}, "اتصال برقرار نشد"},
    };
    // The wallet fails on purpose: the test wants to see that it is asked for after a refusal, not
    // what it holds.
    http.On("GET", "/api/player/wallet/", Json::Object(), 503);
    for (auto& c : cases) {
        http.Once("GET", "/api/match/type/5/can_join/", c.answer);
        EXPECT_FALSE(Result(flow.CheckIfCanUserCanJoinAMatch())) << c.name;
        Picture(std::string("refused_") + c.name);
        EXPECT_TRUE(Shows(c.text)) << c.name;
        EXPECT_FALSE(ServiceLocator::Find<ui::LoadingOverlay>().IsLoadingOverlayBeingShown()) << c.name;
        // Without this the text of one case could still be on the screen and satisfy the next.
        popups->CloseAllPopups();
        Settle();
    }
    EXPECT_GE(http.Count("GET", "/api/player/wallet/"), 1u) << "coins may have been spent on another device";
    // With the kept list emptied and the server offering no types, the name can't be turned into
    // an id, so the flow must refuse by itself.
    types.Cache({});
    http.On("GET", "/api/match/type/", Json::Array());
    EXPECT_FALSE(Result(flow.CheckIfCanUserCanJoinAMatch())) << "no such type";
    EXPECT_TRUE(Shows("سرور در دسترس نیست"));
    popups->CloseAllPopups();
    test::RecordingDevice device;
    // A device without a network and a host name that can't be resolved give a text about the
    // internet connection, unlike the timeout in the table above.
    device.reach = Device::Reach::None;
    http.On("GET", "/api/match/type/", {.fault = HttpResponse::Fault::NameUnresolved});
    EXPECT_FALSE(Result(flow.CheckIfCanUserCanJoinAMatch()));
    EXPECT_TRUE(Shows("اینترنت وصل نیست"));
}

TEST_F(MatchJoinFlowTest, TheTimeOfABlock) {
    const std::int64_t now = epoch / 1000;
    // Less than a minute leaves no unit to name, so the text is empty. Units that are zero are
    // skipped, and the others each bring a trailing space, so 3 hours and 1 minute need no days in
    // front.
    EXPECT_EQ(GetRemainingBlockTime(now + 40), "");
    EXPECT_EQ(GetRemainingBlockTime(now + 3 * 3600 + 60), "03 ساعت 01 دقیقه ");
    // An end in the past is not cut off at zero: one day ago reads as minus one day.
    EXPECT_EQ(GetRemainingBlockTime(now - 86400), "-01 روز ");
    // The result is thrown away because reading the answer is what matters here: it puts the end
    // of the game master's block, 77, into shared data.
    FromJson<CanJoinResponseData>(
        {{"code", "you_are_blocked"}, {"god_block_info", {{"is_blocked", true}, {"un_block_time", 77}}}});
    EXPECT_EQ(Data<foundation::GodUnBlockTime>(), 77);
}

// The block of the role the player has chosen comes first, and the other one is told if it is the
// sole one in the answer. The two carry different ends and reasons, so the text shows which was
// used: 3600 + 90 seconds read as 1 hour 1 minute, 86400 + 90 as 1 day 1 minute.
TEST_F(MatchJoinFlowTest, AGameMasterIsToldOfTheGameMastersBlock) {
    const std::int64_t now = epoch / 1000;
    const Json asPlayer{{"un_block_time", now + 3600 + 90}, {"block_reason", "ترک بازی"}};
    const Json asMaster{{"is_blocked", true}, {"un_block_time", now + 86400 + 90}, {"block_reason", "طرفداری"}};
    const Json both{{"code", "you_are_blocked"}, {"block_info", asPlayer}, {"god_block_info", asMaster}};
    const Json onlyMaster{{"code", "you_are_blocked"}, {"god_block_info", asMaster}};
    const Json onlyPlayer{{"code", "you_are_blocked"}, {"block_info", asPlayer}};
    const char* masterText =
        "تا ۰۱ روز ۰۱ دقیقه دیگر نمی‌توانی گرداننده باشی. طرفداری";
    const char* playerText =
        "تا ۰۱ ساعت ۰۱ دقیقه دیگر نمی‌توانی بازی کنی. ترک بازی";
    auto masters = engine::Make<GodModeMatchJoinFlowHandlerService>();
    // Both types share id 5, so the two requests differ by nothing but the ending can_join_god.
    types.Cache({{.Id = 5, .Name = "simple"}, {.Id = 5, .Name = "simple_god"}});
    // The first entry is spelled out as a tuple because the type of the list is deduced from it;
    // the braces after it then follow.
    for (auto& [master, refusal, text] : {std::tuple(true, both, masterText),
                                          {true, onlyPlayer, playerText},
                                          {false, both, playerText},
                                          {false, onlyMaster, masterText}}) {
        SetData<foundation::AmIGod>(master);
        SetData<foundation::DesiredMatchTypeName>(master ? "simple_god" : "simple");
        http.Once("GET", master ? "/api/match/type/5/can_join_god/" : "/api/match/type/5/can_join/", refusal, 403);
        EXPECT_FALSE(Result(master ? masters->CheckIfCanUserCanJoinAMatch() : flow.CheckIfCanUserCanJoinAMatch()));
        Settle();
        EXPECT_TRUE(Shows(text)) << refusal.Text();
        popups->CloseAllPopups();
        Settle();
    }
}

TEST_F(MatchJoinFlowTest, AMatchIsForgottenOnlyIfTheServerSaysSo) {
    // With no match remembered the answer is no, and the server isn't even asked.
    EXPECT_FALSE(Result(flow.CheckIfCanUserCanRejoinAMatch()));
    EXPECT_TRUE(http.calls.empty());
    SetData<foundation::LastMatchID>("m1.nakama-node-1");
    http.Once("POST", "/api/match/m1/re_join/", {.fault = HttpResponse::Fault::Dropped});
    EXPECT_FALSE(Result(flow.CheckIfCanUserCanRejoinAMatch()));
    EXPECT_EQ(Data<foundation::LastMatchID>(), "m1.nakama-node-1");
    // The successful return after this loop proves that the id outlived the three failures, since
    // without an id the flow would refuse at once.
    for (int trouble : {502, 429, 404}) {  // without a reason, as from a proxy
        http.Once("POST", "/api/match/m1/re_join/", Json::Object(), trouble);
        EXPECT_FALSE(Result(flow.CheckIfCanUserCanRejoinAMatch()));
    }
    http.Once("POST", "/api/match/m1/re_join/", Servers());
    EXPECT_TRUE(Result(flow.CheckIfCanUserCanRejoinAMatch()));
    http.Once("POST", "/api/match/m1/can_spectate/", {{"code", "no"}}, 403);
    EXPECT_FALSE(Result(flow.CheckIfCanUserCanJoinAMatchAsASpectator()));
    // A successful answer that names no servers is the server's word that there is nothing to
    // return to, and after it the id must be gone.
    http.Once("POST", "/api/match/m1/re_join/", Json::Object());
    EXPECT_FALSE(Result(flow.CheckIfCanUserCanRejoinAMatch()));
    EXPECT_EQ(Data<foundation::LastMatchID>(), "");
}

// The first list is told once and in order, giving "ab". After that the tips of both lists come at
// random: if the three are equally likely, the chance that 60 draws miss one is about 3 ×
// (2/3)^60, far below one in a billion.
TEST_F(MatchJoinFlowTest, TipsForBeginnersComeOnceAndInOrder) {
    const TipBarConfig tips{{"a", "b"}, {"c"}};
    std::string shown;
    for (int i = 0; i < 2; ++i)
        shown += tips.GetATipAndCacheTheFactThatItsShown();
    EXPECT_EQ(shown, "ab");
    std::set<std::string> later;
    for (int i = 0; i < 60; ++i)
        later.insert(tips.GetATipAndCacheTheFactThatItsShown());
    EXPECT_EQ(later.size(), 3u);
    TakeErrors();  // these are no texts
    for (auto& key : TipBarConfig::OfTheBuild().tipsThatAreOkToBeShownRandomly)
        EXPECT_TRUE(Texts::Has(key)) << key;

    // Sixty seconds are still told in seconds; minutes begin at 61. Zero seconds are written out,
    // as 1200 shows.
    EXPECT_EQ(WaitingTimeText(1), "۱ ثانیه");
    EXPECT_EQ(WaitingTimeText(60), "۶۰ ثانیه");
    EXPECT_EQ(WaitingTimeText(61), "۱ دقیقه و ۱ ثانیه");
    EXPECT_EQ(WaitingTimeText(1200), "۲۰ دقیقه و ۰ ثانیه");
}

/// The page for matches that a player's device hosts.
struct HostedMatchJoining : MatchJoinFlowTest, foundation::EventListener {
    // The page is built last, when the relay, which is a member and so made before this body runs,
    // and the services are there to be found.
    HostedMatchJoining() {
        client = &Service<RelayClient>();
        Service<GodModeMatchJoinFlowHandlerService>();
        page = Templates::Build("MatchJoinFlowPage", *screen).Find<MatchJoinFlowPage>();
        Open(*page);
    }
    // Focuses the page by hand and runs the loop until its preparation is done. Tests call it
    // again to begin a further search on the same page.
    void Open(MatchJoinFlowPage& which) {
        which.isFocused = true;
        EXPECT_TRUE(RunUntil([ready = which.PrepareState()] { return ready.Done(); }));
    }
    void OnEvent(const foundation::GameEvent&, Object*) override {}
    // The relay hands over the room as JSON text inside a JSON string, so it is encoded twice
    // here. The quotes and the backslash in the name break any decoding that takes a short cut.
    void TellRoom() {
        const Json room{{"players", Json::Array({{{"id", 3}, {"profile_name", "Ali \"\\\" B"}}})}};
        client->matchDataRetrievedCallback(Json(room.Text()).Text());
    }
    WaitingTable& Table() { return *page->GetNode().Find<WaitingTable>(); }
    Own<Relay> relay = Make<Relay>();
    RelayClient* client;
    Ref<MatchJoinFlowPage> page;
};

TEST_F(HostedMatchJoining, SeatsFillAndTheMatchBegins) {
    EXPECT_TRUE(relay->session);
    // Seats fill by a limit from the server. Until that is set they stay empty however long the
    // player waits; with a limit of 3, three are taken within 120 seconds.
    loop.Run(30);
    EXPECT_EQ(Table().Taken(), 0) << "the server's limit never came";
    SetData<foundation::MatchmakingIndicatorCap>(3);
    loop.Run(120);
    EXPECT_EQ(Table().Taken(), 3);
    Screen::Resize(1080, 1920);
    Picture("waiting_hosted");
    relay->disableBack();
    // The room must be told before the match is found, because the list of players is taken from
    // it. The test after this one shows what happens without it.
    TellRoom();
    relay->found("m1");
    EXPECT_EQ(relay->players.at(0).profileName, "Ali \"\\\" B") << "names keep all their letters";
    // The player has waited 30 + 120 = 150 seconds, which lies between two and five minutes.
    EXPECT_EQ(MatchJoinFlowHandlerService::CalculateTimeSpanRange(), "Between2And5Minutes");
    loop.Run(1.1);
    EXPECT_EQ(scenes->went, "VidiDarodOvuridOdar");
    // The id that is remembered is the relay's full one, not the short "m1" that came with the
    // callback.
    EXPECT_EQ(Data<foundation::LastMatchID>(), "m1.nakama-node-1");
}

TEST_F(HostedMatchJoining, TheRoomOfAnEarlierSearchDoesNotCount) {
    TellRoom();
    // Leaving the page must drop the room that was told. The next search finds a match without
    // having heard of its room, so it has to report a failure instead of starting with the earlier
    // players.
    page->OnBeforeStateChange().Forget();
    Open(*page);
    relay->found("m2");
    EXPECT_EQ(relay->failures, 1);
    EXPECT_TRUE(Shows("جستجو متوقف شد"));
    PressBack();
    Tap("باشه");
    EXPECT_FALSE(relay->session);
    client->matchStartFailedCallback(kRelayRefused);
    EXPECT_FALSE(Shows("ورود به بازی نشد")) << "that search is over";
}

TEST_F(HostedMatchJoining, ASearchThatEndsByItselfSaysWhy) {
    int music = 0;
    foundation::Listen<foundation::MatchMakingStateClosed>(page.Get(), [&] { ++music; });
    // Opens the question whether to leave. When the socket then closes, the question must give way
    // to the message, or the player could confirm leaving a search that is already over.
    page->OnBackButtonPressed();
    client->onSocketCloseInMatchmakingCallback();
    Settle();
    EXPECT_FALSE(Shows("را تأیید می‌کنی؟")) << "there is nothing left to leave";
    EXPECT_TRUE(Shows("ارتباط قطع شد"));
    EXPECT_FALSE(relay->session);
    Tap("باشه");
    EXPECT_EQ(music, 1) << "that of the home page";

    Open(*page);
    // The pause ends the search, and the message about it is there once the player is back.
    App::paused.Raise(true);
    App::paused.Raise(false);
    Settle();
    EXPECT_FALSE(relay->session);
    EXPECT_TRUE(Shows("از صف بیرون آمدی"));
}

TEST_F(HostedMatchJoining, WhoGivesUpIsNotTakenAlong) {
    // Leaving is asked for twice in a row, and a single confirmation must still end the session.
    PressBack();
    page->OnBackButtonPressed();
    Tap("تأیید");
    EXPECT_FALSE(relay->session);

    Open(*page);
    // Once leaving is shut off a match has been found, and a pause no longer closes the session as
    // it does during a search.
    relay->disableBack();
    App::paused.Raise(true);
    EXPECT_TRUE(relay->session) << "a match that is found waits";

    Open(*page);
    // The message about the long wait does not end a hosted search. TooLong, one second and sixty
    // more bring the clock to 21 minutes, so it has kept counting behind the pop-up.
    loop.Run(WaitingTable::TooLong + 1);
    EXPECT_TRUE(Shows("بازی پیدا نشد"));
    EXPECT_TRUE(relay->session);
    loop.Run(60);
    EXPECT_TRUE(Shows("۲۱ دقیقه")) << "the search goes on";
}

TEST_F(HostedMatchJoining, GameMastersSearchTheirOwnWay) {
    // The class of the page is the same; the template it is built from decides that the relay gets
    // the game master's request.
    auto& other = Templates::Build("GodModeMatchJoinFlowPage", *screen);
    Open(*other.Find<MatchJoinFlowPage>());
    EXPECT_TRUE(relay->asMaster);
}

TEST_F(HostedMatchJoining, BackIntoAMatch) {
    SetData<foundation::LastMatchID>("m1.nakama-node-1");
    http.On("GET", "/api/match/m1/players/",
            {{"players", Json::Array({{{"id", 1}}})}, {"dead_players", Json::Array({{{"id", 2}}})}});
    auto rejoined = flow.RejoinPreviousMatch();
    // The callback is used right after the call, so the relay must have been asked before the flow
    // first waits for anything.
    relay->rejoined();
    EXPECT_TRUE(Result(rejoined));
    EXPECT_TRUE(relay->isRejoining);
    // The dead are part of the match too: one living and one dead player make two.
    EXPECT_EQ(relay->players.size(), 2u);
    auto inVain = flow.RejoinPreviousMatch();
    // Drops the callback without calling it. The flow must then finish by itself, or whoever
    // awaits it would hang for good.
    relay->rejoined = {};
    loop.Run(1);
    EXPECT_TRUE(inVain.Done());
}

}  // namespace
