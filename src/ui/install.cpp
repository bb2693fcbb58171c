#include "ui/install.h"

#include "foundation/application/feature_setup.h"
#include "ui/home/home_board.h"
#include "ui/loading/internet_connection_checker.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/toasts.h"

namespace ui {

using namespace foundation;

void Install() {
    AddServices<LoadingOverlay, ToastController, FeatureActivationService, HomeBoard>();
    AddLastingComponent<InternetConnectionChecker>();
}

}  // namespace ui
