#include "test/hosted/relay/relay_match_test.h"

#include "engine/view/button.h"
#include "engine/view/text_input.h"
#include "foundation/devtools/dev_options.h"
#include "hosted/chat/popup_friendly_chat.h"
#include "hosted/relay/legacy_photon_voice_chat.h"
#include "hosted/relay/photon_voice_core_service.h"
#include "hosted/screen/presenter_base.h"
#include "matchside/tv/reduv_od_ports.h"
#include "ui/loading/loading_overlay.h"

namespace test {

TEST_F(RelayMatchTest, OnePlayerAndNineGuestsPlayToTheEndAndThePlayerIsPaidOnce) {
    server.Change("match_types.json", "simple.discount",
                  {{"percent", 50}, {"every_minutes", 60}, {"lasts_minutes", 60}});
    ComeHome();
    const auto coins = server.players.Amount(me, "coin");
    StartMatch();
    EXPECT_EQ(server.players.Amount(me, "coin"), coins - 5) << "half the price";
    EXPECT_TRUE(Ours()->gamePlayStrategy->AmIHost());
    const auto& voice = ServiceLocator::Find<PhotonVoiceCoreService>().Client();
    EXPECT_TRUE(RunUntil([&] { return voice.user == std::to_string(Ours()->playerController.myId); }));
    EXPECT_EQ(Ask("POST", MatchPath() + "/finish/", {{"winner_side", 0}}).first, 409);

    ASSERT_TRUE(Play([&] { return MatchesOf(me) == 1; })) << LogEnd();
    EXPECT_NE(log.find("Sending a message: 5"), log.npos) << "the guests vote";
    const auto paid = server.players.Amount(me, "coin");
    EXPECT_GT(paid, coins - 5);
    EXPECT_EQ(Ask("POST", MatchPath() + "/finish/", engine::ToJson(Ours()->matchStatsData)).first, 200);
    EXPECT_EQ(server.players.Amount(me, "coin"), paid);
    EXPECT_EQ(log.find(Ask("GET", "/api/match/configuration/").second["match_key"].String()), log.npos);

    Ours()->exitRequested.Raise();
    ASSERT_TRUE(ComesHome());
    EXPECT_EQ(Data<foundation::LastMatchID>(), "");
    EXPECT_FALSE(ServiceLocator::TryFind<NakamaManager>());
    EXPECT_FALSE(ServiceLocator::TryFind<MatchSessionPort>());
}

TEST_F(RelayMatchTest, ATextWithoutEndReachesNobody) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    const int dropped = Ours()->gamePlayStrategy->droppedTexts;
    auto react = [&](const std::string& sticker) {
        const SendReactCommandData data{.ids = {Ours()->playerController.myId, Theirs().playerController.myId},
                                        .react = sticker};
        other->relay->SendMessage_AsMatchState(int(OpCode::SendReact),
                                               EncryptionManager::Get().Encrypt(engine::ToJson(data).Text()));
        test::RunFor(1);
    };
    react(std::string(40'000, 'x'));
    EXPECT_EQ(Ours()->gamePlayStrategy->droppedTexts, dropped) << "the relay has kept it back";
    react("thumb");  // without its opcode
    EXPECT_GT(Ours()->gamePlayStrategy->droppedTexts, dropped) << "while other nonsense is left to the clients";
}

TEST_F(RelayMatchTest, NobodyFillsTheHistoryThatOthersNeedToComeBack) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    const bool weHost = &Host() == Ours();
    GameModel& guest = weHost ? Theirs() : *Ours();
    const auto length = [&] { return Ask("GET", "/practice/relay/").second[0].Get("commands", 0); };
    const int before = length();
    for (int times = 0; times < 500; ++times)
        guest.gamePlayStrategy->SendReact(kLike);
    test::RunFor(20, kFrame);
    EXPECT_LT(length(), before + 50) << "reactions";
    for (int reason = 0; reason < 2000; ++reason) {
        guest.gamePlayStrategy->SendReportGod(guest.playerController.GetMe()->playerData.uuid, reason);
        if (reason % 50 == 0) test::RunFor(5, kFrame);
    }
    EXPECT_GT(length(), before + 900);
    EXPECT_LT(length(), before + 1100) << "what the host passes on";

    const Json endless{{"opCode", int(OpCode::ActivateVoice)}, {"x", Json::List(200, std::string(250, 'x'))}};
    const int full = length();
    for (int times = 0; times < 300; ++times)
        (weHost ? ServiceLocator::Find<NakamaManager>() : *other->relay)
            .SendMessage_AsMatchState(int(OpCode::ActivateVoice), EncryptionManager::Get().Encrypt(endless.Text()));
    test::RunFor(5, kFrame);
    EXPECT_LT(length(), full + 150) << "the host itself";
    test::RunFor(20, kFrame);
    EXPECT_LE(Answered(weHost ? *other->relay : ServiceLocator::Find<NakamaManager>(), "history"), 3);
}

TEST_F(RelayMatchTest, TheHostIsCutAfterEveryKindOfCommandAndTheOtherTakesOver) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    EXPECT_EQ(Ask("POST", MatchPath() + "/finish/", {{"winner_side", 0}}, &Host() == Ours() ? other->token : "").first,
              403);
    std::set<std::pair<int, GameStates>> cutAfter;
    std::set<GameStates> cutIn;
    const auto lastOpCode = [&] {
        return Json::TryParse(Host().gamePlayStrategy->lastReceivedCommand).value_or(Json()).Get("opCode", 0);
    };
    while (Play([&] { return IsOver(Host()) || !cutAfter.contains({lastOpCode(), Host().State()}); }) &&
           !IsOver(Host())) {
        GameModel& old = Host();
        cutAfter.insert({lastOpCode(), old.State()});
        cutIn.insert(old.State());
        SCOPED_TRACE("after opcode " + std::to_string(lastOpCode()));
        bool restored = false;
        const auto listener = Make<engine::Object>();
        old.commandManager->executed.Add(listener.get(), [&](const BasicCommand& command) {
            restored |= command.GetOpCode() == int(OpCode::SendGameData);
        });
        Cut(&old == Ours() ? me : other->id);
        GameModel& next = &old == Ours() ? Theirs() : *Ours();
        ASSERT_TRUE(Play([&] { return next.gamePlayStrategy->AmIHost(); }, 5));
        ASSERT_TRUE(Play([&] { return restored || IsOver(next); }, 60)) << LogEnd();
        EXPECT_FALSE(old.gamePlayStrategy->AmIHost());
    }
    ExpectBothEndAlike();
    using enum GameStates;
    for (GameStates phase : {DaySpeaking, InitialVote, FinalVote, LastMoveSelection, NightActions, DayAnnouncement})
        EXPECT_TRUE(cutIn.contains(phase)) << int(phase);

