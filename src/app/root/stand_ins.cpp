#include "app/root/stand_ins.h"

#include "engine/kernel/world.h"
#include "foundation/application/feature_init_buffer.h"
#include "foundation/application/scene_controller.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"

using namespace foundation;
using engine::Task;

const engine::TypeOf<matchside::Popup_RateApp> matchside::Popup_RateApp::type{"Features.RateApp.Popup_RateApp", {engine::Base<ui::BasePopup>()}};

namespace app {
namespace {

/// Changes scenes without any show.
struct PlainSceneController final : engine::Object, SceneController {
    PlainSceneController() {
        engine::World::Get().scene_loaded.Add(this, [this](std::string scene) { if (scene == "Meta") Raise(MetaSceneWasLoaded(), this); });
    }
    void RequestToChangeScene(const std::string& name) override { if (engine::World::Get().Knows(name)) engine::World::Get().Load(name); }
    void RequestToChangeSceneToMeta(bool autoStartMatch) override {
        FlagsHolder::MustFindMatchAutomatically = autoStartMatch;
        FlagsHolder::IsMainMenuLoaded = false;
        RequestToChangeScene("Meta");
    }
    void RequestToEnterMetaFromStartup() override { if (engine::World::Get().ActiveScene() != "Meta") RequestToChangeSceneToMeta(false); }
    void RequestToChangeSceneToGamePlay() override { RequestToChangeScene("ServerAuthoritativeGameplay"); }
    void RequestToChangeSceneToIntro() override { RequestToChangeScene("Intro"); }
    void RequestToChangeSceneToSplashScreen() override { RequestToChangeScene("SplashScreen"); }
    void RequestToChangeSceneToSignupSigninFlow() override { RequestToChangeScene("PhoneSignupVerification"); }
    void RequestToChangeSlideToMetaHome(bool) override {}
    void ChangeSceneToMetaAfterGameplaySession(bool, bool autoStartMatch) override { RequestToChangeSceneToMeta(autoStartMatch); }
    void ChangeMetaNavigationToHome(bool, bool) override {}
    void ChangeSceneToMetaAfterGameplayPhoton(bool) override { RequestToChangeSceneToMeta(false); }
};

/// An empty home screen.
struct EmptyHome final : engine::Component {
    static const engine::TypeOf<EmptyHome> type;
    void OnStart() override {
        Raise(MainMenuLoaded_GameStartupEvent(), this);
        FlagsHolder::IsMainMenuLoaded = true;
    }
};
const engine::TypeOf<EmptyHome> EmptyHome::type{"EmptyHome", {}};

template <class... Services> void InstallAll() { (ServiceLocator::Register(engine::Make<Services>()), ...); }

}  // namespace

Task<bool> NothingToLoadYet() {
    for (auto key : {"shopConfiguration", "shopCommonConfiguration", "sponsorAds", "matchTypeDiscountData", "seasonpass", "starterpack",
                     "specialOfferData", "advancesupporter"})
        ServiceLocator::Find<FeatureInitBufferService>().MarkReady(key);
    co_return true;
}

void InstallStandIns() {
    InstallAll<PlainSceneController, inbox::AdvanceInboxActivationService, inbox::AdvanceInboxPopupFlowService, matchside::ReportManager, matchside::RateAppHandler>();
    InstallAll<assets::AvatarAssetService, assets::StickerAssetService, assets::HandAssetService,
        assets::EmoteAssetService, assets::SoundPackService, assets::OnlineAssetService, chat::ClanChatActivationService,
        growth::GameScreenAdService, growth::KethraActivationService, lobby::GameServerConfigContainerService,
        matchside::MatchFeedbackConfigService, net::MetaRequestsIntervalService, shop::FallbackMarketService>();
}

}  // namespace app
