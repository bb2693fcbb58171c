/*
 * Brings one match to an open auction with a speaker's voice playing, then times 1200 frames of it
 * twice, first repainting the changes and then everything. The constructor does the whole
 * preparation, and Play drives the match from there: each timed frame delivers the messages that
 * are due, advances the loop, repaints the pixel buffer and trims the rasters. Both runs share one
 * table, so the second goes on from the price, the match and the rasters that the first left
 * behind.
 */
#pragma once
#include "engine/app/repainter.h"
#include "engine/draw/raster.h"
#include "inventory/wallet/currencies_image_config.h"
#include "match/roles/auction/special_challenge_popup_view.h"
#include "test/bench/measure.h"
#include "test/support/fake_http.h"
#include "test/support/match_test.h"
#include "test/support/practice_server.h"
#include "test/support/reactions.h"
#include "test/support/recording_device.h"
#include "test/support/temp_folders.h"
#include "test/support/voice_user.h"

namespace bench {

/// The most that a day asks of a frame at 1080 x 1920: the auction's popup is open and bids fly, emotes cross the
/// table, and a speaker's voice plays. The time includes that speaker's encoder and the voice server.
class BusyTable final : test::TempFolders, test::MatchTest {
public:
    static void Run() {
        std::puts("the busiest table (processor ms a frame: median, slowest tenth; goal: under 6)");
        BusyTable table;
        table.Play("drawn where it changed, as in the game", Repaint::Changes);
        table.Play("drawn whole", Repaint::All);
    }

private:
    enum class Repaint { Changes, All };
    static constexpr int kWidth = 1080, kHeight = 1920, kSeats = 10, kSpeaker = 3;
    // At 60 frames a second a run is 1200 / 60 = 20 seconds of play, with a bid every 2 seconds
    // (10 in all) and an emote every half second (40 in all).
    static constexpr int kFrames = 1200, kFramesPerBid = 120, kFramesPerEmote = 30;
    static constexpr double kTone = 400;  // hertz

    BusyTable() {
        engine::Screen::Resize(kWidth, kHeight);
        test::SwitchReactionsOn();
        FillWallet();
        SwitchVoiceOn();
        EnterMatch();
        StartGame();
        test::RunFor(8);
        Tell(match::DayAnnouncementResponse{.Day = 1});
        test::RunFor(6);
        // The turn goes to the seat whose number the voice client also enters the room with, so
        // the voice heard belongs to the player who is speaking.
        Tell(match::DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(kSpeaker, 90)});
        Tell(match::SpecialChallengeAuctionOpenedResponse{.initialPriceOptions = NextPrice()});
        test::RunFor(2);
        Tap("AuctionButton");
    }
    void TestBody() override {}

    void FillWallet() {
        foundation::ServiceLocator::Register(engine::Make<inventory::CurrenciesImageConfig>());
        foundation::ServiceLocator::Register(engine::Make<inventory::InventoryWalletContainer>())
            .InitializeCurrencies({{1, "coin", 5000}, {2, "gem", 20}});
    }
    void SwitchVoiceOn() {
        using namespace foundation;
        test::AddMainServer(practice_.Address());
        device_.granted = {engine::Device::Permission::Microphone};
        // The match is given the same id.Text() that the speaker enters with below. With two
        // different rooms the table would not hear the tone.
        practice_.Change("match.json", "voice.test_room", id.Text());
        ServiceLocator::UnRegister<test::SilentVoiceSource>();
        SetData<PhotonVoiceActive>(true);
        SetData<PhotonVoiceUrl>("127.0.0.1");
        SetData<PhotonVoicePort>(practice_.Voices().Port());
        SetData<AccessToken>(NewToken("listener"));
        speaker_.client->Enter(std::to_string(kSpeaker), id.Text()).Forget();
        speaker_.client->transmits = true;
    }
    std::string NewToken(const std::string& device) {
        return practice_.SignUp(device)["credentials"]["access"].String();
    }
    // Raises the price by 10 at each call and offers it as the single option. The constructor's
    // call gives 20, the ten bids of the first run give 30 to 120, and those of the second 130 to
    // 220.
    std::vector<match::Inventory::Currency> NextPrice() { return {{.name = "coin", .amount = price_ += 10}}; }

    void Play(const char* name, Repaint repaint) {
        std::vector<double> took;
        int busy = 0;
        for (int frame = 0; frame < kFrames; ++frame) {
            took.push_back(ProcessorTime([&] {
                SendMessagesOf(frame);
                loop.Frame(1 / 60.);
                // Makes the repainter drop what it knows of the last frame, so that the Update
                // that follows paints the whole screen.
                if (repaint == Repaint::All) repainter_.Forget();
                repainter_.Update(pixels_.data(), kWidth, kHeight, kWidth * 4);
                engine::TrimRasters(engine::RoomForRasters(kWidth, kHeight));
            }));
            // Counts a frame only if the popup, an emote and the tone are all there at once: 900
            // such frames of 1200 print as 75.0. The check stands outside the timed lambda, so
            // that its searches are not part of the cost. A low percentage means that the times
            // above it are not those of a full table.
            busy += world.Find<match::SpecialChallengePopupView>() &&
                    match::MatchObjects::TryFind<match::MatchScreen>()->effects->Look("EmoteView") &&
                    test::FakeHeadset::OfTheGame().Hears(kTone);
        }
        Report(name, took);
        std::printf("  %-44s %8.1f\n", "  % of frames with popup, emote and voice", 100.0 * busy / kFrames);
    }
    void SendMessagesOf(int frame) {
        constexpr std::array kEmotes{"tomato", "egg", "axe", "heart", "bomb"};
        // Frame 0 is due for both messages, so a run starts with a bid and an emote. The owners go
        // through the seats in order: frame 240 gives 240 / 120 % 10 = 2.
        if (frame % kFramesPerBid == 0)
            Deliver(match::SpecialChallengeBidAcceptedResponse{.newOwnerPlayerId = frame / kFramesPerBid % kSeats,
                                                               .nextChallengePriceOptions = NextPrice()});
        if (frame % kFramesPerEmote != 0) return;
        // The receiver sits half the table away, so nobody sends to themselves. Frame 210 gives
        // number 7: seat 7 throws emote 7 % 5 = 2, the axe, at seat (7 + 5) % 10 = 2.
        const int number = frame / kFramesPerEmote;
        Deliver(match::PlayerEmoteResponse{.PlayerId = number % kSeats,
                                           .EmoteName = kEmotes[std::size_t(number) % kEmotes.size()],
                                           .ReceiverId = (number + kSeats / 2) % kSeats});
    }
    template <class R> static void Deliver(R response) {
        match::PresenterRegistry::InvokePresenters(match::GeneralResponseModel<R>{std::move(response)});
    }

    test::RecordingDevice device_;
    test::PracticeServer practice_;
    // Must stay below practice_, because members are built in the order of their declaration, and
    // both this initializer and NewToken use the server.
    test::VoiceUser speaker_{practice_, NewToken("speaker"), kTone};
    int price_ = 10;
    engine::Repainter repainter_;
    std::vector<std::uint32_t> pixels_ = std::vector<std::uint32_t>(kWidth * kHeight);
};

}  // namespace bench
