/*
 * Registers services whose methods do little or nothing, so that code which looks them up finds an
 * object to call. It also reports a fixed set of data keys as ready without loading anything, so
 * that nobody goes on waiting for them.
 */
#include "app/root/stand_ins.h"

#include "foundation/application/feature_init_buffer.h"

using namespace foundation;
using engine::Task;

const engine::TypeOf<matchside::Popup_RateApp> matchside::Popup_RateApp::type{"Features.RateApp.Popup_RateApp",
                                                                              {engine::Base<ui::BasePopup>()}};

namespace app {
namespace {

// The fold over the comma operator makes and registers the services from left to right, in the
// order they are listed.
template <class... Services> void InstallAll() { (ServiceLocator::Register(engine::Make<Services>()), ...); }

}  // namespace

Task<bool> NothingToLoadYet() {
    // Find needs FeatureInitBufferService to be registered, so InstallServices has to come first.
    for (auto key : {"shopConfiguration", "shopCommonConfiguration", "sponsorAds", "seasonpass", "starterpack",
                     "specialOfferData", "advancesupporter"})
        ServiceLocator::Find<FeatureInitBufferService>().MarkReady(key);
    co_return true;
}

void InstallStandIns() {
    InstallAll<inbox::AdvanceInboxActivationService, inbox::AdvanceInboxPopupFlowService, matchside::ReportManager,
               matchside::RateAppHandler>();
    InstallAll<assets::EmoteAssetService, assets::SoundPackService, assets::OnlineAssetService,
               chat::ClanChatActivationService, growth::GameScreenAdService, growth::KethraActivationService,
               matchside::MatchFeedbackConfigService, net::MetaRequestsIntervalService, shop::FallbackMarketService>();
}

}  // namespace app
