#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/record.h"
#include "engine/kernel/task.h"

namespace growth {

enum class CreativeShowType { Permanent, WeightBased };

/// What the build sets for the partner's ads: configuration/adplay.json.
struct AdPlaySettings {
    std::string appKey, adsPath, reportPath;
    FIELDS(appKey, adsPath, reportPath)
};

/// Our own layer in place of a partner's ad client. It gets its ads from the main server.
class AdPlayClient final : public engine::Object {
public:
    struct Ad {
        int Id = -1, Weight = 1;
        std::string Title, IconUrl, ImageUrl, Link;  // without an image there is no popup
        FIELDS(kSnakeCase, Id, Weight, Title, IconUrl, ImageUrl, Link)
    };
    struct Creative {
        std::string state;  // "Success", "NoAd" or "DownloadFailed"
        Ad ad = {};
        engine::Sprite picture = {};
        bool Succeeded() const { return bool(picture); }
        int PopupId() const { return ad.ImageUrl.empty() ? -1 : ad.Id; }
    };

    explicit AdPlayClient(AdPlaySettings settings) : settings_(std::move(settings)) {}
    /// Raises `adsLoaded` on success.
    engine::Task<> LoadAds();
    /// The first ad's icon, or one drawn by the ads' weights.
    engine::Task<Creative> RequestPopupButton(CreativeShowType showType);
    engine::Task<Creative> RequestPopup(int adId);
    /// Reports the tap, and opens the ad's link.
    void Follow(const Ad& ad);

    engine::Event<> adsLoaded;

private:
    const Ad* ChooseAd(CreativeShowType showType) const;
    engine::Task<Creative> Download(Ad ad, std::string url);

    AdPlaySettings settings_;
    std::vector<Ad> ads_;
};

}  // namespace growth
