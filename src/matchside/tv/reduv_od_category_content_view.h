#pragma once
#include "matchside/tv/reduv_od_match_row_view.h"
#include "matchside/tv/reduv_od_providers.h"

namespace matchside {

/// The list of one tab. Its rows play in when they first come near the viewport.
class ReduvOdCategoryContentView final : public engine::Component {
public:
    static const engine::TypeOf<ReduvOdCategoryContentView> type;
    using TabState = ReduvOdListSnapshot::TabState;

    engine::Event<std::string> watchClicked;  // with the match's id

    void Setup(const ReduvOdCategory& category);
    /// Shows or hides the page. Showing it loads its first page, unless that is loaded or on its way.
    void SetActive(bool active);

    /// None while there are no matches.
    std::optional<TabState> SaveState() const;
    /// Takes the place of the first page's request. Call it before the page is shown.
    void RestoreState(TabState state);
    double GetScrollY() const;
    void RestoreScroll(double scrollY);

private:
    engine::Task<ui::PageResult<ReduvOdMatch>> LoadPage(std::string key);
    void BindRow(ReduvOdMatchRowView& row, const ReduvOdMatch& match, int index, engine::Lifetime& use);
    engine::Task<> HoldScroll(double scrollY);
    engine::Task<> RevealNextFrame();
    void RevealVisible();
    bool IsInView(const engine::Node& row) const;

    engine::Ref<ui::ListView> list;

    ReduvOdCategory category_;
    engine::Own<ui::PagedList<ReduvOdMatchRowView, ReduvOdMatch>> rows_;
    std::optional<TabState> restored_;
    std::string nextPage_;
    std::set<std::string> expanded_, revealed_;  // match ids
    std::set<std::string> listed_;               // by the first page and those that followed it
    bool requested_ = false;
};

}  // namespace matchside
