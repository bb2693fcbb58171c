#pragma once
#include <optional>

#include "foundation/services/service_locator.h"
#include "shop/package/model/player_info_model.h"
#include "shop/package/views/view_configs.h"

namespace shop {

/// What the page needs to sell gifts. Without this service the page offers no gifting mode.
struct GiftingScreens : foundation::Service {
    /// Asks who is to get the gifts. Nothing when the player closes the popup.
    virtual engine::Task<std::optional<PlayerInfoModel>> GetGiftedPlayerInfo() = 0;
    /// Builds the panel that names the recipient. The page destroys it when gifting ends.
    virtual void PresentRecipient(const PlayerInfoModel& recipient, const ViewPlacement& placement,
                                  engine::Callback<void()> onCancelGifting) = 0;
    virtual void ShowSentGift(const PlayerInfoModel& giver, const PlayerInfoModel& recipient) = 0;
};

}  // namespace shop
