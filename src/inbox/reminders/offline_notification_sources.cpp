/*
 * Works out what the player can be reminded of, from the current state of rewards, loans, clans
 * and offers. RegisterAll hands the handler functions that are asked at each pause, and listens
 * for shop events that either store an offer id or push starter pack deadlines. Fire times already
 * past are left for the planner to drop. The shared Candidate builder derives priority, quiet
 * hours and movability from the kind, and the stored play hours help to time the daily reward.
 */
#include "inbox/reminders/offline_notification_sources.h"

#include "engine/device/store.h"
#include "engine/device/texts.h"
#include "engine/kernel/placeholders.h"
#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/data/loan_avatar_inventory.h"
#include "foundation/util/utility.h"
#include "inbox/reminders/offline_notification_handler.h"
#include "inventory/loans/loan_item_expiration_registrar.h"
#include "rewards/daily/daily_reward_model.h"
#include "shop/pages/offers/special_offer_manager.h"
#include "shop/pages/starterpack/starter_pack_registry.h"
#include "social/clans/model/containers.h"
#include "social/clans/registries.h"

namespace inbox::OfflineNotificationSources {
namespace {

using engine::Preferences;
using foundation::ServiceLocator;
using rewards::daily::DailyRewardType;
using std::chrono::days;

constexpr auto kPlayHoursKey = "offline_notif_play_hours_v1";
constexpr auto kSeenOfferKey = "offline_notif_seen_offer_v1";
constexpr auto kBoughtOfferKey = "offline_notif_bought_offer_v1";

// The offers' reminders come two hours before the end, so a shift from 07:00 to 10:00 would
// overshoot an end at 09:00; they are dropped instead. A kind not named here moves to the morning.
QuietHoursPolicy QuietHoursOf(Reminder kind) {
    switch (kind) {
    case Reminder::MidMatchDisconnect: return QuietHoursPolicy::Ignore;
    case Reminder::Streak:
    case Reminder::StarterPack:
    case Reminder::SpecialOffer: return QuietHoursPolicy::Drop;
    default: return QuietHoursPolicy::ShiftToMorning;
    }
}

/// In the digits of the game's language. The device shows the text as it is.
std::string LocalNumber(std::int64_t number) {
    return engine::Texts::Locale() == "fa" ? NotificationText::PersianNumber(number) : std::to_string(number);
}

std::optional<DateTime> LastDailyRewardClaimUtc() {
    const std::string& text = foundation::Data<foundation::DailyRewardLastClaimTime>();
    std::int64_t seconds = 0;
    // Without a readable number the streak gives no reminder, and the daily reward is timed
    // without regard to a last claim.
    if (std::from_chars(text.data(), text.data() + text.size(), seconds).ec != std::errc()) return std::nullopt;
    return foundation::Utility::GetDateTime(seconds);
}

// Returns a copy, empty both when the track is missing and when it has no packages, so callers
// need one test.
std::vector<rewards::daily::DailyRewardPackage> LoadedPackages(DailyRewardType type) {
    const auto* track = ServiceLocator::Find<rewards::daily::DailyRewardRetrieverService>().GetDailyReward(type);
    if (!track) return {};
    return track->rewardPackages;
}

Candidates DailyReward(DateTime now) {
    if (LoadedPackages(DailyRewardType::Milestone).empty() && LoadedPackages(DailyRewardType::Streak).empty())
        return {};
    const auto usualHour = UsualPlayHour::Estimate(LoadPlayHours());
    const DateTime time = NotificationRules::DailyRewardReady(now, LastDailyRewardClaimUtc(), usualHour);
    return {Candidate("DailyRewardReady", time, Reminder::DailyReward)};
}

Candidates Streak(DateTime now) {
    const auto& days = LoadedPackages(DailyRewardType::Streak);
    const auto claimed = std::ranges::count_if(days, &rewards::daily::DailyRewardPackage::isClaimed);
    const auto lastClaim = LastDailyRewardClaimUtc();
    // Only a streak in progress can be lost: 3 of 7 days claimed can give a warning, 0 or 7 of 7
    // cannot.
    const bool beginsAnew = claimed == std::ssize(days);
    if (claimed == 0 || beginsAnew || !lastClaim) return {};
    const auto risk = NotificationRules::StreakAtRisk(*lastClaim, now);
    if (!risk) return {};
    return {Candidate("StreakAtRisk", risk->fireTime, Reminder::Streak, risk->deadline,
                      {{"streak", LocalNumber(claimed)}})};
}

template <class T> void AddLoanExpiries(std::set<DateTime>& expiries) {
    for (auto& loan : inventory::StoredLoans<T>::Get())
        if (loan.Expiry.Time) expiries.insert(*loan.Expiry.Time);
}

Candidates BorrowedItems(DateTime now) {
    std::set<DateTime> expiries;
    AddLoanExpiries<inventory::Coupon>(expiries);
    AddLoanExpiries<inventory::Sticker>(expiries);
    AddLoanExpiries<inventory::Decorative>(expiries);
    AddLoanExpiries<inventory::TableItem>(expiries);
    for (auto& avatar : inventory::StoredLoans<foundation::LoanAvatarInventory>::Get())
        if (const auto expiry = avatar.GetExpiresAt()) expiries.insert(*expiry);

    Candidates candidates;
    std::set<std::chrono::sys_days> dates;
    // The set is in time order, so the first loan still running on a UTC date speaks for that
    // date: ends at 09:00 and 18:00 on 5 May give one reminder, on 4 May at 09:00. The comparison
    // with now comes first, so an expired loan does not claim its date.
    for (const DateTime expiry : expiries)
        if (expiry > now && dates.insert(std::chrono::floor<days>(expiry)).second)
            candidates.push_back(Candidate("BorrowedItemExpiring", expiry - NotificationRules::BorrowedItemLead,
                                           Reminder::BorrowedItem, expiry));
    return candidates;
}

Candidates ClanTag(DateTime) {
    namespace clans = social::clans;
    const auto& tag = clans::Container<clans::ClanTagContainer>().GetClanTag();
    if (clans::Container<clans::UserMembershipContainer>().Role() != clans::ClanRole::Leader || !tag) return {};
    Candidates candidates;
    // An expiry on 10 May gives reminders on 7 and 9 May, at the same time of day.
    for (const int before : NotificationRules::ClanTagDaysBefore)
        candidates.push_back(Candidate("ClanTagExpiring", tag->expirationTime - days(before), Reminder::ClanTag,
                                       tag->expirationTime, {{"tag", tag->name}}));
    return candidates;
}

Candidates SpecialOffer(DateTime) {
    const auto& offer = ServiceLocator::Find<shop::SpecialOfferManager>().GetSpecialOfferData();
    if (!offer || offer->offerId.empty()) return {};
    // One id is kept for each state, so a new offer counts as unseen until its own event arrives.
    if (Preferences::Text(kSeenOfferKey) != offer->offerId || Preferences::Text(kBoughtOfferKey) == offer->offerId)
        return {};
    const DateTime end = foundation::Utility::GetDateTime(offer->expireAt);
    const std::string name = engine::IsBlank(offer->iconTitle) ? engine::Texts::Get("reminders.SpecialOfferDefaultName")
                                                               : engine::Trimmed(offer->iconTitle);
    return {Candidate("SpecialOfferEnding", end - NotificationRules::OfferLead, Reminder::SpecialOffer, end,
                      {{"offer", name}})};
}

}  // namespace

void RegisterAll(OfflineNotificationHandler& handler) {
    handler.SetOnPauseSource("daily_reward", DailyReward);
    handler.SetOnPauseSource("streak", Streak);
    handler.SetOnPauseSource("borrowed_items", BorrowedItems);
    handler.SetOnPauseSource("clan_tag", ClanTag);
    handler.SetOnPauseSource("special_offer", SpecialOffer);

    using foundation::Listen;
    // These two listeners only store the id, and the offer's reminder is worked out at the next
    // pause. Starter pack deadlines are pushed instead, which plans again at once.
    Listen<shop::SpecialOfferSeen>(&handler, [](auto& seen) { MarkSpecialOfferSeen(seen.offerId); });
    Listen<shop::SpecialOfferBought>(&handler, [](auto& bought) { MarkSpecialOfferBought(bought.offerId); });
    Listen<shop::StarterPackDeadlinesChanged>(
        &handler, [](auto& changed) { OfflineNotificationHandlerStarterPack::SetNotifications(changed.deadlines); });
}

NotificationCandidate Candidate(const std::string& text, DateTime fireTimeUtc, Reminder kind,
                                std::optional<DateTime> expiresAtUtc, const NotificationText::Values& values) {
    // The texts are resolved now, so a pushed candidate keeps the language it was built in. The
    // kind's number is the priority, so changing the order of the enum's values changes which
    // reminder wins a contested day.
    return {.Title = engine::Texts::Get("reminders.Title"),
            .Message = engine::Filled(engine::Texts::Get("reminders." + text), values),
            .FireTimeUtc = fireTimeUtc,
            .Priority = int(kind),
            .QuietHours = QuietHoursOf(kind),
            .MovesToNextFreeDay = kind == Reminder::ComeBack,
            .ExpiresAtUtc = expiresAtUtc,
            .CountsTowardDailyLimit = kind != Reminder::MidMatchDisconnect,
            .TapData = ""};
}

Candidates SeasonEnding(const SeasonProgress& season) {
    if (season.unclaimedRewards <= 0) return {};
    // Of 15 levels, 8 count as past half, since 15 < 16, and 7 do not.
    const bool isPastHalf = NotificationRules::IsPastHalfSeason(season.reachedLevels, season.finalLevel);
    Candidates candidates;
    for (const int before : NotificationRules::SeasonEndDaysBefore)
        candidates.push_back(
            Candidate(isPastHalf ? "SeasonEndingAboveHalf" : "SeasonEndingBelowHalf", season.end - days(before),
                      Reminder::SeasonEnd, season.end,
                      {{"count", LocalNumber(season.unclaimedRewards)}, {"days", LocalNumber(before)}}));
    return candidates;
}

Candidates MidMatchDisconnect(DateTime nowUtc, foundation::TimeSpan rejoinWindow) {
    // The planner drops what is not later than now, so the time must lie ahead. A rejoin window of
    // a second or less yields no reminder.
    const DateTime atOnce = nowUtc + std::chrono::seconds(1);
    return {Candidate("MidMatchDisconnect", atOnce, Reminder::MidMatchDisconnect, nowUtc + rejoinWindow)};
}

void RecordPlaySession(DateTime nowUtc) {
    std::vector<std::string> parts;
    // Hours are kept to two decimals, so 13:20 in Iran is stored as 13.33. 23.998 becomes 24,
    // which is the same point as 0 on the estimate's circle.
    for (const double hour : UsualPlayHour::Add(LoadPlayHours(), OfflineNotificationPlanner::IranHour(nowUtc))) {
        std::array<char, 32> digits{};
        // The last char is left out of the range and stays zero, so it ends the text that data()
        // is read as.
        std::to_chars(digits.data(), &digits.back(), std::round(hour * 100) / 100);
        parts.emplace_back(digits.data());
    }
    Preferences::Set(kPlayHoursKey, engine::Join(parts, ","));
}

std::vector<double> LoadPlayHours() {
    std::vector<double> hours;
    for (auto& part : engine::Split(Preferences::Text(kPlayHoursKey), ',')) {
        double hour = 0;
        const bool isNumber = std::from_chars(part.data(), part.data() + part.size(), hour).ec == std::errc();
        // from_chars also accepts "nan" and "inf", and one such value would spoil the sums in the
        // estimate.
        if (isNumber && std::isfinite(hour)) hours.push_back(hour);
    }
    return hours;
}

void MarkSpecialOfferSeen(const std::string& offerId) {
    if (!offerId.empty()) Preferences::Set(kSeenOfferKey, offerId);
}

void MarkSpecialOfferBought(const std::string& offerId) {
    if (!offerId.empty()) Preferences::Set(kBoughtOfferKey, offerId);
}

// Called when the account ends, so that the next one does not inherit these play hours and offer
// ids.
void Forget() {
    for (const char* key : {kPlayHoursKey, kSeenOfferKey, kBoughtOfferKey})
        Preferences::Remove(key);
}

}  // namespace inbox::OfflineNotificationSources
