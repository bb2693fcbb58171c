#include "inbox/install.h"

#include "foundation/application/feature_setup.h"
#include "inbox/advance_inbox_activation_service.h"
#include "inbox/advance_inbox_popup_flow_service.h"
#include "inbox/stand_ins.h"

namespace inbox {

using namespace foundation;

void Install() {
    AddSwitch<AdvanceInboxActivationService>(&CommonConfigDto::IsAdvanceInboxActive);
    AddServices<AdvanceInboxPopupFlowService>();
    AddConfigurationReader(
        [](const CommonConfigDto& config) { LocalNotificationServerSwitch::Apply(config.IsLocalNotificationActive); });
}

}  // namespace inbox
