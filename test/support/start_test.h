#pragma once
#include "app/root/application_manager.h"
#include "app/root/install_list.h"
#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "foundation/settings/flags_holder.h"
#include "test/support/practice_server.h"
#include "test/support/screen_test.h"

namespace test {

/// The whole game, without a window, against a practice server of its own:
///
///     Launch();
///     ASSERT_TRUE(ComesHome());
class StartTest : public PlayTest {
protected:
    StartTest() {
        app::ApplicationManager::server = server.Address();
        app::DefineScenes();
    }
    /// Sets members of the server's configuration anew: Configure(R"({"last_bundle_version": 9})");
    void Configure(const std::string& members) {
        engine::Json document = engine::Json::Parse(engine::Resources::Text("practice/configuration.json"));
        const engine::Json changes = engine::Json::Parse(members);
        for (auto& [name, value] : changes.Members()) document.Set(name, value);
        std::filesystem::create_directories(server_files);
        std::ofstream(server_files / "configuration.json") << document.Text();
    }
    void Launch() { world.Load("Intro"); }
    /// Whether the home screen has started, after at most so many seconds.
    bool ComesHome(double seconds = 10) {
        return RunUntil([&] { return world.ActiveScene() == "Meta" && foundation::FlagsHolder::IsMainMenuLoaded; }, seconds);
    }
    /// Waits for a text, or a part of one.
    bool Says(const std::string& text) { return RunUntil([&] { return Shows(text); }); }

    const std::filesystem::path server_files = engine::Folders::Persistent() / "server";
    PracticeServer server{{.config = server_files}};
};

}  // namespace test
