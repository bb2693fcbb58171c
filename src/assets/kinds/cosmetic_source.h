#pragma once
#include "assets/kinds/base_asset.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// The art of one kind of cosmetic by id, as a cosmetic slot asks for it. An implementation is an engine object too.
struct CosmeticSource {
    virtual ~CosmeticSource() = default;
    /// Shown while `id` loads.
    virtual CosmeticVisual PlaceholderFor(const std::string& /*id*/) const { return {}; }
    /// Shown after a load has failed.
    virtual CosmeticVisual Missing() const { return {}; }
    /// Empty when it can't be drawn without waiting.
    virtual CosmeticVisual TryGetReady(const std::string& id) const = 0;
    /// Gives an empty visual when the cosmetic can't be had now.
    virtual engine::Task<CosmeticVisual> Load(std::string id) = 0;
    /// Forgets that `id` failed, so that the next load downloads again.
    virtual void AllowRetry(const std::string& id) = 0;
    /// Whether `id` can be downloaded at all.
    virtual bool CanRetry(const std::string& id) const = 0;
};

/// What the views of emotes need of the emote service.
struct EmoteArtSource {
    virtual ~EmoteArtSource() = default;
    virtual CosmeticSource& Icons() = 0;
    virtual CosmeticSource& Coupons() = 0;
    virtual CosmeticSource& Previews() = 0;
    virtual CosmeticSource& Sendable() = 0;
    virtual bool IsKnown(const std::string& emoteId) const = 0;
    /// Empty when no emote's coupon has that picture.
    virtual std::string EmoteOfCouponImageId(int imageId) const = 0;
};

}  // namespace assets
