#pragma once
#include "foundation/services/service_locator.h"
#include "growth/ads/ad_slide_show.h"

namespace growth {

/// The sponsors' pictures for hosted matches, from the server's configuration.
struct GameScreenAdService final : engine::Object, foundation::Service {
    std::optional<GameScreenAdDTO> GameScreenAdDto;
};

/// A sponsor's picture on the splash, the loading screen or a hosted match's table. The first two show only what is
/// cached, so a start never waits for one, and a first start has none.
class ADPresenter : public engine::Component {
public:
    static const engine::TypeOf<ADPresenter> type;
    enum class adLocation { None, SplashScreen, LoadingScreen, GameplayScreen };
    void OnStart() override;

protected:
    engine::Task<> LoadSplashAd();

private:
    bool ShowIfCached(const std::string& url);
    engine::Task<> ShowPicture(std::string url);
    engine::Task<> RunGameplayAds();

    adLocation aDPosition = adLocation::None;
    engine::Ref<engine::Image> aDPlaceImage;
    engine::Ref<engine::Node> aDObject;  // inactive until there is a picture
    engine::Own<AdSlideShow> slideShow_;
};

/// The splash picture in the lead-in scene.
class ADPresenterSub final : public ADPresenter {
public:
    static const engine::TypeOf<ADPresenterSub> type;
    void OnStart() override { LoadSplashAd().Forget(); }
};

/// At home: counts the loading screen's picture if one was shown, and caches both pictures for the next start.
void FinishStartAds();

}  // namespace growth
