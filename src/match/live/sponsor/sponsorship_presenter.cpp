/*
 * Fetches the sponsors' settings when the players are seated and hands them to the view, which
 * runs the pictures. Without a configuration provider it uses fixed mock settings. Clients in a
 * foreign language fetch nothing.
 */
#include "match/live/sponsor/sponsorship_presenter.h"

#include "foundation/util/log.h"
#include "match/core/texts/locale_provider.h"
#include "net/cache/common_configuration_provider.h"

using engine::Task;
using growth::GameScreenAdDTO;

namespace match {
namespace {

/// For a match that runs without a server.
GameScreenAdDTO GetMockAds() {
    foundation::LogInfo("SponsorshipAdsGetterRequestMockImplementation - SendRequest() [MOCK]");
    // Inactive, so the view shows none of these pictures unless this is switched on.
    return {.IsActive = false,
            .AdMode = growth::GameScreenAdMode::Loop,
            .StartTimeInSeconds = 60,
            .IntervalTimeInSeconds = 8,
            .GameScreenAdsData = {
                {"http://127.0.0.1/pictures/sponsor_tea.png", 30, "TableAd:Avali:Show", "TableAd:Avali:ShowFirst"},
                {"http://127.0.0.1/pictures/sponsor_nuts.png", 30, "TableAd:Dovomi:Show", "TableAd:Dovomi:ShowFirst"}}};
}

Task<std::optional<GameScreenAdDTO>> GetAds() {
    auto* provider = foundation::ServiceLocator::TryFind<net::CommonConfigurationProvider>();
    if (!provider) co_return GetMockAds();
    foundation::LogInfo("SponsorshipAdsGetterRequestImplementation - SendRequest()");
    auto document = co_await provider->Get();
    // An empty result still reaches the view, which then stops and clears whatever ran before.
    if (!document) co_return std::nullopt;
    co_return growth::GetGameScreenADResponse(*document);
}

}  // namespace

SponsorshipPresenter::SponsorshipPresenter() {
    players_->PlayersSeated.Add(this, [this](MatchStart) { Present(); });
}

void SponsorshipPresenter::Present() {
    if (!LocaleProvider::IsForeignLanguage()) FetchAndShow().Forget();
}

Task<> SponsorshipPresenter::FetchAndShow() {
    const auto settings = co_await GetAds();
    // The view is asked for after the fetch, so none is created while the settings are on their
    // way.
    GetOrCreateView().StartShowingImages(settings);
}

/// Not in the table's middle, where it would count as covering the phase's picture.
SponsorshipView& SponsorshipPresenter::GetOrCreateView() {
    // Kept for later seatings, which restart the pictures in the same view.
    if (!view_) view_ = &screen_->Create<SponsorshipView>(*screen_->sponsor);
    return *view_;
}

}  // namespace match
