#include "ui/navigation/feature_activation_service.h"

#include "engine/device/texts.h"

namespace ui {

bool FeatureActivationService::IsActive(const char* list, const std::string& element) const {
    return config[engine::Texts::Locale()][list].Get(element, true);
}

}  // namespace ui
