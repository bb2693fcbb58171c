/*
 * Adds a developer option that opens the rating popup directly, without asking RateAppHandler
 * whether it is due.
 */
#include "foundation/devtools/dev_options.h"
#include "matchside/opinion/popup_rate_app.h"

namespace matchside {

const devtools::DevelopmentOptionsDefinition kOpinionOptions{
    "Features.RateApp.RateAppDevOptions",
    {{"Popups", "Open Rate App", [] { foundation::Popups().OpenPopup<Popup_RateApp>(); }}}};

}  // namespace matchside
