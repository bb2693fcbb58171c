/*
 * Founds a closed clan on the practice server with the player as its founder and gives it a tag.
 */
#include "practice/clans/clan_book.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// `lead_clan_with_tag YAR`
const TourStep kLeadClanWithTag("lead_clan_with_tag", [](Tour& tour, const std::string& letters) {
    constexpr std::int64_t kMonthSeconds = 30 * 86400;
    practice::ClanBook book(tour.server);
    const std::int64_t clan = book.Found({.name = "یاران", .joinState = "close", .avatar = 1}, tour.PlayerId());
    // The time stored is 2592000 seconds from the book's present.
    book.Save(practice::ClanTagRecord{0, clan, letters, book.NowSeconds() + kMonthSeconds});
});

}  // namespace
}  // namespace test
