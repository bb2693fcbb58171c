/*
 * Starts the console in two ways: one initializer is switched and filtered by a registered
 * configuration and builds its panel on demand, the other uses a panel and exclusions set in its
 * own fields. The configuration must be registered before Init runs, because Init asks the
 * configuration manager to fill in the flag and the exclusions. Either way the panel receives a
 * fresh manager made without the excluded definitions.
 */
#include "settings/devtools/development_console_initializers.h"

#include "engine/kernel/template.h"

using namespace engine;

namespace devtools {

const TypeOf<CofigurableDevelopmentConsoleInitilizer> CofigurableDevelopmentConsoleInitilizer::type{
    "Ostrel.DevelopmentConsole.Development.Initialization.CofigurableDevelopmentConsoleInitilizer",
    {Field("autoInitialize", &CofigurableDevelopmentConsoleInitilizer::autoInitialize)}};

const TypeOf<DevelopmentConsoleInitializer> DevelopmentConsoleInitializer::type{
    "Ostrel.DevelopmentConsole.Initialization.DevelopmentConsoleInitializer",
    {Field("panel", &DevelopmentConsoleInitializer::panel),
     Field("typeNameOfOptionsDefinitionsToExclude",
           &DevelopmentConsoleInitializer::typeNameOfOptionsDefinitionsToExclude)}};

void CofigurableDevelopmentConsoleInitilizer::OnCreate() {
    if (autoInitialize) Init();
}

void CofigurableDevelopmentConsoleInitilizer::Init() {
    // Sets isEnabled_ and the exclusions through the setters, so it has to precede every use of
    // them below.
    foundation::ServiceLocator::Find<foundation::ConfigurationManager>().Configure(*this);
    // Matters when Init runs again: an existing panel is shown or hidden to match the new state,
    // while a disabled first run builds none.
    if (panel_) panel_->GetNode().SetActive(isEnabled_);
    if (!isEnabled_) return;
    if (!panel_) panel_ = &Templates::Build<DevelopmentConsolePanel>(GetNode());
    panel_->Init(DevelopmentConsoleManager(optionDefinitionsToExclude_));
}

DevelopmentConsoleConfiguration DevelopmentConsoleConfiguration::Load() {
    return FromJson<DevelopmentConsoleConfiguration>(foundation::ConfigurationFile("development_console"));
}

void DevelopmentConsoleConfiguration::RegisterSelf(foundation::ConfigurationManager& manager) const {
    // A copy is registered, so later changes to this object don't reach the manager.
    manager.Register<CofigurableDevelopmentConsoleInitilizer>(std::make_shared<DevelopmentConsoleConfiguration>(*this));
}

void DevelopmentConsoleConfiguration::Configure(CofigurableDevelopmentConsoleInitilizer& initializer) {
    // The override can only switch the console on; it can't turn off one that the configuration
    // enables.
    initializer.SetConsoleEnabled(isEnabled || DevelopmentConsoleOverride::Get().isEnabled);
    initializer.SetExcludedTypes(ExtractExcludedOptions(typeNameOfOptionsDefinitionsToExclude));
}

void DevelopmentConsoleInitializer::OnCreate() {
    panel->Init(DevelopmentConsoleManager(ExtractExcludedOptions(typeNameOfOptionsDefinitionsToExclude)));
}

}  // namespace devtools
