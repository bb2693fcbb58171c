#pragma once
#include "engine/view/double_tap.h"
#include "foundation/application/keep_current.h"
#include "ui/lists/list_view.h"
#include "ui/lists/paginator.h"
#include "ui/lists/pooled_list.h"

namespace ui {

/// One page of a list.
template <class Data> struct ListPage {
    std::vector<Data> items;
    std::string next;  // the key of the following page; empty on the last one
};

/// A page, or none when its request failed.
template <class Data> using PageResult = std::optional<ListPage<Data>>;

/// The page in a `net::Reply<net::Paged<T>>`. Its keys are page numbers.
template <class Reply> auto PageOf(Reply reply) -> PageResult<typename decltype(reply->Results)::value_type> {
    if (!reply) return std::nullopt;
    const std::optional<int> next = reply->NextPage();
    return {{std::move(reply->Results), next ? std::to_string(*next) : ""}};
}

/// The page number in a key that `PageOf` made.
inline int PageNumber(const std::string& key) { return key.empty() ? 1 : std::stoi(key); }

/// A recycling list that loads its items page by page, ahead of the player, and shows in its `ListView` when it is
/// loading, empty or has failed. What it shows stays current. src/ui/README.md has a whole example.
template <class Row, class Data> class PagedList final : public engine::Object {
public:
    /// Requests a page. The first page's key is empty.
    using Loader = engine::Callback<engine::Task<PageResult<Data>>(std::string key)>;

    PagedList(ListView& view, Loader loader, ListOptions<Row, Data> options)
        : view_(&view),
          loader_(std::move(loader)),
          rows_(engine::Make<PooledList<Row, Data>>(view.Content(), std::move(options))),
          paginator_(&view.scroll->GetNode().template FindOrAdd<Paginator>()) {
        AddDependent(*rows_);
        view.AddDependent(*this);
        rows_->SetFooter(*view.footer);
        view.retryClicked.Add(this, &PagedList::Retry);
        paginator_->gateSeconds = 0;
        paginator_->needsArming = false;
        paginator_->lookAhead = kLookAhead;
        paginator_->nextKey = {this, &PagedList::NextKey};
        paginator_->loadPage = {this, [this](std::string key) { return LoadNextPage(std::move(key), requests_); }};
        foundation::KeepCurrent(view, {this, &PagedList::RefreshLoaded});
    }

    /// Starts again with a spinner and the first page, as for another tab or search. Older responses are dropped.
    void Reload() {
        Show({});
        view_->ScrollToTop();
        Refresh();
    }

    /// Loads again what is shown, as many pages as the player has come to. The rows stay until all have arrived, and
    /// also if one fails; so does the place where the player reads.
    void Refresh() {
        StopRequests();
        view_->SetState(Items().empty() ? ListState::Loading : ListState::Rows);
        LoadFirstPage(requests_).Forget();
    }

    /// Shows items that are at hand, such as cached ones, in place of all pages.
    void Show(std::vector<Data> items) {
        StopRequests();
        loadedAt_.reset();
        next_.clear();
        rows_->Show(std::move(items));
        ShowRowsOrEmpty();
    }

    /// Changes the loaded items, as after the player removed one.
    template <class Change> void Edit(Change change) {
        std::vector<Data> items = Items();
        change(items);
        const bool hasShrunk = items.size() < Items().size();
        Replace(std::move(items));
        // A running request doesn't know of the change, and the next page would skip what has moved up.
        if (loadingFirstPage_ || (hasShrunk && !next_.empty())) return Refresh();
        if (view_->State() == ListState::Rows || view_->State() == ListState::Empty) ShowRowsOrEmpty();
        paginator_->Execute();
    }

    const std::vector<Data>& Items() const { return rows_->Items(); }
    PooledList<Row, Data>& Rows() const { return *rows_; }

private:
    static constexpr double kLookAhead = 600;

    static double Now() { return engine::Loop::Get().real.now; }

    void StopRequests() {
        requests_.End();
        paginator_->Reset();
        loadingFirstPage_ = false;
    }

    void ShowRowsOrEmpty() { view_->SetState(Items().empty() && next_.empty() ? ListState::Empty : ListState::Rows); }

    std::optional<std::string> NextKey() const {
        if (next_.empty() || loadingFirstPage_ || view_->State() != ListState::Rows) return std::nullopt;
        return next_;
    }

    void Retry() {
        if (view_->State() == ListState::Failed) return Reload();
        if (view_->State() != ListState::FailedMore) return;
        view_->SetState(ListState::Rows);
        paginator_->Execute();
    }

    engine::Task<bool> RefreshLoaded() {
        const bool isAtRest = view_->State() == ListState::Rows || view_->State() == ListState::Empty;
        const bool isOld = loadedAt_ && Now() > *loadedAt_ + foundation::CurrentQuestion::kFreshSeconds;
        if (isOld && isAtRest && !loadingFirstPage_) {
            StopRequests();
            LoadFirstPage(requests_).Forget();  // an empty list stays on the screen, too, until something comes
        }
        co_return true;
    }

    engine::Task<PageResult<Data>> Request(std::string key, engine::Lifetime& requests) {
        try {
            constexpr int kMostEmptyPages = 10;  // such as those with nothing that this build knows
            PageResult<Data> page;
            for (int pages = 0; pages < kMostEmptyPages; ++pages) {
                auto response = loader_(std::move(key));
                response.StopWith(requests);
                page = co_await response;
                if (!page || !page->items.empty() || page->next.empty()) co_return page;
                key = page->next;
            }
            page->next.clear();
            co_return page;
        } catch (...) {
            engine::LogException("loading a page");
        }
        co_return std::nullopt;
    }

    engine::Task<> LoadFirstPage(engine::Lifetime& requests) {
        loadingFirstPage_ = true;
        PageResult<Data> page = co_await Request("", requests);
        while (page && !page->next.empty() && page->items.size() < Items().size()) {
            PageResult<Data> more = co_await Request(page->next, requests);
            if (more) more->items.insert(more->items.begin(), page->items.begin(), page->items.end());
            page = std::move(more);
        }
        loadingFirstPage_ = false;
        if (!page) {
            if (view_->State() == ListState::Loading) view_->SetState(ListState::Failed);
            co_return;
        }
        loadedAt_ = Now();
        next_ = page->next;
        Replace(std::move(page->items));
        ShowRowsOrEmpty();
        CheckEdgeSoon(requests).Forget();
    }

    /// Another item may now stand where the player is about to tap.
    void Replace(std::vector<Data> items) {
        if (!Items().empty() && items.size() != Items().size()) engine::NoteJump(view_->Content());
        rows_->Show(std::move(items));
    }

    engine::Task<bool> LoadNextPage(std::string key, engine::Lifetime& requests) {
        view_->SetState(ListState::LoadingMore);
        PageResult<Data> page = co_await Request(std::move(key), requests);
        if (!page) {
            view_->SetState(ListState::FailedMore);
            co_return false;
        }
        next_ = page->next;
        rows_->Append(std::move(page->items));
        ShowRowsOrEmpty();
        CheckEdgeSoon(requests).Forget();
        co_return true;
    }

    /// A page that doesn't fill the view is followed by the next one without scrolling.
    engine::Task<> CheckEdgeSoon(engine::Lifetime&) {
        co_await engine::NextFrame();
        co_await engine::Until({this, [this] { return paginator_->Enabled(); }});
        paginator_->Execute();
    }

    engine::Ref<ListView> view_;
    Loader loader_;
    engine::Own<PooledList<Row, Data>> rows_;
    engine::Ref<Paginator> paginator_;
    engine::Lifetime requests_{this};
    std::string next_;
    std::optional<double> loadedAt_;  // the first page; not what Show was given
    bool loadingFirstPage_ = false;
};

template <class Row, class Data>
engine::Own<PagedList<Row, Data>> MakePagedList(ListView& view, typename PagedList<Row, Data>::Loader loader,
                                                ListOptions<Row, Data> options) {
    return engine::Make<PagedList<Row, Data>>(view, std::move(loader), std::move(options));
}

}  // namespace ui