    if (&Host() != Ours()) Ask("POST", MatchPath() + "/finish/", engine::ToJson(Theirs().matchStatsData), other->token);
    EXPECT_TRUE(Play([&] { return MatchesOf(me) == 1 && MatchesOf(other->id) == 1; }, 20));
}

TEST_F(RelayMatchTest, WhenBothLoseTheNetworkTheMatchGoesOnOnceItIsBack) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    for (GameStates phase : {GameStates::InitialVote, GameStates::NightActions}) {
        ASSERT_TRUE(Play([&] { return Ours()->State() == phase; })) << LogEnd();
        server.network.SetOnline(false);
        test::RunFor(20, kFrame);
        EXPECT_TRUE(ServiceLocator::Find<ui::LoadingOverlay>().IsLoadingOverlayBeingShown());
        server.network.SetOnline(true);
        ASSERT_TRUE(Play([&] { return Ours()->State() != phase; })) << LogEnd();
    }
    ExpectBothEndAlike();
}

TEST_F(RelayMatchTest, AnotherDeviceOfThePlayerTakesTheSeatOnceAndTheFirstIsToldSo) {
    ComeHome(Screen::Shown);
    StartMatch();
    for (auto [method, path] :
         {std::pair("GET", "1/can_join/"), {"POST", "21/join_matchmaking/"}, {"POST", "10/can_create_friendly/"}})
        EXPECT_EQ(Ask(method, std::string("/api/match/type/") + path).second.Get("code", ""), "ALREADY_IN_GAME")
            << path;
    ASSERT_TRUE(ConnectsElsewhere());
    EXPECT_TRUE(Says("بازی روی دستگاه دیگر"));
    EXPECT_EQ(ServiceLocator::Find<PhotonVoiceCoreService>().Client().room, "") << "the other device speaks";
    test::RunFor(30, kFrame);
    EXPECT_EQ(other->relay->connectionStatus, NakamaConnectionStatus::Connected) << "nobody wins it back";
    Picture("plays_elsewhere_hosted");
    Tap("confirm");
    EXPECT_TRUE(Play([&] { return world.ActiveScene() == "Meta"; }, 20));
}

