/*
 * Makes and initialises the declared features, and turns a std::exception from them into a log
 * entry.
 */
#include "foundation/application/features_initializer_main.h"

namespace foundation {

std::vector<const MetaFeatureDeclaration*>& MetaFeatureDeclaration::All() {
    // Made at the first call, so declarations that are globals in other source files can enter
    // themselves whatever the order of initialisation.
    static std::vector<const MetaFeatureDeclaration*> declarations;
    return declarations;
}

void MetaFeatureInitializerImplementation::InitializeAllFeatures() {
    for (auto* declaration : MetaFeatureDeclaration::All()) {
        features.Register(declaration->create());
        features.GetAll().back()->Initialize();
    }
}

void FeaturesInitializerMain::OnCreate() {
    try {
        initializer_.InitializeAllFeatures();
    } catch (const std::exception& error) {
        engine::errorLog(std::string("Failed to initialize features initializer: ") + error.what());
    }
}

}  // namespace foundation
