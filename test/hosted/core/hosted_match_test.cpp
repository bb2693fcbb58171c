#include "test/hosted/core/hosted_match_test.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "hosted/scene/game_play_manager.h"

namespace test {

namespace {

void ExpectRightfulWinner(const MatchStatsData& stats) {
    int vavuz = 0, city = 0;
    for (auto& player : stats.players)
        (IsVavuz(player.role) ? vavuz : city) += player.is_alive;
    EXPECT_EQ(stats.match_status, "finished");
    if (stats.winner_side == 1)
        EXPECT_GE(vavuz, city);
    else
        EXPECT_EQ(vavuz, 0);
}

std::string Repeated(const std::string& text, int times) {
    std::string all;
    for (; times > 0; --times)
        all += text;
    return all;
}

/// Picks any seat at once, also where a bot would hold back.
struct RecklessPort : AICommonPort {
    using AICommonPort::AICommonPort;
    void WaitForSelectPlayer(const Selection& selection, Answer<int> answer) override {
        StartTimer(selection.time, selection.state, kNobody, {});
        answer(foundation::Utility::SelectRandomFromList(selection.availablePlayers));
    }
};

}  // namespace

TEST_F(HostedMatchTest, SeededOfflineMatchesUseEveryRoleAndCardAndAllSeatsAgree) {
    std::set<OpCode> opCodes;
    std::set<LastMove> cards;
    std::set<RoleList> actors;
    std::set<int> winners;
    onCommand = [&](GameModel& game, const BasicCommand& command) {
        opCodes.insert(OpCode(command.GetOpCode()));
        cards.insert(game.playerController.lastMoveModel.selectedLastMove);
        for (auto& action : game.playerController.nightActions)
            actors.insert(action.role);
        if (auto* guess = dynamic_cast<const AnnounceBeautifulMindCommand*>(&command))
            EXPECT_THAT(game.roleCardController.Deck(), testing::Contains(guess->data.beautifulMindData.Item2));
    };
    for (int seed = 1; seed <= 20; ++seed) {
        SCOPED_TRACE(seed);
        engine::Chance().seed(unsigned(seed));
        states.clear();
        results.clear();
        MatchSetup setup = OfflineMatchSetup(seed <= 6 ? seed + 3 : 10);
        if (seed % 7 == 0) setup.scenario = Scenario::Simple;
        auto table = engine::Make<MultipleAgentGameplayController>(setup);
        for (auto& agent : table->GetAllAgents())
            Watch(*agent);
        table->GetAgent(0).SetBot(std::uint64_t(seed));
        std::vector<engine::Own<RecklessPort>> reckless;
        for (auto& agent : table->GetAllAgents()) {
            if (seed <= 10) break;
            auto* port = reckless.emplace_back(engine::Make<RecklessPort>(agent->GetGame(), engine::Chance()())).get();
            agent->SetPorts({port, port, port});
        }
        table->GetAgent(0).SetReadyToExecute();
        table->GetAgent(0).GetGame().StartGame();

        ASSERT_TRUE(PlayUntil([&] { return table->IsGameFinished(); }));
        PlayFor(60);
        ASSERT_EQ(results.size(), 1u);
        ExpectRightfulWinner(results[0]);
        winners.insert(results[0].winner_side);
        for (auto& agent : table->GetAllAgents()) {
            EXPECT_EQ(agent->GetGame().IsVavuzWon, results[0].winner_side);
            EXPECT_EQ(agent->GetStrategy().droppedTexts, 0);
        }
    }
    for (int code = 0; code <= int(OpCode::AnnounceHandshakeResult); ++code)
        EXPECT_TRUE(code == 11 || OpCode(code) == OpCode::MessageCommand || opCodes.contains(OpCode(code))) << code;
    EXPECT_EQ(cards.size(), 7u);  // the six, and none
    using enum RoleList;
    EXPECT_THAT(actors, testing::IsSupersetOf(
                            {Godfather, DrLecter, Doctor, Detective, Professional, Psychiatrist, DieHard, TempVavuz}));
    EXPECT_EQ(winners, (std::set{0, 1}));
}

TEST_F(HostedMatchTest, SlowScreensAndARelayThatRepeatsItselfLoseNothing) {
    SitDown(21, 7);
    copies = 2;
    ports[0]->seconds = 1;
    ports[3]->seconds = 9;  // longer than a vote
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(results.size(), 1u);
    EXPECT_EQ(Game(3).commandManager->HistoryCount(), int(history.size()));
}

TEST_F(HostedMatchTest, TheHostIsCutAfterEachKindOfCommandAndComesBack) {
    std::set<OpCode> cutAfter;
    bool cutNow = false, mayCut = true;
    onCommand = [&](GameModel&, const BasicCommand& command) {
        if (mayCut && !cutNow) cutNow = cutAfter.insert(OpCode(command.GetOpCode())).second;
    };
    for (int seed = 31; seed <= 38; ++seed) {
        SCOPED_TRACE(seed);
        SitDown(seed, 7);
        while (PlayUntil([&] { return cutNow || !results.empty(); }) && cutNow) {
            const int gone = host;
            mayCut = cutNow = false;
            Cut(gone);
            PlayFor(seed % 2 ? 2 : 9);  // before or after the other has taken over
            JoinLate(gone);
            ASSERT_TRUE(PlayUntil([&] { return !Game(gone).playerController.players.empty(); }, 60));
            mayCut = true;
        }
        ASSERT_TRUE(PlayToTheEnd());
        ExpectRightfulWinner(results[0]);
    }
    EXPECT_GE(cutAfter.size(), 30u);
}

TEST_F(HostedMatchTest, SeatsDropOutAtRandomWhileScreensLagAndTheGameMasterActs) {
    for (int seed = 100; seed < 107; ++seed) {
        SCOPED_TRACE(seed);
        const int players = 4 + seed % 7;
        const bool withGod = seed % 3 == 0;
        SitDown(seed, players, withGod);
        auto below = [](int limit) { return int(foundation::Utility::GetRandomIndex(std::size_t(limit))); };
        for (auto& [seat, port] : ports)
            port->seconds = below(6);
        while (!PlayUntil([&] { return !results.empty(); }, below(60))) {
            ASSERT_LT(loop.real.now, (seed - 99) * kLongestMatch);
            if (withGod) Strategy(kGodSeat).HandleSendingGodAction(GodAction(below(8)), below(players));
            PlayFor(below(2));
            const int gone = below(2) ? host : below(players);
            Cut(gone);
            PlayFor(below(20));
            JoinLate(gone);
            ASSERT_TRUE(PlayUntil([&] { return !Game(gone).playerController.players.empty(); }, 100));
        }
        ASSERT_TRUE(PlayToTheEnd());
    }
}

TEST_F(HostedMatchTest, ANewHostLetsTheSpeechRunOutAndSkipsWhoIsAway) {
    SitDown(1);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    ASSERT_EQ(Game(1).Flow().currentSpeakerId, 0);
    Cut(0);
    Cut(1);
    PlayFor(49);
    EXPECT_EQ(Game(2).Flow().currentSpeakerId, 0);
    PlayFor(5);
    EXPECT_EQ(Game(2).Flow().currentSpeakerId, 2);

    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_TRUE(results[0].players[0].is_offline);
    EXPECT_FALSE(results[0].players[0].is_alive);
    EXPECT_FALSE(results[0].players[1].is_alive);
}

TEST_F(HostedMatchTest, WhatAHostTookWithHimReachesTheNextOneOnce) {
    SitDown(1, 10, true);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    int flown = 0;
    onCommand = [&](GameModel&, const BasicCommand& command) {
        if (OpCode(command.GetOpCode()) == OpCode::AnnounceSendEmote) ++flown;
    };
    Strategy(5).SendEmote(5, 2, "egg");
    Strategy(5).SendGodScore(3);
    Strategy(5).SendReportGod(setup.players[5].uuid, 1);
    Cut(0);
    PlayFor(3);
    EXPECT_EQ(flown, 1);
    Cut(1);
    PlayFor(3);
    EXPECT_EQ(flown, 1) << "it has been seen";
    EXPECT_EQ(Players().godScores, (std::map<int, int>{{5, 3}}));
    EXPECT_EQ(Players().godReports.size(), 1u);
}

TEST_F(HostedMatchTest, ANewHostGetsNothingAgainThatWaitsForABusyScreen) {
    SitDown(1, 10, true);
    ports[5]->seconds = 9;
    ASSERT_TRUE(PlayUntil([&] { return Game(5).State() == GameStates::InitialVote; }));
    Strategy(5).SendReportGod(setup.players[5].uuid, 1);
    PlayFor(2);
    Cut(0);
    PlayFor(20);
    EXPECT_EQ(Players().godReports.size(), 1u);
}

TEST_F(HostedMatchTest, AReportCountsOnceHoweverQuicklyHostsChange) {
    for (int seed : {9, 13, 46, 47}) {  // where the answer waits behind what a slow screen isn't ready for
        SitDown(seed, 10, true);
        ports[5]->seconds = 3 + seed % 7;
        PlayFor(20 + 13 * seed);
        Strategy(5).SendReportGod(setup.players[5].uuid, 1);
        PlayFor(seed % 4);
        for (int gone : {0, 1, 2}) {
            Cut(gone);
            PlayFor((seed + gone) % 3);
        }
        PlayFor(20);
        EXPECT_EQ(Players().godReports.size(), 1u) << seed;
    }
}

TEST_F(HostedMatchTest, AnEmoteWhoseFlightItsSenderMissedFliesOnce) {
    SitDown(1);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    int flown = 0;
    onCommand = [&](GameModel&, const BasicCommand& command) {
        if (OpCode(command.GetOpCode()) == OpCode::AnnounceSendEmote) ++flown;
    };
    Strategy(5).SendEmote(5, 2, "egg");
    auto sender = agents.extract(5);  // without a connection
    PlayFor(2);
    EXPECT_EQ(flown, 1);
    auto& link = sender.mapped()->GetTransferer();
    agents.insert(std::move(sender));
    for (int leader : {kNobody, host})
        link.SetHost(leader);
    agents.erase(5);  // its table is behind the others'
    PlayFor(2);
    EXPECT_EQ(flown, 1);
}

TEST_F(HostedMatchTest, WhoRestartsMayThrowTheSameEmoteAgain) {
    SitDown(1);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    int flown = 0;
    onCommand = [&](GameModel&, const BasicCommand& command) {
        if (OpCode(command.GetOpCode()) == OpCode::AnnounceSendEmote) ++flown;
    };
    const auto throwOne = [&] {
        Strategy(3).SendEmote(3, 2, "egg");
        PlayFor(2);
    };
    throwOne();
    Cut(3);
    firstNumber = 3000;  // the fourth seat's numbers begin anew
    JoinLate(3);
    ASSERT_TRUE(PlayUntil([&] { return !Game(3).playerController.players.empty(); }, 20));
    throwOne();
    EXPECT_EQ(flown, 2);
}

TEST_F(HostedMatchTest, AHostWhoComesBackGoesOnFromTheRelaysHistory) {
    for (OpCode wait : {OpCode::ActivateVoice, OpCode::WaitForMayorAction, OpCode::WaitForNightActions}) {
        SitDown(8);
        ASSERT_TRUE(PlayUntilWait(wait));
        PlayFor(3);
        agents.erase(0);
        PlayFor(20);
        Join(0).GetStrategy().RestoreFromHistory(history);
        PlayFor(1);
        EXPECT_EQ(SharedState(Game(0)), SharedState(Game(1)));
        ASSERT_TRUE(PlayToTheEnd());
    }
}

TEST_F(HostedMatchTest, WhoComesBackAsSomebodyReactsCanLeadOn) {
    SitDown(8);
    ASSERT_TRUE(PlayUntilWait(OpCode::WaitForInitialVote));
    auto cutOff = agents.extract(1);
    ASSERT_TRUE(PlayUntilWait(OpCode::WaitForNightActions));
    agents.insert(std::move(cutOff));
    agents.at(0)->GetTransferer().playerRejoined.Raise(1);
    agents.at(0)->GetTransferer().rejoinedPlayerNeedsData.Raise(1);
    Strategy(5).SendReact("0");  // right behind the snapshot
    PlayFor(2);
    Cut(0);
    EXPECT_TRUE(PlayToTheEnd()) << "nobody goes on with the night";
}

TEST_F(HostedMatchTest, WhoComesBackWhileAnotherRestoresTheTableIsThere) {
    SitDown(8);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    auto& link = agents.at(0)->GetTransferer();
    for (int seat : {1, 2})
        link.playerLeft.Raise(seat);
    Strategy(0).RestoreFromHistory(history);
    link.playerRejoined.Raise(1);  // before the restored table stands
    PlayFor(1);
    EXPECT_EQ(Game(0).playerController.offlinesId, SeatIds{2});

    JoinLate(3);  // its relay says that only seat 5 is away
    agents.at(3)->GetTransferer().playerLeft.Raise(5);
    PlayFor(2);
    EXPECT_EQ(Game(3).playerController.offlinesId, SeatIds{5});
}

TEST_F(HostedMatchTest, ASpeakerWhoComesBackStillSeesWhoAsksForAChallenge) {
    SitDown(2);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    ASSERT_EQ(Game(0).Flow().currentSpeakerId, 0);
    ports[0]->answersChallenges = false;
    Strategy(5).RequestChallenge(5, 0);
    PlayFor(1);
    EXPECT_EQ(ports[0]->challenges, SeatIds{5});
    Cut(0);
    JoinLate(0);
    ASSERT_TRUE(PlayUntil([&] { return !Game(0).playerController.players.empty(); }, 30));
    EXPECT_EQ(ports[0]->challenges, SeatIds{5});
}

TEST_F(HostedMatchTest, ASpectatorGetsTheSnapshotAndFollowsToTheEnd) {
    SitDown(2, 6);
    ASSERT_TRUE(PlayUntilWait(OpCode::WaitForInitialVote));
    PlayFor(2);
    JoinLate(11);
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(SharedState(Game(11)), SharedState(Game(0)));
}

TEST_F(HostedMatchTest, ASnapshotThatComesAfterTheEndTakesNothingBack) {
    SitDown(2, 6);
    ASSERT_TRUE(PlayUntilWait(OpCode::WaitForNightActions));
    const GameData late = Game(0).GetGameData();
    ASSERT_TRUE(PlayToTheEnd());
    Game(3).commandManager->AddCommand(Game(3).Build(SendGameDataCommandData{.gameData = late, .rejoinedUserId = 3}));
    PlayFor(1);
    EXPECT_EQ(Game(3).State(), GameStates::Finish);
}

TEST_F(HostedMatchTest, BadTextsAreDroppedAndTheMatchGoesOn) {
    SitDown(3, 6);
    ASSERT_TRUE(PlayUntilWait(OpCode::WaitForInitialVote));
    auto sealed = [](const std::string& text) { return EncryptionManager::Get().Encrypt(text); };
    auto message = [&](int kind, const std::string& payload) {
        return sealed(Json{{"opCode", 30}, {"dayNumber", 1}, {"messageOpcode", kind}, {"message", payload}}.Text());
    };
    const std::vector<std::tuple<const char*, int, std::string>> texts{
        {"no Base64", 0, "%%%"},
        {"not enciphered", 0, R"({"opCode":38})"},
        {"another key", 0, engine::Make<EncryptionManager>()->Encrypt(R"({"opCode":38})")},
        {"no JSON", 0, sealed("{")},
        {"no opcode", 0, sealed("[]")},
        {"unknown opcode", 0, sealed(R"({"opCode":11})")},
        {"a huge opcode", 0, sealed(R"({"opCode":4294967334})")},
        {"a field of another kind", 0, sealed(R"({"opCode":4,"bv":"x"})")},
        {"a voter beyond the table", 0,
         sealed(R"({"opCode":5,"voteOfPlayerToPlayer":{"Item1":1,"Item2":6,"Item3":0}})")},
        {"a negative seat", 0, sealed(R"({"opCode":35,"a":-7})")},
        {"another phase", 0, sealed(R"({"opCode":22})")},
        {"a replay", 0, history.back()},
        {"the same candidate again", 0, sealed(R"({"opCode":4,"dayNumber":1,"bv":0})")},
        {"the end, from a guest", 2, sealed(R"({"opCode":38,"isVavuzWon":1})")},
        {"a vote's command, from a guest", 2,
         sealed(R"({"opCode":5,"voteOfPlayerToPlayer":{"Item1":1,"Item2":2,"Item3":0}})")},
        {"a vote for another seat", 2, message(18, R"({"Item1":1,"Item2":3,"Item3":0})")},
        {"a spectator's vote", 11, message(18, R"({"Item1":1,"Item2":11,"Item3":0})")},
        {"a payload of another form", 2, message(18, "7")},
        {"a night choice by day", 2, message(0, R"({"s":2,"selectedId":1})")},
        {"a list without end", 0, sealed(R"({"opCode":6,"dp":[0)" + Repeated(",0", 40) + "]}")},
        {"a sticker's name without end", 2,
         sealed(R"({"opCode":83,"nd":{"Item1":0,"Item2":2},"r":")" + std::string(300, 'x') + R"("})")},
        {"a react for another seat", 2, sealed(R"({"opCode":83,"nd":{"Item1":0,"Item2":3},"r":"0"})")},
    };
    for (auto& [what, from, text] : texts) {
        const int dropped = Strategy(0).droppedTexts;
        agents[0]->GetTransferer().OnTransfererRecieveMatchState(0, text, from);
        EXPECT_EQ(Strategy(0).droppedTexts, dropped + 1) << what;
        EXPECT_EQ(Game(0).commandManager->CommandsCount(), 0) << what;
    }
    EXPECT_TRUE(PlayToTheEnd());
}

TEST_F(HostedMatchTest, TheAccusedHaveNoVote) {
    SitDown(3);
    ASSERT_TRUE(PlayUntilWait(OpCode::WaitForFinalVote));
    const int accused = Players().inDefensePlayerIds.at(0);
    Game(accused).myRole->CreateMessageCommand(IntPair{accused, accused}, MessageOpcodes::FinalVote,
                                               OpCode::UpdateFinalVotes);
    PlayFor(1);
    EXPECT_FALSE(Contains(Game(0).finalVotes[accused], accused));
}

TEST_F(HostedMatchTest, TheHostRefusesNightChoicesThatTheRulesForbid) {
    SitDown(4);
    ASSERT_TRUE(PlayUntilWait(OpCode::WaitForNightActions));
    const int shooter = match::rules::Shooter(Game(0).gameLogicController.Seats());
    const int citizen = Game(0).gameLogicController.NightChoices(shooter).back().targets[0];
    auto choose = [&](int seat, MessageOpcodes kind, int target) {
        Game(seat).myRole->CreateMessageCommand(RoleActionsData{seat, RoleList::Godfather, target}, kind);
    };
    choose(citizen, MessageOpcodes::VavuzTarget, citizen);
    choose(shooter, MessageOpcodes::VavuzTarget, shooter);
    choose(shooter, MessageOpcodes::VavuzTarget, 40);
    choose(shooter, MessageOpcodes::DoctorHeal, citizen);
    choose(shooter, MessageOpcodes::VavuzTarget, citizen);  // allowed
    PlayFor(1);
    ASSERT_EQ(Players().nightActions.size(), 1u);
    EXPECT_EQ(Game(0).gameLogicController.Orders().vavuzShot, citizen);
}

TEST_F(HostedMatchTest, TheGameMasterActsWithinHisLimitsAndIsRated) {
    using Notice = IScreenPort::Notice;
    SitDown(5, 10, true);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    auto act = [&](GodAction action, int target, int from = kGodSeat) {
        Strategy(from).HandleSendingGodAction(action, target);
        PlayFor(1);
    };
    auto waitForNextTurn = [&] {  // between two turns no action is taken
        const int speaker = Game(0).Flow().currentSpeakerId;
        ASSERT_TRUE(PlayUntil([&] { return Game(0).Flow().currentSpeakerId != speaker; }));
    };
    act(GodAction::InstantKick, 4, 3);  // not the game master
    act(GodAction::PublicWarning, 8);
    EXPECT_EQ(ports[8]->notices, std::vector{Notice::WarningPrivate});
    EXPECT_EQ(ports[4]->notices, std::vector{Notice::WarningPublic});
    EXPECT_TRUE(ports[kGodSeat]->notices.empty());

    const int speaker = Game(0).Flow().currentSpeakerId;
    act(GodAction::MutePlayer, speaker == 5 ? 6 : 5);  // isn't speaking
    act(GodAction::MutePlayer, speaker);
    EXPECT_EQ(ports[speaker]->notices.back(), Notice::Silent);
    EXPECT_EQ(ports[speaker == 5 ? 6 : 5]->notices, std::vector{Notice::WarningPublic});

    waitForNextTurn();
    act(GodAction::EndOfNightKick, 9);
    act(GodAction::EndOfNightKick, 8);
    EXPECT_FALSE(Strategy(kGodSeat).CanGodUseKickAbility());
    waitForNextTurn();
    act(GodAction::InstantKick, 7);  // one too many
    act(GodAction::InstantKick, 8);  // in place of the night's
    waitForNextTurn();
    act(GodAction::VotePermission, 6);
    EXPECT_EQ(Players().spectatorsId, SeatIds{8});
    EXPECT_EQ(Players().godKickPlayerIds, SeatIds{9});
    EXPECT_FALSE(Players().HasVote(6));

    act(GodAction::SpeakPermission, kNobody);
    EXPECT_TRUE(PlayUntil([&] { return Game(0).Flow().currentSpeakerId == kGodSeat; }, 45));
    Strategy(2).SendGodScore(3);
    Strategy(2).SendReportGod(setup.players[2].uuid, 1);
    Strategy(2).SendReportGod(setup.players[3].uuid, 1);  // in another's name
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_FALSE(results[0].players[9].is_alive);
    ASSERT_TRUE(results[0].god);
    EXPECT_EQ(results[0].god->scores, (std::map<int, int>{{2, 3}}));
    EXPECT_EQ(results[0].god->reports.size(), 1u);
}

TEST_F(HostedMatchTest, NoGuestMakesTheSnapshotOrTheEndTooLongToBeTaken) {
    SitDown(5, 10, true);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    for (int seat : {3, 4}) {
        CancelMatchReportData vote{.reporter = seat};
        for (int reason = 0; reason < 40; ++reason)
            vote.reports[reason] = std::vector<matchside::ReportedPlayer>(30, {5, 105});
        Strategy(seat).SendCancelMatchReport(vote);
        for (int reason = 0; reason < 200; ++reason)
            Strategy(seat).SendReportGod(setup.players[std::size_t(seat)].uuid, reason);
    }
    PlayFor(30);
    Cut(7);
    PlayFor(2);
    JoinLate(7);
    EXPECT_TRUE(PlayUntil([&] { return !Game(7).playerController.players.empty(); }, 60));
    EXPECT_TRUE(PlayToTheEnd());
}

TEST_F(HostedMatchTest, ASeatThatSendsWithoutEndHoldsNobodyUp) {
    SitDown(5);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    std::map<OpCode, int> ran;
    Game(0).commandManager->executed.Add(&loop,
                                         [&](const BasicCommand& command) { ++ran[OpCode(command.GetOpCode())]; });
    for (int times = 0; times < 50; ++times) {
        Strategy(3).SendCancelMatchReport({3, {{times, {{5, 105}}}}});
        PlayFor(1);
    }
    EXPECT_EQ(ran[OpCode::UpdateCancelMatch], 3);
    for (int times = 0; times < 2000; ++times)
        Strategy(3).SendReact(kLike);
    PlayFor(9);
    EXPECT_GT(ran[OpCode::SendReact], 20);
    EXPECT_LT(ran[OpCode::SendReact], 200);

    SitDown(5);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    int cakes = 0;
    onCommand = [&](GameModel&, const BasicCommand& command) {
        cakes += OpCode(command.GetOpCode()) == OpCode::AnnounceSendEmote;
    };
    for (int times = 0; times < 10; ++times) {
        for (int seat : {0, 1, 2, 4, 5, 6, 7, 8, 9})
            Strategy(3).SendEmote(3, seat, "cake");
        PlayFor(1);
    }
    EXPECT_GE(cakes, 10);
    EXPECT_LE(cakes, 20) << "they cover the portraits";
}

TEST_F(HostedMatchTest, AGuestWhoNeverStopsHoldsUpNeitherTheVotesNorWhoComesBack) {
    SitDown(5, 10, true);
    ASSERT_TRUE(PlayUntilWait(OpCode::WaitForInitialVote));
    int reason = 0;
    const auto until = [&](double seconds, const std::function<bool()>& done) {
        return PlayUntil(
            [&] {
                Strategy(3).SendReportGod(setup.players[3].uuid, ++reason % 5);  // the host passes each one on
                return done();
            },
            seconds);
    };
    EXPECT_TRUE(until(150, [&] { return Game(0).State() != GameStates::InitialVote; }));
    Cut(7);
    JoinLate(7);
    EXPECT_TRUE(until(30, [&] { return !Game(7).playerController.players.empty(); }));
    EXPECT_TRUE(PlayToTheEnd());
}

TEST_F(HostedMatchTest, WhoeverComesToWatchAgainAndAgainGetsFewSnapshots) {
    SitDown(5);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    int sent = 0;
    for (int seat = kGodSeat + 1; seat < 2000; ++seat) {
        agents.at(0)->GetTransferer().spectatorNeedsData.Raise(seat);
        if (seat % 100) continue;
        sent += int(std::ranges::count(letters, int(OpCode::SendGameData), &Letter::opCode));
        PlayFor(0.5);
    }
    EXPECT_GE(sent, 50) << "a match that many come to watch at once";
    EXPECT_LT(sent, 150);
    Cut(7);
    JoinLate(7);
    EXPECT_TRUE(PlayUntil([&] { return !Game(7).playerController.players.empty(); }, 5)) << "players don't wait";
}

TEST_F(HostedMatchTest, ATableThatReactsAsFastAsItCanTapMeetsNoLimit) {
    SitDown(5);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    int emotes = 0, flown = 0;
    onCommand = [&](GameModel&, const BasicCommand& command) {
        flown += OpCode(command.GetOpCode()) == OpCode::AnnounceSendEmote;
    };
    for (int tap = 0; tap < 8 * 25; ++tap) {  // eight in a second
        for (auto& [seat, agent] : agents) {
            Strategy(seat).SendReact(tap % 2 ? kLike : kDislike);
            if (tap % 8) continue;
            Strategy(seat).SendEmote(seat, (seat + 1 + tap / 8 % 9) % 10, "heart");
            ++emotes;
        }
        Deliver();
        loop.Run(0.125);
    }
    PlayFor(2);
    for (auto& [seat, agent] : agents)
        EXPECT_EQ(agent->GetStrategy().droppedTexts, 0) << seat;
    EXPECT_GE(flown, emotes - 10) << "none flies between two turns";
}

TEST_F(HostedMatchTest, ThePlainVavuzShootsWhenTheOtherTwoAreOut) {
    SitDown(8, 10, true);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    for (RoleList role : {RoleList::Godfather, RoleList::DrLecter})
        Strategy(kGodSeat).HandleSendingGodAction(GodAction::InstantKick, Players().GetRoleId(role));
    ASSERT_TRUE(PlayUntilWait(OpCode::WaitForNightActions));
    PlayFor(20);
    const auto orders = Game(0).gameLogicController.Orders();
    EXPECT_EQ(orders.shooter, Players().GetRoleId(RoleList::NormalVavuz));
    EXPECT_TRUE(Players().IsAlive(orders.vavuzShot));
}

TEST_F(HostedMatchTest, EnoughRequestsCancelTheMatch) {
    foundation::ServiceLocator::Register(engine::Make<foundation::DataManager>());
    foundation::SetData<foundation::CancelMatchVoteThreshold>(2);
    SitDown(6, 6);
    ASSERT_TRUE(PlayUntilWait(OpCode::ActivateVoice));
    const CancelMatchReportData request{2, {{1, {{3, 103}, {5, 105}}}, {2, {{3, 103}}}}};
    Strategy(2).SendCancelMatchReport(request);
    Strategy(2).SendCancelMatchReport(request);
    PlayFor(2);
    EXPECT_EQ(ports[1]->toast, "بازیکن شماره 3 به علت تخلف برای بازیکنان 4 و 6 درخواست لغو بازی را دارد.");
    EXPECT_EQ(ports[2]->toast, "");
    EXPECT_FALSE(Game(0).isFinished);

    Strategy(4).SendCancelMatchReport({4, {}});
    PlayFor(60);
    ASSERT_EQ(results.size(), 1u);
    EXPECT_EQ(results[0].match_status, "cancelled");
    EXPECT_NE(ports[1]->toast.find("بازیکن شماره 5"), std::string::npos);
    EXPECT_EQ(ports[2]->toast, "") << "who has asked already";
    EXPECT_EQ(Game(5).State(), GameStates::Finish);
}

TEST_F(HostedMatchTest, TheSceneRootPlaysAnOfflineMatchAndLetsGoOfIt) {
    OfflineMatchOptions::Get().lobbyCount = 5;
    auto& manager = Add<GamePlayManager>();
    PlayFor(1);
    ASSERT_TRUE(GamePlayManager::Strategy());
    EXPECT_TRUE(GamePlayManager::Strategy()->AmIHost());
    EXPECT_TRUE(PlayUntil([&] { return manager.GetAgents()->IsGameFinished(); }));
    manager.GetNode().Destroy();
    PlayFor(1);
    EXPECT_FALSE(GamePlayManager::Strategy());
}

TEST(HostedRules, ATableNamesItsPlayersInAFewWords) {
    const auto setup = OfflineMatchSetup(5);
    auto fits = [](const std::vector<PlayerData>& players) {
        return HasFittingSize(engine::ToJson(SetupGameCommandData{.playersData = players}));
    };
    EXPECT_TRUE(fits(setup.players));
    for (std::string PlayerData::* text :
         {&PlayerData::playerName, &PlayerData::uuid, &PlayerData::avatarId, &PlayerData::profileTheme}) {
        auto players = setup.players;
        players[3].*text = std::string(40'000, 'x');
        EXPECT_FALSE(fits(players));
    }
    SendGameDataCommandData snapshot{.gameData = {.lastCommand = R"({"ri":")" + std::string(400, 'x') + R"("})"}};
    EXPECT_FALSE(HasFittingSize(engine::ToJson(snapshot))) << "within the last command";
}

TEST(HostedRules, DecksGrowWithTheTable) {
    using enum RoleList;
    EXPECT_THAT(GameConfig::GetSuitableRoles(4), testing::UnorderedElementsAre(Godfather, Doctor, Detective, Mayor));
    EXPECT_THAT(GameConfig::GetSuitableRoles(7),
                testing::UnorderedElementsAre(Godfather, DrLecter, Doctor, Detective, Mayor, Professional, DieHard));
    EXPECT_THAT(GameConfig::GetSuitableRoles(7, Scenario::Simple),
                testing::UnorderedElementsAre(Godfather, NormalVavuz, Doctor, Detective, NormalCitizen, NormalCitizen,
                                              NormalCitizen));
    EXPECT_TRUE(std::ranges::equal(match::rules::Deck(10), match::rules::kRoles));
}

}  // namespace test
