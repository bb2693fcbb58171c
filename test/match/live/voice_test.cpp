#include "match/core/link/game_server_connection_service_implementation.h"
#include "match/live/vip/observer_count_view.h"
#include "match/live/voice/voice_status_bar.h"
#include "match/roles/votes/inquiry.h"
#include "match/seats/shop/in_game_shop_entry.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/seat_marks.h"
#include "test/support/played_match_test.h"
#include "test/support/recording_device.h"

namespace match {
namespace {

using net::VoiceClient;

/// A voice service that does what the test says.
struct FakeVoiceClient final : VoiceClient {
    engine::Task<std::optional<Refusal>> Enter(std::string userId, std::string name) override {
        ++attempts;
        if (silent) co_await engine::RealSeconds(1000);
        co_await engine::RealSeconds(0.5);
        if (refusal) co_return refusal;
        user = userId;
        room = name;
        co_return std::nullopt;
    }
    std::set<std::string> Members() const override { return members; }
    void Drop(const std::string& cause) {
        Disconnect();
        Dropped.Raise(cause);
    }
    std::optional<Refusal> refusal;
    bool silent = false;
    int attempts = 0;
    std::set<std::string> members;
};

struct VoiceRoom : test::ScreenTest {
    VoiceRoom() {
        foundation::ServiceLocator::Register(engine::Make<foundation::DataManager>());
        auto made = engine::Make<FakeVoiceClient>();
        client = &*made;
        voice = engine::Make<PhotonVoiceChatImpl>(std::move(made));
    }
    bool Join(const std::string& room, double seconds = 1) {
        auto joining = voice->Join(7, room);
        loop.Run(seconds);
        EXPECT_TRUE(joining.Done());
        return joining.Done() && joining.await_resume();
    }
    FakeVoiceClient* client;
    engine::Own<PhotonVoiceChatImpl> voice;
};

TEST_F(VoiceRoom, IsJoinedOnceUnderTheLogicalId) {
    int joined = 0;
    voice->OnUserJoinedRoom.Add(voice.get(), [&] { ++joined; });
    EXPECT_FALSE(Join(" \n"));
    EXPECT_EQ(client->attempts, 0);
    EXPECT_TRUE(Join(" table "));
    EXPECT_TRUE(Join("table"));
    EXPECT_EQ(client->room, "table");
    EXPECT_EQ(voice->Id(), "7");
    EXPECT_EQ(joined, 1);
    EXPECT_EQ(client->attempts, 1);
}

TEST_F(VoiceRoom, SaysWhyItCouldNotBeJoined) {
    client->refusal = VoiceClient::Refusal{32, ""};
    EXPECT_FALSE(Join("table"));
    EXPECT_EQ(voice->LastError(), "Join failed (32)");
    client->refusal = VoiceClient::Refusal{32, "full"};
    EXPECT_FALSE(Join("table"));
    EXPECT_EQ(voice->LastError(), "full");

    client->refusal = {};
    client->silent = true;
    EXPECT_FALSE(Join("table", 10.5));
    EXPECT_EQ(voice->LastError(), "Timeout");

    int drops = 0;
    voice->OnDisconnectedToVoiceChat.Add(voice.get(), [&] { ++drops; });
    client->silent = false;
    auto joining = voice->Join(7, "table");
    client->Drop("ServerTimeout");
    loop.Run(2);
    EXPECT_FALSE(joining.await_resume());
    EXPECT_EQ(voice->LastError(), "Disconnected while joining");
    EXPECT_EQ(drops, 1);
    EXPECT_FALSE(voice->InRoom());  // not by the late answer either
}

TEST_F(VoiceRoom, LetsSoundWhoIsWanted) {
    using Users = std::set<std::string>;
    auto come = [&](Users members) {
        client->members = std::move(members);
        client->MembersChanged.Raise();
    };
    voice->SetUnMutePlayerLocally(1);  // before they are there
    ASSERT_TRUE(Join("table"));
    come({"1", "2", "7"});
    EXPECT_EQ(client->audible, Users{"1"});
    voice->UnDeafen();
    EXPECT_EQ(client->audible, (Users{"1", "2"})) << "never the own voice";
    voice->SetMutePlayerLocally(1);
    come({"1", "2", "3", "7"});
    EXPECT_EQ(client->audible, Users{"2"});
    voice->Deafen();
    voice->SetUnMutePlayerLocally(2);
    EXPECT_EQ(client->audible, Users{});
    voice->UnDeafenSpecificPlayer(3);
    EXPECT_EQ(client->audible, Users{"3"});
    come({"1", "2", "7"});
    EXPECT_EQ(client->audible, Users{});
}

/// Puts the test's voice service into the match before anybody asks for the room.
struct FakeVoiceService final : engine::Object {
    FakeVoiceService() {
        auto made = engine::Make<FakeVoiceClient>();
        client = &*made;
        factory->Use(std::move(made));
    }
    Needs<VoiceChatVornFactory> factory;
    FakeVoiceClient* client;
};
FeatureInitializerRepository WithVoiceService() {
    auto features = MatchFeatures();
    auto& list = features.FeatureInitializers;
    list.insert(std::ranges::find(list, "VoiceChatVornFactory", &FeatureInitializer::name) + 1,
                Feature<FakeVoiceService>());
    return features;
}

struct VoiceRules : test::MatchTest {
    explicit VoiceRules(FeatureInitializerRepository features = MatchFeatures()) : MatchTest(std::move(features)) {
        device.granted = {engine::Device::Permission::Microphone};
        foundation::SetData<foundation::PhotonVoiceActive>(true);
        EnterAgain();
    }
    void EnterAgain() {
        PresenterRegistry::Clear();
        EnterMatch();
        rules = MatchObjects::TryFind<VoiceChatInitializer>();
        voice = rules->GetVoiceChat();
        model = MatchObjects::TryFind<GameModel>();
    }
    void Start() {
        StartGame();
        loop.Run(5);
        ASSERT_EQ(rules->GetConnectionState()->Status(), VoiceConnectionStatus::Connected);
    }
    std::vector<int> Heard() const {
        std::vector<int> heard;
        for (int seat = 0; seat < 10; ++seat)
            if (voice->IsHeard(seat)) heard.push_back(seat);
        return heard;
    }
    test::RecordingDevice device;
    VoiceChatInitializer* rules = nullptr;
    VoiceChat* voice = nullptr;
    GameModel* model = nullptr;
};
using Seats = std::vector<int>;

TEST_F(VoiceRules, GiveTheFloorToTheSpeaker) {
    Start();
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
    EXPECT_EQ(Heard(), Seats{3});
    EXPECT_FALSE(voice->IsMicrophoneEnabled());
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    EXPECT_TRUE(voice->IsMicrophoneEnabled());
    Tell(NightToDayTransitionResponse());
    EXPECT_FALSE(voice->IsMicrophoneEnabled());
    EXPECT_EQ(Heard(), Seats{0});  // as before
    Tell(DefenseVotingAnnouncementResponse());
    EXPECT_EQ(Heard(), Seats{});
    model->EliminatedPlayers = {0, 4};
    Tell(ChaosStartedAnnouncementResponse{.InChaosPlayers = {0, 4, 5}});
    EXPECT_EQ(Heard(), Seats{5});
    EXPECT_TRUE(voice->IsMicrophoneEnabled());
    Tell(FinishGameResponse());
    EXPECT_FALSE(voice->IsMicrophoneEnabled());
}

TEST_F(VoiceRules, LeaveTheRoomWithACancelledMatch) {
    Start();
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    ASSERT_TRUE(voice->IsMicrophoneEnabled());
    TellBare(CancelGameNotification());
    EXPECT_FALSE(voice->IsMicrophoneEnabled()) << "the dialog about it covers its button";
    EXPECT_FALSE(voice->InRoom()) << "on another device the match may go on";
    loop.Run(10);
    EXPECT_FALSE(voice->InRoom());
}

TEST_F(VoiceRules, LetOnlyTheVavuzTalkAtNight) {
    Start();
    struct {
        const char* who;
        std::function<void()> become;
        Seats heard;
        bool speaks;
    } rows[] = {{"citizen", [&] { model->MyRole = RoleType::DoctorRoleType; }, {}, false},
                {"vavuz",
                 [&] {
                     model->MyRole = RoleType::GodFatherRoleType;
                     for (int seat : {2, 6}) {
                         PlayerRoleDto mate;
                         mate.PlayerId = seat;
                         mate.Role = RoleType::NormalVavuzRoleType;
                         model->MyTeammates.push_back(mate);
                     }
                     model->EliminatedPlayers = {6};
                 },
                 {2},
                 true},
                {"vavuz who is out", [&] { model->EliminatedPlayers = {0}; }, {2, 6}, false},
                {"game master",
                 [&] {
                     model->MyRole = RoleType::GameMasterRoleType;
                     model->GameMasterId = 0;
                     model->EliminatedPlayers = {1};
                     model->PlayersRoles = {{1, RoleType::GodFatherRoleType},
                                            {2, RoleType::DoctorLecterRoleType},
                                            {3, RoleType::MayorRoleType}};
                 },
                 {2},
                 false},
                {"spectator", [&] { model->IsSpectator = true; }, {}, false}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.who);
        row.become();
        Tell(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(30), .NightNumber = 2});
        EXPECT_EQ(Heard(), row.heard);
        EXPECT_EQ(voice->IsMicrophoneEnabled(), row.speaks);
    }
}

