#pragma once
#include "practice/clans/clan_news.h"

namespace practice {

/// One request about clans, with the checks that many of them share. Each check throws a Refusal.
struct ClanCall {
    Call& call;
    ClanNews& news;
    ClanBook book{call.server};

    ClanMembership RequireMembership();
    /// The caller's membership, which has to be that of an owner; `code` is what this call answers otherwise.
    ClanMembership RequireOwner(const std::string& code = "access_denied");
    /// The clan that the path names.
    ClanRecord RequireClan();
    /// The same, which the caller has to own.
    ClanRecord RequireOwnedClan();
    /// Takes a cost of the rules from the caller's wallet; `code` is what this call answers when there is too little.
    void Charge(const Json& cost, const std::string& code = "insufficient_funds");

    /// Something that the caller did.
    void Note(std::int64_t clan, const std::string& type, std::int64_t target = 0, Json metadata = Json::Object());
    /// {"id", "tag", "expiration", "reservation_end", ...}
    Json Describe(const ClanTagRecord& tag) const;
    /// The page of a list that the query asks for; `describe` gives the item at an index.
    Json Page(std::size_t count, const std::function<Json(std::size_t)>& describe) const;
    /// Whether a text fits the query's "search".
    bool IsSought(const std::string& text) const;
};

/// The ID that players give each other.
std::string PublicClanId(std::int64_t clan);
/// A rejected value, as the server's forms report it.
Answer FieldError(const std::string& field, const std::string& message);

/// Adds routes below /v1/api/clan/.
struct ClanRoutes {
    using Handler = Answer (*)(ClanCall&);
    Server& server;
    ClanNews& news;
    void On(const std::string& method, const std::string& path, Handler handler) const;
};
void ServeClanMembership(const ClanRoutes& routes);
void ServeClanTags(const ClanRoutes& routes);

}  // namespace practice
