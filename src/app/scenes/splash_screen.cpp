#include "app/scenes/splash_screen.h"

#include "app/scenes/startup_progress.h"
#include "engine/device/texts.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/services/configuration_manager.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace app {

const TypeOf<SplashLoadingFooter> SplashLoadingFooter::type{
    "Features.Splash.SplashLoadingFooter",
    {Field("fill", &SplashLoadingFooter::fill), Field("head", &SplashLoadingFooter::head),
     Field("headFlame", &SplashLoadingFooter::headFlame), Field("statusLabel", &SplashLoadingFooter::statusLabel),
     Field("percentLabel", &SplashLoadingFooter::percentLabel), Field("percentText", &SplashLoadingFooter::percentText),
     Field("connectingText", &SplashLoadingFooter::connectingText),
     Field("signingInText", &SplashLoadingFooter::signingInText),
     Field("loadingDataText", &SplashLoadingFooter::loadingDataText),
     Field("enteringGameText", &SplashLoadingFooter::enteringGameText),
     Field("dotInterval", &SplashLoadingFooter::dotInterval)}};
const TypeOf<SplashLoadingCountdownText> SplashLoadingCountdownText::type{
    "Features.Splash.SplashLoadingCountdownText",
    {Field("label", &SplashLoadingCountdownText::label), Field("localeCode", &SplashLoadingCountdownText::localeCode),
     Field("englishTitle", &SplashLoadingCountdownText::englishTitle),
     Field("countdownFormat", &SplashLoadingCountdownText::countdownFormat),
     Field("countdownFormatSingular", &SplashLoadingCountdownText::countdownFormatSingular),
     Field("initializingText", &SplashLoadingCountdownText::initializingText),
     Field("countdownSeconds", &SplashLoadingCountdownText::countdownSeconds),
     Field("dotInterval", &SplashLoadingCountdownText::dotInterval),
     Field("maxDots", &SplashLoadingCountdownText::maxDots)}};
const TypeOf<SplashScreenSceneManager> SplashScreenSceneManager::type{
    "Features.Splash.SplashScreenSceneManager", {Field("versionText", &SplashScreenSceneManager::versionText)}};

void SplashLoadingFooter::OnEnable() {
    StartupProgress::Get().Reset();
    StartupProgress::Get().HasView = true;
    creep = displayed = 0;
    lastFrame_ = Loop::Get().real.now;
    Show();
}

void SplashLoadingFooter::OnDisable() { StartupProgress::Get().HasView = false; }

/// Each stage has its stretch of the bar; the bar nears the end of it ever more slowly, until the next stage begins.
double SplashLoadingFooter::Target(double step) {
    static constexpr double kEnds[] = {0, 0.2, 0.38, 0.55};
    const auto stage = std::size_t(StartupProgress::Get().Stage);
    if (StartupProgress::Get().Stage == StartupStage::EnteringGame)
        return kEnds[3] + StartupProgress::Get().SceneLoadProgress * (1 - kEnds[3]);
    creep = std::max(creep, kEnds[stage]);
    return creep += (1 - std::exp(-step / CreepSeconds)) * (kEnds[stage + 1] - creep);
}

void SplashLoadingFooter::OnFrame(double) {
    const double now = Loop::Get().real.now, step = std::min(now - std::exchange(lastFrame_, now), MaxStepSeconds);
    const double speed = StartupProgress::Get().Stage == StartupStage::EnteringGame ? SceneLoadSpeed : WaitingSpeed;
    displayed = StartupProgress::Get().IsForcedComplete
                    ? 1
                    : std::max(displayed, std::min(Target(step), displayed + speed * step));
    StartupProgress::Get().DisplayedProgress = float(displayed);
    Show();
}

void SplashLoadingFooter::Show() {
    const double now = Loop::Get().real.now;
    fill->amount = displayed;
    fill->from_right = Texts::Locale() == "fa";  // as one reads
    head->rect.anchorMin.x = head->rect.anchorMax.x = fill->from_right ? 1 - displayed : displayed;
    headFlame->color.a = float(0.75 + 0.25 * std::sin(18 * now));

    const std::string* keys[] = {&connectingText, &signingInText, &loadingDataText, &enteringGameText};
    std::string status = Texts::Get(*keys[std::size_t(StartupProgress::Get().Stage)]);
    for (std::string_view end : {".", " ", "…"})
        while (status.ends_with(end))
            status.resize(status.size() - end.size());
    statusLabel->SetText(status + std::string(std::size_t(now / dotInterval) % 3 + 1, '.'));
    const std::string localized = Texts::Get(percentText);
    const std::string format = localized.find("{0}") == std::string::npos ? DefaultPercentFormat : localized;
    percentLabel->SetText(Texts::Fill(format, {ui::NumberText(std::int64_t(displayed * 100))}));
}

Task<> SplashLoadingCountdownText::Run() {
    while (!Texts::Ready())
        co_await NextFrame();
    if (Texts::Locale() != localeCode) co_return;
    for (int left = int(std::ceil(countdownSeconds)); left > 0; --left) {
        label->SetText(englishTitle + "\n" +
                       Texts::Fill(left == 1 ? countdownFormatSingular : countdownFormat, {std::to_string(left)}));
        co_await RealSeconds(1);
    }
    for (int dots = 1;; dots = dots % maxDots + 1) {
        label->SetText(englishTitle + "\n" + initializingText + std::string(std::size_t(dots), '.'));
        co_await RealSeconds(std::max(dotInterval, 0.05));
    }
}

void SplashScreenSceneManager::OnStart() {
    versionText->SetText(
        FromJson<foundation::ApplicationMetaDataConfig>(foundation::ConfigurationFile("application")).version);
}

}  // namespace app
