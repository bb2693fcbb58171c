/*
 * Plays a list of sponsors' pictures in one image. A run loads them all, waits for the start delay
 * and then follows the mode; each picture is faded in, counted and held, and the modes that go
 * through the list also fade it out. Start replaces the run object, which ends the earlier run.
 * The set of sent first-time events belongs to the show, so it outlives a restart.
 */
#include "growth/ads/ad_slide_show.h"

#include "engine/motion/tween.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/services/event_manager.h"
#include "foundation/settings/restriction_service.h"

using namespace engine;

namespace growth {

void CountAdEvent(const std::string& name) {
    if (!name.empty()) foundation::Raise(analytics::SponsoredAdEvent(name));
}

bool AreAdsRestricted() {
    auto* restriction = foundation::ServiceLocator::TryFind<foundation::RestrictionService>();
    return restriction && restriction->IsRestricted();
}

void AdSlideShow::Start(const GameScreenAdDTO& ads) {
    run_ = Make<Object>();
    ClearPicture();
    Run(*run_, *image_, ads).Forget();
}

void AdSlideShow::ClearPicture() {
    // A fade still running would go on changing the alpha that is reset below.
    Tween::Kill(*image_);
    image_->sprite = {};
    image_->color.a = 1;
    image_->GetNode().SetActive(false);
}

Task<> AdSlideShow::Run(Object& run, Image& image, GameScreenAdDTO ads) {
    std::vector<Task<Sprite>> downloads;
    for (auto& ad : ads.GameScreenAdsData)
        downloads.push_back(options_.load(ad.AdImageUrl));
    std::vector<Slide> slides;
    // Results are read in list order, failed ones included, so index i pairs each picture with its
    // own data.
    for (std::size_t i = 0; i < downloads.size(); ++i) {
        const Sprite picture = co_await downloads[i];
        slides.push_back({picture, ads.GameScreenAdsData[i]});
    }
    if (ads.StartTimeInSeconds > 0) co_await Seconds(ads.StartTimeInSeconds);

    // Tested before failed pictures are removed: if the first of three failed, nothing is shown,
    // not the second. This picture is never faded out here.
    if (ads.AdMode == GameScreenAdMode::FirstPicture && !slides.empty() && slides[0].picture)
        co_await SetImageOnce(run, image, slides[0]);
    std::erase_if(slides, [](auto& slide) { return !slide.picture; });
    if (ads.AdMode == GameScreenAdMode::EachOnce) co_await ShowInTurn(run, image, slides, ads.IntervalTimeInSeconds);
    // With no slides ShowInTurn never waits, so without the emptiness test this loop would hang
    // the game.
    while (ads.AdMode == GameScreenAdMode::Loop && !slides.empty())
        co_await ShowInTurn(run, image, slides, ads.IntervalTimeInSeconds);
}

Task<> AdSlideShow::ShowInTurn(Object& run, Image& image, std::vector<Slide> slides, int intervalSeconds) {
    for (auto& slide : slides) {
        co_await SetImageOnce(run, image, slide);
        co_await Tween::Fade(image, 0, options_.fadeOutSeconds).SetEase(Ease::OutExpo).Finished();
        ClearPicture();
        if (intervalSeconds > 0) co_await Seconds(intervalSeconds);
    }
}

Task<> AdSlideShow::SetImageOnce(Object&, Image& image, Slide slide) {
    image.GetNode().SetActive(true);
    Tween::Kill(image);
    image.color.a = 0;
    image.sprite = slide.picture;
    co_await Tween::Fade(image, 1, options_.fadeInSeconds).SetEase(Ease::InExpo).Finished();
    const std::string& shown = slide.ad.showEventAnalytics;
    // Counted after the fade-in, so a run that ends earlier counts nothing.
    CountAdEvent(shown);
    const std::string& first = slide.ad.showEventFirstTimeAnalytics;
    // Slides with the same show event share one first-time event.
    if (!shown.empty() && !first.empty() && sentFirstTimeEvents_.insert(shown).second) CountAdEvent(first);
    if (slide.ad.AdImageShowTimeInSeconds > 0) co_await Seconds(slide.ad.AdImageShowTimeInSeconds);
}

}  // namespace growth
