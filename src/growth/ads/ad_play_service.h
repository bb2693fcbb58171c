#pragma once
#include "foundation/application/load_outcome.h"
#include "foundation/services/service_locator.h"
#include "growth/ads/ad_play_client.h"

namespace growth {

struct AdPlayConfigResponse {
    /// From the server's configuration document.
    explicit AdPlayConfigResponse(const engine::Json& commonConfiguration);
    bool IsActive = false;
    CreativeShowType PopupButtonShowType = CreativeShowType::Permanent;
    std::string AppKey;
};

/// Starts the partner's ad client once, if the server allows it, and tells when its ads are loaded.
class AdPlayService final : public engine::Object, public foundation::Service {
public:
    engine::Task<foundation::LoadOutcome> LoadConfig();
    /// A blank key leaves the build's own.
    void Activate(CreativeShowType popupButtonShowType, const std::string& appKey);
    /// Has no effect once the client is started.
    void Disable();
    /// Runs the action now or when the ads are loaded; never while disabled. It is cancelled by its owner's end.
    void WhenReady(engine::Callback<void()> action);

    bool IsReady() const { return isReady_; }
    bool IsDisabled() const { return isDisabled_; }
    CreativeShowType PopupButtonShowType() const { return showType_; }
    AdPlayClient* Client() const { return client_.get(); }  // null until it is started

private:
    void OnAdsLoaded();

    engine::Own<AdPlayClient> client_;
    engine::Event<> onReady_;
    CreativeShowType showType_ = CreativeShowType::Permanent;
    bool isReady_ = false, isDisabled_ = false;
};

}  // namespace growth
