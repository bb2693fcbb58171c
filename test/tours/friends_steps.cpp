/*
 * Tour steps that bring about social events around the player. Requests, referrals and match
 * history go straight to the practice server, while the invitation link is raised as a device
 * event, as if it had been opened outside the game.
 */
#include "engine/device/device.h"
#include "foundation/util/date_time.h"
#include "practice/social/friends.h"
#include "test/tours/tour.h"

namespace test {
namespace {

using engine::Json;

// The argument is the sender's player id, not an index; std::stoll throws if it isn't a number.
const TourStep kAskedBy("asked_by", [](Tour& tour, const std::string& sender) {
    practice::RequestFriendship(tour.server, std::stoll(sender), tour.PlayerId());
});

const TourStep kReferred("referred", [](Tour& tour, const std::string& newcomer) {
    practice::RedeemReferral(tour.server, std::stoll(newcomer), tour.PlayerId());
});

const TourStep kReferralLink("referral_link", [](Tour&, const std::string& code) {
    engine::Device::linkOpened.Raise("gloamtide://game?invite_friend?id!" + code);
});

/// "played won Doctor" adds a match to the player's history.
const TourStep kPlayed("played", [](Tour& tour, const std::string& line) {
    using namespace std::chrono_literals;
    const auto [outcome, role] = SplitWord(line);
    // Any other word than "won" counts as a loss, which gives 0 cups and 20 coins instead of 24
    // and 120.
    const bool won = outcome == "won";
    const Json card = tour.server.players.Card(tour.PlayerId());
    const Json seat{
        {"won", won}, {"role", role}, {"cup", won ? 24 : 0}, {"coin", won ? 120 : 20}, {"avatar", card["avatar"]}};
    // The match ends at the server's present time and starts 24 minutes earlier, so it follows the
    // server's clock when a tour moves it.
    const foundation::DateTime end{foundation::TimeSpan(tour.server.Now())};
    const Json times{{"start_time", foundation::FormatDateTime(end - 24min)},
                     {"end_time", foundation::FormatDateTime(end)}};
    // The stored history is read, extended and written back whole, so earlier matches stay in it.
    Json history = tour.server.store.Get(tour.PlayerId(), "match_history");
    history.Add({{"result", {{"players", {{card["uuid"].String(), seat}}}, {"match", times}}}});
    tour.server.store.Set(tour.PlayerId(), "match_history", history);
});

}  // namespace
}  // namespace test