TEST_F(RelayMatchTest, NeitherASearchNorATVPutsOutTheDeviceThatSearchesOrPlays) {
    ComeHome();
    ASSERT_TRUE(ConnectsElsewhere(practice::Tokens(server).Make({me, "phone"}, "access", 24 * 3600)));
    const auto isRefused = [&] {
        foundation::Popups().CloseAllPopups();
        ServiceLocator::Find<lobby::MatchStarter>().Start().Forget();
        return Says("شاید روی دستگاهی دیگر") && other->relay->connectionStatus == NakamaConnectionStatus::Connected;
    };
    other->Search(1).Forget();
    EXPECT_TRUE(isRefused());
    ASSERT_TRUE(Play([&] { return other->agent && Theirs().State() == GameStates::DaySpeaking; }, 120)) << LogEnd();
    EXPECT_TRUE(isRefused());
    const std::string match = "/api/match/" + other->relay->matchmaker->GetCleanedMatchID();
    EXPECT_EQ(Ask("POST", match + "/can_spectate/").first, 403);
    other.reset();
    test::RunFor(1);
    foundation::Popups().CloseAllPopups();
    StartMatch();
}

TEST_F(RelayMatchTest, WhoLosesTheSeatWhileComingBackDoesNotWinItBackEither) {
    ComeHome();
    StartMatch();
    auto& relay = ServiceLocator::Find<NakamaManager>();
    const auto isConnected = [&] { return relay.connectionStatus == NakamaConnectionStatus::Connected; };
    Cut(me);
    ASSERT_TRUE(Play([&] { return !isConnected(); }, 5));
    ASSERT_TRUE(Play(isConnected, 20));
    relay.matchState.Raise(relay::kPlaysElsewhere, "", relay::kFromRelay);  // before the table has answered
    relay.KillTheSession();
    test::RunFor(20, kFrame);
    EXPECT_FALSE(isConnected());
    EXPECT_TRUE(Shows("بازی روی دستگاه دیگر"));
}

TEST_F(RelayMatchTest, AtTheResultAnotherDeviceStopsNobodyFromGoingHome) {
    ComeHome();
    StartMatch();
    ASSERT_TRUE(Play([&] { return IsOver(*Ours()); })) << LogEnd();
    ASSERT_TRUE(ConnectsElsewhere());
    test::RunFor(30, kFrame);
    EXPECT_EQ(other->relay->connectionStatus, NakamaConnectionStatus::Connected) << "nobody wins it back";
    Ours()->exitRequested.Raise();
    EXPECT_TRUE(ComesHome());
}

