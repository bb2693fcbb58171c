/*
 * Holds actions back until their key is marked ready and runs later ones at once; the end of an
 * account clears the ready keys but leaves the waiting actions.
 */
#include "foundation/application/feature_init_buffer_service.h"

#include "foundation/application/account_lifetime.h"

namespace foundation {

FeatureInitBufferService::FeatureInitBufferService() {
    WhenAccountEnds({this, [this] { ready_.clear(); }});
}

void FeatureInitBufferService::Register(const std::string& featureKey, Action action) {
    if (featureKey.empty()) return;
    if (IsReady(featureKey))
        engine::Guarded(featureKey.c_str(), action);
    else
        waiting_[featureKey].push_back(std::move(action));
}

void FeatureInitBufferService::MarkReady(const std::string& featureKey) {
    if (featureKey.empty() || !ready_.insert(featureKey).second) return;
    // Taken out before the run: an action that registers under this key again runs at once and
    // leaves this list untouched.
    auto waiting = waiting_.extract(featureKey);
    if (waiting.empty()) return;
    for (auto& action : waiting.mapped())
        engine::Guarded(featureKey.c_str(), action);
}

}  // namespace foundation
