#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "engine/view/widgets.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "hosted/popups/popup_match_result.h"
#include "hosted/ports/voice_chat_service.h"
#include "hosted/rules/session_services.h"
#include "test/hosted/relay/relay_match_test.h"
#include "ui/navigation/pages_holder_and_navigator.h"

// A connection that is lost, or falls silent, when it hurts most.
namespace test {

struct RelayBadMoments : RelayMatchTest {
    void SetAsleep(const std::string& token, bool asleep) { server.network.SetAsleep("Bearer " + token, asleep); }
    /// Its table runs no command any more.
    static void KeepBusy(GameModel& game) {
        for (int times = 0; times < 2; ++times)
            game.commandManager->AddCommand(Make<NullCommand>());
    }
    /// Ends the game and starts it again, with the match's screen.
    void ReturnsToTheResult(std::string token) {
        EXPECT_EQ(MatchesOf(me), 0u);
        const auto coins = server.players.Amount(me, "coin");
        Restart();
        SetAsleep(token, false);
        ASSERT_TRUE(RunUntil([&] { return Has("ContinueToResultPopup"); }, 120)) << LogEnd();
        EXPECT_EQ(MatchesOf(me), 1u);
        Settle(15);
        Tap("ContinueToResultPopup");
        ASSERT_TRUE(RunUntil([&] { return foundation::Popups().GetPopup<Popup_MatchResult>() != nullptr; }))
            << LogEnd();
        Settle(4);
        Picture("hosted_result_after_a_restart");
        const auto earned = server.players.Amount(me, "coin") - coins;
        EXPECT_GT(earned, 0);
        EXPECT_TRUE(Shows("+" + engine::utf8::PersianDigits(std::to_string(earned))));
    }
};

TEST_F(RelayBadMoments, AHostWhoFallsSilentIsRelievedAndComesBackToTheTableAsItIs) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    ASSERT_TRUE(Play([&] { return Host().State() == GameStates::DaySpeaking; }));
    const bool weHost = &Host() == Ours();
    const std::string token = weHost ? Data<foundation::AccessToken>() : other->token;
    GameModel& silent = Host();
    GameModel& next = weHost ? Theirs() : *Ours();

    SetAsleep(token, true);
    auto& relay = weHost ? *other->relay : ServiceLocator::Find<NakamaManager>();
    const auto tapsUntilHost = [&] {
        relay.SendMessage_AsMatchState(int(OpCode::SendReact), "");  // no sign of life from the host
        return next.gamePlayStrategy->AmIHost();
    };
    ASSERT_TRUE(Play(tapsUntilHost, 10)) << LogEnd();
    EXPECT_TRUE(next.playerController.IsOffline(silent.playerController.myId));
    ASSERT_TRUE(Play([&] { return next.State() == GameStates::InitialVote; })) << LogEnd();

    SetAsleep(token, false);
    ASSERT_TRUE(Play([&] { return !next.playerController.IsOffline(silent.playerController.myId); }, 20)) << LogEnd();
    ASSERT_TRUE(Play([&] { return silent.State() == next.State(); }, 20)) << LogEnd();
    EXPECT_FALSE(silent.gamePlayStrategy->AmIHost());
    ExpectBothEndAlike();
}

TEST_F(RelayBadMoments, AConnectionThatIsLostAgainWhileItComesBackComesBackAllTheSame) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    for (int frames = 0; frames < 8; ++frames) {
        Cut(me);
        test::RunFor(frames / 60.0);
        Cut(me);
        test::RunFor(5);
        EXPECT_EQ(ServiceLocator::Find<NakamaManager>().connectionStatus, NakamaConnectionStatus::Connected)
            << frames << " frames later";
    }
}

TEST_F(RelayBadMoments, WhoIsLedBackFromHomeArrivesEvenIfTheConnectionIsLostWithTheAnswer) {
    ComeHome();
    StartMatch();
    Restart();
    LeaveOutTheScreen();
    ASSERT_TRUE(RunUntil([&] { return log.find("[ RejoinPreviousMatch ]") != log.npos; }, 90)) << LogEnd();
    const std::string token = Data<foundation::AccessToken>();
    SetAsleep(token, true);
    test::RunFor(0.2);
    Cut(me);
    SetAsleep(token, false);  // hands over both in one frame
    EXPECT_TRUE(RunUntil([&] { return Ours(); }, 10)) << LogEnd();
}

