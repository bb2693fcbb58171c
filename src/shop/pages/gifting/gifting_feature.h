#pragma once
#include "shop/package/model/ports.h"
#include "shop/pages/mode/gifting_screens.h"

namespace shop {

/// Opens the screens of gifting for the shop's page.
class GiftingScreensImplementation final : public engine::Object, public GiftingScreens {
public:
    engine::Task<std::optional<PlayerInfoModel>> GetGiftedPlayerInfo() override;
    void PresentRecipient(const PlayerInfoModel& recipient, const ViewPlacement& placement,
                          engine::Callback<void()> onCancelGifting) override;
    void ShowSentGift(const PlayerInfoModel& giver, const PlayerInfoModel& recipient) override;
};

/// Asks before each gift, with the recipient's name and ID.
class GiftingPurchaseConfirmerImplementation final : public engine::Object,
                                                     public foundation::Service,
                                                     public GiftingPurchaseConfirmer {
public:
    engine::Task<bool> ConfirmGiftingPurchase() override;
};

/// Sending gifts, and claiming those that came.
void InstallGifting();

}  // namespace shop