TEST_F(VoiceRules, ToldAgainWaitForTheRoomAndForNothingNewer) {
    struct {
        const char* meanwhile;
        std::function<void()> happens;
        Seats heard;
        bool speaks;
    } rows[] = {{"nothing", [] {}, {0}, true},
                {"a vote", [&] { Tell(DefenseVotingAnnouncementResponse()); }, {}, false},
                {"a new speech", [&] { Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(4)}); }, {4}, false}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.meanwhile);
        EnterAgain();
        TellAgain(StartMessage());
        TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
        EXPECT_EQ(Heard(), Seats{});
        row.happens();
        loop.Run(6);
        EXPECT_EQ(Heard(), row.heard);
        EXPECT_EQ(voice->IsMicrophoneEnabled(), row.speaks);
    }
}

TEST_F(VoiceRules, YieldToWhatThePlayerDecidesByHand) {
    Start();
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0, 60)});
    ASSERT_TRUE(RunUntil([&] {
        auto* button = world.Find<MuteMicrophoneView>();
        return button && button->GetNode().Active();
    }));
    loop.Run(1);
    Picture("microphone");
    Tap("Content");
    EXPECT_FALSE(voice->IsMicrophoneEnabled());
    Picture("microphone_closed");
    Tell(RejoinNotificationResponse{.RejoinedPlayer = 4,
                                    .OnlinePlayers = StartMessage().allPlayerLogicalIds});  // brings the rule once more
    loop.Run(4);
    EXPECT_FALSE(voice->IsMicrophoneEnabled());

    for (int seat : {3, 4}) {  // one flag for each
        Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(seat)});
        EXPECT_EQ(Heard(), Seats{seat});
        loop.Run(3);
        Tap("Mic");
        EXPECT_EQ(Heard(), Seats{});
    }
    Tell(RejoinNotificationResponse{.RejoinedPlayer = 5, .OnlinePlayers = StartMessage().allPlayerLogicalIds});
    loop.Run(4);
    EXPECT_EQ(Heard(), Seats{});
    Picture("silenced");
    Tap("Mic");
    EXPECT_EQ(Heard(), Seats{4});
    Tap("Mic");
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(4)});  // a mute ends with its turn
    EXPECT_EQ(Heard(), Seats{4});
    loop.Run(3);
    Tap("Mic");
    EXPECT_EQ(Heard(), Seats{});
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    EXPECT_TRUE(voice->IsMicrophoneEnabled());  // a new turn
}