TEST_F(RelayBadMoments, ASearchWhoseRelayCantBeReachedSaysSo) {
    ComeHome();
    server.Fail("GET /api/match/configuration/", practice::Fault::Parse("503 busy"));
    ServiceLocator::Find<lobby::MatchStarter>().Start().Forget();
    EXPECT_TRUE(Says("سرور در دسترس نیست")) << LogEnd();
    Tap("باشه");
    EXPECT_TRUE(RunUntil([] { return ui::PageStripState::Get().currentPageIndex == int(ui::GamePages::HOME); }));
}

TEST_F(RelayBadMoments, WhoHasNoConnectionAtTheEndComesBackToTheResultAndIsPaid) {
    ComeHome(Screen::Shown);
    AddOtherDevice();
    StartMatch();
    const auto coins = server.players.Amount(me, "coin");
    SetAsleep(Data<foundation::AccessToken>(), true);
    Cut(me);
    ASSERT_TRUE(Play([&] { return IsOver(Theirs()); })) << LogEnd();
    Ask("POST", MatchPath() + "/finish/", engine::ToJson(Theirs().matchStatsData), other->token);
    EXPECT_FALSE(IsOver(*Ours()));
    EXPECT_EQ(server.players.Amount(me, "coin"), coins);
    SetAsleep(Data<foundation::AccessToken>(), false);

    ASSERT_TRUE(Play([&] { return IsOver(*Ours()); }, 30)) << LogEnd();
    EXPECT_EQ(Ours()->IsVavuzWon, Theirs().IsVavuzWon);
    EXPECT_EQ(MatchesOf(me), 1u);
    EXPECT_GT(server.players.Amount(me, "coin"), coins);
    ASSERT_TRUE(RunUntil([&] { return Has("ContinueToResultPopup"); })) << LogEnd();
    Settle(15);
    Tap("ContinueToResultPopup");
    ASSERT_TRUE(RunUntil([&] { return foundation::Popups().GetPopup<Popup_MatchResult>() != nullptr; })) << LogEnd();
    Settle(4);
    Picture("hosted_result_after_a_drop");
    const auto earned = server.players.Amount(me, "coin") - coins;
    EXPECT_TRUE(Shows("+" + engine::utf8::PersianDigits(std::to_string(earned))));
    EXPECT_TRUE(Has("TalkButton"));

    // A text that is written as the connection breaks arrives once it is back, and once only.
    int arrived = 0;
    other->relay->RegisterChatStateCallback({other.get(), [&](int opCode, const std::string& text) {
                                                 arrived += opCode == relay::kChatMessage &&
                                                            text.find("well played") != text.npos;
                                             }});
    Tap("TalkButton");
    Settle(3);
    Cut(me);
    world.Root().Named("InputField")->Find<engine::TextInput>()->Set("well played");
    Tap("SendButton");
    Settle(12);
    EXPECT_EQ(arrived, 1);
    EXPECT_TRUE(Shows("well played"));

    // One that can't be sent for long returns to the input, and isn't sent as well.
    bool isSent = false;
    ServiceLocator::Find<NakamaManager>().RegisterChatStateCallback(
        {other.get(), [&](int, const std::string& text) { isSent |= text.find("good night") != text.npos; }});
    server.network.SetOnline(false);
    auto& input = *world.Root().Named("InputField")->Find<engine::TextInput>();
    input.Set("good night");
    Tap("SendButton");
    Settle(24);
    server.network.SetOnline(true);
    Settle(15);
    EXPECT_EQ(input.Text(), "good night");
    EXPECT_FALSE(isSent);

    // The other one leaves. Nobody plays the match on.
    other->relay->LeaveMatchAsync(other->relay->matchmaker->GetMatchID()).Forget();
    test::RunFor(30);
    EXPECT_TRUE(IsOver(*Ours()));
}

