#pragma once
#include "engine/kernel/node.h"
#include "engine/kernel/record.h"
#include "foundation/application/load_outcome.h"
#include "foundation/services/service_locator.h"

namespace growth {

enum class SponsoredAdFunction { OpenPopup, OpenUrl };
enum class ButtonFunction { ClosePopup, OpenUrl, UseGiftCode, OpenBanPopup };
enum class SponsoredAdStyle { ImageOnly, ImageButton, ImageTextButton };

struct ButtonModel {
    int ButtonColor = 0;
    std::string ButtonText, Url;
    ButtonFunction Function = ButtonFunction::ClosePopup;
    FIELDS(kLenient, (ButtonColor, "color"), (ButtonText, "title"), (Url, "url"), (Function, "functionality"))
};

/// A sponsor's icon on the home page, with its popup. The events are names for the statistics.
struct SponsoredAdDto {
    std::string PresenterImageUrl, PresenterTitle, PresenterUrl;
    SponsoredAdFunction Function = SponsoredAdFunction::OpenPopup;
    std::string PopupTitle, PopupDescription, PopupImageUrl, PopupUrl;
    SponsoredAdStyle SponsoredAdPopupStyle = SponsoredAdStyle::ImageOnly;
    std::vector<ButtonModel> Buttons;
    bool ButtonIsActive = false, HasCloseButton = false;
    std::string CustomId, ShowEvent, OpenPopupEvent, ClosePopupEvent, OpenUrlEvent;
    FIELDS(kLenient, kSnakeCase, (PresenterImageUrl, "ad_image_url"), (PresenterTitle, "ad_title"), PresenterUrl,
           (Function, "sponsored_ad_function"), (PopupTitle, "image_text_button.popup_title"),
           (PopupDescription, "image_text_button.popup_description"), PopupImageUrl, (PopupUrl, "image_only.popup_url"),
           SponsoredAdPopupStyle, (Buttons, "buttons.buttons"), (ButtonIsActive, "buttons.is_active"),
           (HasCloseButton, "closable_option"), (CustomId, "analytics_custom_id"), (ShowEvent, "event_show"),
           (OpenPopupEvent, "event_open_popup"), (ClosePopupEvent, "event_close_popup"),
           (OpenUrlEvent, "event_open_url"))
};

/// The ads of the server's configuration document. Sets the data field SponsoredAdActive.
std::vector<SponsoredAdDto> GetSponsoredAdsResponse(const engine::Json& commonConfiguration);

/// One ad's icon. It leaves the home page when it ends.
class SponsoredAdPresenter final : public engine::Object {
public:
    SponsoredAdPresenter(SponsoredAdDto ad, int index);
    void Execute();

private:
    engine::Task<> Setup(engine::Node& icon);

    SponsoredAdDto ad_;
    engine::Ref<engine::Node> countedOn_;  // the page rebuilds its icons often; a showing counts once for each page
};

class SponsoredAdService final : public engine::Object, public foundation::Service {
public:
    engine::Task<foundation::LoadOutcome> Load();

    std::vector<SponsoredAdDto> SponsoredAdsDto;

private:
    std::vector<engine::Own<SponsoredAdPresenter>> icons_;
};

}  // namespace growth
