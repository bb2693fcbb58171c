/*
 * Describes a popup type that adds no fields or operations to its base.
 */
#include "matchside/popup_rate_app.h"

namespace matchside {

const engine::TypeOf<Popup_RateApp> Popup_RateApp::type{"Features.RateApp.Popup_RateApp",
                                                        {engine::Base<ui::BasePopup>()}};

}  // namespace matchside
