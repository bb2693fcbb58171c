/*
 * Runs the match's scene with the test in the server's place. The constructor registers the
 * services, defines the scenes and enters the match, so a derived test starts with the scene
 * already loaded. From there Tell, TellAgain and TellBare hand messages straight to the presenters
 * and run one frame. What the match sends comes to FakeGameServer, which records it for Sent and
 * passes it to the answer hook if one is set. The session and the stamped responses carry the same
 * match id.
 */
#pragma once
#include "assets/install.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "match/core/entry/leaving.h"
#include "match/core/entry/server_authoritative_game_initializer.h"
#include "match/install.h"
#include "match/transport/contract/flow.h"
#include "match/transport/link/game_server_connection_service.h"
#include "test/support/screen_test.h"
#include "test/support/silent_voice.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/base_popup.h"

namespace test {

/// Takes what the match sends.
class FakeGameServer final : public engine::Object, public match::GameServerConnectionService {
public:
    match::LiteNetLibClient& GetClient() override {
        if (!client_) client_ = engine::Make<match::LiteNetLibClient>();
        return *client_;
    }
    engine::Task<bool> ConnectAsync() override {
        connected = true;
        co_return true;
    }
    engine::Task<> DisconnectAsync() override {
        connected = false;
        co_return;
    }
    engine::Task<bool> EnsureConfiguredTransportAsync() override { return ConnectAsync(); }
    engine::Task<bool> ReconnectForRunningMatchAsync(match::GameTransportKind) override {
        // Assigns and returns at once: with canReconnect false the caller gets false, and Send
        // throws from then on until a later connect sets the flag again.
        co_return connected = canReconnect;
    }
    void Send(const match::Message& message) override {
        if (!connected) throw match::GameServerNotConnected();
        // Recorded before the hook runs, so the hook already finds the message at the end of sent.
        sent.push_back(message);
        if (answer) answer(message);
    }

    std::function<void(const match::Message&)> answer;
    bool connected = true, canReconnect = true;
    std::vector<match::Message> sent;

private:
    engine::Own<match::LiteNetLibClient> client_;
};

/// The match's scene, whose game server is the test:
///
///     StartGame();                                                  // ten players sit down; we have seat 0
///     Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});    // TellAgain: as to one who comes back
///     EXPECT_TRUE(Shows("کاوه"));
///     Tap("like");
///     EXPECT_EQ(Sent<PlayerLikeRequest>().size(), 1u);
///     Picture("speaking");
///
/// Only some features, in place of all:
///
///     struct Speaking : MatchTest {
///         Speaking() : MatchTest({{Feature<PlayerSpeakPresenter>()}}) {}
///     };
class MatchTest : public ScreenTest {
protected:
    // A derived constructor's body runs after the scene has loaded, so features have to come in
    // through this argument to be in place for that first load.
    explicit MatchTest(match::FeatureInitializerRepository features = match::MatchFeatures()) {
        using namespace foundation;
        ServiceLocator::Register(engine::Make<DataManager>());
        assets::Install();
        ServiceLocator::Register(engine::Make<ui::LoadingOverlay>());
        ServiceLocator::Register(engine::Make<Home>());
        ServiceLocator::Register(engine::Make<SilentVoiceSource>());
        server = &ServiceLocator::Register(engine::Make<FakeGameServer>());
        match::MatchSetup::Get().featureInitializerRepository = std::move(features);
        match::MatchSession::Get().matchId = id;
        match::MatchSession::Get().clientToken = match::Guid::New();
        SetData<RiziMatchId>(id.Text());
        SetData<ClientGuid>(match::MatchSession::Get().clientToken.Text());
        world.Define("Meta", [](engine::Node&) {});
        world.Define(kScene, [](engine::Node& root) { engine::Templates::Build(kScene, root); });
        // A reload brings a new canvas holder, so the popups' canvas is looked up after each load
        // instead of once.
        world.sceneLoaded.Add(this_.get(), [this](std::string) {
            if (auto* holder = world.Find<ui::PopupsCanvasHolderObject>()) popups->canvas = &holder->GetNode();
        });
        EnterMatch();
    }
    ~MatchTest() override {
        world.Clear();
        match::PostMatchWindow::Reset();
    }

