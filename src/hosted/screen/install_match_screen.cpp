#include "hosted/screen/install_match_screen.h"

#include "foundation/application/feature_setup.h"
#include "foundation/devtools/dev_options.h"
#include "hosted/scene/game_play_manager.h"
#include "hosted/screen/ports/ui_ability_use_port.h"
#include "hosted/screen/ports/ui_common_port.h"
#include "hosted/screen/ports/ui_player_selection_port.h"
#include "hosted/screen/ports/ui_screen_port.h"

namespace hosted {
namespace {

class MatchScreenFactoryImplementation final : public engine::Object, public MatchScreenFactory {
public:
    SeatPorts CreateScreen(engine::Node& sceneRoot, GameModel& gameModel) override {
        auto& manager = engine::Templates::Build<MainGamePresenterManager>(sceneRoot);
        manager.Setup(gameModel);
        engine::Node& node = manager.GetNode();
        return {&node.Add<UICommonPort>(), &node.Add<UIPlayerSelectionPort>(), &node.Add<UIAbilityUsePort>(),
                &node.Add<UIScreenPort>()};
    }
};

void PlayOffline(bool asGod) {
    OfflineMatchOptions::Get().asGod = asGod;
    engine::World::Get().Load(kHostedMatchScene);
}

const devtools::DevelopmentOptionsDefinition kHostedTableOptions{
    "Features.Hosted.TableDevTools",
    {{"Hosted Match", "Play Against Bots", [] { PlayOffline(false); }},
     {"Hosted Match", "Lead A Table Of Bots", [] { PlayOffline(true); }}}};

}  // namespace

void InstallMatchScreen() {
    foundation::AddServices<MatchScreenFactoryImplementation>();
    foundation::AddScene(kHostedMatchScene);
}

}  // namespace hosted
