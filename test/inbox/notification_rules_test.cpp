/*
 * Checks the inbox code through its public calls: cached JSON is parsed into messages, which yield
 * an action and rewards; tap payloads are decoded into routes; and reminder candidates are planned
 * into fire times. Much of the input is malformed or borderline, so the expectations pin what is
 * tolerated and what is discarded. The tests share no state, and the current time is passed in, so
 * results don't depend on the clock.
 */
#include "inbox/messages/advance_inbox_gateway_service.h"
#include "inbox/messages/advance_inbox_reward_mapper.h"
#include "inbox/messages/message_actions.h"
#include "inbox/reminders/offline_notification_planner.h"
#include "inbox/taps/notification_tap_route.h"

namespace inbox {
namespace {

using namespace std::chrono_literals;
namespace Planner = OfflineNotificationPlanner;

// Day 0 is 1 March 2026 in Iran, and fractions of an hour are minutes: Iran(1, 0.5) is 00:30 on 2
// March, or 21:00 UTC on 1 March.
DateTime Iran(int day, double hour) {
    return Planner::IranTimeToUtc(IranDay(2026y / 3 / 1) + std::chrono::days(day), hour);
}

// The leading null must be skipped by the parser for the message to land at index 0; a rejected
// message makes at() throw.
InboxMessage Read(const std::string& message) {
    return *AdvanceInboxGatewayService::ParseCachedPage(R"({"results": [null, )" + message + "]}")
                .value()
                .Messages.at(0);
}

TEST(InboxMessages, AreReadLeniently) {
    const auto message = Read(R"({"id": 5, "source": "news", "type": null, "created_at": "soon", "reward": {},
        "payload": {"sender": {"id": 42}, "tags": ["a", "b"], "none": null}})");
    EXPECT_EQ(message.Key(), "news:5");
    EXPECT_EQ(message.Type, InboxMessageType::News);
    // Nested objects and arrays become dotted paths with text values, and null entries leave no
    // key.
    EXPECT_EQ(message.Payload, (InboxMessage::Values{{"sender.id", "42"}, {"tags.0", "a"}, {"tags.1", "b"}}));
    EXPECT_FALSE(message.CreatedAt || message.Reward);
    for (const char* garbage : {"", "<html>", "[]", R"({"results": 3})"})
        EXPECT_FALSE(AdvanceInboxGatewayService::ParseCachedPage(garbage)) << garbage;
}

TEST(InboxMessages, HaveTheFirstActionThatApplies) {
    using enum InboxActionKind;
    // Order decides when several actions fit: an unclaimed reward, even an empty package, beats
    // the ban info and the gift code, and the code returns once claimed is true. An action lacking
    // its data gives way, so an invite without a room opens its URL.
    const std::pair<const char*, InboxActionKind> cases[] = {
        {R"({"type": "MATCH_INVITE", "payload": {"room_uuid": "r"}})", AcceptMatchInvite},
        {R"({"type": "MATCH_INVITE", "payload": {"url": "u"}})", OpenUrl},
        {R"({"type": " friend_request ", "sender": {"id": 3}})", AnswerFriendRequest},
        {R"({"type": "FRIEND_REQUEST"})", Close},
        {R"({"payload": {"action": "BAN_INFO "}, "reward": {"package": {}}})", Claim},
        {R"({"payload": {"action": "BAN_INFO "}})", OpenBanInfo},
        {R"({"payload": {"gift_code": "A"}, "reward": {"package": {}}})", Claim},
        {R"({"payload": {"gift_code": "A"}, "reward": {"package": {}, "claimed": true}})", CopyGiftCode},
        {R"({"payload": {"url": " "}})", Close}};
    for (auto& [json, kind] : cases)
        EXPECT_EQ(AdvanceInboxActionResolver::Resolve(Read(json)), kind) << json;
}

TEST(InboxMessages, RewardsAreRoundedAndSortedByName) {
    InboxReward reward;
    // 2.5 coins round to 3, while 0.4 gems round to 0 and vanish from both results. The avatar has
    // amount 0 yet is still granted, but gets no tile.
    reward.Items = {{" Gold_Coin", "", "", 2.5, ""}, {"gem", "", "", 0.4, ""}, {"avatar_7", "", "7", 0, ""}};
    const auto tiles = AdvanceInboxRewardMapper::MapToRewardResultItems(reward);
    ASSERT_EQ(tiles.size(), 1u);
    EXPECT_EQ(std::get<rewards::daily::RewardCurrencyItemImplementation>(tiles[0]).amount, 3);
    const auto granted = AdvanceInboxRewardMapper::Map(reward);
    ASSERT_EQ(granted.size(), 2u);
    EXPECT_EQ(granted[0].Destination->Value, "coin");
    EXPECT_EQ(rewards::IdentifierOf(granted[1].Reward), "7");
}

TEST(NotificationTaps, PayloadsBecomeRoutes) {
    // Values are trimmed after decoding, but type and source match by exact case. A number that is
    // negative, too large or written as 1.0 is left out while the route kind stays.
    const std::pair<const char*, const char*> cases[] = {
        {"", "None"},
        {"type=+chat_message+&conversation_id=007&lobby_id=1", "DirectChat type=chat_message conversation=7"},
        {"type=CHAT_MESSAGE", "Unknown type=CHAT_MESSAGE"},
        {"type=inbox_message&source=NEWS&news_id=%2042", "Inbox type=inbox_message news=42"},
        {"type=inbox_message&source=news&news_id=42", "Inbox type=inbox_message"},
        {"type=match_invitation&lobby_id=-4&invitation_id=9999999999", "MatchInvitation type=match_invitation"},
        {"=x&&type=clan_join_request&join_request_id=1.0", "ClanJoinRequest type=clan_join_request"}};
    for (auto& [data, route] : cases)
        EXPECT_EQ(NotificationTapRoute::From(NotificationTapData::Decode(data)).ToString(), route);
    const TapPayload odd{{"a b", "x&y=+ی"}};
    EXPECT_EQ(NotificationTapData::Decode(NotificationTapData::Encode(odd)), odd);
}

TEST(NotificationTaps, TheHistoryKeepsTheLastTwenty) {
    NotificationTapHistory history("\nold\n");
    // Twenty additions push out the restored entry. The line break inside each one must survive
    // saving, or the duplicate check below would accept "a\n0" again.
    for (int id = 0; id < 20; ++id)
        EXPECT_TRUE(history.Add("a\n" + std::to_string(id)));
    NotificationTapHistory restored(history.Save());
    EXPECT_FALSE(restored.Contains("old"));
    EXPECT_FALSE(restored.Add("a\n0"));
    EXPECT_FALSE(restored.Add(""));
}

TEST(ReminderPlanner, KeepsNightsQuietAndGivesEachDayToOneReminder) {
    using enum QuietHoursPolicy;
    // Day 1 goes to the lowest priority number, so 2 beats 3, 7 and 8, and its 07:54 moves to
    // 10:00. Day 2 is passed in as taken. The movable 7 would reach day 3 no earlier than its
    // 09:00 expiry and is dropped, which leaves that day to the 8. The first candidate fires
    // exactly at the current time, which is already too late.
    const Candidates candidates{
        {"", "past", Iran(0, 12), 0, Ignore, false, {}, true, ""},
        {"", "dropped at night", Iran(1, 3), 0, Drop, false, {}, true, ""},
        {"", "unlimited", Iran(1, 3), 9, Ignore, false, {}, false, ""},
        {"", "moved", Iran(1, 0.5), 8, ShiftToMorning, true, {}, true, ""},
        {"", "expires before a free day", Iran(1, 9), 7, ShiftToMorning, true, Iran(3, 9), true, ""},
        {"", "loser", Iran(1, 9), 3, ShiftToMorning, false, {}, true, ""},
        {"", "winner", Iran(1, 7.9), 2, ShiftToMorning, false, {}, true, ""}};
    EXPECT_EQ(candidates[3].ToString(), "[p8 2026-03-01 21:00Z ShiftToMorning movable] moved");
    std::vector<std::pair<std::string, DateTime>> plan;
    for (auto& planned : Planner::Plan(candidates, Iran(0, 12), {Planner::IranDate(Iran(2, 12))}))
        plan.emplace_back(planned.Message, planned.FireTimeUtc);
    EXPECT_EQ(plan, (decltype(plan){{"unlimited", Iran(1, 3)}, {"winner", Iran(1, 10)}, {"moved", Iran(3, 0.5)}}));
}

TEST(ReminderPlanner, FollowsThePlayersHabits) {
    // Hours are averaged around the clock: 23 and 2 give 00:30, not 12:30. Opposite hours such as
    // 6 and 18 cancel out and give no estimate.
    EXPECT_NEAR(UsualPlayHour::Estimate({23, 2}).value(), 0.5, 1e-9);
    EXPECT_FALSE(UsualPlayHour::Estimate({6, 18}));
    EXPECT_EQ(UsualPlayHour::Add(std::vector<double>(14, 1), 2).size(), 14u);
    EXPECT_EQ(NotificationRules::DailyRewardReady(Iran(0, 15), {}, {}), Iran(1, 12));
    EXPECT_EQ(NotificationRules::DailyRewardReady(Iran(0, 15), Iran(0, 15), 0.5), Iran(2, 0.5));
    EXPECT_EQ(NotificationRules::StreakAtRisk(Iran(0, 15), Iran(0, 16)).value().fireTime, Iran(1, 20));
    EXPECT_FALSE(NotificationRules::StreakAtRisk(Iran(0, 15), Iran(2, 3.5)));
}

}  // namespace
}  // namespace inbox
