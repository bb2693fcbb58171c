/*
 * Ties the popup to the home page and to the server's configuration. Each configuration read
 * stores the activation state first and then shows or hides the home button, whose setup reads the
 * icon's address back from that stored state. A press on the button leads to Open, which builds a
 * repository and a presenter, loads behind an overlay, and opens the popup only when the load has
 * succeeded.
 */
#include "growth/ecosystem/kethra_main.h"

#include "engine/device/texts.h"
#include "foundation/application/feature_setup.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/util/log.h"
#include "growth/download_into.h"
#include "growth/ecosystem/kethra_popup_presenter.h"
#include "ui/home/home_board.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using foundation::ServiceLocator;

namespace growth::ecosystem {
namespace {

// Turns an exception from loading into false. The overlay lives only as long as this coroutine's
// scope, so it is gone before the caller shows a toast or the popup.
Task<bool> LoadBehindOverlay(KethraPopupPresenter& presenter) {
    const ui::Loading loading(Texts::Get("busy.opening"));
    try {
        co_await presenter.Initialize();
    } catch (const std::exception&) {
        co_return false;
    }
    co_return true;
}

Task<> LoadAndPresent(KethraPopupPresenter& presenter) {
    if (!co_await LoadBehindOverlay(presenter)) co_return ui::Toast(ui::ToastKey::DataFetchError);
    // The popup is opened after the data is there, so Present can fill it in one go. A null result
    // from OpenPopup skips that step.
    if (auto* view = foundation::Popups().OpenPopup<KethraPopupView>()) presenter.Present(*view);
}

namespace KethraMainMenuIcon {

// Nobody waits for the download. With an empty address or after a failure the button keeps its
// "bridge_icon" picture.
void Setup(Node& icon) {
    const std::string& url = ServiceLocator::Find<KethraActivationService>().GetIconUrl();
    auto warn = [](std::string reason) { foundation::LogWarning("[Kethra] icon download failed: {}", reason); };
    DownloadInto(*icon.At("Picture").Find<Image>(), url, warn).Forget();
}

}  // namespace KethraMainMenuIcon

namespace KethraMainMenuIconSpawner {

void TrySpawnIcon(const KethraActivationService& activation) {
    constexpr int kOrder = 60;
    auto& home = ServiceLocator::Find<ui::HomeBoard>();
    if (!activation.IsActive()) return home.Hide("GameBridge");
    const std::string& name = activation.GetIconName();
    home.Show({.name = "GameBridge",
               .picture = "bridge_icon",
               .text = name.empty() ? "@growth.bridge.popupTitle" : name,
               .order = kOrder,
               .action = {&ServiceLocator::Find<KethraMain>(), &KethraMain::Open},
               .setup = [](Node& icon) { KethraMainMenuIcon::Setup(icon); }});
}

}  // namespace KethraMainMenuIconSpawner

void OpenWithSamples() {
    auto& root = ServiceLocator::Find<KethraMain>();
    // Open reads isMock before it returns, while it picks the repository, so the old value can be
    // put back at once even though loading goes on.
    const bool wasMock = std::exchange(root.isMock, true);
    root.Open();
    root.isMock = wasMock;
}

const devtools::DevelopmentOptionsDefinition kKethraOptions{"Kethra.KethraDevOptions",
                                                            {{"Rewards", "Open Mock Game Bridge", OpenWithSamples}}};

}  // namespace

void KethraActivationService::SetFeatureActivationState(bool isActive, std::string iconName, std::string iconUrl) {
    isActive_ = isActive;
    iconName_ = std::move(iconName);
    iconUrl_ = std::move(iconUrl);
}

// Both are defined here because the header only declares the presenter's class, and the owning
// member needs the complete type to destroy it.
KethraMain::KethraMain() = default;
KethraMain::~KethraMain() = default;

void KethraMain::Open() {
    // The old popup closes before its presenter is replaced below, as its buttons call into that
    // presenter.
    if (auto* open = foundation::Popups().GetPopup<KethraPopupView>()) open->Close();
    Own<KethraRepository> repository;
    if (isMock)
        repository = Make<MockKethraRepository>();
    else
        repository = Make<ServerKethraRepository>();
    presenter_ = Make<KethraPopupPresenter>(std::move(repository),
                                            FromJson<KethraConfig>(foundation::ConfigurationFile("kethra")));
    LoadAndPresent(*presenter_).Forget();
}

void InstallEcosystem() {
    // The services come first: the reader below looks up the activation service, and the home
    // button's action looks up KethraMain.
    foundation::AddServices<KethraActivationService, KethraMain>();
    foundation::AddConfigurationReader([](const foundation::CommonConfigDto& config) {
        auto& activation = ServiceLocator::Find<KethraActivationService>();
        activation.SetFeatureActivationState(config.IsKethraActive, config.KethraIconName, config.KethraIconUrl);
        KethraMainMenuIconSpawner::TrySpawnIcon(activation);
    });
}

}  // namespace growth::ecosystem
