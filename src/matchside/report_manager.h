#pragma once
#include "foundation/services/service_locator.h"

/// A stand-in until the feature is built: the least that lets the start-up pass.
namespace matchside {

struct ReportManager : engine::Object, foundation::Service {
    void ShowBanPopupIFHasNotShowedYet() {}
};

}  // namespace matchside
