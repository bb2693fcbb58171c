/*
 * Answers the routes for looking at, buying, prolonging, giving up and showing clan tags. Kinds of
 * tags, their prices and durations come from the book's rules, while the tags themselves are
 * records in the book. A tag has a clan and an expiration; one whose clan is 0 is free for others
 * to buy. Changes to a tag need the clan's owner, but each member decides alone whether to show
 * it.
 */
#include "practice/clans/clan_call.h"

namespace practice {
namespace {

Answer WholeListAsPage(const ClanCall& clans, const Json& list) {
    return clans.Page(list.Size(), [&](std::size_t index) { return list[index]; });
}

// Returns a reference into the list, so the list must outlive the result. BuyTag copies the rule
// at once, and ProlongTag keeps its tag type in a local for as long as it uses the extension.
const Json& RequireRuleWithId(const Json& list, const Json& id) {
    for (const Json& item : list.Items())
        if (item["id"] == id) return item;
    throw Refusal(404, "not_found", "چنین گزینه‌ای نیست");
}

Answer ListTagExtensions(ClanCall& clans) {
    return WholeListAsPage(clans, RequireRuleWithId(clans.book.Rules()["tag_types"], clans.call.Id())["extensions"]);
}

Answer ListReleasedTags(ClanCall& clans) {
    auto tags = clans.book.ReleasedTags();
    std::erase_if(tags, [&](const ClanTagRecord& tag) { return !clans.IsSought(tag.letters); });
    return clans.Page(tags.size(), [&](std::size_t index) {
        Json described = clans.Describe(tags[index]);
        // The type of a tag is not read from its record but follows from the number of its
        // letters.
        described.Set("tag_type", clans.book.TagType(tags[index].letters.size()));
        return described;
    });
}

Answer ShowOwnTag(ClanCall& clans) {
    const auto tag = clans.book.TagOf(clans.RequireMembership().clan);
    if (!tag) throw Refusal(404, "not_found", "اتحاد تگ ندارد");
    return clans.Describe(*tag);
}

Answer BuyTag(ClanCall& clans) {
    const std::int64_t clan = clans.RequireOwner("not_owner").clan;
    if (clans.book.TagOf(clan)) throw Refusal(400, "already_has_tag", "اتحاد تگ دارد");
    const Json type = RequireRuleWithId(clans.book.Rules()["tag_types"], clans.call.body["tag_type"]);
    const std::string letters = clans.call.Text("tag");
    // Lowercase letters are refused, not converted. What passes takes one byte a character, so the
    // size compared below is the true number of characters.
    if (letters.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789") != letters.npos)
        return FieldError("tag",
                          "تگ فقط از حروف و رقم‌های انگلیسی ساخته می‌شود");
    if (std::ssize(letters) != type["characters_count"].Int())
        return FieldError("tag", "شمار حرف‌های تگ درست نیست");
    // A known tag without a clan has been given up and may be bought again.
    if (const auto known = clans.book.TagNamed(letters); known && known->clan)
        return FieldError("tag", "این تگ را اتحاد دیگری گرفته است");

    clans.Charge(type["cost"], "payment_required");
    const std::int64_t expiration = clans.book.NowSeconds() + type["initial_expiration"].Int();
    clans.book.Save(ClanTagRecord{0, clan, letters, expiration});
    clans.Note(clan, "tag_submitted", 0, {{"expiration", expiration}});
    // The record above was made with the id 0, so the tag is read back from the book for the
    // answer.
    return Answer(clans.Describe(clans.book.TagOf(clan).value()), 201);
}

/// The tag that the path names, which has to be that of the caller's clan.
ClanTagRecord RequireOwnedTag(ClanCall& clans, const std::string& notOwnerCode) {
    const auto tag = clans.book.TagOf(clans.RequireOwner(notOwnerCode).clan);
    if (!tag || tag->id != clans.call.Id()) throw Refusal(404, "not_found", "این تگ از آنِ اتحاد نیست");
    return *tag;
}

/// An active tag is extended from its expiration; an expired one is renewed from now, at a price of its own.
Answer ProlongTag(ClanCall& clans, bool isRenewal) {
    ClanTagRecord tag = RequireOwnedTag(clans, "not_owner");
    const std::int64_t now = clans.book.NowSeconds();
    // A tag that expires in this very second counts as expired: it can be renewed but not
    // extended.
    if (isRenewal && tag.expiration > now) throw Refusal(400, "tag_is_active", "اعتبار تگ تمام نشده است");
    if (!isRenewal && tag.expiration <= now) throw Refusal(400, "tag_expired", "اعتبار تگ تمام شده است");
    const Json type = clans.book.TagType(tag.letters.size());
    const Json& extension = RequireRuleWithId(type["extensions"], clans.call.body["extension_type"]);

    // At second 1000, a tag that runs until 1500 and gains 600 ends at 2100, while one that
    // expired at 400 ends at 1600.
    tag.expiration = std::max(tag.expiration, now) + extension["extend_duration"].Int();
    // The limit applies to the time left from now, not to the time added: the tag that ends at
    // 2100 has 1100 seconds left. Only the local copy has changed so far, so a refusal stores
    // nothing.
    if (tag.expiration - now > type["max_expiration_duration"].Int())
        throw Refusal(400, "extension_overflow", "تگ بیش از این تمدید نمی‌شود");
    // A renewal costs what the tag type says, whichever extension is chosen; the extension then
    // sets only the duration.
    clans.Charge(isRenewal ? type["refresh_cost_after_expiration"] : extension["cost"], "payment_required");
    clans.book.Save(tag);
    clans.Note(tag.clan, "tag_extended", 0,
               {{"extend_duration", extension["extend_duration"]}, {"expiration", tag.expiration}});
    return Json::Object();
}

Answer RelinquishTag(ClanCall& clans) {
    ClanTagRecord tag = RequireOwnedTag(clans, "access_denied");
    // exchange clears the clan in the record and returns the old one, which the notice still
    // needs. The save below then frees the tag for BuyTag.
    clans.Note(std::exchange(tag.clan, 0), "tag_revoked");
    clans.book.Save(tag);
    return Json::Object();
}

Answer ChangeTagStatus(ClanCall& clans) {
    ClanMembership own = clans.RequireMembership();
    const std::string status = clans.call.Text("new_status");
    if (status != "show" && status != "hidden") throw Refusal(400, "invalid", "new_status");
    // Kept in the caller's own membership, so any member may set it and it changes nothing for the
    // others.
    own.showsTag = status == "show";
    clans.book.Save(own);
    return Json::Object();
}

}  // namespace

void ServeClanTags(const ClanRoutes& routes) {
    routes.On("GET", "tag/type/",
              [](ClanCall& clans) { return WholeListAsPage(clans, clans.book.Rules()["tag_types"]); });
    routes.On("GET", "tag/type/{id}/extension/", ListTagExtensions);
    routes.On("GET", "tag/released/", ListReleasedTags);
    routes.On("GET", "tag/", ShowOwnTag);
    routes.On("POST", "tag/buy/", BuyTag);
    routes.On("POST", "tag/{id}/extend/", [](ClanCall& clans) { return ProlongTag(clans, false); });
    routes.On("POST", "tag/{id}/renew/", [](ClanCall& clans) { return ProlongTag(clans, true); });
    routes.On("POST", "tag/{id}/relinquish/", RelinquishTag);
    routes.On("POST", "member/change_tag_status/", ChangeTagStatus);
}

}  // namespace practice
