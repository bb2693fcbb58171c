#pragma once
#include "lobby/matchmaking/match_maker.h"

namespace lobby {

/// Asks the game server for a match directly, for test servers that have no match-maker. They answer with
/// FakeMatchMade, which the MatchMakingController handles.
class FakeMatchMakerImpl final : public engine::Object, public MatchMaker {
public:
    explicit FakeMatchMakerImpl(MatchMakingPagePresenter& page) : page_(&page) {}
    engine::Task<> Join(std::string matchType, std::string userInGameType) override;
    engine::Task<> Leave() override;
    bool IsInMatchmaking() const override { return inMatchMaking_; }
    bool IsConnected() const override { return false; }

private:
    engine::Ref<MatchMakingPagePresenter> page_;
    bool inMatchMaking_ = false;
};

}  // namespace lobby
