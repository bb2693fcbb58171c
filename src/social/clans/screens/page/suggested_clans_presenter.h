#pragma once
#include "social/clans/screens/common/clan_controls.h"
#include "social/clans/screens/common/pagination.h"

namespace social::clans {

/// A clan in a list. A tap opens its details.
class ClanRowItemPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ClanRowItemPresenter> type;
    void Setup(const ClanData& clan);

private:
    void OpenDetails();
    int clanId_ = 0;
};

/// The one list in which suggestions and search results take turns.
class SearchAndSuggestedSectionPaginationController final : public engine::Component {
public:
    static const engine::TypeOf<SearchAndSuggestedSectionPaginationController> type;
    PageLoader suggestedPresenter, searchPresenter;

    /// Begins the list anew, with search results or with suggestions.
    void SetSearchedState(bool isSearched);
    bool IsSearched() const { return isSearched_; }
    PaginationLoadingController<ClanRowItemPresenter, ClanData>& Pages();

private:
    engine::Ref<ui::ListView> list;
    engine::Ref<engine::Label> heading;
    engine::Own<PaginationLoadingController<ClanRowItemPresenter, ClanData>> pages_;
    bool isSearched_ = false;
};

class ClanSearchPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ClanSearchPresenter> type;
    void OnCreate() override;
    /// Empties the field.
    void Setup();

private:
    void SearchClan(const std::string& searchQuery);
    void RestoreSuggestedClans();
    void PropagateData(const LoadedPage<ClanData>& page);

    engine::Ref<SearchPresentation> searchPresentation;
    engine::Ref<SearchAndSuggestedSectionPaginationController> pagination;
    std::string searchQuery_;
    bool isNewSearch_ = false;  // its answer is told; the list asks again by itself
};

/// Template `Clan_Finder`: on the page of a player without a clan, and in the manage-clan popup.
class SuggestedClansPresenter final : public engine::Component {
public:
    static const engine::TypeOf<SuggestedClansPresenter> type;
    void OnCreate() override;
    /// Ends a search, and shows the suggestions from their first page.
    void Setup();
    /// Loads the suggestions again without disturbing a search.
    void Refresh();

private:
    engine::Ref<ClanSearchPresenter> search;
    engine::Ref<SearchAndSuggestedSectionPaginationController> pagination;
};

}  // namespace social::clans
