#pragma once
#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/record.h"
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

/// What one language switches on or off, by the members' names.
struct LocalePageActivations {
    std::map<std::string, bool> pages, hamburgerMenuItems, popups;
    FIELDS(pages, (hamburgerMenuItems, "menu"), popups)
};

/// configuration/feature_activation.json: {"fa": {"pages": {"CLAN": false}, "menu": {}, "popups": {}}}
struct FeatureActivationConfig {
    using List = std::map<std::string, bool> LocalePageActivations::*;
    std::map<std::string, LocalePageActivations> localePageActivations;
    /// What isn't named is on.
    bool IsActive(const std::string& locale, List list, const std::string& element) const;
};

/// Tells whether a page, a menu entry or a popup exists for the player's language. A feature may overrule the
/// configuration for as long as the game runs:
/// `Find<FeatureActivationService>().SetPageActivationState(GamePages::CLAN, true);`
class FeatureActivationService final : public engine::Object, public foundation::Service {
public:
    explicit FeatureActivationService(const engine::Json& config = foundation::ConfigurationFile("feature_activation"))
        : config{engine::FromJson<std::map<std::string, LocalePageActivations>>(config)} {}
    void SetPageActivationState(GamePages page, bool isActive) { runtimeOverrides[page] = isActive; }
    bool IsPageActive(GamePages page) const { return IsActive(runtimeOverrides, &LocalePageActivations::pages, page); }
    void SetHamburgerMenuItemActivationState(HamburgerMenuItems item, bool isActive) {
        hamburgerMenuItemOverrides[item] = isActive;
    }
    bool IsHamburgerMenuItemActive(HamburgerMenuItems item) const {
        return IsActive(hamburgerMenuItemOverrides, &LocalePageActivations::hamburgerMenuItems, item);
    }
    void SetPopupActivationState(MetaPopups popup, bool isActive) { popupOverrides[popup] = isActive; }
    bool IsPopupActive(MetaPopups popup) const {
        return IsActive(popupOverrides, &LocalePageActivations::popups, popup);
    }

private:
    template <class T>
    bool IsActive(const std::map<T, bool>& overrides, FeatureActivationConfig::List list, T element) const {
        auto found = overrides.find(element);
        return found != overrides.end() ? found->second
                                        : config.IsActive(engine::Texts::Locale(), list, engine::EnumName(element));
    }

    const FeatureActivationConfig config;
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
