#include "practice/seasons/season_pass.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// `season_score 50` sets the player's score in the running season, on the server.
const TourStep kSeasonScore("season_score", [](Tour& tour, const std::string& score) {
    auto status = practice::SeasonStatus::Of(tour.server, tour.PlayerId());
    status.score = std::stoi(score);
    status.Save(tour.server, tour.PlayerId());
});

}  // namespace
}  // namespace test
