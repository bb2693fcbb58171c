#include "match/seats/reactions/sticker_panel.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<StickerPanelButtonView> StickerPanelButtonView::type{
    "Vorn.StickerPanelButtonView", {Base<VornView>(), Field("viewButton", &StickerPanelButtonView::viewButton)}};
const TypeOf<StickerSlotView> StickerSlotView::type{
    "Vorn.StickerSlotView",
    {Base<VornView>(), Field("stickerButton", &StickerSlotView::stickerButton),
     Field("sticker", &StickerSlotView::sticker), Field("loanIcon", &StickerSlotView::loanIcon),
     Field("brokenIcon", &StickerSlotView::brokenIcon)}};
const TypeOf<StickerPanelView> StickerPanelView::type{
    "Vorn.StickerPanelView",
    {Base<VornView>(), Field("content", &StickerPanelView::content),
     Field("stickerSlotsContainer", &StickerPanelView::stickerSlotsContainer),
     Field("noStickers", &StickerPanelView::noStickers), Field("scrim", &StickerPanelView::scrim),
     Field("contentScrollRect", &StickerPanelView::contentScrollRect), Operation("Close", &StickerPanelView::Hide)}};

void StickerSlotView::SetSticker(const std::string& stickerId) {
    sticker->SetSticker(stickerId, {this, [this] { SetBroken(true); }}, {this, [this] { SetBroken(false); }});
}

void StickerSlotView::SetBroken(bool broken) {
    if (brokenIcon->ActiveSelf() == broken) return;
    brokenIcon->SetActive(broken);
    stickerButton->interactable = !broken;
}

void StickerPanelView::AddSticker(const std::string& stickerId, bool onLoan, Callback<void()> send) {
    noStickers->SetActive(false);
    auto& slot = Templates::Build<StickerSlotView>(*stickerSlotsContainer);
    slot.GetNode().name = "Sticker_" + stickerId;
    if (onLoan) slot.ShowLoanIcon();
    slot.SetSticker(stickerId);
    slot.SetOnClickOnStickerAction({this, [this, send] {
                                        send();
                                        Hide();
                                    }});
}

void StickerPanelView::Show() {
    GetNode().SetActive(true);
    if (Tween::Moves(*content)) return;
    constexpr double kSeconds = 0.22;
    scrim->render_alpha = 0;
    content->rect.scale = {0.85, 0.85};
    Tween::FadeRender(*scrim, 1, kSeconds);
    Tween::Scale(*content, {1, 1}, kSeconds).SetEase(Ease::OutBack);
}

void StickerPanelView::Cull() {
    const Area seen = contentScrollRect->GetNode().rect.WorldBounds();
    for (auto* slot : stickerSlotsContainer->FindAll<StickerSlotView>())
        slot->SetVisible(seen.Overlaps(slot->GetNode().rect.WorldBounds()));
}

}  // namespace match
