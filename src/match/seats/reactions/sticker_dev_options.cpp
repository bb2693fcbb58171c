#include "foundation/devtools/dev_options.h"
#include "foundation/util/log.h"
#include "match/core/entry/match_objects.h"
#include "match/seats/reactions/sticker_panel.h"

namespace match {
namespace {

/// In play the panel offers only what the player owns.
void ShowNonInventorySticker(std::string stickerId) {
    auto* screen = MatchObjects::TryFind<MatchScreen>();
    if (!screen) return foundation::LogWarning("The sticker panel needs a running match");
    auto& panel = screen->GetOrCreate<StickerPanelView>();
    panel.AddNonInventorySticker(stickerId);
    panel.Show();
}

const devtools::DevelopmentOptionsDefinition kStickerPanelOptions{
    "Vorn.StickerPanelDevTool", {{"Sticker Panel", "Show Sticker Not Owned", ShowNonInventorySticker, {"stickerId"}}}};

}  // namespace
}  // namespace match
