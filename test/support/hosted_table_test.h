/*
 * Runs the hosted match offline in a test's world. The constructor registers the services and
 * installs the assets and screens that the scene needs. SitDown then seeds chance, sets the match
 * options and loads the scene, and PlayUntil steps it on. The accessors at the end look the
 * manager up anew on each call, so they need a loaded match.
 */
#pragma once
#include "assets/install.h"
#include "engine/kernel/chance.h"
#include "foundation/data/data_manager.h"
#include "hosted/scene/game_play_manager.h"
#include "hosted/screen/install_match_screen.h"
#include "hosted/screen/ports/ui_common_port.h"
#include "test/support/screen_test.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/base_popup.h"

namespace test {

/// The hosted match's scene, played offline among bots.
class HostedTableTest : public ScreenTest {
protected:
    HostedTableTest() {
        using foundation::ServiceLocator;
        ServiceLocator::Register(engine::Make<foundation::DataManager>());
        ServiceLocator::Register(engine::Make<ui::LoadingOverlay>());
        foundation::SetData<foundation::IsEmoteOptionActive>(true);
        assets::Install();
        hosted::InstallMatchScreen();
        // An empty scene under this name, so that loading it works without the real one.
        world.Define("Meta", [](engine::Node&) {});
        // Each loaded scene may bring its own popup holder, so the canvas is set again after every
        // load.
        world.sceneLoaded.Add(popups.Get(), [this](std::string) {
            if (auto* holder = world.Find<ui::PopupsCanvasHolderObject>()) popups->canvas = &holder->GetNode();
        });
    }
    // The scene's nodes go first, while the members of the base fixtures still exist.
    ~HostedTableTest() override { world.Clear(); }

    /// Starts a match on seat 0, or on the game master's.
    void SitDown(unsigned seed, int players = 10, bool asGod = false) {
        // Seeding comes before the load, so what the scene draws at random while it starts follows
        // from the seed too.
        engine::Chance().seed(seed);
        hosted::OfflineMatchOptions::Get().lobbyCount = players;
        hosted::OfflineMatchOptions::Get().asGod = asGod;
        world.Load(hosted::kHostedMatchScene);
        loop.Run(0.5);
    }
    /// Plays on in long frames until the condition holds; false if it doesn't within the time.
    template <class F> bool PlayUntil(F condition, double seconds = 3 * 3600) {
        // The default of 3 hours comes to at most 21600 frames of half a second.
        constexpr double kFrame = 0.5;
        for (; seconds > 0 && !condition(); seconds -= kFrame)
            loop.Frame(kFrame);
        // Asked once more, so a condition that the very last frame fulfils still counts.
        return condition();
    }
    bool IsOver() {
        return Manager().ContinueToResultPopup->Active() || Manager().ContinueToResultPopupForGod->Active();
    }

    hosted::MainGamePresenterManager& Manager() { return *hosted::MainGamePresenterManager::Find(); }
    hosted::GameModel& Model() { return Manager().Model(); }
    hosted::PlayerInfoPresenterController& Seats() { return *Manager().playerInfoPresenterController; }
    hosted::PlayerInfoPresenter& Seat(int id) { return *Seats().GetPlayerPresenter(id); }
};

}  // namespace test
