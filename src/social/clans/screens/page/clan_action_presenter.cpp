/*
 * Shows a clan's history as a paged list of sentences with icons. The list's loader asks a
 * setupper for a page by its number, and pages come back through a propagator to PropagateData,
 * which turns actions into lines and hands them to the paging controller.
 */
#include "social/clans/screens/page/clan_action_presenter.h"

#include "engine/kernel/log.h"
#include "social/clans/data/setupers.h"

using namespace engine;

namespace social::clans {

const TypeOf<ClanActionPresentation> ClanActionPresentation::type{
    "Features.Clan.ClanActionPresentation",
    {Field("actionText", &ClanActionPresentation::actionText), Field("icon", &ClanActionPresentation::icon)}};

void ClanActionPresentation::Setup(const ClanActionMessageDTO& line) {
    actionText->SetText(line.message);
    icon->sprite = Sprite::Named(line.icon);
}

const TypeOf<ClanActionPresenter> ClanActionPresenter::type{"Features.Clan.ClanActionPresenter",
                                                            {Field("list", &ClanActionPresenter::list)}};

void ClanActionPresenter::OnCreate() {
    const auto load = [](int pageNumber) { Setuper<ClanActionsHistoryDataSetupper>().Setup(pageNumber); };
    const auto bind = [](ClanActionPresentation& row, const ClanActionMessageDTO& line, int, Lifetime&) {
        row.Setup(line);
    };
    pages_ = Make<Pages>(*list, PageLoader(load), Options{"Clan_History_Line", bind});
    Propagator<ClanActionsHistoryDataPropagator>().Register(this, &ClanActionPresenter::PropagateData);
}

void ClanActionPresenter::Setup(int clanId) {
    // The exchange stores the new id and returns the old one. From 7 to 7 the lines are refreshed;
    // from 7 to 9 the paging starts over, as the old lines belong to another clan.
    if (std::exchange(clanId_, clanId) == clanId)
        pages_->Refresh();
    else
        pages_->ResetPageNumber();
}

void ClanActionPresenter::PropagateData(const LoadedPage<ClanAction>& page) {
    // Passed on rather than dropped, so the controller gets an answer to its request even without
    // a page.
    if (!page) return pages_->Receive(std::nullopt);
    PaginatedData<ClanActionMessageDTO> lines{.nextPageNumber = page->nextPageNumber};
    for (const ClanAction& action : page->data) {
        // The try stands inside the loop so that an action without a sentence costs just its own
        // line: 20 actions with one unknown kind give 19 lines.
        try {
            lines.data.push_back(ClanActionMessageStrategyFactory::GetStrategy(action).CreateMessage(action));
        } catch (const std::exception& error) {
            errorLog(error.what());
        }
    }
    pages_->Receive(lines);
}

}  // namespace social::clans
