/*
 * Fills fixed picture slots from a JSON text kept in the game's data, and counts their events as
 * the player moves between screens. The manager gathers the slots below its node on start, hands
 * each the configuration with its id, and then listens to game events. Each slot loads its own
 * picture and keeps its event's name, which the manager has it send.
 */
#include "growth/ads/native_ads.h"

#include "assets/images/remote_image.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/type.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "growth/ads/ad_slide_show.h"
#include "ui/navigation/navigation_events.h"

using namespace engine;

namespace growth {

// These must equal the ids on the slots and in the server's text. A slot with another id can be
// filled, but no game event counts it, and EnterWaitingPage switches it off.
constexpr const char* kHomeSlot = "MetaMainPage";
constexpr const char* kWaitingSlot = "MatchJoinFlow";
constexpr const char* kMasterWaitingSlot = "GodMatchJoinFlow";

const TypeOf<NativeAdShowLogic> NativeAdShowLogic::type{
    "Features.Ads.NativeAdShowLogic",
    {Field("id", &NativeAdShowLogic::id), Field("nativeAdImage", &NativeAdShowLogic::nativeAdImage)}};
const TypeOf<NativeAdConfigManager> NativeAdConfigManager::type{"Features.Ads.NativeAdConfigManager", {}};

void NativeAdShowLogic::SetupNativeAd(const NativeAdConfig& config, Counting counting) {
    showAnalyticEvent_ = config.showEvent;
    counting_ = counting;
    if (!config.isActive || IsBlank(config.nativeAdUrl)) return;
    load_ = Make<Object>();
    StartActivatingNativeAd(*load_, config.nativeAdUrl).Forget();
}

Task<> NativeAdShowLogic::StartActivatingNativeAd(Object&, std::string url) {
    const Sprite picture = co_await assets::RemoteImage::Load(url);
    nativeAdImage->sprite = picture;
    nativeAdImage->GetNode().SetActive(bool(picture));
    // The flag is tested last, so a failed load doesn't use up the one count, and a later setup
    // can still send it.
    if (picture && counting_ == Counting::AlsoWhenFirstShown && !std::exchange(sentFirstTime_, true))
        SendAnalyticsEvent();
}

void NativeAdShowLogic::SendAnalyticsEvent() const {
    if (!IsBlank(showAnalyticEvent_)) CountAdEvent(showAnalyticEvent_);
}

std::optional<std::vector<NativeAdConfig>> NativeAdConfigManager::GetNativeAdConfigs() {
    if (!foundation::ServiceLocator::TryFind<foundation::DataManager>()) return std::nullopt;
    const std::string& text = foundation::Data<foundation::NativeAdConfigsJsonnedCollection>();
    if (IsBlank(text)) return std::nullopt;
    // A broken text is logged and treated as no configuration, so the screen still starts.
    try {
        return FromJson<std::optional<std::vector<NativeAdConfig>>>(Json::Parse(text));
    } catch (const JsonError& error) {
        foundation::LogWarning("[NativeAdConfigManager] {}", error.what());
        return std::nullopt;
    }
}

void NativeAdConfigManager::OnStart() {
    using enum NativeAdShowLogic::Counting;
    const auto configs = GetNativeAdConfigs();
    // Without configurations the manager doesn't listen either, so it neither counts nor switches
    // slots.
    if (!configs) return;
    for (auto* slot : GetNode().FindAll<NativeAdShowLogic>()) {
        nativeAdShowLogics_.push_back(slot);
        // If an id comes twice, both are applied in order: the second's event name stays, but its
        // picture replaces the first only if it is active and has an address.
        for (auto& config : *configs)
            if (config.id == slot->GetId())
                slot->SetupNativeAd(config, config.id == kHomeSlot ? AlsoWhenFirstShown : OnEvents);
    }
    // Comes after the slots are gathered, as the handler works on that list.
    foundation::Listen<foundation::GameEvent>(this, &NativeAdConfigManager::OnEvent);
}

void NativeAdConfigManager::OnEvent(const foundation::GameEvent& event) {
    using namespace analytics;
    if (event.As<ui::GoToHomeEvent>() || event.As<ui::ReturnToHomeEvent>())
        CountSlot(kHomeSlot);
    else if (event.As<SimpleMatchMakingStarted>())
        EnterWaitingPage(kWaitingSlot);
    else if (event.As<ModeratorMatchMakingStartedAsPlayer>() || event.As<ModeratorMatchMakingStartedAsGod>())
        EnterWaitingPage(kMasterWaitingSlot);
}

/// A waiting page serves both modes, so it has both slots in one place.
void NativeAdConfigManager::EnterWaitingPage(const std::string& slotId) {
    // Entering "GodMatchJoinFlow" turns that slot on and "MatchJoinFlow" off. The home slot is on
    // another page and is left alone; slots that are gone are passed over.
    for (auto& slot : nativeAdShowLogics_)
        if (slot && slot->GetId() != kHomeSlot) slot->GetNode().SetActive(slot->GetId() == slotId);
    CountSlot(slotId);
}

void NativeAdConfigManager::CountSlot(const std::string& slotId) {
    // Only the first slot with the id is counted.
    for (auto& slot : nativeAdShowLogics_)
        if (slot && slot->GetId() == slotId) return slot->SendAnalyticsEvent();
}

}  // namespace growth
