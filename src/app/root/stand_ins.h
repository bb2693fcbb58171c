#pragma once
#include "engine/kernel/task.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/services/service_locator.h"
#include "ui/popups/base_popup.h"

/// What the start-up needs of features that are not there yet: for each the least that lets it pass. Whoever brings the
/// feature takes its stand-in away here and in stand_ins.cpp, and names the real one in the install list.

namespace inbox {
struct AdvanceInboxActivationService : engine::Object, foundation::Service {
    void SetFeatureActivationState(bool) {}
    void Reevaluate() {}
};
struct AdvanceInboxPopupFlowService : engine::Object, foundation::Service {
    void ShowPendingPopups(engine::Callback<void()> onComplete) { onComplete(); }
};
}  // namespace inbox

namespace matchside {
struct ReportManager : engine::Object, foundation::Service {
    void ShowBanPopupIFHasNotShowedYet() {}
};
struct RateAppHandler : engine::Object, foundation::Service {
    bool MustShowRatePopupForWins(int) { return false; }
    void TagMilestonePrompted(int) {}
};
struct Popup_RateApp : ui::BasePopup {
    static const engine::TypeOf<Popup_RateApp> type;
    void Setup() {}
};
}  // namespace matchside

/// These only get what the server's configuration has for them.
namespace net {
struct MetaRequestsIntervalService : engine::Object, foundation::Service {
    void SetIntervalsConfig(const std::string&) {}
};
}  // namespace net
namespace assets {
struct EmoteAssetService : engine::Object, foundation::Service {
    void SetRemoteEntries(const engine::Json&) {}
};
struct SoundPackService : engine::Object, foundation::Service {
    void SetRemoteEntries(const engine::Json&) {}
};
struct OnlineAssetService : engine::Object, foundation::Service {
    void SetLinks(const engine::Json&) {}
};
}  // namespace assets
namespace chat {
struct ClanChatActivationService : engine::Object, foundation::Service {
    void SetActivationStates(bool, bool) {}
};
}  // namespace chat
namespace growth {
struct KethraActivationService : engine::Object, foundation::Service {
    void SetFeatureActivationState(bool, const std::string&, const std::string&) {}
};
struct GameScreenAdService : engine::Object, foundation::Service {
    engine::Json GameScreenAdDto;
};
}  // namespace growth
namespace inbox {
struct LocalNotificationServerSwitch {
    static void Apply(bool) {}
};
}  // namespace inbox
namespace match {
struct SpecialChallengeRemoteConfigCache {
    static void SetRawJson(const std::string&) {}
};
struct ReduvOdVipRemoteConfigCache {
    static void SetRawJson(const std::string&) {}
};
struct SpectatorRemoteConfigCache {
    static void SetRawJson(const std::string&) {}
    static bool IsAvailable() { return false; }
    static int GetJoinTimeoutSeconds(int fallback) { return fallback; }
};
}  // namespace match
namespace matchside {
struct MatchFeedbackConfigService : engine::Object, foundation::Service {
    void EnsureLoaded() {}
};
struct MatchFeedbackHandHint {
    static inline int EveryN = 3;
};
}  // namespace matchside
namespace shop {
struct FallbackMarketService : engine::Object, foundation::Service {
    void SetFallbackMarketApplicationMetaDataConfig(const engine::Json&) {}
    engine::Json Flags;
};
}  // namespace shop

namespace app {

/// Tells the home screen that the data of features to come will not come.
engine::Task<bool> NothingToLoadYet();

void InstallStandIns();

}  // namespace app
