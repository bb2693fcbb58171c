#include "test/tours/tour.h"

namespace test {
namespace {

/// `holds 2 gem`: the player's wallet on the server has just so much.
const TourStep kHolds("holds", [](Tour& tour, const std::string& rest) {
    const auto [amount, currency] = SplitWord(rest);
    const auto held = tour.server.players.Amount(tour.PlayerId(), currency);
    if (held != std::stoll(amount)) throw std::runtime_error("the wallet has " + std::to_string(held));
});

}  // namespace
}  // namespace test