TEST_F(VoiceRules, KeepAClosedMicrophoneClosedWhenThePlayerComesBackInTheSameTurn) {
    Start();
    const DayPlayerSpeakingResponse turn{.PlayerTurnDto = Turn(0, 60)};
    Tell(turn);
    ASSERT_TRUE(voice->IsMicrophoneEnabled());
    MatchObjects::TryFind<VoiceControls>()->SetMicrophoneClosed(true);
    auto comeBackIn = [&](const DayPlayerSpeakingResponse& running) {
        EnterAgain();
        TellAgain(StartMessage());
        TellAgain(running);
        loop.Run(6);
        return voice->IsMicrophoneEnabled();
    };
    EXPECT_FALSE(comeBackIn(turn));
    EXPECT_TRUE(comeBackIn({.PlayerTurnDto = Turn(0, 50)}));  // another one
}

TEST_F(VoiceRules, OpenTheMicrophoneAsSoonAsASpeakerIsBackInTheRoom) {
    EnterAgain();
    TellAgain(StartMessage());
    TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(4)});
    TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0, 60)});
    ASSERT_TRUE(RunUntil([&] { return rules->GetConnectionState()->Status() == VoiceConnectionStatus::Connected; }, 5));
    EXPECT_TRUE(voice->IsMicrophoneEnabled());
    EXPECT_EQ(Heard(), Seats{0});
    loop.Run(5);
    EXPECT_TRUE(voice->IsMicrophoneEnabled());
}

