#include "engine/app/raw_keys.h"
#include "hosted/timers_config.h"
#include "settings/devtools/development_console_initializers.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// console: as `./play --console`, for the game that runs or is launched next, until a restart.
const TourStep kConsole("console", [](Tour&, const std::string&) {
    devtools::DevelopmentConsoleOverride::Get().isEnabled = true;
    if (auto* running = engine::World::Get().Find<devtools::CofigurableDevelopmentConsoleInitilizer>()) running->Init();
});

/// option GROUP: NAME: opens the console, finds that option by search and taps it. The console stays open.
const TourStep kOption("option", [](Tour& tour, const std::string& label) {
    if (!tour.Sees("CloseConsole")) tour.Do("tap DevButton");
    tour.Do("tap Bar/Search");
    tour.Do("key selectall");
    tour.Do("text " + label.substr(label.find(": ") + 2));
    tour.Do("tap " + label);
});

/// press KEY: a key of a hardware keyboard, such as F1.
const TourStep kPress("press", [](Tour&, const std::string& key) {
    engine::RawKeys::changed.Raise(key, true);
    engine::RawKeys::changed.Raise(key, false);
    RunFor(0.1);
});

const TourStep kTimeScale("timescale", [](Tour&, const std::string& wanted) {
    const float scale = hosted::TimersConfig::Get().timeScale;
    if (scale != std::stof(wanted)) throw std::runtime_error("it is " + std::to_string(scale));
});

}  // namespace
}  // namespace test
