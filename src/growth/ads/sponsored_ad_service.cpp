/*
 * Turns the server's configuration document into sponsor icons on the home page. The service's
 * load fetches the document, reads the ads from it and makes one presenter for each, and a
 * presenter registers its icon with the home board as it is constructed. The board then calls back
 * into the presenter, to fill the icon's picture and to act on a tap.
 */
#include "growth/ads/sponsored_ad_service.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/link_opening.h"
#include "foundation/util/log.h"
#include "growth/ads/ad_slide_show.h"
#include "growth/ads/popup_sponsored_ad.h"
#include "growth/download_into.h"
#include "net/cache/common_configuration_provider.h"
#include "net/http/refusal.h"
#include "ui/home/home_board.h"

using namespace engine;
using foundation::ServiceLocator;

namespace growth {

// The data field follows the presence of the entry, not the number of ads: an entry whose ads all
// fail to read still sets it to true.
std::vector<SponsoredAdDto> GetSponsoredAdsResponse(const Json& commonConfiguration) {
    const Json entry = ConfigurationEntry(commonConfiguration, "main_menu_ads_new");
    foundation::SetData<foundation::SponsoredAdActive>(entry.IsMap());
    if (!entry.IsMap()) foundation::LogWarning("There is no sponsored ad defined in panel");
    std::vector<SponsoredAdDto> ads;
    record::ReadItem(entry["config"]["main_menu_ads_new"], ads, true);  // without those that can't be read
    return ads;
}

SponsoredAdPresenter::SponsoredAdPresenter(SponsoredAdDto ad, int index) : ad_(std::move(ad)) {
    constexpr int kFirstOrder = 100;
    // Index 0 gives "Sponsor1" with order 100, index 2 gives "Sponsor3" with order 102. The title
    // comes from ad_, because the parameter has already been moved from.
    ServiceLocator::Find<ui::HomeBoard>().Show({.name = "Sponsor" + std::to_string(index + 1),
                                                .picture = "megaphone",
                                                .text = ad_.PresenterTitle,
                                                .order = kFirstOrder + index,
                                                .action = {this, &SponsoredAdPresenter::Execute},
                                                .setup = {this, [this](Node& icon) { Setup(icon).Forget(); }}});
}

Task<> SponsoredAdPresenter::Setup(Node& icon) {
    const bool shown = co_await DownloadInto(*icon.At("Picture").Find<Image>(), ad_.PresenterImageUrl);
    // A failed download leaves countedOn_ alone, so a later rebuild on the same page can still
    // count the showing.
    if (!shown || countedOn_.Get() == icon.Parent()) co_return;
    countedOn_ = icon.Parent();
    CountAdEvent(ad_.ShowEvent);
}

void SponsoredAdPresenter::Execute() {
    if (ad_.Function == SponsoredAdFunction::OpenPopup) {
        if (auto* popup = foundation::Popups().OpenPopup<Popup_SponsoredAd>()) popup->Setup(ad_);
    } else if (ad_.Function == SponsoredAdFunction::OpenUrl) {
        foundation::ApplicationOpenUrlHelper::OpenUrl(ad_.PresenterUrl);
        CountAdEvent(ad_.OpenUrlEvent);
    }
}

Task<foundation::LoadOutcome> SponsoredAdService::Load() {
    auto document = co_await ServiceLocator::Find<net::CommonConfigurationProvider>().Get();
    if (!document) {
        foundation::LogInfo("Couldn't get sponsored ad data");
        co_return net::OutcomeOf(document);
    }
    // A failed fetch returns before this, so the former ads and icons stay as they were.
    SponsoredAdsDto = GetSponsoredAdsResponse(*document);
    // Must come before the restriction check, so that icons of an earlier load go away even when
    // no new ones may be shown.
    icons_.clear();
    if (AreAdsRestricted()) co_return true;
    // The size is read before the push, so the indices run from 0 in the order of the ads.
    for (auto& ad : SponsoredAdsDto)
        icons_.push_back(Make<SponsoredAdPresenter>(ad, int(icons_.size())));
    co_return true;
}

}  // namespace growth
