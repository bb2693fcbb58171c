#pragma once
#include <thread>

#include "app/root/application_manager.h"
#include "app/root/install_list.h"
#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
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
        foundation::log_reader = [this](auto, const std::string& line) {
            if (!line.starts_with("[Vorn") && !line.starts_with("[Service")) log += "\n" + line;
        };
        app::ApplicationManager::server = server.Address();
        app::DefineScenes();
    }
    /// Sets members of the server's configuration anew: Configure(R"({"last_bundle_version": 9})");
    void Configure(const std::string& members) {
        engine::Json document = engine::Json::Parse(engine::Resources::Text("practice/configuration.json"));
        const engine::Json changes = engine::Json::Parse(members);
        for (auto& [name, value] : changes.Members())
            document.Set(name, value);
        std::filesystem::create_directories(server_files);
        std::ofstream(server_files / "configuration.json") << document.Text();
    }
    void Launch() { world.Load("Intro"); }
    ~StartTest() override { foundation::log_reader = nullptr; }
    /// Time goes eight times as fast as the real one, so that the server's answers still come in time.
    bool RunUntil(const std::function<bool()>& done, double seconds = 60) {
        for (const double end = loop.real.now + seconds; !done();
             std::this_thread::sleep_for(std::chrono::milliseconds(2))) {
            if (loop.real.now > end) return false;
            loop.Frame();
        }
        return true;
    }
    /// Whether the home screen has started, after at most so many seconds; if not, how far the game came.
    testing::AssertionResult ComesHome(double seconds = 60) {
        if (RunUntil([&] { return world.ActiveScene() == "Meta" && foundation::FlagsHolder::Get().IsMainMenuLoaded; },
                     seconds))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << log;
    }
    /// Waits for a text, or a part of one.
    bool Says(const std::string& text) {
        return RunUntil([&] { return Shows(text); });
    }

    const std::filesystem::path server_files = engine::Folders::Persistent() / "server";
    PracticeServer server{{.config = server_files}};
    std::string log;
};

}  // namespace test
