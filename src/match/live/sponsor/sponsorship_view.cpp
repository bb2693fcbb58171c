#include "match/live/sponsor/sponsorship_view.h"

#include "engine/motion/tween.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/services/event_manager.h"
#include "foundation/util/log.h"
#include "match/core/assets/cosmetics.h"

using namespace engine;
using growth::GameScreenAdMode;

namespace match {

constexpr double kSponsorToggleSeconds = 0.5;

const TypeOf<SponsorshipView> SponsorshipView::type{
    "Vorn.SponsorshipView",
    {Base<VornView>(), Field("image", &SponsorshipView::image), Field("splashFadeIn", &SponsorshipView::splashFadeIn),
     Field("splashFadeOut", &SponsorshipView::splashFadeOut)}};

void SponsorshipView::StartShowingImages(const std::optional<growth::GameScreenAdDTO>& gameScreenAdDto) {
    runner_ = Make<Object>();
    DisableAndReset();
    if (!gameScreenAdDto) return;
    if (gameScreenAdDto->IsActive)
        RunScenario(*runner_, *gameScreenAdDto).Forget();
    else
        foundation::LogWarning("SponsorshipView - the ads is not active you can active it throguh panel");
}

Task<> SponsorshipView::RunScenario(Object& scenario, growth::GameScreenAdDTO settings) {
    std::vector<Task<Sprite>> downloads;
    for (auto& ad : settings.GameScreenAdsData)
        downloads.push_back(Cosmetics::Sponsor(ad.AdImageUrl));
    std::vector<Slot> slots;
    for (std::size_t i = 0; i < downloads.size(); ++i) {
        const Sprite picture = co_await downloads[i];
        slots.push_back({picture, settings.GameScreenAdsData[i]});
    }
    if (settings.StartTimeInSeconds > 0) co_await Seconds(settings.StartTimeInSeconds);

    if (settings.AdMode == GameScreenAdMode::FirstPicture && !slots.empty() && slots[0].picture)
        co_await SetImageOnce(scenario, slots[0]);
    std::erase_if(slots, [](auto& slot) { return !slot.picture; });
    if (settings.AdMode == GameScreenAdMode::EachOnce)
        co_await ShowInTurn(scenario, slots, settings.IntervalTimeInSeconds);
    while (settings.AdMode == GameScreenAdMode::Loop && !slots.empty())
        co_await ShowInTurn(scenario, slots, settings.IntervalTimeInSeconds);
}

Task<> SponsorshipView::ShowInTurn(Object& scenario, std::vector<Slot> slots, int intervalSeconds) {
    for (auto& slot : slots) {
        co_await SetImageOnce(scenario, slot);
        co_await Tween::Fade(*image, 0, splashFadeOut).SetEase(Ease::OutExpo).Finished();
        DisableAndReset();
        if (intervalSeconds > 0) co_await Seconds(intervalSeconds);
    }
}

Task<> SponsorshipView::SetImageOnce(Object&, Slot slot) {
    image->GetNode().SetActive(true);
    Tween::Kill(*image);
    image->color.a = 0;
    image->sprite = slot.picture;
    co_await Tween::Fade(*image, 1, splashFadeIn).SetEase(Ease::InExpo).Finished();
    CountShowing(slot.ad);
    if (slot.ad.AdImageShowTimeInSeconds > 0) co_await Seconds(slot.ad.AdImageShowTimeInSeconds);
}

void SponsorshipView::CountShowing(const growth::GameScreenAdData& ad) {
    if (ad.showEventAnalytics.empty()) return;
    foundation::Raise(analytics::SponsoredAdEvent(ad.showEventAnalytics), this);
    if (!ad.showEventFirstTimeAnalytics.empty() && sentFirstTimeEvents_.insert(ad.showEventAnalytics).second)
        foundation::Raise(analytics::SponsoredAdEvent(ad.showEventFirstTimeAnalytics), this);
}

void SponsorshipView::DisableAndReset() {
    Tween::Kill(*image);
    image->sprite = {};
    image->color.a = 1;
    image->GetNode().SetActive(false);
}

void SponsorshipView::Show() {
    image->GetNode().SetActive(true);
    Tween::Kill(*image);
    Tween::Fade(*image, 1, kSponsorToggleSeconds);
}

void SponsorshipView::Hide() {
    Tween::Kill(*image);
    Tween::Fade(*image, 0, kSponsorToggleSeconds);
}

void SponsorshipView::ResetView() {
    runner_ = {};
    Hide();
    sentFirstTimeEvents_.clear();
}

}  // namespace match
