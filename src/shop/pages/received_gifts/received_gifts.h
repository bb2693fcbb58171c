#pragma once
#include "net/http/main_server_request.h"
#include "shop/package/model/player_info_model.h"
#include "shop/package/model/shop_package_model.h"

namespace shop {

struct ReceivedGiftModel {
    int Id = 0;  // by which it is claimed
    PackagePtr ShopPackageModel;
    shop::PlayerInfoModel PlayerInfoModel;  // its giver
};

struct ReceivedGiftsPageModel {
    std::vector<ReceivedGiftModel> CurrentPageGifts;
    int TotalReceivedGifts = 0;  // unclaimed, on all pages
};

struct GiftPackagesResponseDto {
    int Count = 0;
    std::vector<engine::Json> Results;  // read one by one, so that a bad gift costs only itself
    FIELDS(kSnakeCase, Count, Results)
};

struct ReceivedGiftModelAdapter {
    /// A gift that can't be shown is logged and left out; it still counts in the total.
    static ReceivedGiftsPageModel CreateModel(const GiftPackagesResponseDto& dto);
};

struct ReceivedGiftsGetterRequest : net::Request<GiftPackagesResponseDto> {
    explicit ReceivedGiftsGetterRequest(int pageNumber)
        : Request(GET, Path("/api/player/gifted-package/?g=received&claimed=0&page={}", pageNumber)) {}
};

struct ClaimGiftRequest : net::Request<> {
    explicit ClaimGiftRequest(int giftId)
        : Request(POST, Path("/api/player/gifted-package/{}/claim/", giftId), engine::Json::Object()) {}
};

struct ClaimAllGiftsRequest : net::Request<> {
    ClaimAllGiftsRequest() : Request(POST, "/api/player/gifted-package/claim-all/", engine::Json::Object()) {}
};

}  // namespace shop
