#pragma once
#include "seasons/pass/views/season_pass_gauges.h"
#include "ui/popups/base_popup.h"

namespace seasons {

struct SeasonPassIntroPageUIDto {
    std::string Name;
    engine::Task<engine::Sprite> TitleSprite, BannerSprite;
    std::string Description;
    foundation::DateTime FinishDateTime;
};

/// Introduces a season; without its confirm button it is the notice of the season's end.
class Popup_SeasonPassIntroduction final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SeasonPassIntroduction> type;
    void Setup(const SeasonPassIntroPageUIDto& page, bool confirmButtonActivation);
    void OpenMainPagePopup();

private:
    engine::Ref<engine::Label> title, motto;
    engine::Ref<engine::Image> background, header;
    engine::Ref<engine::Button> confirmButton;
    engine::Ref<SeasonPassCountdown> countdown;
};

}  // namespace seasons
