/*
 * Turns the success results of clan notifiers into analytics events. Each constructor subscribes
 * its sender and does nothing else, so the notifier must be registered by then: Notifier throws
 * ServiceNotFound otherwise.
 */
#include "social/clans/screens/clan_analytics.h"

#include "engine/kernel/enums.h"
#include "social/clans/actions/notifiers.h"

namespace social::clans {

ClanCreatedClansAnalyticsSender::ClanCreatedClansAnalyticsSender() {
    Notifier<ClanCreationSucceedNotifier>().RegisterListener(
        this, [this](const ClanActionSucceedResult&) { foundation::Raise(ClanCreatedClansAnalyticsEvent(), this); },
        Hears::Both);
}

ClanRegisteredTagsAnalyticsSender::ClanRegisteredTagsAnalyticsSender() {
    const auto send = [this](const ClanActionSucceedResult& result) {
        // Only the length goes into the event, not the tag's text.
        const std::string length = std::to_string(LetterCount(result.tagName));
        foundation::Raise(ClanRegisteredTagsAnalyticsEvent(length + "-LetterTag"), this);
    };
    Notifier<ClanSubmitTagSucceedNotifier>().RegisterListener(this, send, Hears::Both);
}

ClanTagRenewalAnalyticsSender::ClanTagRenewalAnalyticsSender() {
    const auto send = [this](const ClanActionSucceedResult& result) {
        // Sends the enum value's own name, so renaming a TagState value changes what analytics
        // receives.
        foundation::Raise(ClanTagRenewalAnalyticsEvent(engine::EnumName(result.extension.tagState)), this);
    };
    Notifier<ClanExtendTagSucceedNotifier>().RegisterListener(this, send, Hears::Both);
}

}  // namespace social::clans
