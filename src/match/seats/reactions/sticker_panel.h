#pragma once
#include "engine/view/button.h"
#include "engine/view/scroll_view.h"
#include "match/core/views/match_screen.h"
#include "match/seats/reactions/sticker_picture.h"

namespace match {

/// Opens the player's stickers while another speaks.
class StickerPanelButtonView final : public VornView {
public:
    static const engine::TypeOf<StickerPanelButtonView> type;
    static constexpr auto place = &MatchScreen::footer;
    void SetOnClickAction(engine::Callback<void()> action) { viewButton->SetClick(this, std::move(action)); }
    void ShowView() { GetNode().SetActive(true); }
    void HideView() { GetNode().SetActive(false); }
    engine::Task<> Rest(double seconds);

private:
    engine::Ref<engine::Button> viewButton;
};

/// One sticker to send. One that can't be drawn shows a warning instead, and takes no taps.
class StickerSlotView final : public VornView {
public:
    static const engine::TypeOf<StickerSlotView> type;
    void SetSticker(const std::string& stickerId);
    void SetOnClickOnStickerAction(engine::Callback<void()> action) {
        stickerButton->SetClick(this, std::move(action));
    }
    void ShowLoanIcon() { loanIcon->SetActive(true); }
    void SetVisible(bool visible) { sticker->SetVisible(visible); }
    /// For a sticker that the player doesn't own: it is grey, and a tap tells where to get it.
    void PointToShop();
    /// Calls take turns in showing and hiding the bubble.
    void ShowNonInventoryBubbleInDuration(double seconds);
    void OnEnable() override { bubbleNonInventoryStickerMessage->rect.scale = {0, 0}; }

private:
    void SetBroken(bool broken);
    engine::Ref<engine::Button> stickerButton;
    engine::Ref<StickerPicture> sticker;
    engine::Ref<engine::Node> loanIcon, brokenIcon, bubbleNonInventoryStickerMessage;
    engine::Color nonInventoryStickerColorOverlay;
    bool wasBubbleShown_ = false;
};

/// The player's stickers. Other than the popups of the match it is made once, and only hidden in between.
class StickerPanelView final : public VornView {
public:
    static const engine::TypeOf<StickerPanelView> type;  // its operation: Close
    static constexpr auto place = &MatchScreen::popups;
    /// A tap sends one and closes the panel.
    void AddSticker(const std::string& stickerId, bool onLoan, engine::Callback<void()> send);
    /// A tap only says that the player doesn't own it.
    void AddNonInventorySticker(const std::string& stickerId);
    void Show();
    void Hide();
    void OnCreate() override;

private:
    StickerSlotView& AddSlot(const std::string& stickerId);
    void Cull();
    engine::Ref<engine::Node> content, stickerSlotsContainer, noStickers;
    engine::Ref<engine::ScrollView> contentScrollRect;
    engine::Ref<engine::CanvasGroup> group;
};

}  // namespace match
