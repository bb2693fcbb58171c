#include "match/flow/phases/night_report.h"

#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/texts/localized_text_provider.h"
#include "match/core/texts/player_names.h"
#include "match/roles/popups/gameplay_popup_view.h"
#include "match/seats/widgets/seat_marks.h"

using Key = match::NightEventsTextKey;

namespace match {

void AnnounceNightEventsPresenter::Present(const GeneralResponseModel<NightActionResultResponse>& night) {
    const NightActionResultResponse& r = night.response;
    const DateTime now = GameplayUtility::GetDateTimeUtc();
    GameplayPopupBuilder report{.Popup = GameplayPopupIdentifier::NightReportPopup,
                                .StartTime = now,
                                .EndTime = now + kTimeToRead,
                                .Message = BuildNightAnnouncement(r),
                                .CarriesResult = true};
    if (r.HasDieHardRequestedInquiry) {
        report.Popup = GameplayPopupIdentifier::NightReportPopupWithInquiry;
        report.ButtonsActions = {{this, [this, data = r.LastInquiryData] { inquiry_->ShowInquiryPopup(data); }}};
    }
    auto& popup = report.Open();
    if (r.HasDieHardRequestedInquiry) popup.Closing.Add(this, [this, data = r.LastInquiryData] { KeepInquiry(data); });
    const engine::Completion<> read;  // the banners of those who are out wait for it
    popup.Closing.Add(&popup, [read] { read.Set(); });
    announcer_->QueueResult({this, [closed = read.Result()] { return closed; }}).Forget();
    cleaner_->RegisterViewToGetClean<NightReportState>(popup);
    MarkMutedPlayer(r);
}

void AnnounceNightEventsPresenter::Present(const RejoinResponseModel<NightActionResultResponse>& night) {
    const LastInquiryData& last = night.response.LastInquiryData;  // may be of an earlier night
    if (night.response.HasDieHardRequestedInquiry || !last.RevealedRoles.empty()) KeepInquiry(last);
    MarkMutedPlayer(night.response);
}

/// It can be opened later.
void AnnounceNightEventsPresenter::KeepInquiry(const LastInquiryData& data) {
    inquiry_->PresentInquiry(data);
    inquiry_->PresentInquiryButton(data);
}

void AnnounceNightEventsPresenter::MarkMutedPlayer(const NightActionResultResponse& night) {
    const int muted = night.PsychiatristMutedPlayer;
    auto among = [&](const std::vector<int>& players) { return std::ranges::find(players, muted) != players.end(); };
    if (!model_->Players.contains(muted) || among(night.PlayersEliminatedByNightActions) ||
        among(night.PlayersEliminatedByInactivity))
        return;
    auto& mark = seats_->GetOrCreateView<PlayerSilenceView>(muted);
    mark.Show();
    cleaner_->RegisterViewToGetClean<PlayerSilenceState>(mark);
}

std::string AnnounceNightEventsPresenter::BuildNightAnnouncement(const NightActionResultResponse& night) const {
    std::vector<std::string> lines{GetText(Key::NightSummaryHeader)};
    auto addPlayers = [&](const std::vector<int>& players, Key one, Key several) {
        if (!players.empty()) lines.push_back(GetText(players.size() == 1 ? one : several, {BuildNumbers(players)}));
    };
    addPlayers(night.PlayersEliminatedByNightActions, Key::PlayerKilledSingle, Key::PlayerKilledMultiple);
    if (night.PlayersEliminatedByNightActions.empty()) lines.push_back(GetText(Key::NobodyKilled));
    const bool muted = night.PsychiatristMutedPlayer != GameModel::kNobody;
    lines.push_back(muted
                        ? GetText(Key::PsychiatristMutedPlayer, {NumberAndName(*model_, night.PsychiatristMutedPlayer)})
                        : GetText(Key::PsychiatristMutedNobody));
    lines.push_back(
        GetText(night.HasDieHardRequestedInquiry ? Key::DieHardRequestedInquiry : Key::DieHardDidNotRequestInquiry));
    addPlayers(night.PlayersEliminatedByInactivity, Key::InactivityKilledSingle, Key::InactivityKilledMultiple);

    std::string text;
    for (auto& line : lines)
        text += (text.empty() ? "" : "\n\n") + line;
    return text;
}

std::string AnnounceNightEventsPresenter::BuildNumbers(const std::vector<int>& players) const {
    std::string numbers;
    for (int player : players)
        numbers += (numbers.empty() ? "" : GetText(Key::PlayerNumberSeparator)) + NumberAndName(*model_, player);
    return GetText(players.size() == 1 ? Key::PlayerNumberSingle : Key::PlayerNumbersMultiple, {numbers});
}

}  // namespace match
