/*
 * Checks how a build's list of features is read and turned into nodes, and how the gameplay port
 * is found by its class name. A faulty list or an unknown name has to throw.
 */
#include "app/root/features_configurer.h"

#include "foundation/application/gameplay_port_factories.h"
#include "test/support/screen_test.h"

namespace app {
namespace {

using engine::Json;

struct BuildFeatures : test::ScreenTest {};

// Input in the first layer has installer type 1 and is passed over, and the third layer is not
// built here. That leaves Scroll_List from the first layer and Input from the second, in this
// order.
TEST_F(BuildFeatures, EntryPointsOfTheFirstTwoLayersAreBuiltInOrder) {
    const auto features = FeaturesConfigurer::Read(Json::Parse(R"({"layerManagersConfigs": [
        {"featuresWithConfig": [{"installerType": 1, "entryPointPresenterPrefab": "Input"},
                                {"installerType": 3, "entryPointPresenterPrefab": "Scroll_List"}]},
        {"featuresWithConfig": [{"installerType": 3, "entryPointPresenterPrefab": "Input"}]},
        {"featuresWithConfig": [{"installerType": 3, "entryPointPresenterPrefab": "Input"}]}]})"));
    engine::Node& home = screen->AddChild("Home");
    features.BuildEntryPoints(home);
    ASSERT_EQ(home.Children().size(), 2u);
    EXPECT_EQ(home.Children()[0].get(), &home.At("Scroll_List"));
}

TEST_F(BuildFeatures, AFaultyConfigurationIsAnError) {
    EXPECT_THROW(FeaturesConfigurer::Read(Json::Parse(R"({"layerManagersConfigs": [{}]})")), std::runtime_error);
    FeaturesConfigurer features{.gameplayPortClassName = "Port"};
    EXPECT_THROW(features.CreateGameplayPort(), std::runtime_error);
    // The same object that threw a moment ago now succeeds, so the factory is looked up at the
    // call and not when the configuration is made.
    foundation::GameplayPortFactories::Get().byName["Port"] = [] {
        return engine::Own<foundation::AbstractMetaGameplayPort>();
    };
    EXPECT_NO_THROW(features.CreateGameplayPort());
}

}  // namespace
}  // namespace app
