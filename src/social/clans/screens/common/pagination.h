#pragma once
#include "social/clans/data/propagators.h"
#include "ui/lists/paged_list.h"

namespace social::clans {

/// Asks a setuper for a page, which arrives through its propagator. Pages count from 1.
using PageLoader = engine::Callback<void(int pageNumber)>;

/// Joins a paged list to a setuper and its propagator. The list decides which page is due, and shows the spinner, the
/// empty state and the retry button. The presenter passes what its propagator brings to `Receive`.
template <class Row, class Item> class PaginationLoadingController final : public engine::Object {
public:
    PaginationLoadingController(ui::ListView& view, PageLoader pageLoader, ui::ListOptions<Row, Item> options)
        : pageLoader_(std::move(pageLoader)),
          list_(
              ui::MakePagedList<Row, Item>(view, {this, &PaginationLoadingController::LoadPage}, std::move(options))) {}

    /// Empties the list and begins with the first page.
    void ResetPageNumber() { list_->Reload(); }
    /// The same, but the rows stay until the page has arrived.
    void Refresh() { list_->Refresh(); }
    bool IsWaiting() const { return pending_.has_value(); }
    /// A page that this list doesn't wait for is ignored.
    void Receive(const LoadedPage<Item>& page) {
        if (auto pending = std::exchange(pending_, std::nullopt)) pending->Set(page);
    }
    template <class Predicate> void RemoveIf(Predicate matches) {
        list_->Edit([&](std::vector<Item>& items) { std::erase_if(items, matches); });
    }

private:
    engine::Task<ui::PageResult<Item>> LoadPage(std::string key) {
        auto response = pending_.emplace().Result();
        pageLoader_(ui::PageNumber(key));
        const LoadedPage<Item> page = co_await response;
        if (!page) co_return std::nullopt;
        co_return ui::ListPage<Item>{page->data, page->nextPageNumber ? std::to_string(*page->nextPageNumber) : ""};
    }

    PageLoader pageLoader_;
    std::optional<engine::Completion<LoadedPage<Item>>> pending_;
    engine::Own<ui::PagedList<Row, Item>> list_;
};

}  // namespace social::clans
