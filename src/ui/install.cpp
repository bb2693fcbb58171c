#include "ui/install.h"

#include "foundation/application/feature_setup.h"
#include "ui/home/home_board.h"
#include "ui/links/deep_link_manager.h"
#include "ui/loading/internet_connection_checker.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/error_event_presentation_handler.h"
#include "ui/popups/moderator.h"
#include "ui/toasts/toasts.h"

namespace ui {

using namespace foundation;

void Install() {
    AddServices<LoadingOverlay, ToastController, FeatureActivationService, HomeBoard>();
    AddServices<ErrorEventPresentationHandler, Moderator>();
    DeepLinkManager::Get();  // listens from now on
    AddLastingComponent<InternetConnectionChecker>();
}

}  // namespace ui
