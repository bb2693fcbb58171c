/*
 * Registers this module's services, startup tasks, menu entries and configuration readers. Install
 * is the entry point; what needs the remote configuration is put into readers, which get it as an
 * argument, while the services are added directly.
 */
#include "matchside/install.h"

#include "foundation/application/feature_setup.h"
#include "matchside/feedback/match_feedback_config_service.h"
#include "matchside/feedback/match_feedback_gate.h"
#include "matchside/feedback/match_feedback_sender.h"
#include "matchside/items/match_item_feature_initializer.h"
#include "matchside/opinion/popup_feedback.h"
#include "matchside/opinion/rate_app_handler.h"
#include "matchside/reports/report_manager.h"
#include "matchside/tv/reduv_od_initializer.h"
#include "matchside/tv/reduv_od_vip_remote_config_cache.h"
#include "ui/home/home_board.h"

namespace matchside {

using namespace foundation;

// ReportManager is added before its lookup for the menu entry below. HomeBoard isn't added here,
// so it has to be registered before Install runs.
static void InstallReportsAndOpinions() {
    AddServices<ReportManager, RateAppHandler>();
    AddStartupTask({.name = "GetPopupReportReasonsRequest", .run = Run<&ReportManager::LoadReasons>});
    auto& home = ServiceLocator::Find<ui::HomeBoard>();
    home.Serve(ui::HamburgerMenuItems::REPORT_REASONS,
               {&ServiceLocator::Find<ReportManager>(), &ReportManager::OpenReportReasonsInformation});
    home.Serve(ui::HamburgerMenuItems::FEEDBACK, [] { Popups().OpenPopup<Popup_Feedback>(); });
}

void Install() {
    MatchItemFeatureInitializer::Install();
    InstallReportsAndOpinions();
    AddServices<MatchFeedbackConfigService>();
    // Takes up feedback that had no answer when the game or the account last ended.
    AddStartupTask({.name = "SendUnsentMatchFeedback", .run = Run<MatchFeedbackSender::SendUnsent>});
    AddConfigurationReader([](const CommonConfigDto& config) {
        // The feedback configuration is requested from within this reader, not during Install.
        // EnsureLoaded relies on the service added above.
        ServiceLocator::Find<MatchFeedbackConfigService>().EnsureLoaded();
        MatchFeedbackHandHint::Get().EveryN = config.MatchFeedbackHandEveryN;
    });

    AddServices<ReduvOdInitializer>();
    AddConfigurationReader(
        [](const CommonConfigDto& config) { ReduvOdVipRemoteConfigCache::SetRawJson(config.ReduvOdConfigJsoned); });
}

}  // namespace matchside
