/*
 * Plays another player on the relay, out of the account and permission JSON it is built from.
 * Search connects and asks for a match; the match data from the relay fills room, and the
 * matchmaker's success callback calls SitDown, which turns room's players into a session and a
 * bot-driven agent. So room must be filled before SitDown runs.
 */
#pragma once
#include "hosted/relay/relay_match_session.h"
#include "hosted/scene/game_play_manager.h"

namespace test {

/// Another person's device: the game's relay client and match, with a bot on the seat.
struct OtherDevice final : engine::Object {
    OtherDevice(const engine::Json& account, const engine::Json& permission)
        : id(account["id"].Int()), token(account["credentials"].Get("access", "")) {
        const engine::Json& server = permission["servers"][0];
        relay->clientSettings = {"http", server["ip"].String(), server.Get("port", 0),
                                 server["config"][0]["config"]["key"].String()};
        relay->SetCredentials(account["uuid"].String(), token);
        // Parsed twice because the text is a JSON string whose content is JSON again: the first
        // pass gives the inner text, the second the object with the players.
        relay->matchDataRetrievedCallback = {
            this, [this](const std::string& text) { room = engine::Json::Parse(engine::Json::Parse(text).String()); }};
        relay->matchmaker->RegisterCallbackForMatchMakeSuccess({this, [this] { SitDown(/*isRejoining=*/false); }});
        relay->RegisterLobbyStateCallback({this, [this](int opCode, const std::string& text) { last[opCode] = text; }});
    }
    engine::Task<> Connect() { return relay->HandleNakamaActivityPrequesites(false); }
    engine::Task<> Search(int matchType) {
        co_await Connect();
        // Not awaited: Search ends once the request is made, and the seat is taken later through
        // the success callback.
        relay->matchmaker->RequestToFindAMatch({.minLobbySize = 10, .maxLobbySize = 10, .minVersion = 1}, matchType)
            .Forget();
    }
    void SitDown(bool isRejoining) {
        std::vector<foundation::RoomPlayerData> players;
        for (auto& player : room["players"].Items())
            players.push_back(
                {player["profile_name"].Or(std::string()), "1", player.Get("id", 0), player["uuid"].String()});
        people->FillIngamePlayerData(players);
        people->SetIfUserIsRejoining(isRejoining);
        session = engine::Make<hosted::RelayMatchSession>(*relay, *people);
        auto seating = session->TakeSeat();
        agent = engine::Make<hosted::SingleAgentGameplayController>(seating.setup, seating.myId, seating.status,
                                                                    std::move(seating.transferer));
        agent->GetGame().isLocalPlayer = false;
        agent->GetGame().joinedInProgress = true;
        agent->SetBot(7);
        agent->SetReadyToExecute();
        // Comes last because it is given the agent's strategy and a StartGame bound to the agent's
        // game, so the agent must exist by now.
        session->OnSeated(agent->GetStrategy(), {&agent->GetGame(), &hosted::GameModel::StartGame});
    }

    std::int64_t id;
    std::string token;
    engine::Json room;
    std::map<int, std::string> last;  // of the lobby's states, by opcode
    // The order of these members matters: people is built from relay->presence, and the session is
    // made from both. Destruction goes in reverse, so relay outlives them.
    engine::Own<hosted::NakamaManager> relay = engine::Make<hosted::NakamaManager>(false);
    engine::Own<hosted::VavuzMetaGameplayDataHolder> people =
        engine::Make<hosted::VavuzMetaGameplayDataHolder>(*relay->presence);
    engine::Own<hosted::RelayMatchSession> session;
    engine::Own<hosted::SingleAgentGameplayController> agent;
};

}  // namespace test
