#include "supporter/install.h"

#include "foundation/application/feature_setup.h"
#include "foundation/settings/feature_switches.h"

namespace supporter {

using namespace foundation;

void Install() {
    AddSwitch<AdvanceSupporterActivationService>(&CommonConfigDto::IsAdvanceSupporterFeatureActive);

    // Nothing is loaded yet; the keys are marked so that nobody waits for them.
    AddStartupTask({.name = "GetAdvanceSupporterData", .readyKey = "advancesupporter"});
}

}  // namespace supporter
