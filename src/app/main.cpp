// The game. `./play` starts it with a server of its own.
#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "app/root/application_manager.h"
#include "app/root/install_list.h"
#include "engine/app/app.h"
#include "engine/app/script.h"
#include "engine/device/link_socket.h"
#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "foundation/diagnostics/probes.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/util/background.h"
#include "foundation/util/log.h"
#include "inbox/device/notification_tray.h"
#include "settings/devtools/development_console_initializers.h"

namespace {

constexpr const char* kHelp =
    R"(--server ADDRESS   the main server, such as http://127.0.0.1:8000; otherwise the build's own
--size WxH         of the window, 540x960 unless said otherwise
--script FILE      plays the game as the file says, see src/engine/app/script.h
--shot FILE        draws without a display, saves a picture after the script, or after two seconds, and quits
--data FOLDER      keeps the player's data there
--link URL         opens a link into the game; if a game runs with this data folder, hands it to that one and ends
--log              prints what the game does
--console          switches the development console on
)";

constexpr double kMaxSecondsToEnd = 2;  // after the window has closed

// Adds what Start and main need to the engine's own options, so that one object serves both.
struct Options : engine::App::Options {
    std::string link;
    bool withConsole = false;
};

/// False when there is no such option, or the value doesn't fit it.
bool ReadOptionWithValue(const std::string& name, const std::string& value, Options& options) {
    if (name == "--size") {
        // Both numbers must be read and be positive: "540x960" passes, while "540" yields one
        // number and "0x960" has no width, so both are refused.
        const int numbers = std::sscanf(value.c_str(), "%dx%d", &options.width, &options.height);
        return numbers == 2 && options.width > 0 && options.height > 0;
    }
    // The server and the data folder are set at once and not kept in the options. The folder has
    // to be in place before main tries to forward a link.
    if (name == "--server")
        app::ApplicationManager::server = value;
    else if (name == "--script")
        options.script = engine::ReadScript(value);
    else if (name == "--shot")
        options.shot = value;
    else if (name == "--link")
        options.link = value;
    else if (name == "--data")
        engine::Folders::Set(value, std::filesystem::path(value) / "cache");
    else
        return false;
    return true;
}

Options ReadOptions(const std::vector<std::string>& words) {
    Options options{{.title = "Gloamtide"}};
    // A switch takes one word, any other option two, so the index moves on to the value inside the
    // chain. For "--log --size 540x960" it goes 0, 1, 2. An unknown last word and a missing value
    // end in the same error.
    for (std::size_t i = 0; i < words.size(); ++i) {
        const std::string& word = words[i];
        if (word == "--console")
            options.withConsole = true;
        else if (word == "--log")
            foundation::logReader = [](auto, const std::string& line) { std::fprintf(stderr, "%s\n", line.c_str()); };
        else if (++i == words.size())
            throw std::invalid_argument("'" + word + "' is no option, or lacks its value");
        else if (!ReadOptionWithValue(word, words[i], options))
            throw std::invalid_argument("'" + word + " " + words[i] + "' is no option");
    }
    return options;
}

// Runs inside App::Run. The scenes are defined before the first one is loaded, and that load is
// not waited for.
void Start(const Options& options) {
    devtools::DevelopmentConsoleOverride::Get().isEnabled = options.withConsole;
    foundation::InstallDiagnosticsDriver();
    app::DefineScenes();
    app::ListenForLinks(options.link);
    inbox::NotificationTray::Get().UseDisplay(inbox::MakeDesktopDisplay(options.title));
    app::LoadFirstScene().Forget();
}

/// A file that takes for ever to decode must not keep the program. What has to last is on the disk by then.
[[noreturn]] void EndNow(int code) {
    // _Exit runs no destructors or exit handlers and flushes no streams, so whatever must be kept
    // is written out by hand first.
    engine::Preferences::Flush();
    engine::Secrets::Flush();
    std::fflush(nullptr);
    std::_Exit(code);
}

}  // namespace

int main(int count, char** words) try {
    foundation::StartupTimeline::Reset();
    foundation::StartupTimeline::Mark("Process.AfterAssembliesLoaded");
    // Writing to a connection the other side has closed then returns an error instead of ending
    // the process.
    std::signal(SIGPIPE, SIG_IGN);
    const std::vector<std::string> rest(words + 1, words + count);
    // Help is given only when it is the sole word; among others it is read as an option that takes
    // a value, and refused.
    if (rest == std::vector<std::string>{"--help"}) {
        std::fputs(kHelp, stdout);
        return 0;
    }
    const auto options = ReadOptions(rest);
    // Comes before the engine starts, so a process that hands its link to a running game ends
    // without opening a window. If none takes it, Start passes the link on to this game.
    if (!options.link.empty() && engine::LinkSocket::Forward(options.link)) return 0;
    engine::Resources::AddRootsBesideProgram();
    const int code = engine::App::Run(options, [&] { Start(options); });
    // When background work is still unfinished after the wait, the process ends at once, with the
    // same exit code.
    if (!foundation::Background::Finish(kMaxSecondsToEnd)) EndNow(code);
    return code;
} catch (const std::exception& error) {
    // Bad options and other exceptions that reach main end here, with the reason, the help text
    // and exit code 2.
    std::fprintf(stderr, "%s\n%s", error.what(), kHelp);
    return 2;
}