TEST_F(RelayMatchTest, WhatIsWrittenAfterTheMatchArrivesOrComesBackHoweverLongTheOutage) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    ASSERT_TRUE(Play([&] { return IsOver(*Ours()) && IsOver(Theirs()); })) << LogEnd();
    const auto open = [] {
        auto& chat = *foundation::Popups().OpenPopup<Popup_FriendlyChat>();
        chat.Setup(ChatMode::AfterMatch, 0, {});
        return &chat;
    };
    const auto field = [](Popup_FriendlyChat* chat) { return chat->GetNode().FindBelow<engine::TextInput>(); };
    const auto write = [&](Popup_FriendlyChat* chat, const std::string& text) {
        field(chat)->Set(text);
        chat->SendNewMessage();
    };
    auto* chat = open();
    test::RunFor(1, kFrame);
    server.network.SetOnline(false);
    for (const char* text : {"سلام", "خداحافظ"})
        write(chat, text);
    chat->Close();
    test::RunFor(100, kFrame);
    server.network.SetOnline(true);
    chat = open();
    chat->Close();  // with the first in the input
    test::RunFor(1, kFrame);
    chat = open();
    for (const char* text : {"سلام", "خداحافظ"}) {
        EXPECT_EQ(field(chat)->Text(), text);
        chat->SendNewMessage();
    }
    EXPECT_TRUE(Play([&] { return Shows("سلام"); }, 30)) << "the relay is back";
    EXPECT_TRUE(Play([&] { return Shows("خداحافظ"); }, 5));
    EXPECT_EQ(field(chat)->Text(), "");
}

TEST_F(RelayMatchTest, ALonePlayerWhoRestartsTheGameIsLedBackAndHostsAgain) {
    ComeHome();
    StartMatch();
    ASSERT_TRUE(Play([&] { return Ours()->dayCounter == 2 && Ours()->State() == GameStates::InitialVote; }))
        << LogEnd();
    const auto roles = Ours()->roleCardController.shuffledRoleCards;
    const SeatIds out = Ours()->playerController.spectatorsId;
    Restart();
    LeaveOutTheScreen();
    ASSERT_TRUE(Play([&] { return Ours() && Ours()->dayCounter == 2 && Ours()->gamePlayStrategy->AmIHost(); }, 90))
        << LogEnd();
    EXPECT_EQ(Ours()->roleCardController.shuffledRoleCards, roles);
    EXPECT_EQ(Ours()->playerController.spectatorsId, out);
    EXPECT_TRUE(Play([&] { return MatchesOf(me) == 1; })) << LogEnd();
}

TEST_F(RelayMatchTest, ALoneHostWhoIsCutAgainAndAgainStillEndsTheMatch) {
    ComeHome();
    StartMatch();
    constexpr double kSecondsBetweenCuts = 47;
    for (int cuts = 0; cuts < 200 && !Play([&] { return IsOver(*Ours()); }, kSecondsBetweenCuts); ++cuts)
        Cut(me);
    EXPECT_TRUE(Play([&] { return MatchesOf(me) == 1; }, 30)) << LogEnd();
}

TEST_F(RelayMatchTest, AMatchThatIsGoneIsForgottenAtHome) {
    ComeHome();
    StartMatch();
    server.network.SetOnline(false);
    ASSERT_TRUE(Play([&] { return Shows("ارتباط با میز قطع شد"); }, 100));
    test::RunFor(400, 1);
    server.network.SetOnline(true);
    Restart();
    ASSERT_TRUE(ComesHome());
    EXPECT_EQ(Data<foundation::LastMatchID>(), "");
}

TEST_F(RelayMatchTest, ASpectatorSeesTheMatchOfAnotherAndCannotSpeakInIt) {
    ComeHome();
    AddOtherDevice();
    EncryptionManager::Get().SetKey(Ask("GET", "/api/match/configuration/").second["match_key"].String());
    other->Search(1).Forget();
    ASSERT_TRUE(Play([&] { return other->agent && Theirs().State() == GameStates::InitialVote; })) << LogEnd();
    const std::string match = other->relay->matchmaker->GetCleanedMatchID();
    EXPECT_NE(Ask("GET", "/api/match/tv/most_recent/").second.Text().find(match), std::string::npos);

    ServiceLocator::Find<matchside::HomeSpectatorRoute>().JoinAsSpectator(match + relay::kNodeSuffix).Forget();
    ASSERT_TRUE(Play([&] { return Ours() && !Ours()->playerController.players.empty(); }, 60)) << LogEnd();
    EXPECT_GT(Ours()->playerController.myId, kGodSeat);
    EXPECT_EQ(Theirs().playerController.spectatorCount, 1);
    const int dropped = Theirs().gamePlayStrategy->droppedTexts;
    ServiceLocator::Find<NakamaManager>().SendMessage_AsMatchState(int(OpCode::SendReact), "garbage");
    test::RunFor(0.1);
    EXPECT_EQ(Theirs().gamePlayStrategy->droppedTexts, dropped);
    ExpectBothEndAlike();
}

