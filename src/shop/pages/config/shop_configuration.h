#pragma once
#include "foundation/application/load_outcome.h"
#include "foundation/services/service_locator.h"
#include "shop/package/model/ports.h"
#include "shop/pages/packages/package_dtos.h"

namespace shop {

/// The start-up key that is ready once a configuration is there.
inline constexpr const char* kShopCommonConfigurationKey = "shopCommonConfiguration";
/// The one that is ready once the first attempt has ended, also in failure.
inline constexpr const char* kShopConfigurationKey = "shopConfiguration";

struct LanguageTextsDto {
    engine::Json Texts;  // by key, in the server's order
    FIELDS(kSnakeCase, Texts)
};

struct ConfigDto {
    std::map<std::string, LanguageTextsDto> Languages;
    std::string StarterPackIconName;
    FIELDS(kSnakeCase, Languages, StarterPackIconName)
};

/// The page's backgrounds, and the looks of packages that bring none of their own.
struct DefaultSectionVisualConfigDto {
    std::string PageBackgroundUrl, GiftingPageBackgroundUrl;
    VisualConfigDto RotationalSectionTheme, GemAndCoinSectionTheme, LimitedOfferSectionTheme;
    FIELDS(kSnakeCase, PageBackgroundUrl, GiftingPageBackgroundUrl, RotationalSectionTheme, GemAndCoinSectionTheme,
           LimitedOfferSectionTheme)
};

struct DefaultThemeOverrideDto {
    std::string Name, ThemeType;
    LanguageMap<DefaultSectionVisualConfigDto> VisualContext;
    FIELDS(kSnakeCase, Name, ThemeType, VisualContext)
};

struct ShopCommonConfigurationDto {
    ConfigDto Config;
    std::optional<DefaultThemeOverrideDto> Theme;
    FIELDS(kSnakeCase, Config, Theme)
};

/// Holds the shop's configuration. Both getters return null until there is one.
class ShopConfigurationProvider final : public engine::Object, public foundation::Service {
public:
    void Initialize(ShopCommonConfigurationDto configuration) { configuration_ = std::move(configuration); }
    const ShopCommonConfigurationDto* GetShopConfiguration() const {
        return configuration_ ? &*configuration_ : nullptr;
    }
    const DefaultThemeOverrideDto* GetOverallTheme() const {
        return configuration_ && configuration_->Theme ? &*configuration_->Theme : nullptr;
    }

private:
    std::optional<ShopCommonConfigurationDto> configuration_;
};

/// Fills the provider from the cache while that is up to date, and otherwise from the main server.
class ShopCommonConfigurationGetterRequester final : public engine::Object, public foundation::Service {
public:
    engine::Task<foundation::LoadOutcome> SendRequest();
};

/// The texts of one language. Keys match in any case; an unknown key gives the empty text.
class TextProviderImplementation final : public engine::Object, public TextProvider {
public:
    explicit TextProviderImplementation(engine::Json texts) : texts_(std::move(texts)) {}
    std::string GetText(const std::string& identifier) const override;

private:
    engine::Json texts_;
};

/// The texts of the shop's configuration, Persian first; else the built-in ones.
class TextProviderFactoryImplementation final : public engine::Object, public TextProviderFactory {
public:
    engine::Own<TextProvider> CreateTextProvider() override;
};

}  // namespace shop
