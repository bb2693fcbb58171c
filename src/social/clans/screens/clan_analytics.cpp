#include "social/clans/screens/clan_analytics.h"

#include "engine/kernel/enums.h"
#include "social/clans/actions/notifiers.h"

namespace social::clans {

ClanCreatedClansAnalyticsSender::ClanCreatedClansAnalyticsSender() {
    Notifier<ClanCreationSucceedNotifier>().RegisterListener(
        this, [this](const ClanActionSucceedResult&) { foundation::Raise(ClanCreatedClansAnalyticsEvent(), this); });
}

ClanRegisteredTagsAnalyticsSender::ClanRegisteredTagsAnalyticsSender() {
    Notifier<ClanSubmitTagSucceedNotifier>().RegisterListener(this, [this](const ClanActionSucceedResult& result) {
        const std::string length = std::to_string(LetterCount(result.tagName));
        foundation::Raise(ClanRegisteredTagsAnalyticsEvent(length + "-LetterTag"), this);
    });
}

ClanTagRenewalAnalyticsSender::ClanTagRenewalAnalyticsSender() {
    Notifier<ClanExtendTagSucceedNotifier>().RegisterListener(this, [this](const ClanActionSucceedResult& result) {
        foundation::Raise(ClanTagRenewalAnalyticsEvent(engine::EnumName(result.extension.tagState)), this);
    });
}

}  // namespace social::clans
