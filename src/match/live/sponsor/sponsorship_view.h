#pragma once
#include <set>

#include "engine/view/graphics.h"
#include "growth/ads/game_screen_ad.h"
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
    struct Slot {
        engine::Sprite picture;
        growth::GameScreenAdData ad;
    };
    // Each ends with the `scenario` that it is given.
    engine::Task<> RunScenario(engine::Object& scenario, growth::GameScreenAdDTO settings);
    engine::Task<> ShowInTurn(engine::Object& scenario, std::vector<Slot> slots, int intervalSeconds);
    engine::Task<> SetImageOnce(engine::Object& scenario, Slot slot);
    void CountShowing(const growth::GameScreenAdData& ad);
    void DisableAndReset();

    engine::Ref<engine::Image> image;
    double splashFadeIn = 2;
    double splashFadeOut = 1;
    std::set<std::string> sentFirstTimeEvents_;  // by the picture's show event
    engine::Own<engine::Object> runner_;
};

}  // namespace match