TEST_F(RelayBadMoments, WhoLooksIntoAnotherAppAtTheEndStillReadsWhatWasPaid) {
    ComeHome(Screen::Shown);
    StartMatch();
    const auto coins = server.players.Amount(me, "coin");
    ASSERT_TRUE(Play([&] { return MatchesOf(me) == 1 && Has("ContinueToResultPopup"); })) << LogEnd();
    engine::App::paused.Raise(true);
    engine::App::paused.Raise(false);
    Settle(15);
    Tap("ContinueToResultPopup");
    ASSERT_TRUE(RunUntil([&] { return foundation::Popups().GetPopup<Popup_MatchResult>() != nullptr; })) << LogEnd();
    Settle(4);
    EXPECT_TRUE(Shows("+" + engine::utf8::PersianDigits(std::to_string(server.players.Amount(me, "coin") - coins))));

    Tap("TalkButton");
    Settle(1);
    world.Root().Named("InputField")->Find<engine::TextInput>()->Set("bye");
    Tap("SendButton");
    Settle(0.5);
    foundation::Popups().GetPopup<Popup_MatchResult>()->OnContinueButtonPressed();
    ASSERT_TRUE(ComesHome());
    EXPECT_FALSE(Says(engine::Texts::Get("match_chat.lost")));
}

TEST_F(RelayBadMoments, AResultIsReportedUntilTheServerAnswersByOneCallAtATime) {
    ComeHome();
    StartMatch();
    const std::string report = "POST /api/match/{id}/finish/";
    server.Fail(report, {.status = 503});
    ASSERT_TRUE(Play([&] { return IsOver(*Ours()); })) << LogEnd();
    for (int cuts = 0; cuts < 4; ++cuts) {  // each return would report it, too
        Cut(me);
        test::RunFor(30, kFrame);
    }
    const auto calls = server.Calls(report).size();
    EXPECT_GT(calls, 10u);
    EXPECT_LT(calls, 20u);
    server.Heal(report);
    EXPECT_EQ(MatchesOf(me), 0u);
    EXPECT_EQ(Ask("POST", MatchPath() + "/finish/", {{"winner_side", 0}}).first, 400) << "it names no players";
    EXPECT_TRUE(Play([&] { return MatchesOf(me) == 1; }, 15)) << LogEnd();
}

TEST_F(RelayBadMoments, AResultIsNotReportedForTheNextAccount) {
    ComeHome();
    StartMatch();
    const std::string report = "POST /api/match/{id}/finish/";
    server.Fail(report, {.status = 503});
    ASSERT_TRUE(Play([&] { return server.Calls(report).size() == 3; })) << LogEnd();
    test::RunFor(1, kFrame);
    foundation::EndAccount();
    test::RunFor(60, kFrame);
    EXPECT_EQ(server.Calls(report).size(), 3u);
}

TEST_F(RelayBadMoments, WhoClosesTheGameJustBeforeTheEndComesBackToTheResultAndIsPaid) {
    ComeHome();
    const std::string token = Data<foundation::AccessToken>();
    StartMatch();
    foundation::logReader = [&, read = foundation::logReader](auto level, const std::string& line) {
        read(level, line);
        if (line.ends_with("Sending a message: 38")) engine::Loop::Post([&] { SetAsleep(token, true); });
    };
    ASSERT_TRUE(Play([&] { return log.find("Sending a message: 38") != log.npos; })) << LogEnd();
    test::RunFor(1, kFrame);  // the relay gets the end, but the player doesn't
    EXPECT_FALSE(IsOver(*Ours()));
    Cut(me);
    ReturnsToTheResult(token);
}

TEST_F(RelayBadMoments, WhoClosesTheGameBeforeTheResultIsReportedComesBackToItAndIsPaid) {
    ComeHome();
    StartMatch();
    const std::string report = "POST /api/match/{id}/finish/";
    server.Fail(report, {.status = 503});
    ASSERT_TRUE(Play([&] { return !server.Calls(report).empty(); })) << LogEnd();
    server.Heal(report);
    ReturnsToTheResult(Data<foundation::AccessToken>());
}

TEST_F(RelayBadMoments, AMatchWhoseResultNeverComesGivesItsFeeBack) {
    server.Change("relay.json", "seconds.abandoned", 20);
    ComeHome();
    const auto coins = server.players.Amount(me, "coin");
    StartMatch();
    server.Fail("POST /api/match/{id}/finish/", {.status = 503});
    ASSERT_TRUE(Play([&] { return IsOver(*Ours()); })) << LogEnd();
    EXPECT_LT(server.players.Amount(me, "coin"), coins);
    server.network.SetOnline(false);
    test::RunFor(60, kFrame);
    EXPECT_EQ(server.players.Amount(me, "coin"), coins);
}