    /// Loads the scene, anew if there is one, and lets it build its features.
    void EnterMatch() {
        // server->sent and server->connected stay as they are, so after a second entry Sent still
        // gives the requests from before it. Clear server->sent to count anew.
        world.Load(kScene);
        loop.Run(2.5);
    }
    /// The start of the game: ten players, of whom we are this one.
    void StartGame(int mySeat = 0) { Tell(StartMessage(mySeat)); }
    match::StartGameSuccessResponseModel StartMessage(int mySeat = 0) const {
        match::StartGameSuccessResponseModel start;
        start.playerLogicalId = mySeat;
        // Seat 3, for example, gets the fourth name, avatarId "4" and sId 103. MatchId is not set
        // here, since Tell stamps it.
        for (int seat = 0; seat < int(kNames.size()); ++seat) {
            start.allPlayerLogicalIds.push_back(seat);
            start.profiles.push_back({.playerId = seat,
                                      .name = kNames[std::size_t(seat)],
                                      .avatarId = std::to_string(seat + 1),
                                      .sId = 100 + seat});
        }
        return start;
    }

    template <class R> requires std::is_base_of_v<match::Response, R>
    void Tell(R response) {
        // The response is this function's own copy, so stamping it leaves the caller's object
        // alone. This write needs R to derive from match::Response.
        response.MatchId = id;
        match::PresenterRegistry::InvokePresenters(match::GeneralResponseModel<R>{std::move(response)});
        loop.Frame();
    }
    template <class R> requires std::is_base_of_v<match::Response, R>
    void TellAgain(R response) {
        response.MatchId = id;
        match::PresenterRegistry::InvokePresenters(match::RejoinResponseModel<R>{std::move(response)});
        loop.Frame();
    }
    /// For what travels without an envelope.
    void TellBare(const match::Message& message) {
        // Nothing is stamped or wrapped here, so a message that needs a match id must bring it.
        match::PresenterRegistry::InvokePresenters(message);
        loop.Frame();
    }

    match::DateTime Now() const { return foundation::Utility::GetDateTimeUtc(); }
    // In(1.5) adds TimeSpan(1500). The cast drops any fraction below one unit, and a negative
    // argument gives a time in the past.
    match::DateTime In(double seconds) const { return Now() + foundation::TimeSpan(std::int64_t(seconds * 1000)); }
    match::PlayerTurnDto Turn(int seat, double seconds = 30) const {
        // The seats go round: Turn(9) has (9 + 1) % 10 = 0 as its next.
        return {.CurrentTurn = seat,
                .NextTurn = (seat + 1) % int(kNames.size()),
                .TurnStartTime = Now(),
                .TurnEndTime = In(seconds)};
    }

    /// All requests or messages of a class that the match has sent.
    template <class R> std::vector<R> Sent() const {
        // The result holds copies in the order of sending, so later sends don't change it; it is
        // empty when nothing matches.
        std::vector<R> found;
        for (auto& message : server->sent)
            if (auto* request = message.template Body<R>()) found.push_back(*request);
        return found;
    }

    static constexpr auto kScene = "ServerAuthoritativeGameplay";
    // The position is the seat and the size is the number of players: StartMessage and Turn both
    // count by it.
    inline static const std::vector<std::string> kNames{"آرش",   "نگار",  "کاوه",  "مریم",           "Sam_77",
                                                        "ساناز", "بردیا", "گلناز", "محمدحسین رضایی", "رها"};
    const match::Guid id = match::Guid::New();
    FakeGameServer* server = nullptr;

private:
    // Only the changes by name and to meta load a scene. The other requests do nothing, so a match
    // that makes them stays in its scene.
    struct Home final : engine::Object, foundation::SceneController {
        void RequestToChangeScene(const std::string& name) override { engine::World::Get().Load(name); }
        void RequestToChangeSceneToMeta(bool) override { RequestToChangeScene("Meta"); }
        void RequestToEnterMetaFromStartup() override {}
        void RequestToChangeSceneToGamePlay() override {}
        void RequestToChangeSceneToIntro() override {}
        void RequestToChangeSceneToSplashScreen() override {}
        void RequestToChangeSceneToSignupSigninFlow() override {}
        void RequestToChangeSlideToMetaHome(bool) override {}
        void ChangeSceneToMetaAfterGameplaySession(foundation::WayHome) override {}
        void ChangeMetaNavigationToHome(foundation::WayHome) override {}
        void ChangeSceneToMetaAfterGameplayPhoton(bool) override {}
    };
    engine::Own<engine::Object> this_ = engine::Make<engine::Object>();
};

}  // namespace test
