/*
 * Gathers the steps that clan routes share. ClanRoutes::On settles the news, wraps the request in
 * a ClanCall and runs the handler, which uses the Require methods to learn whom and what it deals
 * with. A check that fails throws a Refusal, so checks belong before a handler's first change.
 */
#include "practice/clans/clan_call.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/url.h"
#include "practice/paging.h"
#include "practice/search.h"

namespace practice {

ClanMembership ClanCall::RequireMembership() {
    const auto own = book.MembershipOf(call.player);
    if (!own) throw Refusal(404, "not_in_clan", "عضو هیچ اتحادی نیستی");
    return *own;
}

ClanMembership ClanCall::RequireOwner(const std::string& code) {
    const auto own = book.MembershipOf(call.player);
    // Someone without a clan and a plain member get the same refusal.
    if (!own || !own->isOwner) throw Refusal(403, code, "not_owner");
    return *own;
}

ClanRecord ClanCall::RequireClan() {
    const auto clan = book.Find(call.Id());
    if (!clan) throw Refusal(404, "not_found", "این اتحاد دیگر وجود ندارد");
    return *clan;
}

// The clan is looked up first, so a missing one gives 404 even to a caller who owns nothing; the
// owner of another clan gets 403.
ClanRecord ClanCall::RequireOwnedClan() {
    ClanRecord clan = RequireClan();
    if (RequireOwner().clan != clan.id) throw Refusal(403, "access_denied", "not_owner");
    return clan;
}

void ClanCall::Charge(const Json& cost, const std::string& code) {
    const std::string& currency = cost["currency"]["name"].String();
    // Having exactly the price is enough: 50 of 50 passes, while 49 is refused before anything is
    // taken.
    if (call.players.Amount(call.player, currency) < cost["amount"].Int()) throw Refusal(402, code, "موجودی کافی نیست");
    call.players.Take(call.player, currency, cost["amount"].Int());
}

void ClanCall::Note(std::int64_t clan, const std::string& type, std::int64_t target, Json metadata) {
    book.Note(
        {.clan = clan, .type = type, .initiator = call.player, .target = target, .metadata = std::move(metadata)});
}

Json ClanCall::Describe(const ClanTagRecord& tag) const {
    // A tag whose expiration equals the present second is already expired.
    const char* status = tag.expiration > book.NowSeconds() ? "active" : "expired";
    return {{"id", tag.id},
            {"tag", tag.letters},
            {"tag_type", book.TagType(tag.letters.size())["id"]},
            {"status", tag.clan ? status : "released"},
            {"expiration", tag.expiration},
            {"reservation_end", book.ReservationEnd(tag)}};
}

Json ClanCall::Page(std::size_t count, const std::function<Json(std::size_t)>& describe) const {
    const auto size = std::size_t(call.server.Data("clans.json")["page_size"].Int());
    const std::string search = engine::Escaped(call.Query("search"));
    return RequestedPage(call, {count, size, describe, search.empty() ? "" : "search=" + search});
}

bool ClanCall::IsSought(const std::string& text) const { return IsFound(text, call.Query("search")); }

std::string PublicClanId(std::int64_t clan) {
    constexpr std::int64_t kFirstNumber = 4100;
    // Clan 7 becomes CLN-4107. The chat's join_room compares a client's clan_id with this text.
    return "CLN-" + std::to_string(kFirstNumber + clan);
}

Answer FieldError(const std::string& field, const std::string& message) {
    return Answer(Json{{field, Json::Array({message})}}, 400);
}

void ClanRoutes::On(const std::string& method, const std::string& path, Handler handler) const {
    // The handler is copied and news refers to the ClanNews itself, so the route doesn't need this
    // ClanRoutes to stay alive.
    server.On(method, "/v1/api/clan/" + path, [&news = news, handler](Call& call) {
        news.Settle();
        ClanCall clanCall{call, news};
        return handler(clanCall);
    });
}

}  // namespace practice
