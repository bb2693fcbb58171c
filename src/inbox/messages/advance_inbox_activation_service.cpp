/*
 * Works out whether the inbox is on from the build, the mock switch and the stored server setting,
 * and raises an event when that answer changes.
 */
#include "inbox/messages/advance_inbox_activation_service.h"

#include "foundation/data/data_manager.h"
#include "shop/util/restriction.h"

namespace inbox {

void AdvanceInboxActivationService::SetFeatureActivationState(bool isActive) {
    foundation::SetData<foundation::AdvanceInboxActive>(isActive);
    Reevaluate();
}

bool AdvanceInboxActivationService::IsActive() const {
    if (shop::IsRestrictedBuild()) return false;
    return AdvanceInboxMockSwitch::IsEnabled || foundation::Data<foundation::AdvanceInboxActive>();
}

void AdvanceInboxActivationService::Reevaluate() {
    const bool active = IsActive();
    // The new state is stored before the event, so a listener that calls Reevaluate again does not
    // raise it twice for one change.
    if (std::exchange(lastKnownState_, active) != active) OnActivationChanged.Raise();
}

bool IsInboxActive() {
    auto* activation = foundation::ServiceLocator::TryFind<AdvanceInboxActivationService>();
    return activation && activation->IsActive();
}

}  // namespace inbox
