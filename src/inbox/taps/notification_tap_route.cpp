/*
 * Turns the key and value pairs of a tapped notification into a typed route, and remembers which
 * taps were handled. From picks the destination by the payload's type and reads just the ids which
 * that destination uses. Encode and Decode carry a payload through a single string. The history
 * works on normalized ids and keeps them in one newline-separated text, which Save writes and the
 * constructor reads back.
 */
#include "inbox/taps/notification_tap_route.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/url.h"

namespace inbox {
namespace {

// A missing key and an empty value look the same to the callers.
std::string PayloadValue(const TapPayload& data, const std::string& key) {
    return data.contains(key) ? data.at(key) : "";
}

}  // namespace

NotificationTapRoute NotificationTapRoute::From(const TapPayload& data) {
    using enum NotificationTapDestination;
    namespace Types = NotificationTapTypes;
    // The route starts as None and stays so when the type is missing or blank. A type that is
    // present but not recognised becomes Unknown, which keeps the two cases apart.
    NotificationTapRoute route;
    route.Type = engine::Trimmed(PayloadValue(data, TypeKey));
    if (route.Type == Types::ChatMessage) {
        route.Destination = DirectChat;
        route.ConversationId = Id(data, ConversationIdKey);
    } else if (route.Type == Types::ClanChat) {
        route.Destination = ClanChat;
    } else if (route.Type == Types::FriendRequest) {
        route.Destination = FriendRequest;
    } else if (route.Type == Types::InboxMessage) {
        route.Destination = Inbox;
        // The id counts only when the source is exactly "NEWS". With type=inbox_message,
        // source=NEWS and news_id=42 the route is Inbox with NewsId 42; with another source it is
        // Inbox without an id.
        if (PayloadValue(data, SourceKey) == "NEWS") route.NewsId = Id(data, NewsIdKey);
    } else if (route.Type == Types::MatchInvitation) {
        route.Destination = MatchInvitation;
        route.LobbyId = Id(data, LobbyIdKey);
        route.InvitationId = Id(data, InvitationIdKey);
    } else if (route.Type == Types::ClanJoinRequest) {
        route.Destination = ClanJoinRequest;
        route.JoinRequestId = Id(data, JoinRequestIdKey);
    } else if (!route.Type.empty()) {
        route.Destination = Unknown;
    }
    return route;
}

std::optional<int> NotificationTapRoute::Id(const TapPayload& data, const std::string& key) {
    const std::string text = engine::Trimmed(PayloadValue(data, key));
    int id = 0;
    // A number too large for an int leaves id at 0, just as text that isn't digits does, so both
    // end as nothing. "007" gives 7, and "0" gives nothing.
    if (engine::IsDigits(text)) std::from_chars(text.data(), text.data() + text.size(), id);
    return id > 0 ? std::optional(id) : std::nullopt;
}

std::string NotificationTapRoute::ToString() const {
    std::string line = engine::EnumName(Destination) + (Type.empty() ? "" : " type=" + Type);
    const std::pair<const char*, std::optional<int>> ids[] = {{" conversation=", ConversationId},
                                                              {" news=", NewsId},
                                                              {" lobby=", LobbyId},
                                                              {" invitation=", InvitationId},
                                                              {" join_request=", JoinRequestId}};
    for (auto& [name, id] : ids)
        if (id) line += name + std::to_string(*id);
    return line;
}

std::string NotificationTapData::Encode(const TapPayload& data) {
    std::vector<std::string> entries;
    // The map is ordered by key, so equal payloads give equal text. Entries with an empty key are
    // left out here and dropped again by Decode.
    for (auto& [key, value] : data)
        if (!key.empty()) entries.push_back(engine::Escaped(key) + "=" + engine::Escaped(value));
    return engine::Join(entries, "&");
}

TapPayload NotificationTapData::Decode(const std::string& text) {
    TapPayload data = engine::ParseQuery(engine::Trimmed(text));
    data.erase("");
    return data;
}

NotificationTapHistory::NotificationTapHistory(const std::string& saved) : handled_(engine::Split(saved, '\n')) {
    // Empty entries, such as an empty saved text may produce, would otherwise take up places among
    // the kept ids.
    std::erase(handled_, "");
}

bool NotificationTapHistory::Contains(const std::string& tapId) const {
    return std::ranges::count(handled_, Normalized(tapId)) > 0;
}

bool NotificationTapHistory::Add(const std::string& tapId) {
    if (tapId.empty() || Contains(tapId)) return false;
    handled_.push_back(Normalized(tapId));
    // The oldest ids stand at the front and go first: with 21 entries, one is erased. An id that
    // has dropped out counts as new again.
    if (handled_.size() > Kept) handled_.erase(handled_.begin(), handled_.end() - Kept);
    return true;
}

std::string NotificationTapHistory::Save() const { return engine::Join(handled_, "\n"); }

std::string NotificationTapHistory::Normalized(std::string tapId) {
    // A newline separates the ids in the saved text, so one inside an id would split it in two on
    // the next load. Contains and Add both normalize, so the lookup matches the stored form.
    std::ranges::replace(tapId, '\n', ' ');
    return tapId;
}

}  // namespace inbox
