#pragma once
#include <set>

#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"

namespace foundation {

/// The home screen may show before the start-up data have arrived. The loader marks its key ready, and views wait for
/// it:
///
///     Find<FeatureInitBufferService>().MarkReady("seasonpass");
///     Find<FeatureInitBufferService>().Register("seasonpass", {this, &SeasonPassIcon::Show});
///
/// The keys are named in the features' start-up tasks. A key once ready stays so until the account ends.
class FeatureInitBufferService final : public engine::Object, public Service {
public:
    using Action = engine::Callback<void()>;
    FeatureInitBufferService();

    /// Runs the action when the key is ready: at once if it is already.
    void Register(const std::string& featureKey, Action action);
    void MarkReady(const std::string& featureKey);
    bool IsReady(const std::string& featureKey) const { return ready_.contains(featureKey); }

private:
    std::map<std::string, std::vector<Action>> waiting_;
    std::set<std::string> ready_;
};

}  // namespace foundation
