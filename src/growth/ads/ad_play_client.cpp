/*
 * Loads the list of ads, picks from it and fetches the picture to show, then reports a followed ad
 * and opens its link. LoadAds has to succeed before there is anything to choose; until then
 * requests answer "NoAd". The popup is asked for by the id of an ad, so it can match the button
 * shown before.
 */
#include "growth/ads/ad_play_client.h"

#include "assets/images/remote_image.h"
#include "engine/kernel/chance.h"
#include "foundation/util/link_opening.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"

using namespace engine;

namespace growth {
namespace {

template <class T = net::NoData> struct AdPlayRequest : net::Request<T> {
    AdPlayRequest(const std::string& path, const std::string& appKey)
        : net::Request<T>(net::HTTPRequestType::POST, path, {{"app_key", appKey}}) {}
};

}  // namespace

Task<> AdPlayClient::LoadAds() {
    auto response = co_await AdPlayRequest<std::vector<Ad>>(settings_.adsPath, settings_.appKey).Send();
    // A failed load keeps the ads from before and raises nothing.
    if (!response) co_return foundation::LogWarning("[AdPlay] The ads could not be loaded.");
    ads_ = *response;
    adsLoaded.Raise();
}

const AdPlayClient::Ad* AdPlayClient::ChooseAd(CreativeShowType showType) const {
    if (showType == CreativeShowType::Permanent) return ads_.empty() ? nullptr : &ads_.front();
    const Ad* chosen = nullptr;
    double total = 0;
    for (auto& ad : ads_) {
        if (ad.Weight <= 0) continue;
        total += ad.Weight;
        // Draws by weight in one pass. With weights 1 and 3 the first ad is taken at once, and the
        // second replaces it in 3 of 4 cases. Null when no ad has a positive weight.
        if (std::uniform_real_distribution<double>(0, total)(Chance()) < ad.Weight) chosen = &ad;
    }
    return chosen;
}

Task<AdPlayClient::Creative> AdPlayClient::RequestPopupButton(CreativeShowType showType) {
    const Ad* ad = ChooseAd(showType);
    return ad ? Download(*ad, ad->IconUrl) : Download({}, "");
}

Task<AdPlayClient::Creative> AdPlayClient::RequestPopup(int adId) {
    auto ad = std::ranges::find(ads_, adId, &Ad::Id);
    return ad != ads_.end() ? Download(*ad, ad->ImageUrl) : Download({}, "");
}

// Takes the ad by value: the list may be replaced by LoadAds while the picture is on its way.
Task<AdPlayClient::Creative> AdPlayClient::Download(Ad ad, std::string url) {
    if (url.empty()) co_return Creative{"NoAd"};
    const Sprite picture = co_await assets::RemoteImage::Load(url);
    co_return Creative{picture ? "Success" : "DownloadFailed", ad, picture};
}

void AdPlayClient::Follow(const Ad& ad) {
    AdPlayRequest<> report(settings_.reportPath, settings_.appKey);
    report.Body().Set("ad", ad.Id);
    // Nobody waits for the report, so its outcome doesn't hold up the link.
    report.SendRequest();
    foundation::ApplicationOpenUrlHelper::OpenUrl(ad.Link);
}

}  // namespace growth
