#include "seasons/install.h"

#include "foundation/application/feature_setup.h"

namespace seasons {

using namespace foundation;

void Install() {
    // Nothing is loaded yet; the keys are marked so that nobody waits for them.
    AddStartupTask({.name = "GetSeasonPassData", .readyKey = "seasonpass"});
}

}  // namespace seasons