TEST_F(VoiceRules, LetAVavuzHearASilencedMateAndCloseTheMicrophoneAtNight) {
    Start();
    model->MyRole = RoleType::GodFatherRoleType;
    model->MyTeammates.emplace_back().PlayerId = 2;
    model->MyTeammates.back().Role = RoleType::NormalVavuzRoleType;
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(2)});
    loop.Run(3);
    Tap("Mic");
    ASSERT_EQ(Heard(), Seats{});

    Tell(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(30), .NightNumber = 1});
    EXPECT_EQ(Heard(), Seats{2});
    loop.Run(8);
    Picture("night_microphone");
    Tap("Content");
    EXPECT_FALSE(voice->IsMicrophoneEnabled());
    Tap("Content");
    EXPECT_TRUE(voice->IsMicrophoneEnabled());
    Tell(NightActionResultResponse());
    EXPECT_FALSE(Shows("صدا باز") || Shows("صدا بسته"));

    model->EliminatedPlayers = {0};
    Tell(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(30), .NightNumber = 2});
    loop.Run(8);
    EXPECT_FALSE(Shows("صدا باز") || Shows("صدا بسته"));
}

TEST_F(VoiceRules, LetNobodySpeakFromAMinimisedWindow) {
    for (int visit = 0; visit < 2; ++visit) {
        Start();
        Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
        ASSERT_TRUE(voice->IsMicrophoneEnabled());
        foundation::Raise(DisconnectedFromGameCommand());  // as the observer of the window does
        EXPECT_FALSE(voice->InRoom() || voice->IsMicrophoneEnabled());
        EnterAgain();
    }
}

TEST_F(VoiceRules, NeedTheMicrophonesPermission) {
    device.granted = {};
    EnterAgain();
    EXPECT_FALSE(rules->GetConnectionState());
    StartGame();
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    loop.Run(8);
    EXPECT_FALSE(world.Find<MuteMicrophoneView>()) << "no button for a microphone that nobody hears";
}

