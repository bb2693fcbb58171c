#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/core/views/seat_views.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/transport/contract/flow.h"

namespace match {

/// Whoever shows what an inquiry has brought: the roles of those who are out.
struct InquiryResults {
    virtual ~InquiryResults() = default;
    virtual void PresentInquiry(const LastInquiryData& data) = 0;        // writes it down
    virtual void PresentInquiryButton(const LastInquiryData& data) = 0;  // which opens it, from now on
    virtual void ShowInquiryPopup(const LastInquiryData& data) = 0;
};

/// What the report is made of. A player's number is the id and one.
enum class NightEventsTextKey {
    PlayerKilledSingle,
    PlayerKilledMultiple,
    NobodyKilled,
    InactivityKilledSingle,
    InactivityKilledMultiple,
    PlayerNumberSingle,
    PlayerNumbersMultiple,
    PlayerNumberSeparator,
    NightSummaryHeader,
    PsychiatristMutedPlayer,
    PsychiatristMutedNobody,
    DieHardRequestedInquiry,
    DieHardDidNotRequestInquiry
};

/// In the morning the city reads what happened at night, and sees who has to be silent.
class AnnounceNightEventsPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<NightActionResultResponse>& night);
    void Present(const RejoinResponseModel<NightActionResultResponse>& night);
    std::string BuildNightAnnouncement(const NightActionResultResponse& night) const;

private:
    std::string BuildNumbers(const std::vector<int>& players) const;
    void KeepInquiry(const LastInquiryData& data);
    void MarkMutedPlayer(const NightActionResultResponse& night);
    static constexpr std::chrono::seconds kTimeToRead{7};
    Needs<GameModel> model_;
    Needs<InquiryResults> inquiry_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
    Needs<PhaseAnnouncerViewManager> announcer_;
};

}  // namespace match
