#include "rewards/ads/video_network.h"

#include "engine/kernel/enums.h"
#include "engine/view/graphics.h"
#include "engine/view/slider.h"
#include "foundation/devtools/dev_options.h"
#include "ui/popups/base_popup.h"
#include "ui/util/number_text.h"

namespace rewards {
namespace {

/// The film: its scenes follow each other. The answer says whether it ran to its end.
class Popup_Film final : public ui::BasePopup, public ui::Answers<bool> {
public:
    static const engine::TypeOf<Popup_Film> type;

    void OnCreate() override {
        BasePopup::OnCreate();
        Play().Forget();
    }
    void Close() override {
        isClosing_ = true;
        BasePopup::Close({this, [this] { Give(hasEnded_); }});
    }

private:
    engine::Task<> Play() {
        for (int left = seconds; left > 0; --left) {
            ShowScene(std::size_t(seconds - left) * scenes.size() / std::size_t(seconds));
            hint->SetKey("payments.film.left", {ui::NumberText(left)});
            progress->amount = double(seconds - left) / seconds;
            co_await engine::RealSeconds(1);
            if (isClosing_) co_return;
        }
        hasEnded_ = true;
        progress->amount = 1;
        hint->SetKey("payments.film.ended");
        collect->SetActive(true);
    }
    void ShowScene(std::size_t shown) {
        for (std::size_t i = 0; i < scenes.size(); ++i)
            scenes[i]->SetActive(i == shown);
    }

    int seconds = 6;
    std::vector<engine::Ref<engine::Node>> scenes;
    engine::Ref<engine::Label> hint;
    engine::Ref<engine::ProgressBar> progress;
    engine::Ref<engine::Node> collect;
    bool hasEnded_ = false, isClosing_ = false;
};

const engine::TypeOf<Popup_Film> Popup_Film::type{
    "Features.Ads.Popup_Film",
    {engine::Base<ui::BasePopup>(), engine::Field("seconds", &Popup_Film::seconds),
     engine::Field("scenes", &Popup_Film::scenes), engine::Field("hint", &Popup_Film::hint),
     engine::Field("progress", &Popup_Film::progress), engine::Field("collect", &Popup_Film::collect)}};

const devtools::DevelopmentOptionsDefinition kVideoOptions{
    "Features.Ads.VideoDevOptions",
    {{"Payments", "Videos: Have Ads", [](int hasAds) { VideoNetwork::Get().hasAds = hasAds != 0; }, {"1 or 0"}},
     {"Payments",
      "Videos: Outcome",
      [](std::string name) { VideoNetwork::Get().forcedOutcome = engine::EnumValue<VideoOutcome>(name); },
      {"Watched, Skipped, Failed or Film"}}}};

}  // namespace

engine::Task<std::string> VideoNetwork::Load(std::string placementId) {
    co_await engine::RealSeconds(loadSeconds);
    if (!hasAds) co_return "";
    const std::string adId = "ad-" + std::to_string(++lastAd_);
    placementOfAd_[adId] = placementId;
    co_return adId;
}

engine::Task<VideoOutcome> VideoNetwork::Show(std::string adId) {
    auto ad = placementOfAd_.extract(adId);
    if (!ad) co_return VideoOutcome::Failed;
    shownPlacements.push_back(ad.mapped());
    if (forcedOutcome) co_return *forcedOutcome;
    auto* film = foundation::Popups().OpenPopup<Popup_Film>();
    if (!film) co_return VideoOutcome::Failed;
    co_return co_await film->Answer() ? VideoOutcome::Watched : VideoOutcome::Skipped;
}

}  // namespace rewards
