#include <gmock/gmock.h>

#include "foundation/data/data_manager.h"
#include "match/live/voice/voice_chat_presenter.h"
#include "match/transport/contract/session.h"
#include "match/transport/packet/packet.h"
#include "test/support/home_test.h"
#include "test/support/recording_device.h"
#include "test/support/voice_user.h"

namespace match {
namespace {

using test::RunFor;
constexpr double kOurTone = 400, kTheirTone = 900;  // hertz

/// Another account, with a bare connection to the game server and a voice client that keeps no rule.
struct Other {
    Other(test::TestServer& server, const std::string& device)
        : token(server.SignUp(device)["credentials"]["access"].String()), voice(server, token, kTheirTone) {
        link->received.Add(voice.client.get(),
                           [this](const std::string& packet) { Receive(RpcProtocolV2_0::UnpackMessage(packet)); });
        link->Open("127.0.0.1", server.MatchPort(),
                   {.hello = RpcProtocolV2_0::PackMessage(AuthInfo{.authToken = token})});
    }
    void Receive(const Message& message) {
        if (auto* ticket = message.Body<ClientMatchToken>())
            link->Send(RpcProtocolV2_0::PackMessage(
                JoinToRoomRequest{.matchId = ticket->matchId, .jointClient = ticket->token}));
        if (auto* start = message.Body<StartGameSuccessResponseModel>()) {
            seat = start->playerLogicalId;
            match = start->MatchId;
        }
        told.push_back(message);
    }

    std::string token;
    test::VoiceUser voice;
    std::unique_ptr<engine::UdpPort> link = engine::UdpPort::Make();
    std::vector<Message> told;
    Guid match;
    int seat = GameModel::kNobody;
};

/// The whole game and a second person at one table of the practice server.
struct TwoAtATable : test::HomeTest {
    void SitDown(const std::string& ourRole, const std::string& theirRole, int speed = 4) {
        device.granted = {engine::Device::Permission::Microphone};
        headset.tone = kOurTone;
        server.Change("match.json", "rules.speed", speed);
        server.Change("match.json", "rules.seed", 7);
        server.Change("match.json", "rules.hands", 0.01);  // nobody is voted out
        server.Change("match.json", "rules.role", theirRole + " " + ourRole);
        ComeHome();
        Post("/api/match/type/21/join_matchmaking/");
        Tap("Start");
        ASSERT_TRUE(RunUntil([&] { return Status() == VoiceConnectionStatus::Connected; })) << log;
        model = MatchObjects::TryFind<GameModel>();
        ASSERT_LT(other.seat, model->MyLogicalId) << "roles are dealt by seat: take another seed";
        ASSERT_TRUE(Enters(other, other.seat));
        other.voice.client->transmits = true;
        other.voice.client->audible = {std::to_string(model->MyLogicalId)};
    }
    void Post(const std::string& path) {
        engine::HttpPort::Get().Send(
            {.method = "POST", .url = server.Address() + path, .headers = {{"Authorization", "Bearer " + other.token}}},
            {&world, [](const engine::HttpResponse& response) { EXPECT_LT(response.status, 300); }});
        RunFor(0.1);
    }
    bool Enters(Other& who, int user) {
        return !Result(who.voice.client->Enter(std::to_string(user), other.match.Text()));
    }
    static VoiceConnectionStatus Status() {
        auto* voice = MatchObjects::TryFind<VoiceChatInitializer>();
        return voice && voice->GetConnectionState() ? voice->GetConnectionState()->Status() : VoiceConnectionStatus();
    }

    /// What the rules allow, read from the messages that the other person gets.
    struct Floor {
        bool ours = false, theirs = false;
        std::string phase;
    };
    std::optional<Floor> FloorAfter(const Message& message, bool bothVavuz) const {
        auto turn = [&](const PlayerTurnDto& given, const char* phase) {
            return Floor{given.CurrentTurn == model->MyLogicalId, given.CurrentTurn == other.seat, phase};
        };
        if (auto* speech = message.Body<BlindDayPlayerSpeakingResponse>()) return turn(speech->PlayerTurnDto, "blind");
        if (auto* speech = message.Body<DayPlayerSpeakingResponse>()) return turn(speech->PlayerTurnDto, "day");
        if (auto* speech = message.Body<SpecialChallengeSpeakingResponse>()) return turn(speech->PlayerTurnDto, "won");
        if (message.Body<IntroNightAnnouncementResponse>()) return Floor{false, floor.theirs, "intro"};
        if (message.Body<DefenseVotingAnnouncementResponse>()) return Floor{false, false, "vote"};
        if (message.Body<SpecialChallengeAuctionEndedResponse>()) return Floor{false, false, "auction"};
        if (message.Body<NightAnnouncementResponse>()) return Floor{bothVavuz, bothVavuz, "night"};
        if (message.Body<NightActionResultResponse>() || message.Body<NightToDayTransitionResponse>())
            return Floor{false, floor.theirs, "dawn"};
        return std::nullopt;
    }
    /// Plays until `done`, and checks in every frame that each tone arrives exactly when it may.
    void ListenUntil(const std::function<bool()>& done, bool bothVavuz = false) {
        constexpr double kSettling = 0.4;  // seconds
        double changed = loop.real.now;
        auto check = [&] {
            for (auto& message : std::exchange(other.told, {}))
                if (auto next = FloorAfter(message, bothVavuz)) {
                    floor = *next;
                    changed = loop.real.now;
                }
            if (loop.real.now - changed < kSettling) return false;
            auto& theirs = *other.voice.headset;
            EXPECT_TRUE(floor.ours ? theirs.Hears(kOurTone) : theirs.IsSilent()) << floor.phase << floor.ours;
            EXPECT_TRUE(floor.theirs ? headset.Hears(kTheirTone) : headset.IsSilent()) << floor.phase << floor.theirs;
            EXPECT_EQ(headset.IsRecording(), floor.ours) << floor.phase;
            checked.insert(floor.phase + (floor.ours ? " ours" : "") + (floor.theirs ? " theirs" : ""));
            return HasFailure() || done();
        };
        ASSERT_TRUE(RunUntil(check, 600));
    }

