#include "foundation/devtools/dev_options.h"
#include "match/seats/reactions/sticker_panel.h"
#include "match/tools/dev_tool.h"

namespace match {
namespace {

/// In play the panel offers only what the player owns.
void ShowNonInventorySticker(std::string stickerId) {
    auto& panel = DevTool::Running<MatchScreen>().GetOrCreate<StickerPanelView>();
    panel.AddNonInventorySticker(stickerId);
    panel.Show();
}

const devtools::DevelopmentOptionsDefinition kStickerPanelOptions{
    "Vorn.StickerPanelDevTool", {{"Sticker Panel", "Show Sticker Not Owned", ShowNonInventorySticker, {"stickerId"}}}};

}  // namespace
}  // namespace match
