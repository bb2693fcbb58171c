#pragma once
#include "engine/kernel/enums.h"
#include "foundation/services/configuration_manager.h"
#include "ui/navigation/game_pages.h"

namespace ui {

/// The entries of the menu on the home screen.
enum class HamburgerMenuItems {
    MATCH_HISTORY,
    SOCIAL_MEDIA_LINKS,
    SETTINGS,
    GROUP,
    GIFT_CODE,
    VIDEO_TUTORIAL,
    FEEDBACK,
    INBOX,
    REPORT_REASONS,
    TEXT_TUTORIAL,
    GAME_TUTORIAL,
    UPDATE_DATA,
    RULES,
    LOGOUT,
};
enum class MetaPopups {
    STARTER_PACK,
    SEASON_PASS_INTRODUCTION,
    SEASON_PASS_SUBSCRIPTION,
    DAILY_REWARD,
    BAN_INFORMATIONS
};

/// Tells whether a page, a menu entry or a popup exists for the player's language, as
/// configuration/feature_activation.json says; what isn't named there does. A feature may overrule it for as long as
/// the game runs: `Find<FeatureActivationService>().SetPageActivationState(GamePages::CLAN, true);`
class FeatureActivationService final : public engine::Object, public foundation::Service {
public:
    explicit FeatureActivationService(engine::Json config = foundation::ConfigurationFile("feature_activation"))
        : config(std::move(config)) {}
    void SetPageActivationState(GamePages page, bool isActive) { runtimeOverrides[page] = isActive; }
    bool IsPageActive(GamePages page) const { return IsActive(runtimeOverrides, "pages", page); }
    void SetHamburgerMenuItemActivationState(HamburgerMenuItems item, bool isActive) {
        hamburgerMenuItemOverrides[item] = isActive;
    }
    bool IsHamburgerMenuItemActive(HamburgerMenuItems item) const {
        return IsActive(hamburgerMenuItemOverrides, "menu", item);
    }
    void SetPopupActivationState(MetaPopups popup, bool isActive) { popupOverrides[popup] = isActive; }
    bool IsPopupActive(MetaPopups popup) const { return IsActive(popupOverrides, "popups", popup); }

private:
    template <class T> bool IsActive(const std::map<T, bool>& overrides, const char* list, T element) const {
        auto found = overrides.find(element);
        return found != overrides.end() ? found->second : IsActive(list, engine::EnumName(element));
    }
    bool IsActive(const char* list, const std::string& element) const;

    const engine::Json config;  // {"fa": {"pages": {"CLAN": false}, "menu": {}, "popups": {}}}
    std::map<GamePages, bool> runtimeOverrides;
    std::map<HamburgerMenuItems, bool> hamburgerMenuItemOverrides;
    std::map<MetaPopups, bool> popupOverrides;
};

/// Without the service everything is there.
inline bool IsPageActive(GamePages page) {
    auto* service = foundation::ServiceLocator::TryFind<FeatureActivationService>();
    return !service || service->IsPageActive(page);
}

}  // namespace ui
