#pragma once
#include "growth/ads/sponsored_ad_service.h"
#include "ui/popups/base_popup.h"

namespace growth {

/// A button of a sponsor's popup, in the colour that the server chose.
class SetupConfigButton final : public engine::Component {
public:
    static const engine::TypeOf<SetupConfigButton> type;
    /// An unknown colour is the first one.
    void Setup(const ButtonModel& model, engine::Callback<void()> action);

private:
    engine::Ref<engine::Label> buttonText;
};

/// A sponsor's picture: alone as a link, with buttons, or with a text and buttons.
class Popup_SponsoredAd final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SponsoredAd> type;
    void Setup(const SponsoredAdDto& ad);
    void Closing();

private:
    void InitializeButtons();
    void RunButton(const ButtonModel& button);
    void OpenLink(const std::string& url);

    engine::Ref<engine::Label> popupTitle, popupDescription;
    engine::Ref<engine::Image> popupImage;
    engine::Ref<engine::Button> popupMainButton;  // the picture
    engine::Ref<engine::Node> buttonContent, closeX, descriptionWell;
    SponsoredAdDto ad_;
};

}  // namespace growth
