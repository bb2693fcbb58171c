#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"

namespace inbox {

/// For developers: keeps the inbox on whatever the server says.
struct AdvanceInboxMockSwitch {
    static constexpr bool IsEnabled = false;
};

/// Whether the server's configuration has the inbox on. It is off in a restricted build.
class AdvanceInboxActivationServiceImplementation final : public engine::Object, public foundation::Service {
public:
    void SetFeatureActivationState(bool isActive);
    bool IsActive() const;
    /// Raises OnActivationChanged if the answer of IsActive has changed.
    void Reevaluate();
    engine::Event<> OnActivationChanged;

private:
    bool lastKnownState_ = false;
};
using AdvanceInboxActivationService = AdvanceInboxActivationServiceImplementation;

bool IsInboxActive();

}  // namespace inbox
