#pragma once
#include <map>
#include <memory>

#include "foundation/util/date_time.h"

namespace inbox {

enum class InboxSource { News, Direct };
enum class InboxMessageType { Generic, News, System, Event, SeasonPass, FriendRequest, MatchInvite, Reward };
enum class InboxMessageState {
    Active,    // its action can be taken
    Disabled,  // its action is running
    Claimed,   // its action is done
};
enum class InboxActionKind { Close, Claim, AcceptMatchInvite, AnswerFriendRequest, OpenUrl, CopyGiftCode, OpenBanInfo };
enum class InboxClaimFailure { Unknown, NotEligible, Expired, AlreadyClaimed, NoReward };
struct InboxClaim {
    std::optional<InboxClaimFailure> failure;  // none when the reward was granted
    bool isLate = false;                       // see net/http/send_once.h
};

struct InboxSender {
    int Id = 0;
    std::string ZolvaneId, AppId, ProfileName, AvatarId;
};

struct InboxRewardItem {
    std::string CurrencyName, MonetaryType, ImageId;
    double Amount = 0;
    std::string ImageUrl;
};

struct InboxReward {
    int PackageId = 0;
    std::string PackageName;
    int PackageType = 0;
    bool Claimed = false;
    std::vector<InboxRewardItem> Items;

    void MarkClaimed() { Claimed = true; }
};

struct InboxMessage {
    /// Flattened JSON: {"sender": {"id": 4}, "tags": ["a"]} has the keys "sender.id" and "tags.0".
    using Values = std::map<std::string, std::string>;

    int Id = 0;  // unique within its source only
    InboxSource Source = InboxSource::Direct;
    InboxMessageType Type = InboxMessageType::Generic;
    std::optional<InboxSender> Sender;
    std::string Title, Body;
    Values Payload;
    bool IsPopup = false;
    int Priority = 0;
    std::optional<foundation::DateTime> CreatedAt, StartsAt, ExpiresAt;  // on the device's wall clock
    bool IsRead = false;
    std::optional<InboxReward> Reward;
    Values ClientConfig;

    static std::string SegmentOf(InboxSource source) { return source == InboxSource::News ? "news" : "direct"; }
    static std::string KeyOf(InboxSource source, int id) { return fmt::format("{}:{}", SegmentOf(source), id); }
    std::string SourceSegment() const { return SegmentOf(Source); }
    /// The message's identity, such as "news:17".
    std::string Key() const { return KeyOf(Source, Id); }
    bool HasClaimedReward() const { return Reward && Reward->Claimed; }

    // Empty for a missing key.
    std::string GetPayloadValue(const std::string& key) const { return Payload.contains(key) ? Payload.at(key) : ""; }
    std::string GetClientConfigValue(const std::string& key) const {
        return ClientConfig.contains(key) ? ClientConfig.at(key) : "";
    }
};

/// The list, the popup queue and the screens share one message, so that all see it being read or claimed.
using MessagePtr = std::shared_ptr<InboxMessage>;
using MessageList = std::vector<MessagePtr>;

struct InboxPage {
    MessageList Messages;
    int TotalCount = 0;
    bool HasNextPage = false;
    int UnreadCount = 0;
};

struct InboxFeedResult {
    InboxPage Page;
    std::string RawJson;  // for the offline copy
};

}  // namespace inbox
