#pragma once
#include "engine/kernel/chance.h"
#include "hosted/commands/core/gameplay_agents.h"
#include "hosted/commands/vavuz/commands.h"
#include "hosted/ports/ai_common_port.h"
#include "test/support/game_test.h"

namespace test {

using namespace hosted;

/// Whole matches of bots, on the offline bus or on a relay of the test's own that takes a frame to deliver.
class HostedMatchTest : public GameTest {
protected:
    using Agent = SingleAgentGameplayController;
    static constexpr double kFrame = 0.5, kLongestMatch = 3 * 3600;

    struct Letter {
        int opCode;
        std::string text;
        int from;
        SeatIds to;
    };

    struct Link : BaseMessageTransferer {
        Link(HostedMatchTest& test, int seat) : test(test), seat(seat) {}
        MatchType GetMatchType() const override { return MatchType::Online; }
        void SendMessage(int opCode, const std::string& message, const SeatIds& to) override {
            test.letters.push_back({opCode, EncryptionManager::Get().Encrypt(message), seat, to});
        }
        HostedMatchTest& test;
        int seat;
    };

    /// Takes its time over announcements, and notes what the screen is told.
    struct SlowPort : AICommonPort, IScreenPort {
        using AICommonPort::AICommonPort;
        void Announce(Done done) override { CallAfter(*this, seconds, done).Forget(); }
        void ShowNotice(Notice notice, int) override { notices.push_back(notice); }
        void UpdateCancelMatchReports(const std::string& message, Done) override { toast = message; }
        void AnnounceChallenge(int getterId, bool amIGiver, engine::Callback<bool()> canGive) override {
            challenges.push_back(getterId);
            if (answersChallenges) AICommonPort::AnnounceChallenge(getterId, amIGiver, canGive);
        }
        double seconds = 0;
        bool answersChallenges = true;
        SeatIds challenges;
        std::vector<Notice> notices;
        std::string toast;
    };

    HostedMatchTest() { foundation::ServiceLocator::Init(); }

    void SitDown(int seed, int players = 10, bool withGod = false) {
        engine::Chance().seed(unsigned(seed));
        agents.clear();
        letters.clear();
        history.clear();
        states.clear();
        results.clear();
        host = firstNumber = 0;
        setup = OfflineMatchSetup(players, withGod);
        setup.speakingTimes = {.turn = 50, .challenge = 25, .defence = 40};  // chosen by the owner of a friends' room
        for (auto& player : setup.players)
            Join(player.userId);
        Game(0).StartGame();
    }

    Agent& Join(int seat, AgentStatus status = AgentStatus::NonHost) {
        auto link = engine::Make<Link>(*this, seat);
        link->hostId = host;
        auto& agent = *(agents[seat] = engine::Make<Agent>(setup, seat, status, std::move(link)));
        auto* port = (ports[seat] = engine::Make<SlowPort>(agent.GetGame(), engine::Chance()())).get();
        agent.SetPorts({port, port, port, port});
        agent.SetReadyToExecute();
        // No two clients use the same numbers, so that a text tells its command from all others.
        firstNumber += 1000;
        while (agent.GetGame().commandManager->GetCommandNumber() < firstNumber) {}
        Watch(agent);
        return agent;
    }

    /// Joins a running match, as a relay would see to it.
    void JoinLate(int seat) {
        const bool watches = seat > kGodSeat;
        Agent& agent = Join(seat, watches ? AgentStatus::Spectator : AgentStatus::NonHost);
        agent.GetGame().joinedInProgress = true;
        agent.GetStrategy().DecodeCommandAndAddToHistory(history);
        for (auto& player : setup.players)
            if (!agents.contains(player.userId)) agent.GetTransferer().playerLeft.Raise(player.userId);
        for (auto& [id, other] : agents)
            if (id != seat && !watches) other->GetTransferer().playerRejoined.Raise(seat);
        auto& link = agents.at(host)->GetTransferer();
        (watches ? link.spectatorNeedsData : link.rejoinedPlayerNeedsData).Raise(seat);
    }

