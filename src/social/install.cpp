#include "social/install.h"

#include "foundation/application/feature_setup.h"
#include "foundation/settings/feature_switches.h"

namespace social {

using namespace foundation;

void Install() { AddSwitch<ClanActivationService>(&CommonConfigDto::IsClanFeatureActive); }

}  // namespace social
