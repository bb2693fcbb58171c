/*
 * Registers the inbox with the application: its services, the switch tied to the common
 * configuration, a start-up task for the unread count and a configuration reader for local
 * notifications. It also defines developer options that schedule, log and reset reminders or
 * simulate a tap. These work on the same handler and router that Install registers, so they need
 * those services to be there when they are used.
 */
#include "inbox/install.h"

#include "foundation/application/feature_setup.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "inbox/messages/advance_inbox_activation_service.h"
#include "inbox/messages/advance_inbox_gateway_service.h"
#include "inbox/messages/advance_inbox_repository_service.h"
#include "inbox/push/push_registration.h"
#include "inbox/reminders/mobile_offline_notification.h"
#include "inbox/reminders/offline_notification_handler.h"
#include "inbox/reminders/offline_notification_sources.h"
#include "inbox/screens/advance_inbox_popup_flow_service.h"
#include "inbox/screens/popup_advance_inbox.h"
#include "inbox/taps/notification_tap_router.h"

namespace inbox {

using namespace foundation;

namespace {

/// Never retried: the badge asks again at home.
engine::Task<bool> PrimeAdvanceInboxUnreadCount() {
    // With the inbox off no request is sent. The task returns true even when no count arrived, so
    // a failed fetch is not reported as a failed start-up task.
    if (IsInboxActive()) co_await AdvanceInboxRepositoryService::Get().EnsureUnreadCountPrimed();
    co_return true;
}

void ScheduleTestReminder(int seconds, std::string tapData) {
    // Due the given number of seconds from now, in UTC; with 30 it is due half a minute after the
    // option is used.
    auto reminder = OfflineNotificationSources::Candidate(
        "ComeBack1Day", Utility::GetDateTimeUtc() + std::chrono::seconds(seconds), Reminder::MidMatchDisconnect);
    reminder.TapData = std::move(tapData);
    // Goes in under the test source's own key, as a list of one.
    OfflineNotificationHandler::Get().SetCandidates(OfflineNotificationHandler::TestSourceKey, {reminder});
}

void LogPlannedReminders() {
    auto& handler = OfflineNotificationHandler::Get();
    for (auto& candidate : handler.CandidatesOnPause(Utility::GetDateTimeUtc()))
        LogInfo("candidate {}", candidate.ToString());
    for (auto& planned : handler.PreviewOnPause())
        LogInfo("planned {}", planned.ToString());
}

void SimulateTap(std::string tapData) {
    // Uses the decoder that PushClient uses for tapped pushes, so the text must have the encoded
    // form, such as type=friend_request.
    NotificationTapRouter::Get().Tapped(NotificationTapData::Decode(tapData), "", "local");
}

const devtools::DevelopmentOptionsDefinition kNotificationOptions{
    "Features.OfflineNotification.NotificationDevOptions",
    {{"Notifications", "Schedule Test Reminder", ScheduleTestReminder, {"seconds", "type=inbox_message"}},
     {"Notifications", "Log Planned Reminders", LogPlannedReminders},
     {"Notifications", "Reset Reminders", [] { OfflineNotificationHandler::Get().ResetForTesting(); }},
     {"Notifications", "Simulate Tap", SimulateTap, {"type=friend_request"}}}};

}  // namespace

void Install() {
    AddServices<AdvanceInboxGatewayService>();
    AddSwitch<AdvanceInboxActivationService>(&CommonConfigDto::IsAdvanceInboxActive);
    // The repository looks the gateway up in the locator at each fetch and keeps no pointer to it.
    AddServices<AdvanceInboxRepositoryService, AdvanceInboxCommandService, AdvanceInboxPopupFlowService,
                AdvanceInboxUnreadBadge>();
    AddStartupTask({.name = "PrimeAdvanceInboxUnreadCount", .run = Run<PrimeAdvanceInboxUnreadCount>});

    AddServices<NotificationTapRouter, OfflineNotificationHandler, PushClient, FCMDeviceDeactivation,
                FirebaseNotificationController>();
    AddConfigurationReader(
        [](const CommonConfigDto& config) { LocalNotificationServerSwitch::Apply(config.IsLocalNotificationActive); });
}

}  // namespace inbox
