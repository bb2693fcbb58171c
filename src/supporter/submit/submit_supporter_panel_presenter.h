#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"
#include "supporter/advance_supporter_banner_presentation_service.h"
#include "supporter/model/support_banner_model.h"

namespace supporter {

/// The number of unused supports may have changed.
struct UpdateDraftedSupportsIconView : foundation::GameEvent {};

/// Opens the panel in which an unused support becomes a banner.
class SubmitSupporterPanelPresenter final : public AdvanceSupporterPresenter {
public:
    SubmitSupporterPanelPresenter();
    /// For the first unused support, if there is one. It waits until the rewards on the screen are taken.
    engine::Task<> Present();
    /// For this support, or this draft of one.
    void PresentWithDraftData(const BannerPtr& model);
    /// The same, once the player is free; not if the support has been used or opened by then.
    void EnqueueWithDraftData(const BannerPtr& model);

private:
    std::map<int, engine::Own<engine::Object>> offers_;  // those that wait, by support: each ends with its entry
};

/// Lists the unused supports, each as its draft if it has one.
class DraftedSupportBannerPresenter final : public AdvanceSupporterPresenter {
public:
    engine::Task<> PresentDraftedSupportBanners();
};

}  // namespace supporter
