#include "seasons/pass/views/popup_season_pass_introduction.h"

#include "assets/images/remote_image.h"
#include "seasons/pass/season_pass_page_presenters.h"

using namespace engine;

namespace seasons {

const TypeOf<Popup_SeasonPassIntroduction> Popup_SeasonPassIntroduction::type{
    "Features.LayerThree.SeasonPass.Popup_SeasonPassIntroduction",
    {Base<ui::BasePopup>(), Field("title", &Popup_SeasonPassIntroduction::title),
     Field("motto", &Popup_SeasonPassIntroduction::motto),
     Field("background", &Popup_SeasonPassIntroduction::background),
     Field("header", &Popup_SeasonPassIntroduction::header),
     Field("confirmButton", &Popup_SeasonPassIntroduction::confirmButton),
     Field("countdown", &Popup_SeasonPassIntroduction::countdown),
     Operation("OpenMainPagePopup", &Popup_SeasonPassIntroduction::OpenMainPagePopup)}};

void Popup_SeasonPassIntroduction::Setup(const SeasonPassIntroPageUIDto& page, bool confirmButtonActivation) {
    title->SetText(page.Name);
    motto->SetText(page.Description);
    assets::RemoteImage::ReplaceWhenLoaded(*background, page.BannerSprite);
    assets::RemoteImage::ReplaceWhenLoaded(*header, page.TitleSprite);
    countdown->Start(page.FinishDateTime);
    confirmButton->GetNode().Parent()->SetActive(confirmButtonActivation);
}

void Popup_SeasonPassIntroduction::OpenMainPagePopup() {
    Close([] { SeasonPassMainPagePresenter::Get().Setup(); }, kCloseDelay);
}

}  // namespace seasons