    test::RecordingDevice device;
    test::FakeHeadset& headset = test::FakeHeadset::OfTheGame();
    Other other{server, "other"};
    engine::Ref<GameModel> model;
    Floor floor;
    std::set<std::string> checked;
};

TEST_F(TwoAtATable, HearEachOtherOnlyInTheirTurnsAndTheCityHearsNothingAtNight) {
    ASSERT_NO_FATAL_FAILURE(SitDown("CitizenRoleType", "GodFatherRoleType"));
    ListenUntil([&] { return checked.contains("night") && floor.phase == "dawn"; });
    EXPECT_THAT(checked, testing::IsSupersetOf(
                             {"blind ours", "blind theirs", "day", "day ours", "day theirs", "vote", "night"}));
}

TEST_F(TwoAtATable, KeepAMicrophoneClosedWhenTheGameIsRestartedInTheSameTurn) {
    ASSERT_NO_FATAL_FAILURE(SitDown("CitizenRoleType", "GodFatherRoleType", /*speed=*/1));
    ListenUntil([&] { return floor.phase == "day" && floor.ours; });  // the longer turn
    MatchObjects::TryFind<VoiceControls>()->SetMicrophoneClosed(true);
    Restart();
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << log;
    Tap("برمی‌گردم");
    ASSERT_TRUE(RunUntil([] { return Status() == VoiceConnectionStatus::Connected; })) << log;
    RunFor(4);
    EXPECT_TRUE(Shows("صدا بسته"));
}

TEST_F(TwoAtATable, TalkAtNightAsVavuzAndAgainAfterACutLink) {
    ASSERT_NO_FATAL_FAILURE(SitDown("NormalVavuzRoleType", "GodFatherRoleType"));
    ListenUntil([&] { return floor.phase == "day" && floor.ours; }, true);
    Post("/practice/voice/cut/");
    EXPECT_EQ(Status(), VoiceConnectionStatus::Reconnecting);
    ASSERT_TRUE(Enters(other, other.seat));
    EXPECT_TRUE(RunUntil([&] { return other.voice.headset->Hears(kOurTone); }, 5));
    ListenUntil([&] { return floor.phase == "dawn"; }, true);
    EXPECT_TRUE(checked.contains("night ours theirs"));
}

TEST_F(TwoAtATable, ShareTheRoomOnlyWithSpectatorsWhoCannotSpeak) {
    ASSERT_NO_FATAL_FAILURE(SitDown("CitizenRoleType", "GodFatherRoleType"));
    constexpr int kSpectator = 1000;
    EXPECT_EQ(other.voice.client->Members().size(), 10u) << "practice players are listed";
    Other third(server, "third");
    EXPECT_FALSE(Enters(third, kSpectator)) << "a stranger";
    third.link->Send(RpcProtocolV2_0::PackMessage(JoinSpectatorToRoomRequest{.matchId = other.match}));
    RunFor(0.1);
    for (int seat = 0; seat <= 10; ++seat)
        EXPECT_FALSE(Enters(third, seat)) << seat;
    ASSERT_TRUE(Enters(third, kSpectator));

    third.voice.client->audible = {std::to_string(other.seat)};
    third.voice.client->transmits = true;
    other.voice.client->audible = {std::to_string(kSpectator)};
    RunFor(0.5);
    EXPECT_TRUE(third.voice.headset->Hears(kTheirTone));
    EXPECT_TRUE(other.voice.headset->IsSilent());

    third.link->Close();
    RunFor(1.5);
    EXPECT_EQ(third.voice.client->room, "") << "no longer watching";
    for (int seat = 0; seat <= 11; ++seat)
        EXPECT_EQ(Enters(other, seat), seat == other.seat) << seat;
}

}  // namespace
}  // namespace match
