#pragma once
#include "growth/ads/ad_slide_show.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// The sponsors' pictures on the felt. One that can't be downloaded is skipped.
class SponsorshipView final : public VornView {
public:
    static const engine::TypeOf<SponsorshipView> type;

    /// In place of what is running. Without settings nothing is shown.
    void StartShowingImages(const std::optional<growth::GameScreenAdDTO>& gameScreenAdDto);
    void Show();
    void Hide();
    void ResetView() override;

private:
    engine::Ref<engine::Image> image;
    double splashFadeIn = 2;
    double splashFadeOut = 1;
    engine::Own<growth::AdSlideShow> runner_;
};

}  // namespace match