    /// What the seat had not got out yet is lost. The lowest seat becomes the host.
    void Cut(int seat) {
        agents.erase(seat);
        ports.erase(seat);
        std::erase_if(letters, [seat](auto& letter) { return letter.from == seat; });
        if (seat == host) host = agents.begin()->first;
        for (auto& [id, agent] : agents) {
            agent->GetTransferer().SetHost(host);
            agent->GetTransferer().playerLeft.Raise(seat);
        }
    }

    /// After each broadcast command, a seat's state must be what it was on the first seat that ran that command.
    void Watch(Agent& agent) {
        GameModel* game = &agent.GetGame();
        game->finishedAsHost.Add(&loop, [this](const MatchStatsData& stats) { results.push_back(stats); });
        game->commandManager->executed.Add(&loop, [this, game](const BasicCommand& command) {
            const auto opCode = OpCode(command.GetOpCode());
            if (opCode == OpCode::MessageCommand || opCode == OpCode::EmptyCommand || opCode == OpCode::SendGameData)
                return;
            const std::string text = command.ToString();
            const Json state = SharedState(*game);
            const auto [first, isNew] = states.emplace(text, state);
            if (!isNew && first->second != state && !HasFailure())
                ADD_FAILURE() << "seat " << game->playerController.myId << " after " << text << "\n"
                              << state.Text() << "\n"
                              << first->second.Text();
            if (isNew) onCommand(*game, command);
        });
    }

    using Json = engine::Json;
    /// Without what each seat learns from the relay in its own time.
    static Json SharedState(const GameModel& game) {
        GameData data = game.GetGameData();
        data.lastCommand.clear();
        data.playerControllerData.offlinesId.clear();
        data.playerControllerData.offlineModelList = {};
        if (data.gameState == GameStates::DefenseSpeaking) data.gameState = GameStates::FinalVote;
        return engine::ToJson(data);
    }

    void Deliver() {
        for (auto& letter : std::exchange(letters, {})) {
            if (letter.to.empty()) history.push_back(letter.text);
            for (int copy = 0; copy < copies; ++copy)
                for (auto& [seat, agent] : agents)
                    if (letter.to.empty() || Contains(letter.to, seat))
                        agent->GetTransferer().OnTransfererRecieveMatchState(letter.opCode, letter.text, letter.from);
        }
    }

    bool PlayUntil(const std::function<bool()>& done, double seconds = kLongestMatch) {
        for (double played = 0; played < seconds && !done(); played += kFrame) {
            Deliver();
            loop.Frame(kFrame);
        }
        return done();
    }
    void PlayFor(double seconds) {
        PlayUntil([] { return false; }, seconds);
    }
    bool PlayUntilWait(OpCode wait) {
        return PlayUntil([&] { return Game(host).Flow().openWait == wait; });
    }
    bool PlayToTheEnd() {
        return PlayUntil([&] {
            return !results.empty() &&
                   std::ranges::all_of(agents, [](auto& seat) { return seat.second->GetGame().isFinished; });
        });
    }

    GameModel& Game(int seat) { return agents.at(seat)->GetGame(); }
    OnlineGamePlayStrategy& Strategy(int seat) { return agents.at(seat)->GetStrategy(); }
    PlayerController& Players() { return Game(host).playerController; }

    MatchSetup setup;
    int host = 0, copies = 1, firstNumber = 0;
    std::map<int, engine::Own<Agent>> agents;
    std::map<int, engine::Own<SlowPort>> ports;
    std::vector<Letter> letters;
    std::vector<std::string> history;
    std::map<std::string, Json> states;  // by the command's text
    std::vector<MatchStatsData> results;
    /// Once for each command, on the first seat that has run it.
    std::function<void(GameModel&, const BasicCommand&)> onCommand = [](auto&, auto&) {};
};

}  // namespace test
