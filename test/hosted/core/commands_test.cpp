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

}  // namespace test
