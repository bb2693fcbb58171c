#include "test/support/start_test.h"

#include "foundation/diagnostics/probes.h"

namespace test {

StartTest::StartTest() {
    patience = 60;
    foundation::logReader = [this](auto, const std::string& line) {
        if (!line.starts_with("[Vorn") && !line.starts_with("[Service")) log += "\n" + line;
    };
    app::ApplicationManager::server = server.Address();
    app::DefineScenes();
}

StartTest::~StartTest() {
    world.Clear();  // while its server is still there
    foundation::logReader = nullptr;
}

void StartTest::Configure(const std::string& members) {
    engine::Json document = engine::Json::Parse(engine::Resources::Text("practice/configuration.json"));
    const engine::Json changes = engine::Json::Parse(members);
    for (auto& [name, value] : changes.Members())
        document.Set(name, value);
    server.ReplaceData("configuration.json", std::move(document));
}

void StartTest::Launch() {
    foundation::InstallDiagnosticsDriver();
    world.Load("Intro");
}

void StartTest::Restart() {
    engine::App::quitting.Raise();
    world.Clear();
    world.Lasting().DestroyChildren();
    loop.Frame(0);
    foundation::ServiceLocator::Clear();
    RunFor(1);
    engine::Preferences::Reload();
    engine::Secrets::Reload();
    Launch();
}

testing::AssertionResult StartTest::ComesHome(double seconds) {
    if (RunUntil([&] { return world.ActiveScene() == "Meta" && foundation::FlagsHolder::Get().IsMainMenuLoaded; },
                 seconds))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << log;
}

bool StartTest::Says(const std::string& text) {
    return RunUntil([&] { return Shows(text); });
}

}  // namespace test
