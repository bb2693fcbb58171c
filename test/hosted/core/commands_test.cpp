#include "foundation/util/utility.h"
#include "hosted/commands/rooms/room_commands.h"
#include "hosted/ports/voice_chat_service.h"
#include "test/hosted/core/hosted_match_test.h"

namespace test {

namespace {

using enum RoleList;

/// One seat whose model is set by hand.
class HostedCommands : public HostedMatchTest {
protected:
    enum : int {
        kGodfather,
        kLecter,
        kVavuz,
        kDoctor,
        kDetective,
        kDieHard,
        kPsychiatrist,
        kProfessional,
        kMayor,
        kCitizen
    };

    HostedCommands() {
        setup = OfflineMatchSetup(10);
        Join(0);
        Run(SetupGameCommandData{.playersData = setup.players});
        Run(StartGameCommandData{.playerRoles = {Godfather, DrLecter, NormalVavuz, Doctor, Detective, DieHard,
                                                 Psychiatrist, Professional, Mayor, NormalCitizen}});
    }

    template <class Data> void Run(Data data) {
        Game(0).commandManager->AddCommand(Game(0).Build(std::move(data)));
        Game(0).commandManager->RunAllAtOnce();
    }
    GameLogicController& Logic() { return Game(0).gameLogicController; }