TEST_F(RelayMatchTest, NobodyHoldsAMatchUpByComingToWatchAgainAndAgain) {
    ComeHome();
    AddOtherDevice();
    other->Search(1).Forget();
    ASSERT_TRUE(Play([&] { return other->agent && Theirs().State() == GameStates::DaySpeaking; })) << LogEnd();
    const auto watcher = Make<NakamaManager>(false);
    watcher->clientSettings = other->relay->clientSettings;
    watcher->HandleNakamaActivityPrequesites(false).Forget();
    ASSERT_TRUE(RunUntil([&] { return watcher->connectionStatus == NakamaConnectionStatus::Connected; }));
    const int joined = Answered(*watcher, "join", {{"id", other->relay->matchmaker->GetMatchID()}});
    EXPECT_GE(joined, 1);
    EXPECT_LE(joined, 15);
    ASSERT_TRUE(Play([&] { return Theirs().State() == GameStates::InitialVote; })) << LogEnd();
}

TEST_F(RelayMatchTest, ASpectatorWatchesAtTheTableAndGoesHome) {
    ComeHome(Screen::Shown);
    AddOtherDevice();
    EncryptionManager::Get().SetKey(Ask("GET", "/api/match/configuration/").second["match_key"].String());
    other->Search(1).Forget();
    ASSERT_TRUE(Play([&] { return other->agent && Theirs().dayCounter == 2; })) << LogEnd();
    const std::string match = other->relay->matchmaker->GetCleanedMatchID() + relay::kNodeSuffix;
    ServiceLocator::Find<matchside::HomeSpectatorRoute>().JoinAsSpectator(match).Forget();
    ASSERT_TRUE(Play([&] { return Ours(); }, 60)) << LogEnd();
    EXPECT_TRUE(Has("SpectatorExitGameButton"));

    ASSERT_TRUE(Play([&] { return Shows("صحبت می‌کند"); }, 200)) << LogEnd();
    test::RunFor(2);
    Picture("hosted_spectator");
    EXPECT_FALSE(Has("موافقم"));
    const auto& emoteButton = world.Root().Named("EmoteOption_1")->At("Button");
    EXPECT_FALSE(emoteButton.Find<engine::Button>()->interactable) << "an emote would be paid and never sent";
    for (RoleList role : Theirs().roleCardController.Deck())
        EXPECT_FALSE(Shows(PresenterUtility::TranslateRoleToPersian(role))) << engine::EnumName(role);

    ASSERT_TRUE(Play([&] { return IsOver(*Ours()); })) << LogEnd();
    test::RunFor(20);
    Picture("hosted_spectator_end");
    Tap("SpectatorExitGameButton");
    Tap("confirm");
    ASSERT_TRUE(ComesHome());
    EXPECT_EQ(MatchesOf(me), 0u);
}

TEST_F(RelayMatchTest, AGameMasterFindsATableAndLeadsItToTheEnd) {
    ComeHome();
    ServiceLocator::Find<lobby::MatchStarter>().ChooseMode().Forget();
    for (const char* choice : {"master", "as_master"}) {
        ASSERT_TRUE(RunUntil([&] { return Has(choice); })) << LogEnd();
        Settle();
        Tap(choice);
    }
    ASSERT_TRUE(Play([&] { return Ours() && Ours()->State() == GameStates::DaySpeaking; }, 120)) << LogEnd();
    EXPECT_TRUE(Ours()->playerController.AmIGod());
    EXPECT_TRUE(Play([&] { return server.store.Get(me, "master_rating").Get("matches", 0) == 1; })) << LogEnd();
}

