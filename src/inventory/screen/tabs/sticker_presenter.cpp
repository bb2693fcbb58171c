/*
 * Shows the sticker page at once and fills it over several frames, pins first. A render pass skips
 * the views already rendered, so after Deactivate has ended one, the next goes on where it
 * stopped. When a loan ends, the sticker is taken out, the views are rebuilt and a new pass
 * begins. A sticker that can't be shown is marked broken in its view and logged once.
 */
#include "inventory/screen/tabs/sticker_presenter.h"

#include <set>

#include "engine/kernel/frame_budget.h"
#include "foundation/services/state_service.h"

using namespace engine;

namespace inventory {

// Kept outside the presenter, so a new page doesn't report the same slug again.
struct ReportedBrokenStickers final : foundation::StateService<ReportedBrokenStickers> {
    std::set<std::string> slugs;
};

StickerPresenter::StickerPresenter(StickerPageVornView& page, PlayerRepository& repository, AssetProvider& assets)
    : OrderedPresenter(page, repository, assets) {
    foundation::Listen<LoanItemExpiredEvent<Sticker>>(this, &StickerPresenter::UpdateStickerInventoryAfterExpiration);
}

void StickerPresenter::Activate() {
    page_->Show();
    StartRenderPass();
}

void StickerPresenter::Deactivate() {
    renderPass_.End();
    page_->Hide();
}

Task<> StickerPresenter::SaveOrder() {
    // The places behind the pins share one number. With a limit of 3, five stickers get 1, 2, 3,
    // 4, 4.
    const int unpinned = config_.PinItemLimit + 1;
    PriorityByWalletItemId priorities;
    for (int place = 0; auto& entry : entries_)
        priorities[entry.item.Id] = std::min(++place, unpinned);
    co_await repository_->SortSectionItems<Sticker>(priorities);
}

void StickerPresenter::StartRenderPass() {
    renderPass_.End();
    RenderPendingViews(renderPass_).Forget();
}

Task<> StickerPresenter::RenderPendingViews(Lifetime&) {
    constexpr double kRenderMillisecondsPerFrame = 4;
    engine::FrameBudget budget(kRenderMillisecondsPerFrame);
    for (bool pinned : {true, false}) {
        for (std::size_t i = 0; i < views_.size(); ++i) {
            if (entries_[i].data.IsPinned != pinned || views_[i]->Model()) continue;
            // The index holds across the wait: a swap keeps the number of entries, and an ended
            // loan starts a new pass.
            if (budget.IsSpent()) {
                co_await NextFrame();
                if (!page_) co_return;  // the screen was destroyed meanwhile
                budget.Restart();
            }
            RenderGuarded(i);
        }
    }
}

void StickerPresenter::RenderGuarded(std::size_t index) {
    auto& view = dynamic_cast<Breakable&>(*views_[index]);
    try {
        Render(index);
    } catch (const std::exception& error) {
        view.ShowBroken(error.what());
    }
    // Checked with or without an exception, since a view may also call itself broken.
    if (view.IsBroken()) ReportBroken(entries_[index].data, view.BrokenReason());
}

void StickerPresenter::ReportBroken(const StickerViewData& sticker, const std::string& reason) {
    if (!ReportedBrokenStickers::Get().slugs.insert(sticker.Slug).second) return;
    auto* asset = std::get_if<assets::BaseAsset>(&sticker.Art.Visual);
    errorLog("Broken sticker in inventory: identifier '" + sticker.Slug + "', asset '" +
             (asset ? asset->AssetId : "<missing asset>") + "'. " + reason);
}

// With pins A, B and then C, D, the end of B leaves A and C pinned and D behind them. The new
// order differs from savedOrder_, so the next save sends it. While the page still loads, entries_
// is empty and the event does nothing.
void StickerPresenter::UpdateStickerInventoryAfterExpiration(const LoanItemExpiredEvent<Sticker>& expired) {
    if (!page_) return;  // the panel has ended, and this only saves
    const auto found = std::ranges::find(entries_, expired.item.Slug, [](auto& entry) { return entry.item.Slug; });
    if (found == entries_.end()) return;
    const bool wasPinned = found->data.IsPinned;
    entries_.erase(found);
    if (wasPinned) PromoteFirstUnpinnedSticker();
    BuildAndMapViews();
    StartRenderPass();
}

void StickerPresenter::PromoteFirstUnpinnedSticker() {
    const auto first = std::ranges::find(entries_, false, [](auto& entry) { return entry.data.IsPinned; });
    if (first != entries_.end()) first->data.IsPinned = true;
}

}  // namespace inventory