    /// Plays a night with those choices, and gives its end.
    EndOfTheNightCommandData Night(const std::vector<IntPair>& choices) {
        Run(HandleNightCommandData());
        Run(WaitForNightActionsCommandData{.utcNow = foundation::Utility::GetDateTimeUtc()});
        for (auto [seat, target] : choices)
            Run(UpdateNightActionSelectionCommandData{.roleActionsData =
                                                          RoleActionsData{seat, Players().GetRole(seat), target}});
        const auto end = Logic().HandleNightCalculations();
        Run(end);
        Run(DayAnnouncementCommandData{.dayAnnouncementData = end.dayAnnouncementData});
        return end;
    }
    bool MayChoose(int seat, int target) {
        const auto choices = Logic().NightChoices(seat);
        return !choices.empty() && Contains(choices[0].targets, target);
    }
    void Vote(int candidate, const SeatIds& voters) {
        for (int voter : voters)
            Run(UpdateInitialVotesCommandData{.voteOfPlayerToPlayer = {1, voter, candidate}});
    }
};

}  // namespace

TEST_F(HostedCommands, TravelAsJsonWithShortKeys) {
    const auto react = engine::Make<SendReactCommand>(7, 2, Game(0), SendReactCommandData{.ids = {4, 1}, .react = "0"});
    EXPECT_EQ(react->ToString(),
              R"({"commandTimer":0.0,"commandNumber":7,"opCode":83,"dayNumber":2,"nd":{"Item1":4,"Item2":1},"r":"0"})");
}

TEST_F(HostedCommands, AnAnnouncementHoldsTheQueueAndCompletesOnce) {
    auto& queue = *Game(0).commandManager;
    int completions = 0;
    ports[0]->seconds = 5;
    auto announcement = Game(0).Build(AnnounceStartVoteCommandData());
    announcement->RegisterOnComplete({&loop, [&] { ++completions; }});
    const Done finishAgain = announcement->Finisher();
    queue.AddCommand(std::move(announcement));
    queue.AddCommand(Game(0).Build(EmptyCommandData()));
    PlayFor(1);
    Strategy(0).DecodeCommandAndAddToHistory({EncryptionManager::Get().Encrypt(R"({"opCode":9})"), "garbage"});
    PlayFor(3);
    EXPECT_EQ(queue.CommandsCount(), 1);
    PlayFor(3);
    EXPECT_EQ(queue.CommandsCount(), 0);
    finishAgain();
    EXPECT_EQ(completions, 1);
}

TEST_F(HostedCommands, NightLimitsHoldOverTheMatch) {
    auto first = Night({{kGodfather, kDieHard},
                        {kDoctor, kDoctor},
                        {kLecter, kLecter},
                        {kPsychiatrist, kMayor},
                        {kDetective, kGodfather}});
    EXPECT_TRUE(Players().spectatorsId.empty());
    EXPECT_TRUE(first.nightResults.detectiveSuccess.isUsed);
    EXPECT_FALSE(first.nightResults.detectiveSuccess.success);
    EXPECT_FALSE(MayChoose(kDoctor, kDoctor));
    EXPECT_FALSE(MayChoose(kLecter, kLecter));
    EXPECT_FALSE(MayChoose(kPsychiatrist, kMayor));
    EXPECT_FALSE(Players().CanGetChallenge(kMayor));

    Night({{kGodfather, kCitizen}, {kDieHard, 1}});
    EXPECT_TRUE(MayChoose(kPsychiatrist, kMayor));
    EXPECT_TRUE(MayChoose(kDieHard, 1));
    EXPECT_EQ(Players().spectatorRoles, std::vector{NormalCitizen});
    Night({{kDieHard, 1}});
    EXPECT_FALSE(MayChoose(kDieHard, 1));
    Night({{kGodfather, kDieHard}});
    EXPECT_FALSE(Players().IsAlive(kDieHard));
}

TEST_F(HostedCommands, VertigoAndTheFinalShotActInTheNight) {
    Players().lastExitPlayerId = kCitizen;
    Run(SetVertigoOnPlayerCommandData{.vertigoPlayerId = kGodfather, .exitPlayerId = kCitizen});
    Night({{kGodfather, kMayor}});
    EXPECT_EQ(Players().spectatorsId, SeatIds{kCitizen});

    Players().ResetSpecialData();
    Players().lastExitPlayerId = kGodfather;
    Run(SetFinalShotCommandData{.exitPlayerId = kGodfather});
    Night({{kGodfather, kMayor}, {kLecter, kDetective}, {kLecter, kVavuz}, {kProfessional, kVavuz}});
    EXPECT_EQ(Players().spectatorsId, (SeatIds{kCitizen, kGodfather, kDetective, kMayor}));
    EXPECT_EQ(Players().GetRole(kGodfather), Godfather);
}

TEST_F(HostedCommands, HalfOfTheLivingMakeADefendantAndTheCardsOverruleThem) {
    Players().lastMoveModel = {.greenPathPlayerId = 1, .redCarpetPlayerId = 9};
    EXPECT_EQ(Logic().WhoCanBeVoted(), (SeatIds{0, 2, 3, 4, 5, 6, 7, 8}));
    Vote(2, {3, 4, 5, 6, 6});
    Vote(3, {0, 1, 2, 4, 5});
    EXPECT_EQ(Logic().CalculateInitialVotes(), (SeatIds{3, 9}));

    Run(AnnounceInitialVoteResultsCommandData{.inDefencePlayerIds = {3, 9}});
    EXPECT_EQ(Logic().CalculateFinalVotes(), SeatIds{});
    for (IntPair vote : {IntPair{0, 3}, {1, 9}, {1, 9}, {2, kNobody}})
        Run(UpdateFinalVotesCommandData{.voteData = vote});
    EXPECT_EQ(Logic().CalculateFinalVotes(), (SeatIds{3, 9}));
    Run(UpdateFinalVotesCommandData{.voteData = {4, 9}});
    EXPECT_EQ(Logic().CalculateFinalVotes(), SeatIds{9});
}

TEST_F(HostedCommands, ARightBeautifulMindStaysAndInsomniaSkipsTheNight) {
    Players().lastExitPlayerId = kMayor;
    Run(AnnounceBeautifulMindCommandData{
        .beautifulMindData = {kLecter, DrLecter}, .success = true, .exitPlayerId = kMayor});
    Run(HandleNightCommandData());
    EXPECT_TRUE(Players().IsAlive(kMayor));
    EXPECT_EQ(Players().exposedRolePlayers, SeatIds{kLecter});

    Run(AnnounceLastMoveCommandData{.selectorLastMove = {kMayor, LastMove::Insomnia}});
    EXPECT_FALSE(Players().IsAlive(kMayor));
    EXPECT_EQ(Game(0).dayCounter, 2);
    EXPECT_EQ(Game(0).State(), GameStates::DaySpeaking);
}

TEST_F(HostedCommands, AfterThreeUndecidedHandshakesTheVavuzLeaves) {
    for (int seat = kLecter; seat < kMayor; ++seat)
        Players().AddSpectator(seat);
    Players().InQueuePlayerList.clear();
    Players().handshakePlayerVotes = {{kGodfather, 1}, {kMayor, 1}, {kCitizen, 1}};
    auto next = [&](int cycles) {
        Game(0).Flow().startedHandshakes = cycles;
        Game(0).Flow().CheckHandshakeState();
        return Json::Parse(*EncryptionManager::Get().Decrypt(letters.back().text));
    };
    EXPECT_TRUE(engine::FromJson<ActivateSimVoiceCommandData>(next(2)).equalHandshake);
    const auto result = engine::FromJson<AnnounceHandshakeResultCommandData>(next(3));
    EXPECT_TRUE(result.isLoopResult);
    EXPECT_EQ(result.alonePlayer, kGodfather);
}

TEST_F(HostedCommands, ASnapshotSetsTheMicrophoneAndTheHearingOfItsPhase) {
    struct Voice final : engine::Object, IVoiceChatService {
        void JoinRoom(const std::string&, bool joinDeaf, engine::Callback<void()>) override { hears = !joinDeaf; }
        void LeaveRoom() override {}
        void ActivateUserTalkAbility() override { speaks = true; }
        void DeactivateUserTalkAbility() override { speaks = false; }
        bool IsMicrophoneOn() const override { return speaks; }
        void Deafen() override { hears = false; }
        void Undeafen() override { hears = true; }
        bool SetMutePlayerLocally(int, bool muted) override { return muted; }
        void KillSession() override {}
        bool speaks = false, hears = false;
    };
    const GameData day = Game(0).GetGameData();
    Run(HandleNightCommandData());
    GameData night = Game(0).GetGameData();
    auto& voice = foundation::ServiceLocator::Register(engine::Make<Voice>());
    Game(0).isLocalPlayer = true;

    Run(SendGameDataCommandData{.gameData = night, .rejoinedUserId = kGodfather});
    EXPECT_TRUE(voice.speaks && voice.hears) << "the vavuz confer";
    Run(SendGameDataCommandData{.gameData = day, .rejoinedUserId = kGodfather});
    EXPECT_FALSE(voice.speaks) << "the night's talk must not go on by day";

    voice.speaks = true;
    Players().myId = kCitizen;
    Run(SendGameDataCommandData{.gameData = night, .rejoinedUserId = kCitizen});
    EXPECT_FALSE(voice.speaks || voice.hears);

    voice.speaks = true;
    Run(ActivateVoiceCommandData{.currentSpeakerId = kMayor, .utcNow = foundation::Utility::GetDateTimeUtc()});
    EXPECT_FALSE(voice.speaks) << "another has the floor";
}

TEST_F(HostedCommands, TheDealerCallsOnlyTheCallbacksOfACommandsTypeInTheirOrder) {
    const auto transferer = engine::Make<OfflineMessageTransferer>(0);
    const auto dealer = engine::Make<CommandDealer>(*transferer);
    std::string heard;
    for (const std::string listener : {"a", "b"})
        dealer->RegisterReceiverCallbackForCommand<SendReactCommandData>(
            {dealer.get(), [&heard, listener](const SendReactCommandData& data) { heard += listener + data.react; }});
    dealer->InvokeCallbacksOfType(EmptyCommandData());
    dealer->InvokeCallbacksOfType(SendReactCommandData{.react = "1"});
    EXPECT_EQ(heard, "a1b1");
}

TEST_F(HostedCommands, RoomVariantsLeaveTheBooksToTheServer) {
    Players().lastExitPlayerId = kMayor;
    Run(AnnounceGreenPathCommandData_Photon{.greenPathPlayerId = 2, .exitPlayerId = kMayor});
    Run(AnnounceHandshakeResultCommandData_Photon{.alonePlayer = kCitizen});
    Run(UpdateFinalVotesCommandData_Photon{.voterId = 3});
    EXPECT_EQ(Players().lastMoveModel.greenPathPlayerId, 2);
    EXPECT_TRUE(Players().spectatorsId.empty());
    EXPECT_TRUE(Game(0).finalVotes.empty());

    Run(WaitForNightActionsCommandData_Photon{
        .customClass = {{.MyId = 0, .CanAction = true, .CustomProperty1 = {kDoctor}}}});
    loop.Run(15, kFrame);
    ASSERT_EQ(letters.size(), 1u);
    const auto sent = Json::Parse(*EncryptionManager::Get().Decrypt(letters[0].text));
    EXPECT_EQ(Json::Parse(sent["message"].String())["selectedId"].Int(), kDoctor);
}

/// Each variant, with its name and what it leaves behind on the seat.
TEST_F(HostedCommands, EveryRoomVariantTravelsUnderItsOwnKeysRunsAndFreesTheQueue) {
    auto now = [] { return foundation::Utility::GetDateTimeUtc(); };
    auto& game = Game(0);
    auto& players = Players();
    auto& flow = game.Flow();
    auto run = [&]<class Data>(Data data, const std::string& name, const std::function<bool()>& hasRun) {
        constexpr double kLongestWait = 6;
        data.commandTimer = kLongestWait - 1;
        auto command = game.Build(std::move(data));
        const Json text = Json::Parse(command->ToString());
        EXPECT_EQ(engine::ToJson(engine::FromJson<Data>(text)), text) << name;
        EXPECT_EQ(command->Name(), name);
        EXPECT_EQ(command->GetOpCode(), int(Data::kOpCode)) << name;
        EXPECT_THROW(command->Undo(), std::logic_error);
        const engine::Ref<BasicCommand> running = command.get();
        game.commandManager->AddCommand(std::move(command));
        loop.Run(kLongestWait, kFrame);
        EXPECT_TRUE(running->IsFinished()) << name;
        EXPECT_TRUE(hasRun()) << name;
    };
    auto asks = [&] { return game.commandManager->CommandsCount() == 0; };

    run(SetupGameCommandData_Photon{.playersData = setup.players, .firstPartyCardReceiver = 3}, "SetupGame",
        [&] { return players.players.size() == 10 && game.gameLogicController.firstRecieverIndex == 3; });
    run(StartGameCommandData_Photon{.playerRoles = {Godfather, DrLecter, NormalVavuz, Doctor, Detective, DieHard,
                                                    Psychiatrist, Professional, Mayor, NormalCitizen},
                                    .whoCanSpeak = {2, 3}},
        "StartGame", [&] { return players.GetMyRole() == Godfather && flow.firstSpeakerId == 2; });
    run(ActivateVoiceCommandData_Photon{.currentSpeakerId = 4, .startTime = now()}, "ActivateVoice",
        [&] { return flow.currentSpeakerId == 4; });
    run(AnnounceChallengeCommandData_Photon{.ids = {5, 4}, .canGiveChallenge = true}, "AnnounceChallenge",
        [&] { return flow.canCurrentSpeakerGiveChallenge; });
    run(SetChallengeSpeakerCommandData_Photon{.ids = {5, 4}}, "SetChallengeSpeaker",
        [&] { return flow.challengeSpeakerId == 5 && !flow.canCurrentSpeakerGiveChallenge; });

    run(AnnounceStartVoteCommandData_Photon{.whoCanBeVoted = {1}}, "Announce Start Vote", asks);
    run(WaitForInitialVoteCommandData_Photon{.toBeVoted = 6}, " WaitForInitialVote",
        [&] { return flow.currentSpeakerId == 6; });
    run(AnnounceInitialVoteCommandData_Photon{.voteData = {1, 3, 6}}, "UpdateInitalVotes",
        [&] { return game.initialVotes.at(6).at(3) == 1; });
    run(AnnounceInitialVoteResultsCommandData_Photon{.inDefensePlayerIds = {6}}, "AnnounceInitialVoteResults",
        [&] { return players.inDefensePlayerIds == SeatIds{6}; });
    run(WaitForFinalVoteCommandData_Photon{.inDefensePlayerIds = {6}, .startTime = now()}, "WaitForFinalVote", asks);
    run(UpdateFinalVotesCommandData_Photon{.voterId = 3}, "UpdateFinalVotes",
        [&] { return game.finalVotes.at(6).empty(); });
    run(WaitForMayorActionCommandData_Photon{.startTime = now()}, "WaitForMayorAction", asks);
    run(AnnounceMayorActionCommandData_Photon{.mayorAction = {true, 7}}, "AnnounceMayorAction",
        [&] { return players.lastExitPlayerId == 7; });
    run(AnnounceFinalVoteResultsCommandData_Photon{.exitPlayers = {6}}, " AnnounceFinalVoteResultsCommand",
        [&] { return players.lastExitPlayerId == 6; });
    run(RandomPlayerExitCommandData_Photon{.exitId = 9, .equalVotes = {6, 9}}, "RandomPlayerExit_Photon",
        [&] { return players.lastExitPlayerId == 9; });

    run(WaitForLastMoveSelectCommandData_Photon{.exitPlayerId = 9, .utc = now(), .lastMoves = {LastMove::Vertigo}},
        "WaitForLastMoveSelect", asks);
    run(AnnounceLastMoveCommandData_Photon{.selectorLastMove = {9, LastMove::Vertigo}}, "AnnounceLastMove",
        [&] { return players.lastMoveModel.selectedLastMove == LastMove::Vertigo; });
    run(WaitForVertigoSelectCommandData_Photon{.exitPlayerId = 9, .utcNow = now()}, "WaitForVertigoSelect", asks);
    run(WaitForGreenPathSelectCommandData_Photon{.exitPlayerId = 9, .utcNow = now()}, "AnnounceGreenPath", asks);
    run(WaitForRedCarpetSelectCommandData_Photon{.exitPlayerId = 9, .spentTime = now()}, "WaitForRedCarpetSelect",
        asks);
    run(WaitForBeautifulMindSelectCommandData_Photon{.exitPlayerId = 9, .utcNow = now()}, "waitForBeautifulMindSelect",
        asks);
    run(AnnounceGreenPathCommandData_Photon{.greenPathPlayerId = 2, .exitPlayerId = 9}, "AnnounceGreenPath",
        [&] { return players.lastMoveModel.greenPathPlayerId == 2 && players.IsAlive(9); });
    run(AnnounceRedCarpetCommandData_Photon{.redCarpetPlayerId = 3, .exitPlayerId = 9}, "AnnounceRedCarpet",
        [&] { return players.lastMoveModel.redCarpetPlayerId == 3 && players.IsAlive(9); });
    run(AnnounceBeautifulMindCommandData_Photon{.beautifulMindData = {1, Mayor}, .exitPlayerId = 9},
        "AnnounceBeautifulMind", [&] { return players.IsAlive(9) && players.exposedRolePlayers.empty(); });
    run(SetVertigoOnPlayerCommandData_Photon{.vertigoPlayerId = 4, .exitPlayerId = 9}, "SetVertigoOnPlayer",
        [&] { return players.lastMoveModel.vertigoPlayerId == 4 && !players.IsAlive(9); });
    run(SetFinalShotCommandData_Photon{.exitPlayerId = 9}, "SetFinalShot", [&] { return players.tempVavuzId == 9; });

    run(HandleNightCommandData_Photon{.resetSpecialData = true}, "HandleNightCommand_Photon",
        [&] { return game.isNight && !players.lastMoveModel.isInVertigo; });
    run(WaitForNightActionsCommandData_Photon{.customClass = {{.MyId = 0, .CustomProperty2 = TempVavuz}}},
        "WaitForNightActionsCommand_Photon", [&] { return players.GetMyRole() == TempVavuz; });
    run(UpdateNightActionSelectionCommandData_Photon{.roleActionsData = {3, Doctor, 3}},
        "UpdateNightActionSelectionCommand_Photon", [&] { return players.nightActions.empty(); });
    run(EndOfTheNightCommandData_Photon{.dayAnnouncementData = {.silencedId = 8}}, "EndOfTheNight",
        [&] { return game.dayAnnouncementData.silencedId == 8 && players.GetMyRole() == Godfather; });
    run(DayAnnouncementCommandData_Photon{.dayAnnouncementData = {.silencedId = 8}}, "DayAnnouncement",
        [&] { return players.silencedId == 8 && !game.isNight; });

    run(ActivateSimVoiceCommandData_Photon{.remainingSpeakers = {0, 1, 2}, .utcNow = now()}, "ActivateSimVoice", asks);
    run(WaitForHandshakeCommandData_Photon{.voterId = 1, .utcNow = now(), .inGames = {0, 2}}, "WaitForHandshake", asks);
    run(AnnounceHandshakeSelectCommandData_Photon{.selectorSelected = {1, 2}}, "AnnounceHandshakeSelect",
        [&] { return players.handshakePlayerVotes.empty(); });
    run(AnnounceHandshakeResultCommandData_Photon{.alonePlayer = 2}, "AnnounceHandshakeResult",
        [&] { return players.IsAlive(2); });
    run(FinishGameCommandData_Photon{.isVavuzWon = 1, .matchStatsData = {.match_status = "finished"}},
        "FinishGameCommand_Photon", [&] { return game.matchStatsData.match_status == "finished"; });
}

TEST_F(HostedCommands, CommandsThatNoStepSendsWorkAllTheSame) {
    auto& queue = *Game(0).commandManager;
    CommandManager::Commands commands;
    commands.push_back(Game(0).Build(JoinSpectatorCommandData{.playerData = {.playerName = "Ava", .userId = 12}}));
    commands.push_back(Game(0).Build(CheckEndGameCommandData()));
    queue.AddCommands(std::move(commands));
    loop.Run(1, kFrame);
    EXPECT_TRUE(Players().GetPlayerById(12)->isSpectator);
    EXPECT_TRUE(queue.CanExecuteNextCommand());

    for (int vavuz : {kGodfather, kLecter, kVavuz})
        Players().AddSpectator(vavuz);
    queue.AddCommand(Game(0).Build(CheckEndGameCommandData()));
    queue.AddCommand(Game(0).Build(EmptyCommandData()));
    loop.Run(1, kFrame);
    EXPECT_TRUE(Game(0).isFinished);
    EXPECT_EQ(queue.CommandsCount(), 1) << "nothing runs after the end";

    EXPECT_ANY_THROW(Game(0).Build(EmptyCommandData())->Number());
    const auto null = engine::Make<NullCommand>();
    null->Execute();
    EXPECT_FALSE(null->IsFinished());
    EXPECT_EQ(null->GetOpCode(), -1);
}

TEST_F(HostedCommands, TheRoomsRecordsHaveTheirMembersNamesAsKeys) {
    auto reads = []<class Data>(const char* text, Data) {
        const Json given = Json::Parse(text);
        const Json read = engine::ToJson(engine::FromJson<Data>(given));
        for (auto& [key, value] : given.Members())
            EXPECT_EQ(read[key], value) << key;
    };
    reads(R"({"userModels": [{"lobbyId": 3, "userId": "a"}], "dayNumber": 2})", RoomPlayersInfoCommandData());
    reads(R"({"playerID": 4})", PlayerLeftData());
    reads(R"({"actorNumber": 5, "playerId": 4})", RejoinPlayerInfoData());
    reads(R"({"playerId": 4, "amIKilled": true, "exposedRolePlayers": [1], "playerRoles": [3]})", RejoinCommandData());
    reads(R"({"playersData": []})", InLobbyPlayers());
    reads(R"({"matchId": "m"})", LoadGameSceneCommandData());
}

TEST_F(HostedCommands, AnOfflineMatchHasOneHostAndItsClients) {
    const auto match = engine::Make<MultipleAgentGameplayController>(OfflineMatchSetup(5));
    EXPECT_EQ(match->GetAgent(0).GetAgentType(), AgentStatus::Host);
    const auto clients = match->GetClientAgents();
    ASSERT_EQ(clients.size(), 4u);
    for (auto& client : clients)
        EXPECT_EQ(client->GetAgentType(), AgentStatus::NonHost);
}

TEST_F(HostedCommands, ARefusedTextSaysWhy) {
    auto& checker = Strategy(0).commandChecker;
    auto why = [&](const std::string& text) { return checker.WhyRefused(Json::Parse(text)); };
    Game(0).SetState(GameStates::DaySpeaking);
    EXPECT_EQ(why(R"({"opCode": 8})"), "Command Not Valid In Current State, CS = DaySpeaking");
    EXPECT_EQ(why(R"({"opCode": 84})"), "");
    Run(AnnounceStartVoteCommandData{.whoCanBeVoted = {1}});
    Game(0).SetState(GameStates::DaySpeaking);
    EXPECT_EQ(why(R"({"opCode": 3})"), "Command Not Valid Redundant");
    const std::string mayor = R"({"opCode": 30, "messageOpcode": 16, "message": "{}"})";
    EXPECT_NE(why(mayor), "");
    Game(0).SetState(GameStates::MayorAction);
    EXPECT_EQ(why(mayor), "");
    Game(0).commandManager->UpdateCommandHistory(
        Game(0).Build(MessageCommandData{.message = "{}", .messageOpcode = MessageOpcodes::MayorAction}));
    EXPECT_EQ(why(mayor), "REDUNDANT MESSAGE COMMAND: MayorAction");
}

}  // namespace test
