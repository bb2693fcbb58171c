/*
 * Drives the list of one live-match tab: paging, the entrance of rows, and the state that survives
 * a visit to a match. Setup has to come first, as it builds rows_; RestoreState may follow, and
 * SetActive then starts the load. LoadPage serves either the saved matches or the server's, while
 * three sets of match ids remember which are listed, expanded and already revealed.
 */
#include "matchside/tv/reduv_od_category_content_view.h"

#include <ranges>

using namespace engine;

namespace matchside {

/// Some have ended since, as while the player has watched one of them.
static bool IsOld(const std::vector<ReduvOdMatch>& matches) {
    constexpr std::chrono::seconds kFresh(5);
    // The first match stands for the whole list. An empty list is never old, so it causes no
    // refresh.
    return !matches.empty() && foundation::Utility::GetDateTimeUtc() - matches.front().ListedAt > kFresh;
}

const TypeOf<ReduvOdCategoryContentView> ReduvOdCategoryContentView::type{
    "Features.ReduvOd.ReduvOdCategoryContentView", {Field("list", &ReduvOdCategoryContentView::list)}};

void ReduvOdCategoryContentView::Setup(const ReduvOdCategory& category) {
    category_ = category;
    list->SetEmptyTitle(category.IsVip ? "tv.empty.vip" : "tv.empty.normal");
    list->scroll->changed.Add(this, [this](Vec2) { RevealVisible(); });
    rows_ = ui::MakePagedList<ReduvOdMatchRowView, ReduvOdMatch>(
        *list, {this, &ReduvOdCategoryContentView::LoadPage},
        {.rowTemplate = "ReduvOdMatchRowView",
         .bind = {this, &ReduvOdCategoryContentView::BindRow},
         .snapshot =
             [](const ReduvOdMatch& match) {
                 // A new spectator count or VIP state alters this text; the passing of minutes
                 // doesn't, as the row's clock text follows that itself.
                 return fmt::format("{} {} {}", match.MatchGuid, match.SpectatorCount, match.IsVip);
             },
         .virtualize = false});
}

void ReduvOdCategoryContentView::SetActive(bool active) {
    GetNode().SetActive(active);
    if (!active) return;
    // Worked out before Reload, because LoadPage takes the saved state out of restored_.
    const bool isOld = restored_ && IsOld(restored_->Matches);
    if (!std::exchange(requested_, true) || list->State() == ui::ListState::Failed) rows_->Reload();
    // The saved rows come first, without a request, and are then brought up to date.
    if (isOld) rows_->Refresh();
}

Task<ui::PageResult<ReduvOdMatch>> ReduvOdCategoryContentView::LoadPage(std::string key) {
    // The exchange uses the saved state up, so the next load goes to the server.
    if (auto saved = std::exchange(restored_, std::nullopt)) {
        nextPage_ = saved->NextPage;
        for (auto& match : saved->Matches)
            listed_.insert(match.MatchGuid);
        co_return ReduvOdMatchesPage{std::move(saved->Matches), nextPage_};
    }
    // Noted before the key is moved into the request.
    const bool isFirst = key.empty();
    auto page = co_await MetaServerReduvOdMatchesProvider::GetMatches(category_, std::move(key));
    if (!page) co_return page;
    nextPage_ = page->next;
    // A first page starts a new listing. Clearing after the failure check keeps the old ids when
    // the request fails.
    if (isFirst) listed_.clear();
    // New matches move the older ones on to the next page.
    std::erase_if(page->items, [this](const ReduvOdMatch& match) { return !listed_.insert(match.MatchGuid).second; });
    co_return page;
}

void ReduvOdCategoryContentView::BindRow(ReduvOdMatchRowView& row, const ReduvOdMatch& match, int, Lifetime& use) {
    const std::string id = match.MatchGuid;
    row.Configure(match);
    row.watchClicked.Add(&use, [this, id] { watchClicked.Raise(id); });
    row.othersToggled.Add(&use, [this, id](bool expanded) {
        if (expanded)
            expanded_.insert(id);
        else
            expanded_.erase(id);
    });
    if (expanded_.contains(id)) row.RestoreOthersExpanded();
    // A row that has played in once stays visible when it is bound again, so it skips the hiding
    // below.
    if (revealed_.contains(id)) return;
    row.PrepareHidden();
    RevealNextFrame().Forget();
}

/// The new rows have their places by then.
Task<> ReduvOdCategoryContentView::RevealNextFrame() {
    co_await NextFrame();
    RevealVisible();
}

/// From the lowest row upwards.
void ReduvOdCategoryContentView::RevealVisible() {
    constexpr double kDelayPerRow = 0.12;
    const auto rows = rows_->Rows().BuiltRowsTopToBottom();
    int started = 0;
    for (ReduvOdMatchRowView* row : rows | std::views::reverse) {
        // Hidden rows out of view are left alone, and a later scroll brings them back here.
        if (!row->IsHidden() || !IsInView(row->GetNode())) continue;
        revealed_.insert(row->MatchGuid());
        // Only rows that start now are counted, so the third of them waits 0.24 seconds wherever
        // it stands in the list.
        row->PlayIn(kDelayPerRow * started++);
    }
}

bool ReduvOdCategoryContentView::IsInView(const Node& row) const {
    constexpr double kRevealMargin = 60;
    const double contentTop = list->Content().rect.Local().Top();
    // The row's distance below the top of the viewport: its place within the content less the
    // scrolled part.
    const double top = contentTop - (row.rect.ToParent() * Vec2{0, row.rect.Local().Top()}).y - GetScrollY();
    const double viewHeight = list->scroll->GetNode().rect.Size().y;
    // In a view 800 high, a row 100 high counts from a top of -160 to one of 860.
    return top <= viewHeight + kRevealMargin && top + row.rect.Size().y >= -kRevealMargin;
}

std::optional<ReduvOdCategoryContentView::TabState> ReduvOdCategoryContentView::SaveState() const {
    // Saved matches that haven't been shown yet are handed back, so leaving early doesn't lose
    // them.
    if (rows_->Items().empty()) return restored_;
    return TabState{rows_->Items(), nextPage_, expanded_};
}

void ReduvOdCategoryContentView::RestoreState(TabState state) {
    expanded_ = state.ExpandedMatchIds;
    // Matches seen before the visit appear at once, without playing in again.
    for (auto& match : state.Matches)
        revealed_.insert(match.MatchGuid);
    restored_ = std::move(state);
}

double ReduvOdCategoryContentView::GetScrollY() const { return list->Content().rect.position.y; }

void ReduvOdCategoryContentView::RestoreScroll(double scrollY) { HoldScroll(scrollY).Forget(); }

/// For some frames, while the layout settles.
Task<> ReduvOdCategoryContentView::HoldScroll(double scrollY) {
    constexpr int kFrames = 7;
    for (int frame = 0; frame < kFrames; ++frame) {
        co_await NextFrame();
        // Stops leftover motion, which would carry the content away from the position set next.
        list->scroll->Stop();
        list->Content().rect.position.y = scrollY;
    }
}

}  // namespace matchside
