#pragma once
#include <set>

#include "engine/view/graphics.h"
#include "growth/ads/game_screen_ad.h"

namespace growth {

/// Counts an ad's event under the name that the server gave it; nothing for an empty name.
void CountAdEvent(const std::string& name);
/// Some locales show no sponsors.
bool AreAdsRestricted();

/// Shows the sponsors' pictures of a match in one image, by their pattern. One that can't be downloaded is skipped.
class AdSlideShow final : public engine::Object {
public:
    using Loader = engine::Task<engine::Sprite> (*)(std::string url);
    struct Options {
        double fadeInSeconds, fadeOutSeconds;
        Loader load;
    };
    AdSlideShow(engine::Image& image, Options options) : image_(&image), options_(options) {}

    /// From the beginning, in place of what runs.
    void Start(const GameScreenAdDTO& ads);
    void Stop() { run_ = {}; }
    void ClearPicture();

private:
    struct Slide {
        engine::Sprite picture;
        GameScreenAdData ad;
    };
    // These end with the run, and with the image.
    engine::Task<> Run(engine::Object& run, engine::Image& image, GameScreenAdDTO ads);
    engine::Task<> ShowInTurn(engine::Object& run, engine::Image& image, std::vector<Slide> slides,
                              int intervalSeconds);
    engine::Task<> SetImageOnce(engine::Object& run, engine::Image& image, Slide slide);

    engine::Ref<engine::Image> image_;
    Options options_;
    engine::Own<engine::Object> run_;
    std::set<std::string> sentFirstTimeEvents_;  // by the name of the show event
};

}  // namespace growth
