// The game. `./play` starts it with a server of its own.
#include <csignal>
#include <cstdio>

#include "app/root/application_manager.h"
#include "app/root/install_list.h"
#include "engine/app/app.h"
#include "engine/app/script.h"
#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "engine/kernel/world.h"
#include "foundation/diagnostics/probes.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/util/log.h"
#include "settings/devtools/development_console_initializers.h"

namespace {

constexpr const char* kHelp =
    R"(--server ADDRESS   the main server, such as http://127.0.0.1:8000; otherwise the build's own
--size WxH         of the window, 540x960 unless said otherwise
--script FILE      plays the game as the file says, see src/engine/app/script.h
--shot FILE        draws without a display, saves a picture after the script, or after two seconds, and quits
--data FOLDER      keeps the player's data there
--log              prints what the game does
--console          switches the development console on
)";

engine::App::Options Read(const std::vector<std::string>& words) {
    engine::App::Options options{.title = "Gloamtide"};
    for (std::size_t i = 0; i < words.size(); ++i) {
        const std::string& word = words[i];
        if (word == "--console") continue;
        if (word == "--log") {
            foundation::log_reader = [](auto, const std::string& line) { std::fprintf(stderr, "%s\n", line.c_str()); };
            continue;
        }
        if (i + 1 == words.size()) throw std::invalid_argument("'" + word + "' is no option, or lacks its value");
        const std::string& value = words[++i];
        if (word == "--server")
            app::ApplicationManager::server = value;
        else if (word == "--size" && std::sscanf(value.c_str(), "%dx%d", &options.width, &options.height) == 2 &&
                 options.width > 0 && options.height > 0) {
        } else if (word == "--script")
            options.script = engine::ReadScript(value);
        else if (word == "--shot")
            options.shot = value;
        else if (word == "--data")
            engine::Folders::Set(value, std::filesystem::path(value) / "cache");
        else
            throw std::invalid_argument("'" + word + " " + value + "' is no option");
    }
    return options;
}

void Start() {
    foundation::InstallDiagnosticsDriver();
    app::DefineScenes();
    engine::World::Get().Load("Intro");
}

}  // namespace

int main(int count, char** words) try {
    foundation::StartupTimeline::Reset();
    std::signal(SIGPIPE, SIG_IGN);
    const std::vector<std::string> rest(words + 1, words + count);
    if (rest == std::vector<std::string>{"--help"}) {
        std::fputs(kHelp, stdout);
        return 0;
    }
    const auto options = Read(rest);
    engine::Resources::AddRootsBesideProgram();
    const bool withConsole = std::ranges::count(rest, "--console") > 0;
    return engine::App::Run(options, [withConsole] {
        devtools::DevelopmentConsoleOverride::Get().isEnabled = withConsole;
        Start();
    });
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n%s", error.what(), kHelp);
    return 2;
}