TEST_F(RelayBadMoments, WhoComesBackAloneAfterTheEndSeesItAndIsPaid) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    ASSERT_TRUE(Play([&] { return Ours()->dayCounter == 2; })) << LogEnd();
    const std::string token = Data<foundation::AccessToken>();
    SetAsleep(token, true);
    Cut(me);
    ASSERT_TRUE(Play([&] { return IsOver(Theirs()); })) << LogEnd();
    other->relay->LeaveMatchAsync(other->relay->matchmaker->GetMatchID()).Forget();  // before any report
    test::RunFor(5);
    SetAsleep(token, false);
    ASSERT_TRUE(Play([&] { return IsOver(*Ours()); }, 30)) << LogEnd();
    EXPECT_EQ(Ours()->IsVavuzWon, Theirs().IsVavuzWon);
    EXPECT_TRUE(Play([&] { return MatchesOf(me) == 1; }, 30)) << LogEnd();
}

TEST_F(RelayBadMoments, WhoseGameWasClosedAtTheEndIsLedToTheResultOnce) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    const std::string token = Data<foundation::AccessToken>();
    SetAsleep(token, true);
    Cut(me);
    ASSERT_TRUE(Play([&] { return IsOver(Theirs()); })) << LogEnd();
    Ask("POST", MatchPath() + "/finish/", engine::ToJson(Theirs().matchStatsData), other->token);
    Restart();
    SetAsleep(token, false);
    LeaveOutTheScreen();
    ASSERT_TRUE(Play([&] { return Ours() && IsOver(*Ours()); }, 60)) << LogEnd();
    EXPECT_EQ(Ours()->IsVavuzWon, Theirs().IsVavuzWon);
    EXPECT_EQ(MatchesOf(me), 1u);
    Restart();
    EXPECT_TRUE(ComesHome());
}

TEST_F(RelayBadMoments, WhoComesBackInTheOwnTurnIsHeardUnlessTheMicrophoneWasClosed) {
    ComeHome(Screen::Shown);
    StartMatch();
    const auto speaks = [] {
        return ServiceLocator::IsInited() && Ours() && Ours()->Flow().IsSpeaking(Ours()->playerController.myId);
    };
    const auto voice = []() -> IVoiceChatService& { return ServiceLocator::Find<IVoiceChatService>(); };
    const auto isAtTable = [&] { return speaks() && Ours()->gamePlayStrategy->AmIHost(); };
    ASSERT_TRUE(Play(speaks)) << LogEnd();
    test::RunFor(1);
    EXPECT_TRUE(voice().IsMicrophoneOn());
    Restart();
    ASSERT_TRUE(RunUntil(isAtTable, 40)) << LogEnd();
    test::RunFor(1);
    EXPECT_TRUE(voice().IsMicrophoneOn()) << "after a restart";

    ServiceLocator::Find<MicrophoneManager>().ChangeState();
    ASSERT_FALSE(voice().IsMicrophoneOn());
    Cut(me);
    ASSERT_TRUE(RunUntil([&] { return !isAtTable(); }, 5));
    ASSERT_TRUE(RunUntil(isAtTable, 10)) << LogEnd();
    test::RunFor(1);
    EXPECT_FALSE(voice().IsMicrophoneOn()) << "after a lost connection";
    Restart();
    ASSERT_TRUE(RunUntil(isAtTable, 40)) << LogEnd();
    test::RunFor(1);
    EXPECT_FALSE(voice().IsMicrophoneOn()) << "after a restart";
}

TEST_F(RelayBadMoments, PracticePlayersJoinARequestToCancelOnlyAgainstWhoHasLeft) {
    server.Change("configuration.json", "json_config.cancel_match_config.config.threshold", 2);
    ComeHome();
    const auto coins = server.players.Amount(me, "coin");
    AddOtherDevice();
    StartMatch();
    EXPECT_LT(server.players.Amount(me, "coin"), coins);
    ASSERT_TRUE(Play([&] { return Ours()->dayCounter == 2; })) << LogEnd();
    const auto ask = [&](int accused) {
        Ours()->gamePlayStrategy->SendCancelMatchReport({Ours()->playerController.myId, {{1, {{accused, 1}}}}});
        test::RunFor(10, kFrame);
    };
    const int theirSeat = Theirs().playerController.myId;
    for (int seat = 0; seat < 10; ++seat)
        ask(seat);
    EXPECT_EQ(Ours()->playerController.cancelMatchReportsData.size(), 1u);

    SetAsleep(other->token, true);
    Cut(other->id);
    ASSERT_TRUE(Play([&] { return Ours()->gamePlayStrategy->AmIHost(); }, 20));
    for (int times = 0; times < 10 && !IsOver(*Ours()); ++times)  // who is about to join may be held up by a new phase
        ask(theirSeat);
    ASSERT_TRUE(Play([&] { return IsOver(*Ours()); }, 60)) << LogEnd();
    EXPECT_EQ(Ours()->IsVavuzWon, -1);
    EXPECT_TRUE(Play([&] { return server.players.Amount(me, "coin") == coins; }, 20)) << "the entry fee is back";
}

