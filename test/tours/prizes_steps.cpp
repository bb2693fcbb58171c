#include "engine/kernel/clock.h"
#include "foundation/data/data_manager.h"
#include "rewards/ads/video_network.h"
#include "test/support/shipped_data.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// Does it for one file, or for all of them.
void UseData(Tour& tour, const std::string& file, void (*use)(TestServer&, const std::string&)) {
    if (!file.empty()) return use(tour.server, file);
    for (const std::filesystem::path path : engine::Resources::List("practice"))
        if (path.parent_path() == "practice" && path.extension() == ".json") use(tour.server, path.filename());
}

/// "shipped FILE", or "shipped" alone for the whole world of ./play.
const TourStep kShipped("shipped", [](Tour& tour, const std::string& file) { UseData(tour, file, &UseShippedData); });

/// "plenty FILE", or "plenty" alone for the whole world of ./play --plenty.
const TourStep kPlenty("plenty", [](Tour& tour, const std::string& file) { UseData(tour, file, &UsePlentifulData); });

/// "win MATCH_TYPE": the server counts a won match for the player, as if it had been played.
const TourStep kWin("win", [](Tour& tour, const std::string& type) {
    const std::int64_t player = std::stoll(foundation::Data<foundation::ID>());
    for (auto& listener : tour.server.matchListeners)
        listener({.player = player, .type = type, .won = true, .cups = 25, .stars = 1});
});

/// "device_clock 72 -480": sets the device's clock on by so many hours, and its zone in minutes. The server's stays.
const TourStep kDeviceClock("device_clock", [](Tour& tour, const std::string& rest) {
    const auto [hours, zone] = SplitWord(rest);
    const std::int64_t millis = std::chrono::milliseconds(std::chrono::hours(std::stoi(hours))).count();
    tour.epoch += millis;
    tour.server.MoveTime(-millis);
    tour.server.SetTime(engine::UnixMillis());
    tour.device.utcOffsetMinutes = std::stoi(zone);
});

/// "wheel_video watched" or "wheel_video skipped": how the next videos end, without the film.
const TourStep kWheelVideo("wheel_video", [](Tour&, const std::string& end) {
    using enum rewards::VideoOutcome;
    rewards::VideoNetwork::Get().forcedOutcome = end == "watched" ? Watched : Skipped;
});

}  // namespace
}  // namespace test
