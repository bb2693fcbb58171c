#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"
#include "matchside/feedback/match_feedback_config.h"

namespace matchside {

/// Fetches the feedback's configuration and caches it for the run. A failed fetch keeps the cached one.
class MatchFeedbackConfigService final : public engine::Object, public foundation::Service {
public:
    using MaybeConfig = std::optional<MatchFeedbackConfig>;
    using Loaded = engine::Callback<void(const MaybeConfig&)>;

    const MaybeConfig& Config() const { return config_; }
    void EnsureLoaded();
    void Refresh();
    /// Calls back at once when the configuration is cached; with nothing when it can't be fetched.
    void WhenLoaded(Loaded onLoaded);
    void MarkDisabled();

private:
    void ReadResponse(std::string text);
    void Complete();

    MaybeConfig config_;
    std::vector<Loaded> pending_;
    std::optional<double> fetchStartedAt_;
};

}  // namespace matchside
