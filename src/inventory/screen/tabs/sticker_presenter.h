/*
 * Declares the sticker tab, which replaces the base's rendering on Activate with a pass spread
 * over frames, and deals with an ended loan by itself.
 */
#pragma once
#include "inventory/loans/loan_item_expiration_registrar.h"
#include "inventory/screen/tabs/ordered_presenter.h"

namespace inventory {

/// Renders a few stickers in each frame, and takes out those whose loan ends.
class StickerPresenter final : public OrderedPresenter<Sticker> {
public:
    StickerPresenter(StickerPageVornView& page, PlayerRepository& repository, AssetProvider& assets);
    void Activate() override;
    void Deactivate() override;

private:
    engine::Task<> SaveOrder() override;
    void StartRenderPass();
    engine::Task<> RenderPendingViews(engine::Lifetime&);
    void RenderGuarded(std::size_t index) override;
    static void ReportBroken(const StickerViewData& sticker, const std::string& reason);
    void UpdateStickerInventoryAfterExpiration(const LoanItemExpiredEvent<Sticker>& expired);
    void PromoteFirstUnpinnedSticker();

    // Bounds the render pass; ended before each new one, so that two don't fill the views
    // together.
    engine::Lifetime renderPass_{this};
};

}  // namespace inventory