TEST_F(RelayBadMoments, WhoIsJustComingBackAtTheEndSeesIt) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    if (&Host() == Ours()) {
        Cut(me);
        ASSERT_TRUE(Play([&] { return Theirs().gamePlayStrategy->AmIHost(); }, 10));
        test::RunFor(10);
    }
    // Their table is busy, so ours waits for the snapshot until the match ends.
    ASSERT_TRUE(Play([&] { return Theirs().dayCounter == 2; })) << LogEnd();
    Cut(me);
    ASSERT_TRUE(Play([&] { return Theirs().playerController.IsOffline(Ours()->playerController.myId); }, 5));
    KeepBusy(Theirs());
    test::RunFor(8, kFrame);
    const FinishGameCommandData end{.isVavuzWon = 1, .matchStatsData = Theirs().matchStatsData};
    other->relay->SendMessage_AsMatchState(int(OpCode::FinishGame),
                                           EncryptionManager::Get().Encrypt(Theirs().Build(end)->ToString()));
    ASSERT_TRUE(Play([&] { return IsOver(*Ours()); }, 20)) << LogEnd();
    EXPECT_EQ(Ours()->IsVavuzWon, 1);
    EXPECT_FALSE(Shows("relay.gone"));
}

TEST_F(RelayBadMoments, WhoseTableIsGoneAsksForNoMoreVoicePasses) {
    server.Change("relay.json", "seconds.abandoned", 20);
    ComeHome();
    StartMatch();
    const auto coins = server.players.Amount(me, "coin");
    const std::string token = Data<foundation::AccessToken>();
    SetAsleep(token, true);
    Cut(me);
    test::RunFor(60, kFrame);
    SetAsleep(token, false);
    ASSERT_TRUE(RunUntil([&] { return Shows("این میز دیگر برقرار نیست"); }, 60)) << LogEnd();
    EXPECT_EQ(server.players.Amount(me, "coin"), coins) << "who abandons a match gets no fee back";
    const auto passes = [&] { return server.Calls("POST /api/match/voice/pass/").size(); };
    const auto before = passes();
    test::RunFor(20, kFrame);
    EXPECT_EQ(passes(), before);
}

TEST_F(RelayBadMoments, WhoIsOutAndLeavesATableOfPracticePlayersIsPaid) {
    ComeHome();
    StartMatch();
    const int seat = Ours()->playerController.myId;
    ASSERT_TRUE(Play([&] { return IsOver(*Ours()) || !Ours()->playerController.IsAlive(seat); })) << LogEnd();
    ASSERT_FALSE(IsOver(*Ours())) << "the player was never out";
    const auto coins = server.players.Amount(me, "coin");
    auto& relay = ServiceLocator::Find<NakamaManager>();
    relay.LeaveMatchAsync(relay.matchmaker->GetMatchID()).Forget();
    EXPECT_TRUE(RunUntil([&] { return server.players.Amount(me, "coin") > coins; }, 60));
}

TEST_F(RelayBadMoments, WhoWaitsForASnapshotLeadsWhenTheHostIsGone) {
    ComeHome();
    AddOtherDevice();
    StartMatch();
    const bool weHost = &Host() == Ours();
    GameModel& back = weHost ? Theirs() : *Ours();
    const std::int64_t host = weHost ? me : other->id;
    KeepBusy(Host());  // its snapshot never comes
    Cut(weHost ? other->id : me);
    test::RunFor(5, kFrame);
    SetAsleep(weHost ? Data<foundation::AccessToken>() : other->token, true);
    Cut(host);
    ASSERT_TRUE(Play([&] { return back.gamePlayStrategy->AmIHost(); }, 20)) << LogEnd();
    EXPECT_TRUE(Play([&] { return IsOver(back); })) << LogEnd();
}

