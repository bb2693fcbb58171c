#include "assets/install.h"

#include "assets/download/cosmetic_network.h"
#include "assets/images/remote_image_loader.h"
#include "assets/kinds/avatar_asset_service.h"
#include "assets/kinds/hand_asset_service.h"
#include "assets/kinds/sticker_asset_service.h"
#include "assets/stand_ins.h"
#include "foundation/application/feature_setup.h"
#include "net/cache/image_load_manager.h"

namespace assets {

using namespace foundation;

namespace {

template <class T, auto entries> void AddCatalogue() {
    AddConfigurationReader(
        [](const CommonConfigDto& config) { ServiceLocator::Find<T>().SetRemoteEntries(config.*entries); });
}

}  // namespace

void Install() {
    AddServices<CosmeticNetwork, RemoteImageLoader, AvatarAssetService, StickerAssetService, HandAssetService>();
    AddServices<EmoteAssetService, SoundPackService, OnlineAssetService>();
    net::ImageLoadManager::source = [](std::string url) {
        return ServiceLocator::Find<RemoteSpriteSource>().Load(url);
    };

    AddCatalogue<AvatarAssetService, &CommonConfigDto::AvatarEntries>();
    AddConfigurationReader([](const CommonConfigDto& config) {
        ServiceLocator::Find<OnlineAssetService>().SetLinks(config.OnlineAssetLinks);
    });
    AddCatalogue<StickerAssetService, &CommonConfigDto::StickerEntries>();
    AddCatalogue<HandAssetService, &CommonConfigDto::HandEntries>();
    AddCatalogue<EmoteAssetService, &CommonConfigDto::EmoteEntries>();
    AddCatalogue<SoundPackService, &CommonConfigDto::SoundPackEntries>();
}

}  // namespace assets
