/*
 * Steps that let the owner of the player's clan write in its chat or remove a member, straight on
 * the practice server.
 */
#include "practice/clans/clan_chat_room.h"
#include "test/tours/tour.h"

namespace test {
namespace {

// Takes the first member listed as the owner; throws if the player is in no clan.
practice::ClanMembership OwnerOfPlayersClan(Tour& tour) {
    practice::ClanBook book(tour.server);
    return book.MembersOf(book.MembershipOf(tour.PlayerId()).value().clan).front();
}

/// `clan_owner_says WORDS`
const TourStep kClanOwnerSays("clan_owner_says", [](Tour& tour, const std::string& words) {
    const auto owner = OwnerOfPlayersClan(tour);
    practice::ClanChatRoom(tour.server, owner.clan).Send({.sender = owner.player, .clientId = words, .text = words});
});

/// `clan_owner_kicks 140`, or `clan_owner_kicks me`
const TourStep kClanOwnerKicks("clan_owner_kicks", [](Tour& tour, const std::string& who) {
    // Must come before the removal: after `me` is kicked, the player's membership can't be looked
    // up.
    const auto owner = OwnerOfPlayersClan(tour);
    const std::int64_t target = who == "me" ? tour.PlayerId() : std::stoi(who);
    practice::ClanBook book(tour.server);
    book.RemoveMember(book.MembershipOf(target).value().id);
    book.Note({.clan = owner.clan, .type = "user_kicked", .initiator = owner.player, .target = target});
    for (const auto& notice : book.TakeUnannouncedNotices())
        practice::ClanChatRoom(tour.server, notice.clan).Announce(notice);
});

}  // namespace
}  // namespace test
