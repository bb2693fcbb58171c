#include "assets/install.h"

#include "assets/download/cosmetic_network.h"
#include "assets/images/remote_image_loader.h"
#include "assets/kinds/avatar_asset_service.h"
#include "assets/kinds/hand_asset_service.h"
#include "assets/kinds/sticker_asset_service.h"
#include "net/cache/image_load_manager.h"

namespace assets {

void InstallAssets() {
    foundation::ServiceLocator::Register(engine::Make<CosmeticNetwork>());
    foundation::ServiceLocator::Register(engine::Make<RemoteImageLoader>());
    foundation::ServiceLocator::Register(engine::Make<AvatarAssetService>());
    foundation::ServiceLocator::Register(engine::Make<StickerAssetService>());
    foundation::ServiceLocator::Register(engine::Make<HandAssetService>());
    net::ImageLoadManager::source = [](std::string url) {
        return foundation::ServiceLocator::Find<RemoteSpriteSource>().Load(url);
    };
}

}  // namespace assets
