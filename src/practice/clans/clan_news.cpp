/*
 * Moves the clans on without a request from the player: visitors arrive, simulated owners answer,
 * and listeners hear of new notices. The Plan methods only arrange for Settle to run later. Settle
 * asks the store what is due by now, so it may run at any time and more than once. Its
 * announcements are queued with no delay instead of being made on the spot.
 */
#include "practice/clans/clan_news.h"

namespace practice {
namespace {

/// A simulated player who has no clan and has asked none; 0 when there is nobody left.
std::int64_t FindClanSeeker(Server& server, ClanBook& book) {
    // Worked out afresh for each visit, so someone who joined or asked during the same Settle is
    // not picked twice.
    const auto requests = book.Requests();
    std::vector<std::int64_t> seekers;
    for (const std::int64_t person : server.players.People())
        if (!book.MembershipOf(person) && !std::ranges::count(requests, person, &ClanBook::JoinRequest::player))
            seekers.push_back(person);
    return seekers.empty() ? 0 : seekers.front();
}

}  // namespace

void ClanNews::Settle() {
    ClanBook book(server_);
    book.SettleTags();
    SendVisitors(book);
    AnswerRequests(book);
    server_.After(0, [this] { Announce(); });
}

void ClanNews::PlanVisitors(std::int64_t clan) {
    const std::int64_t now = ClanBook(server_).NowSeconds();
    for (const Json& delay : server_.Data("clans.json")["visitors_after_seconds"].Items()) {
        // The due time is stored besides the timer, so any later Settle can pick up the visit. At
        // second 1000, a delay of 30 is stored as 1030.
        server_.store.Run("INSERT INTO clan_visits VALUES (NULL, ?, ?)", {clan, now + delay.Int()});
        SettleAfter(delay.Int());
    }
}

void ClanNews::PlanAnswer() { SettleAfter(server_.Data("clans.json")["answer_after_seconds"].Int()); }

void ClanNews::SettleAfter(std::int64_t seconds) {
    constexpr double kMargin = 0.1;  // a timer must not fire just before its second
    server_.ActAfter(double(seconds) + kMargin, [this] { Settle(); });
}

void ClanNews::Announce() {
    for (const ClanNotice& notice : ClanBook(server_).TakeUnannouncedNotices())
        for (const auto& listener : listeners)
            server_.store.InTransaction([&] { listener(notice); });
}

void ClanNews::SendVisitors(ClanBook& book) {
    Store& store = server_.store;
    for (const auto& visit : store.Run("SELECT id, clan FROM clan_visits WHERE due <= ?", {book.NowSeconds()})) {
        // Deleted before the checks, so a visit to a missing, full or closed clan is used up and
        // not tried again.
        store.Run("DELETE FROM clan_visits WHERE id = ?", {visit[0]});
        const auto clan = book.Find(visit[1].Int());
        const std::int64_t person = FindClanSeeker(server_, book);
        if (!clan || !person || book.IsFull(clan->id)) continue;

        if (clan->joinState == "request_only") book.AddRequest(clan->id, person);
        if (clan->joinState != "open") continue;
        book.AddMember(clan->id, person);
        book.Note({.clan = clan->id, .type = "user_joined", .initiator = person});
    }
}

void ClanNews::AnswerRequests(ClanBook& book) {
    // With a wait of 20 seconds at second 1000 this is 980: requests made at 980 or earlier are
    // answered now.
    const std::int64_t askedBy = book.NowSeconds() - server_.Data("clans.json")["answer_after_seconds"].Int();
    for (const auto& request : book.Requests()) {
        // Takes the first member for the owner, so MembersOf has to list the owner first.
        const std::int64_t owner = book.MembersOf(request.clan).at(0).player;
        if (request.createdTime > askedBy || !server_.players.IsPracticePerson(owner)) continue;

        const bool isAccepted = !book.MembershipOf(request.player) && !book.IsFull(request.clan);
        book.RemoveRequest(request.id);
        if (isAccepted) book.AddMember(request.clan, request.player);
        book.Note({.clan = request.clan,
                   .type = isAccepted ? "join_req_accept" : "join_req_decline",
                   .initiator = owner,
                   .target = request.player});
    }
}

}  // namespace practice