TEST_F(RelayMatchTest, NoClientSpeaksForTheRelayOrForAnotherPlayer) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    std::vector<std::pair<int, std::string>> heard;
    auto& relay = ServiceLocator::Find<NakamaManager>();
    relay.RegisterChatStateCallback(
        {other.get(), [&](int opCode, const std::string& text) { heard.emplace_back(opCode, text); }});
    relay.matchState.Add(other.get(), [&](int opCode, const std::string& text, int) {
        if (text == "forged") heard.emplace_back(opCode, text);
    });
    relay.SendMessage_AsMatchState(relay::kAskChatHistory, "");
    for (int opCode : {relay::kStartRefused, relay::kPlayerRejoined, relay::kChatMessage, relay::kSendChat, 251, -1})
        other->relay->SendMessage_AsMatchState(opCode, "forged");
    other->relay->SendMessage_AsMatchState(relay::kSendChat, R"({"m": "hi", "sd": {"lg": 99, "ru": "somebody"}})");
    Settle();
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_EQ(heard[0], std::pair(relay::kChatHistory, std::string("{}")));
    EXPECT_EQ(Json::Parse(heard[1].second)["sd"]["ru"], Json(other->relay->Username()));
    EXPECT_EQ(Json::Parse(heard[1].second)["sd"]["lg"], Json(other->relay->MySeat()));

    const auto lost = Result(other->relay->matchmaker->JoinMatchOfID("nowhere"));
    EXPECT_TRUE(lost.mustWipeMatchId);
    const auto stranger = Make<NakamaManager>(false);
    stranger->clientSettings = relay.clientSettings;
    stranger->clientSettings.serverKey = "wrong";
    stranger->HandleNakamaActivityPrequesites(false).Forget();
    Settle(5);
    EXPECT_NE(stranger->connectionStatus, NakamaConnectionStatus::Connected);
}

TEST_F(RelayMatchTest, TheOlderVoiceAdapterComesBackWithItsMicrophoneAfterADrop) {
    ComeHome();
    StartMatch();
    auto& service = ServiceLocator::Find<PhotonVoiceCoreService>();
    const std::string room = relay::WithoutNode(Data<foundation::LastMatchID>());
    server.Change("relay.json", "seconds.speech", 30);
    const auto chat = Make<LegacyPhotonVoiceChat>(&service);
    chat->Initialize();
    EXPECT_TRUE(Result(chat->Join(0, room)));
    EXPECT_TRUE(chat->Id().starts_with(room + "_"));
    EXPECT_FALSE(service.IsMicrophoneOn());
    chat->EnableMicrophone();
    Ask("POST", "/practice/voice/cut/");
    EXPECT_TRUE(RunUntil([&] {
        return log.find("voice chat timeout") != log.npos && service.Client().room == room && service.IsMicrophoneOn();
    }));
}

TEST_F(RelayMatchTest, ATurnThatBeginsBehindAMinimisedWindowIsHeardFromTheReturnOn) {
    ComeHome();
    StartMatch();
    auto& voice = ServiceLocator::Find<PhotonVoiceCoreService>();
    voice.DeactivateUserTalkAbility();
    engine::App::paused.Raise(true);
    voice.ActivateUserTalkAbility();
    EXPECT_FALSE(voice.IsMicrophoneOn());
    engine::App::paused.Raise(false);
    EXPECT_TRUE(voice.IsMicrophoneOn());
}

TEST_F(RelayMatchTest, TheTestPanelJoinsARoomByItsIdAndFindsAMatch) {
    ComeHome();
    SetData<foundation::DesiredMatchTypeName>("simple");
    ASSERT_TRUE(Result(ServiceLocator::Find<lobby::MatchJoinFlowHandlerService>().CheckIfCanUserCanJoinAMatch()));
    devtools::DevelopmentOptionsDefinition::Find("Features.Hosted.RelayDevOptions")
        ->Options()
        .at(0)
        .function.Invoke({});
    Settle(2);
    const std::string room =
        Result(ServiceLocator::Find<NakamaManager>().Call("find_match_with_god_test")).result["id"].String();
    SetData<foundation::LastMatchID>(room);
    Tap("RejoinMatch");
    EXPECT_TRUE(Shows(room));
    Picture("relay_test_panel");
    Tap("FindMatch");
    EXPECT_TRUE(Play([this] { return world.ActiveScene() == "Nakama__TestingGameplay"; }, 60)) << LogEnd();
}

}  // namespace test
