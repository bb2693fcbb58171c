/*
 * Sends the inbox's requests and turns the replies into the client's own types. Both feeds arrive
 * as raw text, which ReadFeed parses through ParseCachedPage and the adapter; the text travels on
 * beside the page, so the repository can store it and later parse it the same way. The DTOs take
 * the server's snake case names, and loosely typed members stay Json until they are converted.
 * Failures come back as values: a missing feed with a text, a missing count, false, or an
 * InboxClaimFailure.
 */
#include "inbox/messages/advance_inbox_gateway_service.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "net/http/send_once.h"

namespace inbox {

using engine::Json;
using engine::Task;
using foundation::LogWarning;

namespace {

struct AdvanceInboxSenderDto {
    int Id = 0;
    std::string ZolvaneId, ProfileName;
    // Kept as Json so that an id may be a number or a string; ConvertSender turns both members
    // into text.
    Json AppId, Avatar;
    FIELDS(kSnakeCase, Id, ZolvaneId, AppId, ProfileName, Avatar)
};

struct AdvanceInboxCurrencyDto {
    std::string Name;
    Json MonetaryType, Image;
    FIELDS(kSnakeCase, Name, MonetaryType, Image)
};

struct AdvanceInboxRewardItemDto {
    AdvanceInboxCurrencyDto Currency;
    double Amount = 0;
    std::string ImageUrl;
    FIELDS(kSnakeCase, Currency, Amount, ImageUrl)
};

struct AdvanceInboxRewardPackageDto {
    int Id = 0, Type = 0;
    std::string Name;
    // The entries are optional so that a null in the list does not spoil the page; ConvertReward
    // skips it.
    std::vector<std::optional<AdvanceInboxRewardItemDto>> Items;
    FIELDS(kSnakeCase, Id, Type, Name, Items)
};

struct AdvanceInboxRewardDto {
    std::optional<AdvanceInboxRewardPackageDto> Package;
    bool Claimed = false;
    FIELDS(kSnakeCase, Package, Claimed)
};

struct AdvanceInboxMessageDto {
    int Id = 0, Priority = 0;
    std::string Source, Type, Title, Body, CreatedAt, StartsAt, ExpiresAt;
    std::optional<AdvanceInboxSenderDto> Sender;
    Json Payload, ClientConfig;
    bool Popup = false, IsRead = false;
    AdvanceInboxRewardDto Reward;
    FIELDS(kSnakeCase, Id, Priority, Source, Type, Title, Body, CreatedAt, StartsAt, ExpiresAt, Sender, Payload,
           ClientConfig, Popup, IsRead, Reward)
};

struct AdvanceInboxPageDto {
    int Count = 0, UnreadCount = 0;
    // Only whether this is empty matters: the client counts pages itself and does not follow the
    // value.
    std::string Next;
    std::vector<std::optional<AdvanceInboxMessageDto>> Results;
    FIELDS(kSnakeCase, Count, UnreadCount, Next, Results)
};

struct AdvanceInboxUnreadCountResponse {
    int UnreadCount = 0;
    FIELDS(kSnakeCase, UnreadCount)
};

struct AdvanceInboxClaimResponse {
    // The default lets an answer without this member count as claimed.
    bool Claimed = true;
    FIELDS(kSnakeCase, Claimed)
};

// The first page is asked for without a query: 1 gives an empty text, 3 gives "?page=3".
std::string PageQuery(int page) { return page < 2 ? "" : "?page=" + std::to_string(page); }

struct AdvanceInboxListRequest : net::Request<std::string> {
    explicit AdvanceInboxListRequest(int page) : Request(GET, "/api/advanced-inbox/" + PageQuery(page)) {}
};

struct AdvanceInboxPopupsRequest : net::Request<std::string> {
    explicit AdvanceInboxPopupsRequest(int page) : Request(GET, "/api/advanced-inbox/popups/" + PageQuery(page)) {}
};

struct AdvanceInboxUnreadCountRequest : net::Request<AdvanceInboxUnreadCountResponse> {
    AdvanceInboxUnreadCountRequest() : Request(GET, "/api/advanced-inbox/unread-count/") {}
};

struct AdvanceInboxConfirmRequest : net::Request<> {
    AdvanceInboxConfirmRequest(const std::string& sourceSegment, int messageId)
        : Request(POST, Path("/api/advanced-inbox/{}/{}/confirm/", sourceSegment, messageId)) {}
};

// The body is taken as plain text, so that Claim can tell an unreadable answer from one that says
// no.
struct AdvanceInboxClaimRequest : net::Request<std::string> {
    AdvanceInboxClaimRequest(const std::string& sourceSegment, int messageId)
        : Request(POST, Path("/api/advanced-inbox/{}/{}/claim/", sourceSegment, messageId)) {
        SetHandleError(false);
    }
};

// The number 42 and the string "42" both give 42, without quotes. Null gives an empty text, not
// the word null.
std::string TextOfValue(const Json& value) {
    if (value.IsNull()) return "";
    return value.IsString() ? value.String() : value.Text();
}

// Writes each leaf under its dotted path: {"match": {"id": 7}, "tags": ["a", "b"]} becomes
// match.id = 7, tags.0 = a and tags.1 = b. Nulls, empty maps and empty lists leave no entry, and a
// bare value at the top is dropped because it has no key.
void Flatten(const Json& token, const std::string& prefix, InboxMessage::Values& to) {
    const auto join = [&](const std::string& key) { return prefix.empty() ? key : prefix + "." + key; };
    if (token.IsMap()) {
        for (auto& [name, member] : token.Members())
            Flatten(member, join(name), to);
    } else if (token.IsList()) {
        for (std::size_t index = 0; index < token.Size(); ++index)
            Flatten(token[index], join(std::to_string(index)), to);
    } else if (!token.IsNull() && !prefix.empty()) {
        to[prefix] = TextOfValue(token);
    }
}

// A text that cannot be read as a date gives no date instead of failing the message. The result is
// in local time, so compare it with local times.
std::optional<foundation::DateTime> ParseDate(const std::string& text) {
    const auto time = foundation::ParseDateTime(text);
    return time ? std::optional(foundation::ToLocal(*time)) : std::nullopt;
}

std::optional<InboxSender> ConvertSender(const std::optional<AdvanceInboxSenderDto>& sender) {
    if (!sender) return std::nullopt;
    return InboxSender{sender->Id, sender->ZolvaneId, TextOfValue(sender->AppId), sender->ProfileName,
                       TextOfValue(sender->Avatar["current"])};
}

std::optional<InboxReward> ConvertReward(const AdvanceInboxRewardDto& dto) {
    // Without a package there is no reward, even if the claimed flag is set.
    if (!dto.Package) return std::nullopt;
    InboxReward reward{dto.Package->Id, dto.Package->Name, dto.Package->Type, dto.Claimed, {}};
    for (auto& item : dto.Package->Items)
        if (item)
            reward.Items.push_back({item->Currency.Name, TextOfValue(item->Currency.MonetaryType),
                                    TextOfValue(item->Currency.Image["id"]), item->Amount, item->ImageUrl});
    return reward;
}

InboxMessage ConvertMessage(const AdvanceInboxMessageDto& dto) {
    using Adapter = AdvanceInboxDataAdapter;
    // Comes first because the type of a message without a type text depends on its source.
    const InboxSource source = Adapter::ParseSource(dto.Source);
    return {.Id = dto.Id,
            .Source = source,
            .Type = Adapter::ParseType(dto.Type, source),
            .Sender = ConvertSender(dto.Sender),
            .Title = dto.Title,
            .Body = dto.Body,
            .Payload = Adapter::FlattenPayload(dto.Payload),
            .IsPopup = dto.Popup,
            .Priority = dto.Priority,
            .CreatedAt = ParseDate(dto.CreatedAt),
            .StartsAt = ParseDate(dto.StartsAt),
            .ExpiresAt = ParseDate(dto.ExpiresAt),
            .IsRead = dto.IsRead,
            .Reward = ConvertReward(dto.Reward),
            .ClientConfig = Adapter::FlattenPayload(dto.ClientConfig)};
}

// Takes the request as a task, so that the list and the popups share one way of reading. A failed
// request passes on the reply's text, an unreadable body gets a text of its own, and only a page
// that could be converted is returned as a feed.
Task<AdvanceInboxGatewayService::Fetched> ReadFeed(Task<net::Reply<std::string>> request) {
    using Fetched = AdvanceInboxGatewayService::Fetched;
    auto response = co_await request;
    if (!response) co_return Fetched{std::nullopt, response.text};
    auto page = AdvanceInboxGatewayService::ParseCachedPage(*response);
    if (!page) co_return Fetched{std::nullopt, "The inbox response could not be read."};
    co_return Fetched{InboxFeedResult{std::move(*page), *response}, ""};
}

constexpr const char* kAlreadyClaimed = "already_claimed";

// The status and the code must both match: a 409 with another code is Unknown, and a 404 means
// NotEligible only when it carries no code. A successful reply that says the reward was not
// claimed also ends as Unknown.
InboxClaimFailure ClaimFailureOf(const net::RawReply& reply) {
    using enum InboxClaimFailure;
    if (reply.status == 409 && reply.code == kAlreadyClaimed) return AlreadyClaimed;
    if (reply.status == 409 && reply.code == "no_reward") return NoReward;
    if (reply.status == 410 && reply.code == "message_expired") return Expired;
    return reply.status == 404 && reply.code.empty() ? NotEligible : Unknown;
}

// A blank body counts as readable, in line with SaysClaimed, which takes it for a yes.
bool CanBeRead(const std::string& body) { return engine::IsBlank(body) || Json::TryParse(body); }

// Blank and null answers count as claimed, since the request itself succeeded. {"claimed": false}
// is a no, and so is JSON of the wrong shape.
bool SaysClaimed(const std::string& body) {
    if (engine::IsBlank(body)) return true;
    try {
        const auto answer = engine::FromJson<std::optional<AdvanceInboxClaimResponse>>(Json::Parse(body));
        return !answer || answer->Claimed;
    } catch (const engine::JsonError&) {
        return false;
    }
}

}  // namespace

InboxPage AdvanceInboxDataAdapter::Convert(const Json& page) {
    const auto dto = engine::FromJson<AdvanceInboxPageDto>(page);
    InboxPage converted{{}, dto.Count, !dto.Next.empty(), dto.UnreadCount};
    // Null entries are left out, so a page may hold fewer messages than the server listed. The
    // messages are shared pointers: a change made through one holder is seen by the others.
    for (auto& message : dto.Results)
        if (message) converted.Messages.push_back(std::make_shared<InboxMessage>(ConvertMessage(*message)));
    return converted;
}

InboxSource AdvanceInboxDataAdapter::ParseSource(const std::string& text) {
    // Any other text, an empty one included, counts as Direct.
    return engine::EqualsIgnoringCase(text, "NEWS") ? InboxSource::News : InboxSource::Direct;
}

// Case and outer blanks do not matter: " reward " gives Reward. An empty type from the news source
// is News, but an unknown one such as "PROMO" is Generic whatever the source.
InboxMessageType AdvanceInboxDataAdapter::ParseType(const std::string& text, InboxSource source) {
    using enum InboxMessageType;
    constexpr std::pair<const char*, InboxMessageType> kTypes[] = {
        {"NEWS", News},       {"SYSTEM", System},
        {"EVENT", Event},     {"SEASON_PASS", SeasonPass},
        {"REWARD", Reward},   {"FRIEND_REQUEST", FriendRequest},
        {"GENERIC", Generic}, {"MATCH_INVITE", MatchInvite}};
    const std::string wanted = engine::Upper(engine::Trimmed(text));
    for (auto& [name, type] : kTypes)
        if (wanted == name) return type;
    return wanted.empty() && source == InboxSource::News ? News : Generic;
}

InboxMessage::Values AdvanceInboxDataAdapter::FlattenPayload(const Json& token) {
    InboxMessage::Values values;
    Flatten(token, "", values);
    return values;
}

Task<AdvanceInboxGatewayService::Fetched> AdvanceInboxGatewayService::FetchList(int page) {
    return ReadFeed(AdvanceInboxListRequest(page).Send());
}

Task<AdvanceInboxGatewayService::Fetched> AdvanceInboxGatewayService::FetchPopups(int page) {
    return ReadFeed(AdvanceInboxPopupsRequest(page).Send());
}

Task<std::optional<int>> AdvanceInboxGatewayService::FetchUnreadCount() {
    auto response = co_await AdvanceInboxUnreadCountRequest().Send();
    // A negative count from the server becomes 0, so an empty result means a failed request and
    // nothing else.
    if (response) co_return std::max(0, response->UnreadCount);
    LogWarning("[AdvanceInbox] Unread count fetch failed: {}", response.text);
    co_return std::nullopt;
}

Task<bool> AdvanceInboxGatewayService::Confirm(std::string sourceSegment, int messageId) {
    auto response = co_await AdvanceInboxConfirmRequest(sourceSegment, messageId).Send();
    if (!response) LogWarning("[AdvanceInbox] Confirm failed for {}:{}: {}", sourceSegment, messageId, response.text);
    co_return bool(response);
}

Task<InboxClaim> AdvanceInboxGatewayService::Claim(std::string sourceSegment, int messageId) {
    const AdvanceInboxClaimRequest request(sourceSegment, messageId);
    auto response = co_await net::RepeatUntilKnown(request, kAlreadyClaimed);
    // A success with an unreadable body leaves open whether the reward was given, so the claim is
    // sent once more. If the server now answers already_claimed, the first claim went through; the
    // blank text put in its place makes SaysClaimed answer yes. Otherwise the second answer's data
    // replaces the first.
    if (response && !CanBeRead(*response)) {
        const auto again = co_await request.Send();
        response.data = again.code == kAlreadyClaimed ? std::optional<std::string>("") : again.data;
    }
    if (response && SaysClaimed(*response)) co_return InboxClaim{.isLate = response.isLate};
    const InboxClaimFailure failure = ClaimFailureOf(response);
    LogWarning("[AdvanceInbox] Claim failed for {}:{} ({}): {}", sourceSegment, messageId, engine::EnumName(failure),
               response.text);
    co_return InboxClaim{failure, response.isLate};
}

// Reads fresh replies as well as the stored copy. Blank text and JSON that is not a map give
// nothing without a warning; broken JSON or a member of the wrong kind rejects the whole page and
// is logged.
std::optional<InboxPage> AdvanceInboxGatewayService::ParseCachedPage(const std::string& rawJson) {
    if (engine::IsBlank(rawJson)) return std::nullopt;
    try {
        const Json page = Json::Parse(rawJson);
        if (page.IsMap()) return AdvanceInboxDataAdapter::Convert(page);
    } catch (const engine::JsonError& error) {
        LogWarning("[AdvanceInbox] Could not read the inbox page: {}", error.what());
    }
    return std::nullopt;
}

}  // namespace inbox