TEST_F(VoiceRules, EndWithTheGame) {
    TellAgain(StartMessage());
    TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    loop.Run(2);  // in the room, and the rule still waits
    Tell(FinishGameResponse());
    loop.Run(4);
    EXPECT_FALSE(voice->IsMicrophoneEnabled());

    EnterAgain();  // for the result
    TellAgain(StartMessage());
    TellAgain(FinishGameResponse());
    loop.Run(4);
    EXPECT_EQ(rules->GetConnectionState()->Status(), VoiceConnectionStatus::Stopped);
}

TEST_F(VoiceRules, GiveThoseInChaosAButtonForTheirMicrophone) {
    Start();
    loop.Run(30, 0.1);
    for (bool takesPart : {true, false}) {
        Tell(ChaosStartedAnnouncementResponse{
            .InChaosPlayers = {takesPart ? 0 : 1, 4, 5}, .StartTime = Now(), .EndTime = In(20)});
        loop.Run(8, 0.1);
        ASSERT_EQ(Shows("صدا باز"), takesPart);
        ASSERT_EQ(voice->IsMicrophoneEnabled(), takesPart);
        if (!takesPart) continue;
        Picture("microphone_in_chaos");
        Tap("Content");
        EXPECT_FALSE(voice->IsMicrophoneEnabled());
        Tell(ChaosHandshakeSelectResponse{.VoterId = 4, .CandidateId = 5});
        EXPECT_FALSE(world.Find<MuteMicrophoneView>()->GetNode().Named("Content")->Active());
    }
}

TEST_F(VoiceRules, LeaveAGameMasterMutedWhenAPlayerComesBack) {
    constexpr int kMaster = 9;
    const auto table = StartMessage();
    TellAgain(GameMasterModeStartGameSuccessResponseModel{.playerLogicalId = kMaster,
                                                          .allPlayerLogicalIds = table.allPlayerLogicalIds,
                                                          .gameMasterLogicalId = kMaster,
                                                          .profiles = table.profiles});
    loop.Run(5);
    const GameMasterChallengeSpeakingResponse speech{.PlayerTurnDto = Turn(kMaster)};
    Tell(speech);
    loop.Run(5);
    ASSERT_TRUE(voice->IsMicrophoneEnabled());
    Tap("MuteButton");
    Tell(RejoinNotificationResponse{.RejoinedPlayer = 3});
    loop.Run(4);
    EXPECT_FALSE(voice->IsMicrophoneEnabled());
    Tell(speech);
    EXPECT_TRUE(voice->IsMicrophoneEnabled());
}

TEST_F(VoiceRules, LetASpectatorOnlyListen) {
    device.granted = {};
    foundation::SetData<foundation::IsServerAuthoritativeSpectator>(true);
    EnterAgain();
    const auto table = StartMessage();
    SpectatorStartGameResponse start;
    start.spectatorId = 1000;
    start.gameMasterLogicalId = GameModel::kNobody;
    start.allPlayerLogicalIds = table.allPlayerLogicalIds;
    start.profiles = table.profiles;
    Tell(start);
    loop.Run(2);
    EXPECT_EQ(voice->Id(), "1000");
    Tell(SpecialChallengeSpeakingResponse{.PlayerTurnDto = Turn(0)});
    EXPECT_EQ(Heard(), Seats{0});
    voice->EnableMicrophone();
    EXPECT_FALSE(voice->IsMicrophoneEnabled());
}

struct VoiceOfAMatch : test::PlayedMatchTest {
    test::RecordingDevice device;
};

