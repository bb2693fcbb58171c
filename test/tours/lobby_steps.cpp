#include "hosted/scene/game_play_manager.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// shared TEXT: what the player last handed to the share sheet contains this.
const TourStep kShared("shared", [](Tour& tour, const std::string& text) {
    const auto& shared = tour.device.shared;
    tour.WaitUntil([&] { return !shared.empty() && shared.back().find(text) != std::string::npos; },
                   "nothing was shared with " + text);
});

/// Lets the hosted match run to its end while the player does nothing.
const TourStep kFinishFriendlyMatch("finish_friendly_match", [](Tour&, const std::string&) {
    constexpr double kLongestMatchSeconds = 3 * 3600, kCoarseFrameSeconds = 0.5;
    const auto isOver = [] {
        auto* match = hosted::GamePlayManager::Strategy();
        return match && match->gameModel.State() == hosted::GameStates::Finish;
    };
    if (!RunUntil(isOver, kLongestMatchSeconds, kCoarseFrameSeconds)) throw std::runtime_error("the match didn't end");
});

}  // namespace
}  // namespace test
