/*
 * Listens for two game events and answers both by handing the current avatar and sticker data to
 * the prefetch service.
 */
#include "inventory/cosmetics/owned_cosmetics_prefetcher.h"

#include "assets/prefetch/cosmetic_prefetch.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"

namespace inventory {

using namespace foundation;

OwnedCosmeticsPrefetcher::OwnedCosmeticsPrefetcher() {
    Listen<MainMenuLoaded_GameStartupEvent>(this, &OwnedCosmeticsPrefetcher::Prefetch);
    Listen<WalletDataWasUpdated>(this, &OwnedCosmeticsPrefetcher::Prefetch);
}

void OwnedCosmeticsPrefetcher::Prefetch() {
    // The data is read anew at each event; without the service the event passes with no effect.
    if (auto* prefetch = ServiceLocator::TryFind<assets::CosmeticPrefetch>())
        prefetch->Start(Data<AvatarID>(), Data<StickerInventory>());
}

}  // namespace inventory
