/*
 * Shows the sponsors' pictures in one image by way of an AdSlideShow, which is made at first use
 * and kept until ResetView. Show and Hide fade that image and leave the slide show running.
 */
#include "match/live/sponsor/sponsorship_view.h"

#include "engine/motion/tween.h"
#include "foundation/util/log.h"
#include "match/core/assets/cosmetics.h"

using namespace engine;

namespace match {

constexpr double kSponsorToggleSeconds = 0.5;

const TypeOf<SponsorshipView> SponsorshipView::type{
    "Vorn.SponsorshipView",
    {Base<VornView>(), Field("image", &SponsorshipView::image), Field("splashFadeIn", &SponsorshipView::splashFadeIn),
     Field("splashFadeOut", &SponsorshipView::splashFadeOut)}};

void SponsorshipView::StartShowingImages(const std::optional<growth::GameScreenAdDTO>& gameScreenAdDto) {
    if (!runner_) {
        auto load = [](std::string url) { return Cosmetics::Sponsor(url); };
        runner_ = Make<growth::AdSlideShow>(*image, growth::AdSlideShow::Options{splashFadeIn, splashFadeOut, load});
    }
    // Stopped and cleared before the settings are looked at, so that missing or inactive ones also
    // remove the pictures of an earlier start.
    runner_->Stop();
    runner_->ClearPicture();
    if (!gameScreenAdDto) return;
    if (gameScreenAdDto->IsActive)
        runner_->Start(*gameScreenAdDto);
    else
        foundation::LogWarning("SponsorshipView - the ads is not active you can active it throguh panel");
}

void SponsorshipView::Show() {
    image->GetNode().SetActive(true);
    // A fade still under way the other way would otherwise pull the opacity against this one.
    Tween::Kill(*image);
    Tween::Fade(*image, 1, kSponsorToggleSeconds);
}

void SponsorshipView::Hide() {
    Tween::Kill(*image);
    Tween::Fade(*image, 0, kSponsorToggleSeconds);
}

void SponsorshipView::ResetView() {
    // Dropping the runner makes the next StartShowingImages build a new one.
    runner_ = {};
    Hide();
}

}  // namespace match
