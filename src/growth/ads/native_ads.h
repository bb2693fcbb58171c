#pragma once
#include "engine/kernel/record.h"
#include "engine/view/graphics.h"
#include "foundation/services/event_manager.h"

namespace growth {

struct NativeAdConfig {
    std::string id;  // of the slot
    bool isActive = false;
    std::string nativeAdUrl, showEvent;
    FIELDS(id, isActive, nativeAdUrl, (showEvent, "event_show"))
};

/// A fixed place on a screen, which the server may fill with a sponsor's picture.
class NativeAdShowLogic final : public engine::Component {
public:
    static const engine::TypeOf<NativeAdShowLogic> type;
    enum class Counting { OnEvents, AlsoWhenFirstShown };
    void SetupNativeAd(const NativeAdConfig& config, Counting counting);
    void SendAnalyticsEvent() const;
    const std::string& GetId() const { return id; }

private:
    engine::Task<> StartActivatingNativeAd(engine::Object& load, std::string url);

    std::string id;
    engine::Ref<engine::Image> nativeAdImage;
    std::string showAnalyticEvent_;
    Counting counting_ = Counting::OnEvents;
    bool sentFirstTime_ = false;
    engine::Own<engine::Object> load_;  // a later configuration drops the picture of an earlier one
};

/// Fills the slots below its node, and counts a slot's event when the player comes to its screen.
class NativeAdConfigManager final : public engine::Component {
public:
    static const engine::TypeOf<NativeAdConfigManager> type;
    void OnStart() override;
    /// Nothing when the server's text is empty or can't be read.
    static std::optional<std::vector<NativeAdConfig>> GetNativeAdConfigs();

private:
    void OnEvent(const foundation::GameEvent& event);
    void EnterWaitingPage(const std::string& slotId);
    void CountSlot(const std::string& slotId);

    std::vector<engine::Ref<NativeAdShowLogic>> nativeAdShowLogics_;
};

}  // namespace growth
