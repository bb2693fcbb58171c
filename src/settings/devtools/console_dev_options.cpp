// The options that work the console's own tools.
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "settings/devtools/development_console_panel.h"
#include "settings/devtools/fps_profiler.h"
#include "settings/devtools/log_saver.h"

namespace devtools {
namespace {

// Looks the tool up on each call, so nothing here holds on to a component between two options.
template <class T> T& Tool() { return *engine::Ref<T>(engine::World::Get().Find<T>(true)); }

void SaveLogs() {
    // The path is worked out before saving, so it names the batch as it stood when the option was
    // run.
    const auto path = OfflineLogProcessor::GetLogTargetPath(Tool<LogSaver>().GetThisBatchName());
    Tool<LogSaver>().SaveLogs();
    foundation::LogInfo("[LogSaver] Saved {}", path.string());
}

/// From now on each batch goes to the server too.
void UploadLogs() {
    // Any value but 1 ends here: the mode stays as it was and nothing is saved.
    if (foundation::Data<foundation::IsLiveLoggingActive>() != 1)
        return foundation::LogWarning("[LogSaver] Live logging is off in this player's profile.");
    // The mode changes before the save, so that this batch is already handled in it.
    Tool<LogSaver>().SetMode(LogSaverMode::Hybrid);
    SaveLogs();
}

// Built with the program's other globals. The tools need not exist by then, as they are looked up
// only when an option runs.
const DevelopmentOptionsDefinition kConsoleOptions{
    "Features.DevTools.ConsoleDevOptions",
    {
        {"Console", "Open or Close", ShortCutAttribute{{"F1"}}, [] { Tool<DevelopmentConsolePanel>().Toggle(); }},
        {"Console", "Start FPS Profiling", [] { Tool<FPSProfiler>().StartProfiling(); }},
        {"Console", "Stop FPS Profiling", [] { Tool<FPSProfiler>().StopProfiling(); }},
        {"Console", "Save Logs", SaveLogs},
        {"Console", "Upload Logs", UploadLogs},
    }};

}  // namespace
}  // namespace devtools
