#pragma once
#include <regex>

#include "foundation/data/data_manager.h"
#include "hosted/relay/relay_match_session.h"
#include "lobby/join/match_join_flow_handler_service.h"
#include "lobby/matchmaking/match_starter.h"
#include "test/support/other_device.h"
#include "test/support/start_test.h"

namespace test {

using namespace hosted;
using engine::Json;
using engine::Make;
using engine::Own;
using foundation::Data;
using foundation::ServiceLocator;
using foundation::SetData;

/// The whole game against the practice relay. Its match scene has no screen, so a bot plays the player's seat.
struct RelayMatchTest : StartTest {
    static constexpr const char* kScene = "VidiDarodOvuridOdar";
    static constexpr double kFrame = 0.2, kWholeMatch = 3 * 3600;

    RelayMatchTest() {
        // RELAY_SEED=5 plays other matches.
        if (const char* seed = std::getenv("RELAY_SEED")) server.random.seed(std::uint64_t(std::atoi(seed)));
        Json configuration = server.Data("configuration.json");
        const std::regex mode(R"("game_server_mode":"server_authoritative")");
        server.ReplaceData("configuration.json",
                           Json::Parse(std::regex_replace(configuration.Text(), mode,
                                                          R"("game_server_mode":"client_authoritative")")));
    }
    ~RelayMatchTest() override { other.reset(); }

    void LeaveOutTheScreen() {
        ASSERT_TRUE(
            RunUntil([] { return ServiceLocator::IsInited() && ServiceLocator::TryFind<lobby::MatchStarter>(); }));
        ServiceLocator::UnRegisterAll<MatchScreenFactory>();
        world.Define(kScene, [](engine::Node& root) { root.AddChild("Match").Add<GamePlayManager>(); });
    }
    enum class Screen { LeftOut, Shown };
    void ComeHome(Screen screen = Screen::LeftOut) {
        Launch();
        if (screen == Screen::LeftOut) LeaveOutTheScreen();
        ASSERT_TRUE(ComesHome());
        foundation::Popups().CloseAllPopups();
        me = server.PlayerOf(Data<foundation::AccessToken>());
        server.players.Give(me, "coin", 500);
        SetData<foundation::AgeClassificationCode>(2);
    }
    void AddOtherDevice() {
        const Json account = server.SignUp("other");
        server.players.Give(account["id"].Int(), "coin", 500);
        other = Make<OtherDevice>(account, Ask("GET", "/api/match/type/1/can_join/").second);
    }
    /// The player's own second device, which is `other` from then on.
    bool ConnectsElsewhere(const std::string& token = Data<foundation::AccessToken>()) {
        const Json account{{"id", me}, {"uuid", server.players.Card(me)["uuid"]}, {"credentials", {{"access", token}}}};
        const std::string stranger = server.SignUp("stranger")["credentials"].Get("access", "");
        other = Make<OtherDevice>(account, Ask("GET", "/api/match/type/1/can_join/", {}, stranger).second);
        return Play([connected = other->Connect()] { return connected.Done(); }, 20);
    }
    void StartMatch() {
        ServiceLocator::Find<lobby::MatchStarter>().Start().Forget();
        if (other) other->Search(1).Forget();
        ASSERT_TRUE(Play([&] { return Ours() && Ours()->State() == GameStates::DaySpeaking; }, 120)) << log;
    }

    std::pair<int, Json> Ask(const std::string& method, const std::string& path, const Json& body = {},
                             std::string token = "") {
        if (token.empty()) token = Data<foundation::AccessToken>();
        std::optional<engine::HttpResponse> response;
        server.network.Send({.method = method,
                             .url = server.Address() + path,
                             .headers = {{"Authorization", "Bearer " + token}, {"Content-Type", "application/json"}},
                             .body = body.IsNull() ? "" : body.Text()},
                            {&server.network, [&](const engine::HttpResponse& got) { response = got; }});
        RunUntil([&] { return response.has_value(); });
        return {response->status, Json::TryParse(response->body).value_or(Json())};
    }
    void Cut(std::int64_t player) { Ask("POST", "/practice/relay/cut/", {{"player", player}}); }

    bool Play(const std::function<bool()>& done, double seconds = kWholeMatch) {
        return test::RunUntil(done, seconds, kFrame);
    }
    static GameModel* Ours() { return GamePlayManager::Strategy() ? &GamePlayManager::Strategy()->gameModel : nullptr; }
    GameModel& Theirs() { return other->agent->GetGame(); }
    static bool IsOver(GameModel& game) { return game.State() == GameStates::Finish; }
    GameModel& Host() { return Ours()->gamePlayStrategy->AmIHost() ? *Ours() : Theirs(); }
    std::string MatchPath() { return "/api/match/" + relay::WithoutNode(Data<foundation::LastMatchID>()); }
    std::size_t MatchesOf(std::int64_t player) { return server.store.Get(player, "match_history").Size(); }
    std::string LogEnd() { return log.substr(log.size() - std::min<std::size_t>(log.size(), 4000)); }

    void ExpectBothEndAlike() {
        ASSERT_TRUE(Play([&] { return IsOver(*Ours()) && IsOver(Theirs()); })) << LogEnd();
        EXPECT_NE(Ours()->IsVavuzWon, -1);
        EXPECT_EQ(Ours()->IsVavuzWon, Theirs().IsVavuzWon);
        EXPECT_EQ(Ours()->playerController.spectatorsId, Theirs().playerController.spectatorsId);
        EXPECT_EQ(Ours()->dayCounter, Theirs().dayCounter);
    }

    /// How many of 300 calls at once the relay answers.
    int Answered(NakamaManager& relay, const std::string& call, const Json& args = Json::Object()) {
        std::vector<engine::Task<RelayReply>> calls;
        while (calls.size() < 300)
            calls.push_back(relay.Call(call, args));
        EXPECT_TRUE(RunUntil([&] { return std::ranges::all_of(calls, [](auto& sent) { return sent.Done(); }); }));
        return int(std::ranges::count_if(calls, [](auto& sent) { return bool(sent.await_resume()); }));
    }

    std::int64_t me = 0;
    Own<OtherDevice> other;
};

}  // namespace test
