/*
 * Declares the clan's analytics events and the services that raise them. An event type carries its
 * name as a template argument, and the two built on DesignEvent also inherit constructors through
 * which a sender passes a text. A sender works by being constructed, since that subscribes it to
 * its notifier, so it has to exist before the action succeeds.
 */
#pragma once
#include "foundation/analytics/micro_events.h"
#include "foundation/services/service_locator.h"

namespace social::clans {

// The quoted name is independent of the struct's, so renaming the struct leaves it unchanged.
struct ClanMetaTabViewCountsAnalyticsEvent
    : foundation::NamedEvent<"Features.Clan.ClanMetaTabViewCountsAnalyticsEvent", analytics::GameMicroEvent> {};
struct ClanCreatedClansAnalyticsEvent
    : foundation::NamedEvent<"Features.Clan.ClanCreatedClansAnalyticsEvent", analytics::GameMicroEvent> {};
/// "3-LetterTag"
struct ClanRegisteredTagsAnalyticsEvent
    : foundation::NamedEvent<"Features.Clan.ClanRegisteredTagsAnalyticsEvent", analytics::DesignEvent> {
    using NamedEvent::NamedEvent;
};
/// The tag's state before the extension: "CloseToDeadline"
struct ClanTagRenewalAnalyticsEvent
    : foundation::NamedEvent<"Features.Clan.ClanTagRenewalAnalyticsEvent", analytics::DesignEvent> {
    using NamedEvent::NamedEvent;
};

// Each raises its event when the action has succeeded.
struct ClanCreatedClansAnalyticsSender final : engine::Object, foundation::Service {
    ClanCreatedClansAnalyticsSender();
};
struct ClanRegisteredTagsAnalyticsSender final : engine::Object, foundation::Service {
    ClanRegisteredTagsAnalyticsSender();
};
struct ClanTagRenewalAnalyticsSender final : engine::Object, foundation::Service {
    ClanTagRenewalAnalyticsSender();
};

}  // namespace social::clans
