/*
 * Builds and animates the panel from which a player picks a sticker. Each sticker gets a slot from
 * a template: an owned one runs the caller's send action and closes the panel, while one not owned
 * is tinted and answers a tap with a bubble. Show and Hide drive one motion bound to the panel,
 * and each kills the other's before it starts. Hiding leaves the slots in place, so they are there
 * when the panel is shown again. Scrolling switches the moving stickers by whether they are in
 * sight.
 */
#include "match/seats/reactions/sticker_panel.h"

#include "engine/motion/tween.h"
#include "foundation/screens/back_key.h"

using namespace engine;

namespace match {

const TypeOf<StickerPanelButtonView> StickerPanelButtonView::type{
    "Vorn.StickerPanelButtonView", {Base<VornView>(), Field("viewButton", &StickerPanelButtonView::viewButton)}};
const TypeOf<StickerSlotView> StickerSlotView::type{
    "Vorn.StickerSlotView",
    {Base<VornView>(), Field("stickerButton", &StickerSlotView::stickerButton),
     Field("sticker", &StickerSlotView::sticker), Field("loanIcon", &StickerSlotView::loanIcon),
     Field("brokenIcon", &StickerSlotView::brokenIcon),
     Field("bubbleNonInventoryStickerMessage", &StickerSlotView::bubbleNonInventoryStickerMessage),
     Field("nonInventoryStickerColorOverlay", &StickerSlotView::nonInventoryStickerColorOverlay)}};
const TypeOf<StickerPanelView> StickerPanelView::type{
    "Vorn.StickerPanelView",
    {Base<VornView>(), Field("content", &StickerPanelView::content),
     Field("stickerSlotsContainer", &StickerPanelView::stickerSlotsContainer),
     Field("noStickers", &StickerPanelView::noStickers), Field("group", &StickerPanelView::group),
     Field("contentScrollRect", &StickerPanelView::contentScrollRect), Operation("Close", &StickerPanelView::Hide)}};

constexpr double kStickerPanelSeconds = 0.22, kStickerBubbleSeconds = 0.3, kStickerBubbleStay = 2;
constexpr Vec2 kStickerPanelStartScale{0.85, 0.85};

// The caller gets a task, and the button stays disabled until the wait is over.
Task<> StickerPanelButtonView::Rest(double seconds) {
    viewButton->interactable = false;
    co_await Seconds(seconds);
    viewButton->interactable = true;
}

// Both outcomes lead to SetBroken, because a sticker that failed may still appear after a retry
// and then has to lose its warning and take taps again.
void StickerSlotView::SetSticker(const std::string& stickerId) {
    sticker->SetSticker(stickerId, {this, [this] { SetBroken(true); }}, {this, [this] { SetBroken(false); }});
}

void StickerSlotView::SetBroken(bool broken) {
    // The icon itself holds the state. While it already agrees, the button is left as it was.
    if (brokenIcon->ActiveSelf() == broken) return;
    brokenIcon->SetActive(broken);
    stickerButton->interactable = !broken;
}

// Called after the slot has its sticker, since it colours the graphics that it finds below the
// picture at that moment. The click action set here shows the bubble and sends nothing.
void StickerSlotView::PointToShop() {
    for (auto* graphic : sticker->GetNode().FindAll<Graphic>())
        graphic->color = nonInventoryStickerColorOverlay;
    SetOnClickOnStickerAction({this, [this] { ShowNonInventoryBubbleInDuration(kStickerBubbleStay); }});
}

// Shown in full, the bubble takes 0.3 s to grow, stays for 2 s and shrinks in 0.3 s, 2.6 s in all.
// A second tap in that time kills this motion and shrinks the bubble from its present size.
void StickerSlotView::ShowNonInventoryBubbleInDuration(double seconds) {
    Node& bubble = *bubbleNonInventoryStickerMessage;
    Tween::Kill(bubble);
    Sequence motion(bubble);
    wasBubbleShown_ = !wasBubbleShown_;
    if (wasBubbleShown_)
        motion.Append(Tween::Scale(bubble, {1, 1}, kStickerBubbleSeconds).SetEase(Ease::OutBack)).AppendWait(seconds);
    // Both turns end here: for a showing call it follows the wait, for a hiding one it is the
    // whole motion.
    motion.Append(Tween::Scale(bubble, {0, 0}, kStickerBubbleSeconds).SetEase(Ease::InBack)).SetRealTime();
}

void StickerPanelView::OnCreate() {
    contentScrollRect->changed.Add(this, [this](Vec2) { Cull(); });
    foundation::CloseOnBack(this, [this] {
        // A panel that is fading out is still active but no longer blocks touches. It counts as
        // closed, so the back key doesn't start Hide again.
        const bool isOpen = GetNode().Active() && group->blocks_touches;
        if (isOpen) Hide();
        return isOpen;
    });
}

// Shared by both kinds of sticker. The first slot also removes the notice that there are none.
StickerSlotView& StickerPanelView::AddSlot(const std::string& stickerId) {
    noStickers->SetActive(false);
    auto& slot = Templates::Build<StickerSlotView>(*stickerSlotsContainer);
    slot.GetNode().name = "Sticker_" + stickerId;
    slot.SetSticker(stickerId);
    return slot;
}

void StickerPanelView::AddSticker(const std::string& stickerId, bool onLoan, Callback<void()> send) {
    auto& slot = AddSlot(stickerId);
    if (onLoan) slot.ShowLoanIcon();
    // The lambda keeps its own copy of `send`, as the tap comes long after this call has returned.
    slot.SetOnClickOnStickerAction({this, [this, send] {
                                        send();
                                        Hide();
                                    }});
}

void StickerPanelView::AddNonInventorySticker(const std::string& stickerId) { AddSlot(stickerId).PointToShop(); }

void StickerPanelView::Show() {
    // Only a panel that was off starts from transparent and 0.85 of its size. One caught while
    // fading out, say at an alpha of 0.4, goes on from there without a jump.
    if (!GetNode().ActiveSelf()) {
        group->alpha = 0;
        content->rect.scale = kStickerPanelStartScale;
    }
    GetNode().SetActive(true);
    group->blocks_touches = true;
    // Also drops the call at the end of a running Hide, which would otherwise switch the panel off
    // after it was shown again.
    Tween::Kill(*this);
    Sequence(*this)
        .Append(Tween::Fade(*group, 1, kStickerPanelSeconds))
        .Join(Tween::Scale(*content, {1, 1}, kStickerPanelSeconds).SetEase(Ease::OutBack));
}

/// While it fades it takes no taps, so a double tap sends one sticker.
void StickerPanelView::Hide() {
    group->blocks_touches = false;
    Tween::Kill(*this);
    // The node goes off only after the fade, and Show takes that as the sign to begin from the
    // start values.
    Sequence(*this)
        .Append(Tween::Fade(*group, 0, kStickerPanelSeconds))
        .Join(Tween::Scale(*content, kStickerPanelStartScale, kStickerPanelSeconds).SetEase(Ease::InBack))
        .Call(this, [this] { GetNode().SetActive(false); });
}

// Compares world bounds, so a slot that is partly in sight counts as visible. The slots stay
// active and keep their places in the list; only their pictures are told.
void StickerPanelView::Cull() {
    const Area seen = contentScrollRect->GetNode().rect.WorldBounds();
    for (auto* slot : stickerSlotsContainer->FindAll<StickerSlotView>())
        slot->SetVisible(seen.Overlaps(slot->GetNode().rect.WorldBounds()));
}

}  // namespace match
