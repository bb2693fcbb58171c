#pragma once
#include "inbox/reminders/offline_notification_planner.h"

namespace inbox {

class OfflineNotificationHandler;

/// The kinds of reminder. Their order is their priority: the first wins a contested day.
enum class Reminder {
    MidMatchDisconnect,
    Streak,
    ClanTag,
    SeasonEnd,
    StarterPack,
    SpecialOffer,
    BorrowedItem,
    DailyReward,
    ComeBack
};

/// What the features' states are worth a reminder.
namespace OfflineNotificationSources {

/// Those of the features below the inbox, and their events. The home page adds the season's and the match's.
void RegisterAll(OfflineNotificationHandler& handler);
/// `text` is a key of the table reminders.
NotificationCandidate Candidate(const std::string& text, DateTime fireTimeUtc, Reminder kind,
                                std::optional<DateTime> expiresAtUtc = {}, const NotificationText::Values& values = {});

struct SeasonProgress {
    DateTime end;
    int unclaimedRewards = 0, reachedLevels = 0, finalLevel = 0;
};
Candidates SeasonEnding(const SeasonProgress& season);
Candidates MidMatchDisconnect(DateTime nowUtc, foundation::TimeSpan rejoinWindow);

void RecordPlaySession(DateTime nowUtc);
std::vector<double> LoadPlayHours();
void MarkSpecialOfferSeen(const std::string& offerId);
void MarkSpecialOfferBought(const std::string& offerId);
void Forget();

}  // namespace OfflineNotificationSources

}  // namespace inbox
