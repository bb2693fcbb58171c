/*
 * Adds developer options that list the narrator packs, select one and play its preview. They go
 * through the same service as the game, so selecting a pack here stores the choice and may start
 * its download.
 */
#include "assets/sound_packs/sound_pack_service.h"
#include "engine/sound/sound.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

SoundPackService& SoundPacks() { return foundation::ServiceLocator::Find<SoundPackService>(); }

void ListSoundPacks() {
    foundation::LogInfo("Selected: {}", SoundPacks().SelectedId());
    for (auto& id : SoundPacks().CatalogIds())
        foundation::LogInfo("{}: {}{}", id, SoundPacks().FindEntry(id)->Name,
                            SoundPacks().IsReady(id) ? " (installed)" : " (not installed)");
}

// A blank id goes back to the default pack, and the id of the current one in other letter case
// changes nothing.
void SelectSoundPack(std::string packId) { SoundPacks().Select(packId); }

engine::Task<> PlaySoundPackPreview(std::string packId) {
    const std::string clip = co_await SoundPacks().LoadPreview(packId);
    // Empty for an unknown pack, one without a preview, and a download or decoding that failed.
    if (clip.empty())
        foundation::LogWarning("There is no preview of {}", packId);
    else
        engine::Sound::Play(clip);
}

const devtools::DevelopmentOptionsDefinition kSoundPackOptions{
    "Features.Assets.SoundPackDevOptions",
    {
        {"Narrator", "List Packs", ListSoundPacks},
        {"Narrator", "Select Pack", SelectSoundPack, {"pack"}},
        {"Narrator", "Play Preview", PlaySoundPackPreview, {"pack"}},
    }};

}  // namespace
}  // namespace assets
