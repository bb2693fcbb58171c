#include "hosted/popups/popup_sticker.h"

#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "engine/view/layout.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "inventory/assets/inventory_sticker_container.h"
#include "match/seats/reactions/sticker_panel.h"
#include "match/seats/reactions/sticker_picture.h"

namespace hosted {

using namespace engine;
using foundation::StickerInventory;

const TypeOf<Popup_Sticker> Popup_Sticker::type{
    "Features.Hosted.Popup_Sticker",
    {Base<MatchPopup>(), Field("content", &Popup_Sticker::content),
     Field("stickerContainer", &Popup_Sticker::stickerContainer), Field("extendButton", &Popup_Sticker::extendButton),
     Field("noStickers", &Popup_Sticker::noStickers), Operation("OnExtendPopup", &Popup_Sticker::OnExtendPopup)}};

void Popup_Sticker::Setup(Callback<void(const std::string&)> sendSticker, Callback<void()> closeStickerPopup) {
    constexpr std::size_t kStickersInView = 8;
    sendSticker_ = std::move(sendSticker);
    closeStickerPopup_ = std::move(closeStickerPopup);
    std::set<std::string> offered;
    for (auto& sticker : inventory::InventoryStickerContainer::GetStickers()) {
        const std::string& id = sticker.AssetId;
        if (!match::StickerPicture::IsKnown(id) || !offered.insert(id).second) continue;
        auto& slot = Templates::Build<match::StickerSlotView>(*stickerContainer);
        slot.GetNode().name = "Sticker_" + id;
        slot.SetSticker(id);
        if (sticker.Sticker.IsOwned)
            slot.SetOnClickOnStickerAction({this, [this, id] { OnSendSticker(id); }});
        else
            slot.PointToShop();
    }
    noStickers->SetActive(offered.empty());
    extendButton->SetActive(offered.size() > kStickersInView);
}

void Popup_Sticker::OnSendSticker(const std::string& uniqueId) {
    if (!CloseWithAnswer()) return;
    sendSticker_(uniqueId);
    foundation::Raise(analytics::OnUseSticker(), this);
    foundation::Raise(analytics::OnSendSticker(), this);
    closeStickerPopup_();
    std::vector<std::string> order = foundation::Data<StickerInventory>();
    std::ranges::stable_partition(order, [&](auto& id) { return id == uniqueId; });
    foundation::ReplaceData<StickerInventory>(order);
}

void Popup_Sticker::OnExtendPopup() {
    constexpr double kGrowSeconds = 0.5, kHideSeconds = 0.3, kTallest = 1100;
    auto& layout = content->FindOrAdd<LayoutElement>();
    Tween::Number(layout, content->rect.Size().y, std::min(stickerContainer->rect.Size().y, kTallest), kGrowSeconds,
                  [&layout](double height) { layout.preferred.y = height; })
        .SetEase(Ease::OutCubic);
    Tween::Scale(*extendButton, {0, 0}, kHideSeconds);
}

}  // namespace hosted
