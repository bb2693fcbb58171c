/*
 * Sends the game server a join message with the match token as its id, then notes that a search
 * runs and brings the waiting page up for the match type, without awaiting an answer.
 */
#include "lobby/matchmaking/fake_match_maker.h"

#include "match/transport/link/game_server.h"
#include "match/transport/link/match_token.h"

using namespace foundation;

namespace lobby {

engine::Task<> FakeMatchMakerImpl::Join(std::string matchType, std::string) {
    ServiceLocator::Find<match::GameServer>().Send(match::FakeJoinedMatchMaking{.id = match::MatchToken()});
    inMatchMaking_ = true;
    page_->Present(matchType);
    co_return;
}

engine::Task<> FakeMatchMakerImpl::Leave() {
    inMatchMaking_ = false;
    co_return;
}

}  // namespace lobby
