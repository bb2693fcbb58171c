#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace growth::ecosystem {

class KethraPopupPresenter;

/// Whether the server offers the link with other games, and under which icon.
class KethraActivationService final : public engine::Object, public foundation::Service {
public:
    void SetFeatureActivationState(bool isActive, std::string iconName, std::string iconUrl);
    bool IsActive() const { return isActive_; }
    const std::string& GetIconName() const { return iconName_; }
    const std::string& GetIconUrl() const { return iconUrl_; }

private:
    bool isActive_ = false;
    std::string iconName_, iconUrl_;
};

/// Opens the popup, freshly loaded each time. An opening drops the one before, also while that still loads.
class KethraMain final : public engine::Object, public foundation::Service {
public:
    KethraMain();
    ~KethraMain() override;
    void Open();

    bool isMock = false;  // sample data in place of the server's

private:
    engine::Own<KethraPopupPresenter> presenter_;
};

void InstallEcosystem();

}  // namespace growth::ecosystem
