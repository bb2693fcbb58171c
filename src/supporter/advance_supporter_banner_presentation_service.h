#pragma once
#include "foundation/services/state_service.h"

namespace supporter {

struct AdvanceSupporterPresenter : engine::Object {};

/// Where other screens find the feature's presenters.
class AdvanceSupporterBannerPresentationService final
    : public foundation::StateService<AdvanceSupporterBannerPresentationService> {
public:
    /// A second one of a class is dropped.
    template <class T> void RegisterPresenter() {
        if (!RetrievePresenter<T>()) presenters_.push_back(engine::Make<T>());
    }
    /// Null for a restricted player.
    template <class T> T* RetrievePresenter() const {
        for (auto& presenter : presenters_)
            if (auto* found = dynamic_cast<T*>(presenter.get())) return found;
        return nullptr;
    }

private:
    std::vector<engine::Own<AdvanceSupporterPresenter>> presenters_;
};

template <class T> T* RetrievePresenter() {
    return AdvanceSupporterBannerPresentationService::Get().RetrievePresenter<T>();
}

/// Whether the server has the feature on.
bool IsSupporterFeatureActive();

}  // namespace supporter
