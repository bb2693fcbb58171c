#pragma once
#include "social/clans/screens/common/clan_controls.h"
#include "social/clans/screens/common/pagination.h"

namespace social::clans {

class ClanReleasedTagRowItemPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ClanReleasedTagRowItemPresenter> type;
    void Setup(const ClanTagData& tag);

private:
    void Buy();
    std::string tagName_;
};

/// The tab of the tags that other clans have given up.
class ClanSearchTagPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ClanSearchTagPresenter> type;
    void OnCreate() override;
    /// Shows all released tags from their first page.
    void Setup();

private:
    using Pages = PaginationLoadingController<ClanReleasedTagRowItemPresenter, ClanTagData>;
    void SearchTag(const std::string& searchQuery);
    void Search(const std::string& searchQuery);
    void PropagateData(const LoadedPage<ClanTagData>& page);
    void OnClickInfo();

    engine::Ref<SearchPresentation> tagSearchPresentation;
    engine::Ref<ui::ListView> list;
    engine::Own<Pages> pages_;
    std::string searchQuery_;
    bool isNewSearch_ = false;  // its answer is told; the list asks again by itself
};

}  // namespace social::clans