TEST_F(VoiceOfAMatch, ACitizenHearsOneAtATimeAndSpeaksOnlyThen) {
    device.granted = {engine::Device::Permission::Microphone};
    foundation::SetData<foundation::PhotonVoiceActive>(true);
    changeRules = [](practice::MatchRules& rules) { rules.chaos_rounds = 0; };  // there three speak at once
    Deal(7, RoleType::DoctorRoleType);
    auto& voices = *MatchObjects::TryFind<VoiceChatInitializer>();
    const VoiceChat& voice = *voices.GetVoiceChat();
    playsForUs = false;  // it would end the turn before the button is shown
    ASSERT_TRUE(PlayUntil([&] { return voice.IsMicrophoneEnabled() && Shows("صدا باز"); }));
    playsForUs = true;
    Picture("microphone_in_a_match");

    std::set<int> everHeard;
    ASSERT_TRUE(PlayUntil([&] {
        Seats heard;
        for (int seat = 0; seat < 10; ++seat)
            if (voice.IsHeard(seat)) heard.push_back(seat);
        everHeard.insert(heard.begin(), heard.end());
        EXPECT_LE(heard.size(), 1u);
        EXPECT_TRUE(!voice.IsMicrophoneEnabled() || heard == Seats{0});
        return HasFailure() || voices.GetConnectionState()->Status() == VoiceConnectionStatus::Stopped;
    }));
    EXPECT_GT(everHeard.size(), 5u);
}

struct VoiceStatus : VoiceRules {
    VoiceStatus() : VoiceRules(WithVoiceService()) {
        client = MatchObjects::TryFind<FakeVoiceService>()->client;
        for (int seat = 0; seat < 10; ++seat)
            client->members.insert(std::to_string(seat));
    }
    VoiceConnectionStatus Status() const { return rules->GetConnectionState()->Status(); }
    Seats Marked() const {
        Seats marked;
        auto* seats = MatchObjects::TryFind<PlayerInfoVornViewFactory>();
        for (int seat = 0; seat < 10; ++seat)
            if (auto* badge = seats->TryGetView<PlayerVoiceIssueView>(seat); badge && badge->GetNode().Active())
                marked.push_back(seat);
        return marked;
    }
    FakeVoiceClient* client;
};

TEST_F(VoiceStatus, IsShownWhileTheVoiceIsAwayAndWhenItIsBack) {
    Start();
    EXPECT_FALSE(world.Find<VoiceStatusBarView>());  // a first join is no news
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0, 100)});
    client->refusal = VoiceClient::Refusal{1, "full"};
    client->Drop("ServerTimeout");
    EXPECT_TRUE(Shows("اینترنت ضعیف است"));
    EXPECT_EQ(Marked(), Seats{0});
    Picture("voice_reconnecting");
    loop.Run(2.5);
    ASSERT_EQ(Status(), VoiceConnectionStatus::Failed);
    EXPECT_FALSE(voice->IsMicrophoneEnabled());
    Picture("voice_failed");

    client->refusal = {};
    Tap("تلاش دوباره");
    loop.Run(0.6);
    ASSERT_EQ(Status(), VoiceConnectionStatus::Connected);
    EXPECT_TRUE(Shows("صدا دوباره وصل شد"));
    EXPECT_EQ(Marked(), Seats{});
    Picture("voice_connected");
    loop.Run(3);
    EXPECT_FALSE(Shows("صدا دوباره وصل شد"));
    EXPECT_TRUE(voice->IsMicrophoneEnabled());  // it is still our turn
}

