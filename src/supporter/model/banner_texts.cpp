/*
 * Turns times, amounts, profile names and numbers into the texts that banners show, and checks
 * what was typed or received. The functions keep no state; wording comes from the translated
 * texts, and the Rubika address is asked from the domain resolver on each use. Building a profile
 * link and checking one share the same list of accepted beginnings, so a change to that list
 * affects both.
 */
#include "supporter/model/banner_texts.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/url.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/utility.h"
#include "net/address/domain_resolver_service.h"

using namespace engine;

namespace supporter {
namespace {

// The smaller unit joins the key only when something is left over: 135 minutes give
// "supporter.ago.hours_minutes" with 2 and 15, while 120 give "supporter.ago.hours".
std::string Ago(const std::string& unit, std::int64_t count, const std::string& smallerUnit, std::int64_t rest) {
    const std::string key = "supporter.ago." + unit + (rest > 0 ? "_" + smallerUnit : "");
    return Texts::Get(key, {std::to_string(count), std::to_string(rest)});
}

// Cuts off instead of rounding, and drops a zero tenth: 1999 in steps of 100 is 19 tenths, so
// "1.9k", and 2000 is "2k".
std::string InTenths(int amount, float tenth, const char* suffix) {
    const auto tenths = int(float(amount) / tenth);
    return fmt::format("{}{}{}", tenths / 10, tenths % 10 ? "." + std::to_string(tenths % 10) : "", suffix);
}

std::string ProfileUrlPrefix(SocialMediaType network) {
    if (network == SocialMediaType::Telegram) return "https://t.me/";
    if (network == SocialMediaType::Instagram) return "https://instagram.com/";
    return foundation::ServiceLocator::Find<net::DomainResolverService>().GetRubikaProfileUrlPrefix();
}

}  // namespace

std::string RelativeTimeHelper::ToRelativeTime(foundation::DateTime submitTime) {
    constexpr int kDaysInMonth = 30;
    const std::int64_t minutes = (foundation::Utility::GetDateTimeUtc() - submitTime) / std::chrono::minutes(1);
    const std::int64_t hours = minutes / 60;
    const std::int64_t days = hours / 24;
    // A submit time ahead of the device's clock gives a negative count and ends here too.
    if (minutes < 1) return Texts::Get("supporter.ago.moments");
    if (hours < 1) return Ago("minutes", minutes, "", 0);
    if (days < 1) return Ago("hours", hours, "minutes", minutes % 60);
    if (days < kDaysInMonth) return Ago("days", days, "hours", hours % 24);
    return Ago("months", days / kDaysInMonth, "days", days % kDaysInMonth);
}

std::string RelativeTimeHelper::TrimWithEllipsis(const std::string& text, int maxLength) {
    // The dots come on top of maxLength, so a cut text is longer than the limit.
    return utf8::Units(text) <= maxLength ? text : std::string(utf8::Cut(text, maxLength)) + "...";
}

std::string FormatAmount(int amount) {
    if (amount < 1000 || amount >= 1'000'000'000) return std::to_string(amount);
    return amount < 1'000'000 ? InTenths(amount, 100, "k") : InTenths(amount, 100'000, "M");
}

/// What a link to a profile of that network may begin with.
static std::vector<std::string> LinkBeginnings(SocialMediaType network) {
    const std::string prefix = ProfileUrlPrefix(network), host = prefix.substr(prefix.find("//") + 2);
    return {"https://" + host, "http://" + host, "https://www." + host, "http://www." + host, "www." + host, host};
}

/// A pasted link gives the name in it.
std::string BuildSocialLink(SocialMediaType network, const std::string& id) {
    if (IsBlank(id)) return "";
    std::string name = Trimmed(id);
    for (auto& beginning : LinkBeginnings(network))
        if (Lower(name).starts_with(beginning)) {
            name.erase(0, beginning.size());
            // Without a separator find_first_of gives npos, and the minimum then keeps the whole
            // name. Case is kept, as only the comparison uses lower case.
            name.resize(std::min(name.size(), name.find_first_of("/?#")));
        }
    // Done after the link is removed, so that an at sign inside a link goes as well.
    name.erase(0, name.find_first_not_of('@'));
    return ProfileUrlPrefix(network) + Escaped(name);
}

bool IsProfileLink(SocialMediaType network, const std::string& link) {
    // The list also holds beginnings without a scheme, meant for pasted text; a published link
    // must have one.
    return link.find("://") != link.npos &&
           std::ranges::any_of(LinkBeginnings(network), [&](auto& start) { return Lower(link).starts_with(start); });
}

std::optional<int> ParseId(std::string_view text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be used up: "12a" stops early and gives nothing, as do an empty text and
    // a number too large for int.
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

}  // namespace supporter
