/*
 * Decides from the server's configuration whether the partner's ad client is started, and holds
 * callers back until its ads are there. LoadConfig leads to Activate or Disable. Activate creates
 * the client and starts its load, whose event sets the ready flag and runs the waiting actions.
 * The client pointer also marks that the start has happened: once it is set, both calls do
 * nothing.
 */
#include "growth/ads/ad_play_service.h"

#include "engine/kernel/log.h"
#include "engine/kernel/strings.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/util/log.h"
#include "growth/ads/game_screen_ad.h"
#include "net/http/main_server_request.h"
#include "net/http/refusal.h"

using namespace engine;
using foundation::LogInfo;

namespace growth {
namespace {

struct AdPlayConfigRequest : net::Request<Json> {
    AdPlayConfigRequest() : Request(GET, "/api/common/configuration/") {}
};

void ApplyAppKey(AdPlaySettings& settings, const std::string& appKey) {
    if (IsBlank(appKey))
        return LogInfo("[AdPlay] No app key in the server config; the key baked into the asset is used.");
    settings.appKey = Trimmed(appKey);
    LogInfo("[AdPlay] The server app key was applied; its length is {}.", settings.appKey.size());
}

}  // namespace

AdPlayConfigResponse::AdPlayConfigResponse(const Json& commonConfiguration) {
    const Json entry = ConfigurationEntry(commonConfiguration, "adplay_config");
    const Json& config = entry["config"];
    // A missing entry means off, but an entry without flags means on; a false in either place
    // turns it off.
    IsActive = entry.IsMap() && entry.Get("is_active", true) && config.Get("is_active", true);
    if (config.Get("popup_button_show_type", "") == "weight_based") PopupButtonShowType = CreativeShowType::WeightBased;
    AppKey = config.Get("app_key", "");
}

Task<foundation::LoadOutcome> AdPlayService::LoadConfig() {
    auto response = co_await AdPlayConfigRequest().Send();
    if (!response) {
        LogInfo("Couldn't get AdPlay config");
        // A failed request changes no state, so waiting actions keep waiting.
        co_return net::OutcomeOf(response);
    }
    const AdPlayConfigResponse config(*response);
    if (config.IsActive)
        Activate(config.PopupButtonShowType, config.AppKey);
    else
        Disable();
    co_return true;
}

void AdPlayService::Activate(CreativeShowType popupButtonShowType, const std::string& appKey) {
    if (client_) return;
    auto settings = FromJson<AdPlaySettings>(foundation::ConfigurationFile("adplay"));
    if (settings.adsPath.empty()) return errorLog("[AdPlay] The build has no AdPlaySettings.");
    isDisabled_ = false;
    showType_ = popupButtonShowType;
    ApplyAppKey(settings, appKey);
    client_ = Make<AdPlayClient>(settings);
    // The handler goes in before the load starts, or a load that ended at once would raise the
    // event with nobody listening.
    client_->adsLoaded.Add(this, &AdPlayService::OnAdsLoaded);
    client_->LoadAds().Forget();
}

void AdPlayService::Disable() {
    // The exchange makes a repeated call do nothing. Dropped actions don't come back if Activate
    // is called later.
    if (client_ || std::exchange(isDisabled_, true)) return;
    onReady_.Clear();
    LogInfo("[AdPlay] Disabled by the server config; the SDK is never started.");
}

void AdPlayService::WhenReady(Callback<void()> action) {
    if (isReady_)
        action();
    else if (!isDisabled_)
        onReady_.Add(std::move(action));
}

void AdPlayService::OnAdsLoaded() {
    // The flag is set before the raise, so an action that calls WhenReady again runs at once
    // instead of joining the list being raised.
    if (std::exchange(isReady_, true)) return;
    onReady_.Raise();
    onReady_.Clear();
}

}  // namespace growth
