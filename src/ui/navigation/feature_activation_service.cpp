#include "ui/navigation/feature_activation_service.h"

namespace ui {

bool FeatureActivationConfig::IsActive(const std::string& locale, List list, const std::string& element) const {
    const auto activations = localePageActivations.find(locale);
    if (activations == localePageActivations.end()) return true;
    const auto activation = (activations->second.*list).find(element);
    return activation == (activations->second.*list).end() || activation->second;
}

}  // namespace ui
