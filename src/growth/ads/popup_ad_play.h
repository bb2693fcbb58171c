#pragma once
#include "growth/ads/ad_play_service.h"
#include "ui/popups/base_popup.h"

namespace growth {

/// The partner's icon on the home page.
class AdPlayIconPresenter final : public engine::Object, public foundation::Service {
public:
    /// For each new home page. It takes the place of a request that still waits.
    void ShowWhenReady();
    static void OnIconClicked(int popUpId);

private:
    engine::Task<> RequestCreative(engine::Object& request, AdPlayClient& client, CreativeShowType showType);

    engine::Own<engine::Object> pendingShow_;
};

/// A partner's ad. A tap on it follows its link; one that can't be loaded closes by itself.
class Popup_AdPlay final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_AdPlay> type;
    engine::Task<> Setup(int relatedAdId);
    void Closing();

private:
    engine::Ref<engine::Label> title;
    engine::Ref<engine::Image> creative;
    engine::Ref<engine::Button> clickButton;
    engine::Ref<engine::Node> spinner;
    bool isClosing_ = false;
};

}  // namespace growth
