#include "shop/install.h"

#include "engine/draw/prepared_pictures.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/feature_setup.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/feature_switches.h"
#include "shop/in_game/in_game_shop_controller_service.h"
#include "shop/pages/config/shop_configuration.h"
#include "shop/pages/gifting/gifting_feature.h"
#include "shop/pages/offers/popup_special_offer.h"
#include "shop/pages/older/install_older_shop.h"
#include "shop/pages/starterpack/starter_pack_presenter.h"
#include "shop/payment/install_payments.h"

namespace shop {

using namespace foundation;

namespace {

/// What the shop keeps of an account, beyond the fields that end with it by themselves: a gift's recipient and the
/// lists of avatars and stickers.
struct ShopAccountCache {
    static void Clear() {
        SetData<InGameShopPerGameplayCachedResponseData>(engine::Json());
        ServiceLocator::Find<InGameShopPurchaseResultHandler>().ResetPurchaseResult();
    }
};

}  // namespace

void PreparePicturesOfHome() {
    engine::PreparePictures({"shop_plate_card",
                             "shop_plate_strip",
                             "shop_badge",
                             "shop_button",
                             "shop_card_currency",
                             "shop_card_daily",
                             "shop_card_limited",
                             "shop_discount",
                             "shop_sold_out",
                             "shop_info",
                             "shop_preview_limited",
                             "shop_video",
                             "shop_item_frame",
                             "shop_plate_loan",
                             "hourglass",
                             "coin",
                             "money_bag",
                             "ticket",
                             "picture",
                             "avatar_default",
                             "timer",
                             "gem",
                             "popcorn"});
}

static void InstallShopPage() {
    PreparePicturesOfHome();
    AddServices<ShopConfigurationProvider, ShopCommonConfigurationGetterRequester>();
    // Once: the shop opens with its built-in texts rather than late.
    AddStartupTask({.name = "GetShopConfiguration",
                    .run = Run<&ShopCommonConfigurationGetterRequester::SendRequest>,
                    .readyKey = kShopConfigurationKey,
                    .attempts = 1});
}

void Install() {
    payment::InstallPayments();
    AddSwitch<GiftingFeatureActivationService>(&CommonConfigDto::IsGiftingFeatureActive);
    AddSwitch<InGameShopActivationService>(&CommonConfigDto::IsInGameShopFeatureActive);

    InstallShopPage();
    InstallGifting();
    InstallStarterPack();
    AddServices<InGameShopControllerService, InGameShopPurchaseResultHandlerImplementation>();
    WhenAccountEnds({&ServiceLocator::Find<InGameShopControllerService>(), [] { ShopAccountCache::Clear(); }});
    older::InstallOlderShop();
    InstallSpecialOffers();
}

}  // namespace shop
