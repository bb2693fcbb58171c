#include "engine/kernel/strings.h"
#include "net/voice/voice_codec.h"
#include "test/support/practice_server.h"
#include "test/support/voice_user.h"

namespace net {
namespace {

using test::RunFor, test::VoiceUser;
using Users = std::set<std::string>;
constexpr double kLow = 400, kHigh = 900;  // hertz

struct VoiceClients : test::GameTest {
    VoiceClients() { server.Change("match.json", "voice.test_room", "room"); }

    VoiceUser NewUser(double tone, double loss = 0) {
        return {server, server.SignUp()["credentials"]["access"].String(), tone, loss};
    }
    /// The refusal's message; empty when in the room.
    std::string Enter(VoiceUser& user, const std::string& id, const std::string& room = "room") {
        auto entering = user.client->Enter(id, room);
        if (!RunUntil([&] { return entering.Done(); })) return "no result";
        return entering.await_resume().value_or(VoiceClient::Refusal()).message;
    }
    void Converse(VoiceUser& speaker, VoiceUser& listener) {
        ASSERT_EQ(Enter(speaker, "1"), "");
        ASSERT_EQ(Enter(listener, "2"), "");
        speaker.client->transmits = true;
        listener.client->audible = {"1"};
        RunFor(0.5);
    }
    VoicePass PassOf(VoiceUser& user, const std::string& id) {
        auto asking = user.GetPass("room", id);
        RunUntil([&] { return asking.Done(); });
        return asking.await_resume().data.value();
    }
    static std::string KeyOf(const VoicePass& pass) { return engine::FromBase64(pass.sessionKey).value(); }
    /// What the client would greet the voice server with.
    std::string Hello(VoiceUser& user, const std::string& id) {
        const VoicePass pass = PassOf(user, id);
        return voicePacket::PackHello(pass.token, KeyOf(pass));
    }
    test::PracticeServer server;
};

TEST_F(VoiceClients, CarryAToneOnlyWhileItIsSentAndWanted) {
    auto speaker = NewUser(kLow), listener = NewUser(kHigh);
    Converse(speaker, listener);
    EXPECT_EQ(speaker.client->Members(), (Users{"1", "2"}));
    speaker.client->audible = {"1", "2"};
    const struct {
        bool transmits, audible;
    } rows[] = {{true, true}, {false, true}, {true, true}, {true, false}, {true, true}, {false, false}};
    for (auto [transmits, audible] : rows) {
        SCOPED_TRACE(testing::Message() << "transmits " << transmits << ", audible " << audible);
        speaker.client->transmits = transmits;
        listener.client->audible = audible ? Users{"1"} : Users{};
        RunFor(audible ? 0.4 : 2.0 / 60);  // a mute doesn't wait for the buffer
        EXPECT_EQ(speaker.headset->IsRecording(), transmits);
        EXPECT_TRUE(transmits && audible ? listener.headset->Hears(kLow) : listener.headset->IsSilent());
        EXPECT_TRUE(speaker.headset->IsSilent()) << "no echo of the own voice";
    }
}

TEST_F(VoiceClients, MixTwoSpeakers) {
    auto low = NewUser(kLow), high = NewUser(kHigh), listener = NewUser(0);
    Converse(low, listener);
    Enter(high, "3");
    high.client->transmits = true;
    listener.client->audible.insert("3");
    RunFor(0.5);
    EXPECT_TRUE(listener.headset->Hears(kLow) && listener.headset->Hears(kHigh));
    low.client->Disconnect();
    RunFor(0.2);
    EXPECT_EQ(listener.client->Members(), (Users{"2", "3"}));
    EXPECT_FALSE(listener.headset->Hears(kLow));
}

TEST_F(VoiceClients, GoOnThroughLossWithoutFallingBehind) {
    auto speaker = NewUser(kLow, 0.1), listener = NewUser(0);
    Converse(speaker, listener);
    constexpr int kFrames = 600;
    int heard = 0;
    for (int frame = 0; frame < kFrames; ++frame) {
        loop.Frame();
        ASSERT_FALSE(listener.headset->IsSilent()) << frame;
        heard += listener.headset->Hears(kLow);
    }
    EXPECT_GT(heard, kFrames * 0.9) << "a concealed frame may be quieter";
    speaker.headset->tone = kHigh;
    EXPECT_TRUE(RunUntil([&] { return listener.headset->Hears(kHigh); }, 0.17));
}

TEST_F(VoiceClients, ReportACutLinkAndAreHeardAgain) {
    auto speaker = NewUser(kLow), listener = NewUser(0);
    Converse(speaker, listener);
    std::vector<std::string> drops;
    speaker.client->Dropped.Add(&Root(), [&](std::string cause) { drops.push_back(cause + speaker.client->room); });
    server.network.SetOnline(false);
    RunFor(0.2);
    EXPECT_EQ(drops, std::vector<std::string>{"ClientTimeout"});
    EXPECT_FALSE(speaker.headset->IsRecording());
    EXPECT_TRUE(listener.headset->IsSilent());
    EXPECT_EQ(Enter(speaker, "1"), "ExceptionOnConnect");

    server.network.SetOnline(true);
    Converse(speaker, listener);
    EXPECT_TRUE(listener.headset->Hears(kLow));

    // The game is started anew, and counts its frames from zero, before the server misses the old one.
    VoiceUser again(server, speaker.token, kHigh);
    ASSERT_EQ(Enter(again, "1"), "");
    again.client->transmits = true;
    RunFor(0.8);
    EXPECT_TRUE(listener.headset->Hears(kHigh));
    EXPECT_EQ(drops.back(), "ClosedByServer");
}

TEST_F(VoiceClients, SayWhyTheyDontGetIn) {
    auto first = NewUser(0), user = NewUser(0);
    Enter(first, "1");
    for (auto id : {"1", "01", "", "-1", "2:", "99999999999"})
        EXPECT_EQ(Enter(user, id), "NotAdmitted") << id;
    EXPECT_EQ(Enter(user, "2", "another"), "NotAdmitted");
    user.token += "x";
    EXPECT_EQ(Enter(user, "2"), "NotAdmitted");
    user.client->settings.port = 0;
    EXPECT_EQ(Enter(user, "2"), "ServerAddressInvalid");
    auto hasty = NewUser(0);
    const auto entering = hasty.client->Enter("2", "room");
    hasty.client->Disconnect();
    RunFor(1);
    EXPECT_EQ(first.client->Members(), Users{"1"});
}

TEST_F(VoiceClients, LetNobodyInWithWhatWasReadOffTheNetwork) {
    auto player = NewUser(kLow);
    const auto enters = [&](const std::string& hello) {
        auto port = engine::UdpPort::Make();
        port->Open("127.0.0.1", server.Voices().Port(), {.hello = hello});
        RunFor(0.2);
        return port->IsOpen();
    };
    const std::string late = Hello(player, "1"), hello = Hello(player, "1");
    EXPECT_EQ(hello.find(player.token), hello.npos);
    const std::string token = hello.substr(0, voicePacket::kTokenLetters);
    EXPECT_FALSE(enters(token));
    EXPECT_FALSE(enters(token + engine::Seal(engine::RandomBytes(engine::kCipherKeySize), token)));
    EXPECT_TRUE(enters(hello));
    EXPECT_FALSE(enters(hello)) << "a pass lets in once";
    server.MoveTime(60'000);
    EXPECT_FALSE(enters(late));
}

TEST_F(VoiceClients, TellWhoTalksAtTheMoment) {
    auto speaker = NewUser(kLow), listener = NewUser(0);
    Converse(speaker, listener);
    EXPECT_TRUE(speaker.client->IsTalking("1") && listener.client->IsTalking("1"));
    EXPECT_FALSE(listener.client->IsTalking("2"));
    speaker.client->transmits = false;
    RunFor(1);
    EXPECT_FALSE(speaker.client->IsTalking("1") || listener.client->IsTalking("1"));
}

TEST_F(VoiceClients, ListenOnWhenTheMicrophoneIsUnplugged) {
    auto speaker = NewUser(kLow), listener = NewUser(kHigh);
    Converse(speaker, listener);
    int failures = 0;
    listener.client->MicrophoneFailed.Add(&Root(), [&] { ++failures; });
    listener.client->transmits = true;
    RunFor(0.2);
    listener.headset->plugged = false;
    RunFor(0.2);
    EXPECT_EQ(failures, 1);
    EXPECT_FALSE(listener.client->transmits);
    EXPECT_TRUE(listener.headset->Hears(kLow));
}

TEST_F(VoiceClients, SurviveGarbage) {
    auto speaker = NewUser(kLow), listener = NewUser(0);
    Converse(speaker, listener);
    listener.client->audible.insert("3");
    auto rogue = engine::UdpPort::Make();
    rogue->Open("127.0.0.1", server.Voices().Port(), {.hello = Hello(speaker, "3")});
    for (int i = 0; i < 300; ++i) {
        std::string noise(random() % 500, 0);
        std::ranges::generate(noise, [&] { return char(random()); });
        rogue->Send(noise, false);
        loop.Frame();
    }
    EXPECT_TRUE(listener.client->Members().contains("3"));
    RunFor(0.5);
    EXPECT_TRUE(listener.headset->Hears(kLow));

    for (auto packet : {"", "S", "S1", "S1:", "S1:ab", "M", "M{}"})
        EXPECT_FALSE(voicePacket::ReadSound(packet) || voicePacket::ReadUsers(voicePacket::kMembers, packet)) << packet;
}

/// The practice server listens for it, without decoding.
TEST(VoiceEncoder, NotesInEachFrameWhetherSomebodySpeaks) {
    std::mt19937 random(1);
    std::normal_distribution<float> noise(0, 0.002F);
    double phase = 0;
    const auto voice = [&](double time) {
        phase += 2 * M_PI * (140 + 20 * std::sin(2 * M_PI * 3 * time)) / engine::SoundStream::kRate;
        double sample = 0;
        for (int harmonic = 1; harmonic < 20; ++harmonic)
            sample += std::sin(phase * harmonic) / harmonic;
        return float(sample * 0.1 * (0.6 + 0.4 * std::sin(2 * M_PI * 4 * time)));  // syllables
    };
    const auto shareOfSpeech = [](const auto& sampleAt) {
        std::vector<float> samples(kVoiceFrameSamples * 200);  // four seconds
        for (std::size_t at = 0; at < samples.size(); ++at)
            samples[at] = sampleAt(double(at) / engine::SoundStream::kRate);
        VoiceEncoder encoder;
        int speech = 0, frames = 0;
        for (std::size_t at = 0; at < samples.size(); at += kVoiceFrameSamples)
            for (auto& frame :
                 encoder.Encode({samples.begin() + long(at), samples.begin() + long(at + kVoiceFrameSamples)})) {
                ++frames;
                speech += voicePacket::HasSpeech(voicePacket::PackFrame(frame));
            }
        return double(speech) / frames;
    };
    EXPECT_GT(shareOfSpeech(voice), 0.4);
    EXPECT_LT(shareOfSpeech([&](double) { return noise(random); }), 0.1);
    EXPECT_EQ(shareOfSpeech([](double) { return 0.F; }), 0);
}

/// In the room without a client, to send and hear what no client would.
struct BareUser {
    BareUser(practice::Server& server, const VoicePass& pass) : key(engine::FromBase64(pass.sessionKey).value()) {
        port->received.Add(owner.get(), [this](const std::string& sealed) {
            const auto counted = voicePacket::Counted::Unseal(key, sealed);
            if (counted && voicePacket::ReadSound(counted->packet)) heard.push_back(sealed);
        });
        port->Open("127.0.0.1", server.Voices().Port(), {.hello = voicePacket::PackHello(pass.token, key)});
    }
    std::string NextFrame() {
        const auto number = std::uint16_t(++sent);
        return voicePacket::Counted{sent, voicePacket::kFrame + voicePacket::PackFrame({number, "opus"})}.Sealed(key);
    }
    std::string key;
    std::uint64_t sent = 0;
    std::vector<std::string> heard;
    std::unique_ptr<engine::UdpPort> port = engine::UdpPort::Make();
    engine::Own<engine::Object> owner = engine::Make<engine::Object>();
};

TEST_F(VoiceClients, AreNotFloodedAndHearNoOldFrameAgain) {
    auto first = NewUser(0), second = NewUser(0);
    BareUser speaker(server, PassOf(first, "1")), listener(server, PassOf(second, "2"));
    RunFor(0.2);
    std::string packet;
    for (int frame = 0; frame < 60; ++frame, loop.Frame(1.0 / 60))
        for (int i = 0; i < 167; ++i)
            speaker.port->Send(packet = speaker.NextFrame(), false);
    EXPECT_GT(listener.heard.size(), 90u);
    EXPECT_LT(listener.heard.size(), 200u);

    RunFor(1);
    listener.heard.clear();
    for (int i = 0; i < 5; ++i)
        speaker.port->Send(packet, false);
    RunFor(0.2);
    EXPECT_EQ(listener.heard.size(), 0u);
    speaker.port->Send(speaker.NextFrame(), false);
    RunFor(0.2);
    ASSERT_EQ(listener.heard.size(), 1u);

    // Nor does the server take for speech what it has sent itself.
    listener.port->Send(listener.heard.back(), false);
    RunFor(0.2);
    EXPECT_EQ(speaker.heard.size(), 0u);
}

engine::Task<Reply<VoicePass>> Given(VoicePass pass) { co_return Reply<VoicePass>{{.status = 200}, std::move(pass)}; }

engine::Task<Reply<VoicePass>> GivenLate() {
    co_await engine::RealSeconds(1);
    co_return Reply<VoicePass>();
}

/// A server that lets a flood through, or somebody who plays what was recorded on the way.
TEST_F(VoiceClients, DropAFloodBeforeTheyDecodeIt) {
    struct Line final : engine::UdpPort {
        void Open(const std::string&, int, Options) override {}
        void Send(std::string, bool) override {}
        void Close() override {}
        bool IsOpen() const override { return true; }
        double RoundTrip() const override { return 0; }
    };
    const std::string key = engine::RandomBytes(engine::kCipherKeySize);
    auto owned = std::make_unique<Line>();
    Line& line = *owned;
    const auto client = engine::Make<UdpVoiceClient>(test::FakeHeadset::OfTheGame(), std::move(owned));
    client->settings = {.server = "127.0.0.1", .port = 1};
    client->settings.getPass = [&](const std::string&, const std::string&) {
        return Given({.token = "t", .sessionKey = engine::ToBase64(key)});
    };
    auto entering = client->Enter("1", "room");
    line.received.Raise(
        voicePacket::Counted{1, voicePacket::PackUsers(voicePacket::kMembers, {"1", "2", "3"})}.Sealed(key));
    ASSERT_TRUE(RunUntil([&] { return entering.Done(); }));
    client->audible = {"2"};

    // The client's own frame, sent back to it, doesn't make the next list an old one.
    line.received.Raise(voicePacket::Counted{99, voicePacket::kFrame + std::string("ab[]")}.Sealed(key));
    line.received.Raise(voicePacket::Counted{2, voicePacket::PackUsers(voicePacket::kMembers, {"1", "2"})}.Sealed(key));
    EXPECT_EQ(client->Members(), (Users{"1", "2"}));

    VoiceEncoder encoder;
    std::vector<float> noise(kVoiceFrameSamples);
    std::ranges::generate(noise, [&] { return float(random() % 1000) / 1000; });
    const auto frame = encoder.Encode(noise).at(0);
    std::uint64_t number = 0;
    const auto secondsFor = [&](const std::string& speaker) {
        std::vector<std::string> flood;
        for (int i = 0; i < 10'000; ++i)
            flood.push_back(voicePacket::Counted{
                ++number, voicePacket::PackSound(speaker, voicePacket::PackFrame({std::uint16_t(i), frame.opus}))}
                                .Sealed(key));
        const std::clock_t start = std::clock();
        for (auto& packet : flood)
            line.received.Raise(packet);
        return double(std::clock() - start) / CLOCKS_PER_SEC;
    };
    const double dropped = secondsFor("3");  // who isn't audible
    EXPECT_LT(secondsFor("2"), 5 * dropped + 0.02) << "decoding them all takes far longer, on a busy machine, too";

    // A list of the old room arrives while the client waits for the pass to the next one.
    client->settings.getPass = [](const std::string&, const std::string&) { return GivenLate(); };
    auto next = client->Enter("1", "next");
    line.received.Raise(voicePacket::Counted{3, voicePacket::PackUsers(voicePacket::kMembers, {"1"})}.Sealed(key));
    EXPECT_EQ(client->room, "");
    ASSERT_TRUE(RunUntil([&] { return next.Done(); }));
    EXPECT_TRUE(next.await_resume()) << "refused";
}

/// Anything far louder would make the mixer turn all other sounds down for seconds.
TEST(VoiceDecoder, PlaysNothingLouderThanFullScale) {
    constexpr char kFullBand20Ms = '\xF8';
    VoiceDecoder decoder;
    std::mt19937 random(1);
    float loudest = 0;
    for (std::uint16_t number = 0; number < 500; ++number) {
        std::string noise(150, kFullBand20Ms);
        std::generate(noise.begin() + 1, noise.end(), [&] { return char(random()); });
        decoder.Decode({number, noise});
        std::array<float, 2 * kVoiceFrameSamples> played{};
        decoder.Stream()->MixInto(played.data(), kVoiceFrameSamples);
        loudest = std::max(loudest, std::ranges::max(played));
    }
    EXPECT_GT(loudest, 0.5);
    EXPECT_LE(loudest, 1);
}

}  // namespace
}  // namespace net
