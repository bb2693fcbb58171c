// Supporter banners. The world's banners are in resources/practice/supporter.json; those of accounts are approved at
// once.
#include "engine/kernel/paragraph.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/url.h"
#include "engine/kernel/utf8.h"
#include "practice/addresses.h"
#include "practice/features.h"
#include "practice/server.h"
#include "practice/shop/sales.h"

namespace practice {
namespace {

/// The server's record of all supports of accounts, oldest first:
/// [{"id", "owner", "support_type", "reason", "used", "visible", "approved_at", and what the owner wrote}]
const std::string kSupports = "supports";
// Holds one slug under each banner's id as text, so a player has at most one reaction to a banner
// and a new one replaces the old.
const std::string kSupportReactions = "supporter reactions";  // of a player: a slug for each banner's id
const std::string kHonoured = "honorary support given";
// SaveSupport finds an entry by its id less this number, so changing it would misplace all
// supports that are already stored.
constexpr std::int64_t kFirstSupportId = 5001;
// Paired by index with kLinkHosts, so an addition to one needs its partner at the same place in
// the other.
constexpr std::array kLinkKeys{"instagram_link", "telegram_link", "rubika_link"};
constexpr std::array kLinkHosts{"instagram.com/", "t.me/", "rubika.ir/"};  // of the same networks

const Json& SupporterData(Server& server) { return server.Data("supporter.json"); }

// Gives null for an unknown slug, which callers use both to look up an entry and to check what a
// client sent.
const Json* FindBySlug(Server& server, const char* list, const std::string& slug) {
    for (auto& entry : SupporterData(server)[list].Items())
        if (entry.Get("slug", "") == slug) return &entry;
    return nullptr;
}

// An unknown type counts as tier 0, which ListBanners drops by default as it asks for tier 1 or
// more.
int TierOf(Server& server, const Json& support) {
    const Json* type = FindBySlug(server, "types", support.Get("support_type", ""));
    return type ? type->Get("tier", 0) : 0;
}

// Gives an empty list until the first support is granted, when the store has no record yet.
Json::List StoredSupports(Server& server) {
    const Json stored = server.store.Get(0, kSupports);
    return stored.IsList() ? stored.Items() : Json::List();
}

// The id follows from the place in the list: the first support gets 5001, and with two stored the
// next gets 5003. This holds only while entries are appended and never removed or reordered. The
// support is unpublished until a banner is written on it, as it has no "visible" yet.
void GrantSupport(Server& server, std::int64_t player, const Json& supportType, const char* reason) {
    Json::List supports = StoredSupports(server);
    supports.push_back({{"id", kFirstSupportId + std::int64_t(supports.size())},
                        {"owner", player},
                        {"support_type", supportType},
                        {"reason", reason},
                        {"used", false}});
    server.store.Set(0, kSupports, supports);
}

// Replaces one entry by its place, so id 5003 goes to index 2. The list is read again here, and an
// id outside it makes at() throw before anything is stored.
void SaveSupport(Server& server, const Json& support) {
    Json::List supports = StoredSupports(server);
    supports.at(std::size_t(support["id"].Int() - kFirstSupportId)) = support;
    server.store.Set(0, kSupports, supports);
}

/// The newest first.
Json::List PublishedBanners(Server& server) {
    // Supports that are unused or cancelled lack "visible" and are dropped here along with those
    // that their owner chose to hide.
    Json::List banners = StoredSupports(server);
    std::erase_if(banners, [](const Json& support) { return !support.Get("visible", false); });
    // Taken by value, since the fields set below must not end up in the shared data.
    for (Json banner : SupporterData(server)["banners"].Items()) {
        // The age is fixed in the data and the time is worked out at each call: 5 minutes ago is
        // always 300,000 ms before now, so these banners don't grow old while the server runs.
        banner.Set("approved_at", server.Now() - banner["minutes_ago"].Int() * 60'000);
        banner.Set("used", true);
        banners.push_back(banner);
    }
    std::ranges::stable_sort(banners, std::greater(), [](const Json& banner) { return banner["approved_at"].Int(); });
    return banners;
}

// Compares the ids as text, so an id that isn't a number, or "05001" for 5001, is simply not
// found. Hidden and unused supports are refused in the same way.
Json BannerWithId(Server& server, const std::string& id) {
    for (auto& banner : PublishedBanners(server))
        if (std::to_string(banner["id"].Int()) == id) return banner;
    throw Refusal(404, "not_found", "چنین حامی‌ای نیست");
}

/// Without reactions and reply, as it stands in a reply to it.
Json ShortBannerDocument(Server& server, const Json& support) {
    Json document{{"player", server.players.Card(support["owner"].Int())}};
    for (auto key : {"id", "message", "support_type", "reason", "used", "mention_type"})
        document.Set(key, support[key]);
    for (auto key : kLinkKeys)
        document.Set(key, support[key]);
    // Both fields below exist only once a banner has been written, while this also serves supports
    // that are still unused.
    if (support.Has("mentioned")) document.Set("mentioned_user", server.players.Card(support["mentioned"].Int()));
    if (support.Has("approved_at")) document.Set("approval_date", Timestamp(support["approved_at"].Int()));
    return document;
}

// Adds to the short form what depends on other records. The banner replied to is given in its
// short form, which has no reply of its own, so a chain of replies ends after one step.
Json BannerDocument(Call& call, const Json& support) {
    Json document = ShortBannerDocument(call.server, support);
    if (support.Has("reply_to")) {
        const Json replied = BannerWithId(call.server, std::to_string(support["reply_to"].Int()));
        document.Set("reply_to", ShortBannerDocument(call.server, replied));
    }
    // Starts from a copy of the counts that come with the banner, if there are any, and adds the
    // players' reactions on top. The sums are made anew for each reply and never stored.
    Json counts = support["reactions"].IsMap() ? support["reactions"] : Json::Object();
    for (auto& [player, reactions] : call.store.All(kSupportReactions)) {
        const std::string slug = reactions.Get(std::to_string(support["id"].Int()), "");
        // Either this player never reacted to the banner or took the reaction back, which
        // SetReaction stores as an empty slug.
        if (slug.empty()) continue;
        counts.Set(slug, counts.Get(slug, 0) + 1);
        if (player == call.player) document.Set("my_reaction", slug);
    }
    document.Set("reactions", counts);
    return document;
}

Json ListBanners(Call& call) {
    const Json& data = SupporterData(call.server);
    // The duration is in seconds and the times are in milliseconds.
    const std::int64_t oldest = call.server.Now() - data["configuration"]["supporter_max_duration"].Int() * 1000;
    Json::List banners = PublishedBanners(call.server);
    std::erase_if(banners, [&](const Json& banner) {
        return banner["approved_at"].Int() < oldest || TierOf(call.server, banner) < call.Number("tier_gte", 1);
    });
    // Pages count from 1, and zero or a negative number gives the first.
    const auto page = std::size_t(std::max(1, call.Number("page", 1)));
    const auto size = std::size_t(data["page_size"].Int());
    Json results = Json::Array();
    // With 25 banners and a size of 10, page 3 covers indexes 20 to 24. A page past the end starts
    // beyond the limit and comes out empty.
    for (std::size_t i = (page - 1) * size; i < std::min(page * size, banners.size()); ++i)
        results.Add(BannerDocument(call, banners[i]));
    // Page 2 of those 25 points to "?page=3", while page 3 gets null as 30 is not below 25. The
    // count below is of all banners that passed the filter, not of this page.
    const Json next = page * size < banners.size() ? Json("?page=" + std::to_string(page + 1)) : Json();
    return {{"count", banners.size()}, {"next", next}, {"results", results}};
}

/// Once, for a player who has won enough cups.
void GrantHonorarySupport(Call& call) {
    const Json& honorary = SupporterData(call.server)["honorary"];
    if (call.players.Profile(call.player).Get("cup", 0) < honorary["cups"].Int()) return;
    // The mark is kept apart from the support itself, so using the support doesn't earn the player
    // another.
    if (!call.store.Get(call.player, kHonoured).IsNull()) return;
    call.store.Set(call.player, kHonoured, true);
    GrantSupport(call.server, call.player, honorary["support_type"], "honorary");
}

/// The newest first, so that the one just bought is the one that the client opens.
Json ListUnused(Call& call) {
    // Must come before the supports are read, so that one granted just now is already in this
    // reply.
    GrantHonorarySupport(call);
    const std::string reason = call.Query("reason");  // of several, which are those of gifts, one tells
    Json::List results;
    for (auto& support : StoredSupports(call.server)) {
        if (support["owner"].Int() != call.player || support["used"].Bool()) continue;
        const bool isBought = support["reason"].String() == "purchase";
        // Without a reason all are listed. "purchase" gives the bought ones and any other value
        // gives all the rest, so "reward" includes the honorary one too.
        if (!reason.empty() && isBought != (reason == "purchase")) continue;
        // The stored list is oldest first, so putting each at the front turns it round.
        results.insert(results.begin(), ShortBannerDocument(call.server, support));
    }
    return {{"count", results.size()}, {"next", nullptr}, {"results", results}};
}

/// The caller's unused support of the path, marked as used.
Json UseSupport(Call& call) {
    // Works on a copy of the list and stores nothing: the caller has to pass the result to
    // SaveSupport. Until then a refusal leaves the support unused, and the player can try again.
    for (auto& support : StoredSupports(call.server)) {
        if (support["id"].Int() != call.Id() || support["owner"].Int() != call.player) continue;
        if (support["used"].Bool()) throw Refusal(409, "already_used", "این حامی قبلاً استفاده شده");
        support.Set("used", true);
        return support;
    }
    throw Refusal(404, "not_found", "چنین حامی‌ای نداری");
}

/// A banner's signs lead to its owner's profiles, and nowhere else. The older calls send the profile's id alone.
std::string ProfileLink(const std::string& typed, const std::string& host) {
    constexpr int kLongestLink = 200;
    if (typed.empty()) return "";
    const std::string link =
        typed.find_first_of("/:") == typed.npos ? "https://" + host + engine::Escaped(typed) : typed;
    // The hosts end in a slash, so a longer domain that merely begins with the same letters
    // doesn't match. Only the comparison is in lower case, as the link is returned the way it was
    // typed.
    for (const std::string start : {"https://", "http://", "https://www.", "http://www."})
        if (link.size() <= kLongestLink && engine::Lower(link).starts_with(start + host)) return link;
    throw Refusal(400, "invalid_link", "این نشانی درست نیست");
}

// Fills in the banner but doesn't store it, and may throw halfway, so it has to run before
// SaveSupport.
void WriteBanner(Call& call, Json& support) {
    // Limits are keyed by the tier as text. A tier that isn't listed gets 80.
    const Json& limits = SupporterData(call.server)["configuration"]["config"]["support_tiers_char_limit"];
    const std::string message = engine::SingleParagraph(call.body.Get("message", ""));
    if (engine::utf8::Units(message) > limits.Get(std::to_string(TierOf(call.server, support)), 80))
        throw Refusal(400, "message_too_long", "شعار بیش از اندازه بلند است");
    support.Set("message", message);
    for (std::size_t i = 0; i < kLinkKeys.size(); ++i)
        support.Set(kLinkKeys[i], ProfileLink(call.body.Get(kLinkKeys[i], ""), kLinkHosts[i]));
    support.Set("visible", call.body.Get("visible", true));
    // Together with "visible" this publishes the banner, and its time in the lists is counted from
    // here.
    support.Set("approved_at", call.server.Now());
}

/// The player may be named by the public ID or by the number.
void WriteMention(Call& call, Json& support) {
    constexpr std::size_t kLongestNumber = 15;
    const std::string id = call.Text("mentioned_user");
    // Fifteen digits always fit in 64 bits, so stoll can't overflow. A longer row of digits is
    // looked up as a public ID instead.
    const bool isNumber = engine::IsDigits(id) && id.size() <= kLongestNumber;
    const std::int64_t player = isNumber ? std::stoll(id) : call.players.WithZolvaneId(id);
    if (!player || !call.players.Exists(player) || !FindBySlug(call.server, "mention_types", call.Text("mention_type")))
        throw Refusal(400, "invalid_mention", "چنین بازیکنی نیست");
    support.Set("mentioned", player);
    support.Set("mention_type", call.Text("mention_type"));
}

// All checks come before SaveSupport, so a message that is too long or an unknown player doesn't
// cost the support.
Json SubmitBanner(Call& call) {
    Json support = UseSupport(call);
    WriteBanner(call, support);
    if (call.body.Has("mentioned_user")) WriteMention(call, support);
    // Stores the id of the banner found rather than what the client sent. BannerDocument can later
    // look it up again, because a used support can't be rewritten or hidden.
    if (call.body.Has("reply_to")) support.Set("reply_to", BannerWithId(call.server, call.Text("reply_to"))["id"]);
    SaveSupport(call.server, support);
    return BannerDocument(call, support);
}

/// An empty slug takes the reaction back.
Json SetReaction(Call& call, const std::string& slug) {
    // Called only for its refusal when no such banner is published.
    BannerWithId(call.server, call.path.at("id"));
    if (!slug.empty() && !FindBySlug(call.server, "reactions", slug))
        throw Refusal(404, "not_found", "چنین واکنشی نیست");
    Json reactions = call.store.Get(call.player, kSupportReactions);
    // The same text form of the id that BannerDocument looks up.
    reactions.Set(call.path.at("id"), slug);
    call.store.Set(call.player, kSupportReactions, reactions);
    return Json::Object();
}

/// The older calls know ids in place of links. Without an owner: everybody's.
Json OlderPackages(Server& server, const Json::List& supports, std::optional<std::int64_t> owner = {}) {
    Json packages = Json::Array();
    for (auto& support : supports) {
        if (owner && support["owner"].Int() != *owner) continue;
        // A reference into the list, so the links are shortened in place.
        Json& package = packages.Add(ShortBannerDocument(server, support));
        for (auto key : kLinkKeys) {
            const std::string link = package.Get(key, "");
            package.Set(key, link.substr(link.rfind('/') + 1));
        }
    }
    return packages;
}

void OlderSupporterRoutes(Server& on) {
    on.Get("/api/supporter/", [](Call& call) { return OlderPackages(call.server, PublishedBanners(call.server)); });
    on.Get("/api/player/{id}/support_package",
           [](Call& call) { return OlderPackages(call.server, PublishedBanners(call.server), call.Id()); });
    // Takes the stored supports rather than the published ones, so callers also see their own
    // unused and hidden ones, but none of the world's banners.
    on.Get("/api/player/support_package/",
           [](Call& call) { return OlderPackages(call.server, StoredSupports(call.server), call.player); });
    // The same steps as in SubmitBanner, without mention or reply, and it answers with the
    // caller's whole list.
    on.Post("/api/supporter/{id}/use/", [](Call& call) {
        Json support = UseSupport(call);
        WriteBanner(call, support);
        SaveSupport(call.server, support);
        return OlderPackages(call.server, StoredSupports(call.server), call.player);
    });
}

// Called for sales of other things too; those without a support type are passed over. The support
// goes to the receiver, and for a gift its reason is "reward", by which ListUnused tells it from a
// purchase.
const Seller kSupportSeller{{.delivered = [](const Sale& sale) {
    const Json& supportType = sale.package.entry["support_type"];
    if (supportType.IsString())
        GrantSupport(sale.server, sale.receiver, supportType, sale.IsGift() ? "reward" : "purchase");
}}};

}  // namespace

void Supporter(Server& on) {
    const std::string root = "/api/advance_supporter/";
    auto serve = [&](const std::string& path, const char* part) {
        // The handler keeps its own copy of the part's name, since it is called long after this
        // function has returned.
        on.Get(root + path,
               [part](Call& call) { return WithAddresses(SupporterData(call.server)[part], call.server); });
    };
    serve("config", "configuration");
    serve("types/", "types");
    serve("mention_types/", "mention_types");
    serve("reactions/", "reactions");

    on.Get(root, ListBanners);
    on.Get(root + "{id}/",
           [](Call& call) { return BannerDocument(call, BannerWithId(call.server, call.path.at("id"))); });
    on.Get(root + "unused/", ListUnused);
    on.Post(root + "unused/{id}/submit_supporter/", SubmitBanner);
    // Uses the support up without writing a banner. It never gets "visible", so it is not
    // published.
    on.Post(root + "unused/{id}/cancel_supporter/", [](Call& call) {
        SaveSupport(call.server, UseSupport(call));
        return Json::Object();
    });
    on.Post(root + "{id}/react/{slug}/", [](Call& call) { return SetReaction(call, call.path.at("slug")); });
    on.Post(root + "{id}/remove_reaction/", [](Call& call) { return SetReaction(call, ""); });
    OlderSupporterRoutes(on);
}

}  // namespace practice
