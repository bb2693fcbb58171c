#pragma once
#include "foundation/services/configuration_manager.h"
#include "settings/devtools/development_console_panel.h"

namespace devtools {

/// Starts the console if the build's configuration enables it. Otherwise nothing of it is built.
class CofigurableDevelopmentConsoleInitilizer final : public engine::Component {
public:
    static const engine::TypeOf<CofigurableDevelopmentConsoleInitilizer> type;

    void Init();
    /// These two take effect at the next `Init`.
    void SetConsoleEnabled(bool isEnabled) { isEnabled_ = isEnabled; }
    void SetExcludedTypes(Definitions definitions) { optionDefinitionsToExclude_ = std::move(definitions); }

    void OnCreate() override;

private:
    bool autoInitialize = false;

    engine::Ref<DevelopmentConsolePanel> panel_;
    bool isEnabled_ = false;
    Definitions optionDefinitionsToExclude_;
};

/// Switches the console on for one run, whatever the configuration says: `./play --console`.
struct DevelopmentConsoleOverride final : foundation::StateService<DevelopmentConsoleOverride> {
    bool isEnabled = false;
};

/// configuration/development_console.json
struct DevelopmentConsoleConfiguration final : foundation::Configurer<CofigurableDevelopmentConsoleInitilizer> {
    bool isEnabled = false;
    std::vector<std::string> typeNameOfOptionsDefinitionsToExclude;
    FIELDS(isEnabled, typeNameOfOptionsDefinitionsToExclude)

    static DevelopmentConsoleConfiguration Load();
    void RegisterSelf(foundation::ConfigurationManager& manager) const;
    void Configure(CofigurableDevelopmentConsoleInitilizer& initializer) override;
};

/// For a scene that has a console of its own, whatever the build says.
class DevelopmentConsoleInitializer final : public engine::Component {
public:
    static const engine::TypeOf<DevelopmentConsoleInitializer> type;
    void OnCreate() override;

private:
    engine::Ref<DevelopmentConsolePanel> panel;
    std::vector<std::string> typeNameOfOptionsDefinitionsToExclude;
};

}  // namespace devtools