TEST_F(VoiceStatus, CoversNeitherTheButtonsBelowTheHeaderNorAFace) {
    Start();
    auto& screen = *MatchObjects::TryFind<MatchScreen>();
    auto& seats = *MatchObjects::TryFind<PlayerInfoVornViewFactory>();
    const VornView* buttons[] = {&screen.GetOrCreate<InGameShopIconVornView>(),
                                 &screen.GetOrCreate<InquiryResultButtonView>(),
                                 &screen.GetOrCreate<ObserverCountView>()};
    screen.GetOrCreate<ObserverCountView>().SetCtaLabel("بازی رو ویژه کن");
    screen.GetOrCreate<ObserverCountView>().SetCtaAvailable(true);
    client->refusal = VoiceClient::Refusal{1, "full"};
    client->Drop("ServerTimeout");
    loop.Run(4);
    Picture("voice_failed_buttons");
    const engine::Area bar = world.Find<VoiceStatusBarView>()->GetNode().rect.WorldBounds();
    for (auto* button : buttons) {
        const engine::Area area = button->GetNode().rect.WorldBounds();
        EXPECT_FALSE(area.Overlaps(bar)) << button->GetNode().name;
        for (int seat = 0; seat < 10; ++seat)
            EXPECT_FALSE(area.Overlaps(seats.GetView<AvatarIconView>(seat).GetNode().rect.WorldBounds()))
                << button->GetNode().name << " at seat " << seat;
    }
    const engine::Area below = buttons[0]->GetNode().rect.WorldBounds();
    client->refusal = {};
    Tap("تلاش دوباره");
    loop.Run(4);
    EXPECT_TRUE(buttons[0]->GetNode().rect.WorldBounds().Overlaps(bar)) << "it is back in its place";
    EXPECT_GT(buttons[0]->GetNode().rect.WorldBounds().y, below.y);
}

TEST_F(VoiceStatus, ASpeakerWhoseVoiceWasAwayIsHeardAtOnce) {
    for (bool isReplayed : {false, true}) {
        SCOPED_TRACE(isReplayed);
        const DayPlayerSpeakingResponse turn{.PlayerTurnDto = Turn(0, 100)};
        if (isReplayed) {
            EnterAgain();
            client = MatchObjects::TryFind<FakeVoiceService>()->client;
            TellAgain(StartMessage());
            TellAgain(turn);
            loop.Run(8);
        } else {
            Start();
            Tell(turn);
        }
        ASSERT_TRUE(voice->IsMicrophoneEnabled());
        client->Drop("ServerTimeout");
        ASSERT_TRUE(RunUntil([&] { return Status() == VoiceConnectionStatus::Connected; }, 5));
        EXPECT_TRUE(voice->IsMicrophoneEnabled());
    }
}

TEST_F(VoiceStatus, AMatchThatIsCancelledMeanwhileLeavesNobodyInItsRoom) {
    StartGame();
    ASSERT_TRUE(RunUntil([&] { return Status() == VoiceConnectionStatus::Connecting; }, 5));
    TellBare(CancelGameNotification());
    loop.Run(10);
    EXPECT_FALSE(voice->InRoom());
}

TEST_F(VoiceStatus, LeadsBackIntoTheMatch) {
    Start();
    client->refusal = VoiceClient::Refusal{1, "full"};
    client->Drop("Exception");
    loop.Run(3);
    auto* before = rules;
    Tap("ورود دوباره");
    loop.Run(3);
    EXPECT_EQ(world.ActiveScene(), kScene);
    EXPECT_NE(MatchObjects::TryFind<VoiceChatInitializer>(), before);
}

TEST_F(VoiceStatus, MarksWhoIsMissingAfterSomeTime) {
    client->members.erase("3");
    client->members.erase("4");
    client->members.erase("5");
    Start();
    model->EliminatedPlayers = {5};
    EXPECT_EQ(Marked(), Seats{});
    loop.Run(11);
    EXPECT_EQ(Marked(), (Seats{3, 4}));
    Picture("voice_missing");
    Tell(LeftGameResponseModel{.InactivePlayerId = 3});
    EXPECT_EQ(Marked(), Seats{4});
    Tell(RejoinNotificationResponse{.RejoinedPlayer = 3, .OnlinePlayers = {0, 1, 2, 4, 5, 6, 7, 8, 9}});
    loop.Run(9);
    EXPECT_EQ(Marked(), Seats{4});
    loop.Run(2);
    EXPECT_EQ(Marked(), (Seats{3, 4}));
    Tell(FinishGameResponse());
    EXPECT_EQ(Marked(), Seats{});
}

}  // namespace
}  // namespace match
