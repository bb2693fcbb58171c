/*
 * Keeps a view for each entry, under the same index in views_ and entries_. BuildAndMapViews makes
 * the views, Activate renders them before the page is shown, and Swap exchanges two entries,
 * renders both places again and raises Changed, which leads to a save.
 */
#pragma once
#include "inventory/screen/tabs/items_presenter.h"

namespace inventory {

/// A tab with one view for each item. A swap leaves the views where they are and exchanges what they show.
template <class T> class SwappingPresenter : public ItemsPresenter<T> {
public:
    using Base = ItemsPresenter<T>;
    using Base::Base;

    void Activate() override {
        for (std::size_t i = 0; i < views_.size(); ++i)
            RenderGuarded(i);
        this->page_->Show();
    }

protected:
    using Base::entries_;
    using View = ItemView<typename Base::ViewData>;

    // Order and IsPinned must be settled before this, because each view is made as a pin or an
    // item here and stays so. Nothing is rendered yet.
    void BuildAndMapViews() {
        auto& page = *this->page_;
        page.ClearAll();
        page.Swapped({this, &SwappingPresenter::Swap});
        views_.clear();
        for (auto& entry : entries_)
            views_.push_back(entry.data.IsPinned ? static_cast<View*>(&page.CreatePin()) : &page.CreateItem());
    }

    void Render(std::size_t index) {
        // Set at each render, as a swap may have moved the entry.
        entries_[index].data.ViewIndex = int(index);
        views_[index]->Render(entries_[index].data);
    }

    // Catches the error so that one bad item doesn't keep the others from being rendered.
    virtual void RenderGuarded(std::size_t index) {
        try {
            Render(index);
        } catch (const std::exception& error) {
            const std::string item = std::is_same_v<T, Coupon> ? "coupon" : "decorative item";
            engine::errorLog("Failed to render " + item + " '" + entries_[index].item.Slug + "': " + error.what());
        }
    }

    std::vector<engine::Ref<View>> views_;  // one for each entry

private:
    // With A pinned at 0 and E unpinned at 4, the swap leaves E pinned at 0 and A unpinned at 4.
    // Equal or outlying indices change nothing and raise no event.
    void Swap(int indexA, int indexB) {
        if (indexA == indexB || std::min(indexA, indexB) < 0 || std::max(indexA, indexB) >= int(views_.size())) return;
        const auto a = std::size_t(indexA), b = std::size_t(indexB);
        std::swap(entries_[a], entries_[b]);
        std::swap(entries_[a].data.IsPinned, entries_[b].data.IsPinned);  // that belongs to the place
        RenderGuarded(a);
        RenderGuarded(b);
        this->Changed.Raise();
    }
};

}  // namespace inventory