/// Between the relay's news of a match and the moment when its table stands.
struct JustFoundMatch : RelayMatchTest {
    void SetUp() override {
        ComeHome();
        coins = server.players.Amount(me, "coin");
        ServiceLocator::Find<lobby::MatchStarter>().Start().Forget();
        ASSERT_TRUE(Says("در انتظار بقیه")) << LogEnd();
    }
    void Find() {
        ASSERT_TRUE(Play([&] { return Shows("بازی پیدا شد!"); }, 60)) << LogEnd();
    }
    void LoseNetworkForASecond() {
        server.network.SetOnline(false);
        test::RunFor(1, kFrame);
        server.network.SetOnline(true);
    }
    void ExpectToPlayIt() {
        ASSERT_TRUE(Play([&] { return Ours() && Ours()->State() == GameStates::DaySpeaking; }, 120)) << LogEnd();
        EXPECT_EQ(server.players.Amount(me, "coin"), coins - 10) << "one fee";
    }
    std::int64_t coins = 0;
};

TEST_F(JustFoundMatch, OutlivesASecondWithoutNetwork) {
    Find();
    LoseNetworkForASecond();
    ExpectToPlayIt();
}

TEST_F(JustFoundMatch, SaysAtTheTableThatItConnectsAgain) {
    Find();
    server.network.SetOnline(false);
    ASSERT_TRUE(Play([&] { return Ours() != nullptr; }, 60)) << LogEnd();
    Settle(10);
    EXPECT_TRUE(Shows("دوباره وصل می‌شویم"));
    server.network.SetOnline(true);
    ExpectToPlayIt();
    EXPECT_FALSE(Shows("دوباره وصل می‌شویم"));
}

TEST_F(JustFoundMatch, OutlivesALookAtAnotherApp) {
    Find();
    engine::App::paused.Raise(true);
    test::RunFor(1, kFrame);
    engine::App::paused.Raise(false);
    ExpectToPlayIt();
}

TEST_F(JustFoundMatch, OutlivesTheQuestionWhetherToLeaveTheQueue) {
    PressBack();
    Find();
    Tap("تأیید");
    ExpectToPlayIt();
}

TEST_F(JustFoundMatch, OutlivesTheEndOfTheGame) {
    Find();
    for (bool atTheTable : {false, true}) {
        if (atTheTable) ASSERT_TRUE(Play([&] { return Ours() != nullptr; }, 60)) << LogEnd();
        Restart();
        LeaveOutTheScreen();
    }
    ExpectToPlayIt();
}

TEST_F(JustFoundMatch, IsNotGivenUpForASearchWhileNobodyKnowsWhetherItRuns) {
    Find();
    server.Fail("POST /api/match/{id}/re_join/", {.status = 503});
    Restart();
    LeaveOutTheScreen();
    ASSERT_TRUE(ComesHome());
    Settle(3);
    foundation::Popups().CloseAllPopups();
    Tap("Start");
    EXPECT_TRUE(Says("سرور پاسخ نمی‌دهد")) << "nobody knows yet whether the match runs";
    foundation::Popups().CloseAllPopups();
    server.Heal();
    Tap("Start");
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << LogEnd();
    Tap("برمی‌گردم");
    ExpectToPlayIt();
}

TEST_F(JustFoundMatch, HoldsUpNoSearchForeverWhenTheServerNeverTells) {
    Find();
    server.Fail("POST /api/match/{id}/re_join/", {.status = 404});
    Restart();
    LeaveOutTheScreen();
    ASSERT_TRUE(ComesHome());
    Settle(3);
    foundation::Popups().CloseAllPopups();
    Tap("Start");
    ASSERT_TRUE(Says("سرور پاسخ نمی‌دهد")) << LogEnd();
    foundation::Popups().CloseAllPopups();
    epoch += 3600 * 1000;
    SetData<foundation::AgeClassificationCode>(2);
    Tap("Start");
    EXPECT_TRUE(RunUntil([] { return ui::PageStripState::Get().currentPageIndex != int(ui::GamePages::HOME); }))
        << LogEnd();
}

}  // namespace test
