#pragma once
#include "lobby/join/match_join_flow_handler_service.h"
#include "lobby/join/waiting_table.h"
#include "ui/navigation/single_page_controller.h"

namespace lobby {

/// The page on which a player waits for a match that another player's device hosts. The relay doesn't tell who has
/// come, so the seats fill by chance up to a limit, and the rest when the match is there.
class MatchJoinFlowPage : public ui::SinglePageController {
public:
    static const engine::TypeOf<MatchJoinFlowPage> type;
    engine::Task<> PrepareState() override;
    engine::Task<> OnBeforeStateChange() override;
    void OnBackButtonPressed() override;  // also the page's own button
    void OnCreate() override;

protected:
    /// The service that runs the search.
    virtual MatchJoinFlowHandlerService& Service() const {
        return foundation::ServiceLocator::Find<MatchJoinFlowHandlerService>();
    }

private:
    void OnMatchFindSuccessfully();
    void OnMatchFindFail(const std::string& source);
    void CancelTheFlowBecauseMatchmakingTookTooLong();
    void EndSearch();
    void GiveUp();
    void Cancel();
    engine::Task<> FillSeatsByChance();
    engine::Task<> Enter();
    engine::Task<> FillSeats();
    engine::Ref<WaitingTable> table;
    engine::Lifetime visit_{this};
    bool isSearching_ = false;  // no match is found yet
};

}  // namespace lobby
