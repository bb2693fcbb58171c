/*
 * Shows the reasons and the description of a report and keeps both as a draft while the player
 * edits them. The ticks live in the draft as indices, and SelectedOptions matches them against the
 * reasons that can be chosen. The send button follows from that match and from the sending state,
 * so each change to either has to end in UpdateSendButton.
 */
#include "match/seats/report/in_game_report_view.h"

#include "engine/kernel/strings.h"
#include "foundation/data/drafts.h"

using namespace engine;

namespace match {

const TypeOf<InGameProfileOptionView> InGameProfileOptionView::type{
    "Vorn.InGameProfileOptionView",
    {Base<VornView>(), Field("button", &InGameProfileOptionView::button), Field("text", &InGameProfileOptionView::text),
     Field("checkMark", &InGameProfileOptionView::checkMark)}};
const TypeOf<InGameReportView> InGameReportView::type{
    "Vorn.InGameReportView",
    {Base<PopupView>(), Field("portrait", &InGameReportView::portrait), Field("options", &InGameReportView::options),
     Field("noOptions", &InGameReportView::noOptions), Field("loading", &InGameReportView::loading),
     Field("description", &InGameReportView::description), Field("send", &InGameReportView::send),
     Field("sendText", &InGameReportView::sendText)}};

void InGameReportView::SetDraft(std::string name) {
    draftName_ = std::move(name);
    draft_ = foundation::DraftOf<InGameReportDraft>(draftName_);
    // The stored text is put in before the listener is added, so restoring a draft doesn't write
    // it back.
    description->Set(draft_.Description);
    description->changed.Add(this, [this](const std::string& text) {
        draft_.Description = text;
        KeepDraft();
    });
}

// Used reasons get a row but stay out of reasons_. With a draft of 3 and 5 and 3 already used, 5
// is ticked and 3 is greyed out; index 3 stays in the draft, yet SelectedOptions leaves it out.
void InGameReportView::SetOptions(const std::vector<InGameReportOption>& reasons, const std::set<int>& used) {
    for (auto& reason : reasons) {
        auto& row = Templates::Build<InGameProfileOptionView>(*options);
        row.SetDisplayText(reason.Name);
        row.button->interactable = !used.contains(reason.Index);
        row.button->SetClick(this, [this, reason, &row] { SelectOption(reason, row); });
        if (!row.button->interactable) continue;
        row.SetChecked(std::ranges::count(draft_.Reasons, reason.Index) > 0);
        reasons_.push_back(reason);
    }
    loading->SetActive(false);
    options->SetActive(!reasons.empty());
    noOptions->SetActive(reasons.empty());
    UpdateSendButton();
}

void InGameReportView::SelectOption(const InGameReportOption& reason, InGameProfileOptionView& row) {
    if (isSending_) return;
    // Erasing tells whether the reason was ticked, which makes this a toggle. Ticking again puts
    // it last: from 2, 5 two taps on 2 lead to 5, 2.
    const bool wasSelected = std::erase(draft_.Reasons, reason.Index) > 0;
    if (!wasSelected) draft_.Reasons.push_back(reason.Index);
    row.SetChecked(!wasSelected);
    UpdateSendButton();
    KeepDraft();
}

std::vector<InGameReportOption> InGameReportView::SelectedOptions() const {
    std::vector<InGameReportOption> selected;
    for (int index : draft_.Reasons)
        if (auto found = std::ranges::find(reasons_, index, &InGameReportOption::Index); found != reasons_.end())
            selected.push_back(*found);
    return selected;
}

// With no ticks and no text an empty Json is handed over instead of a draft with empty fields.
void InGameReportView::KeepDraft() const {
    const bool isEmpty = draft_.Reasons.empty() && draft_.Description.empty();
    foundation::KeepDraft(draftName_, isEmpty ? Json() : ToJson(draft_));
}

void InGameReportView::SetSending(bool isSending) {
    isSending_ = isSending;
    sendText->SetKey(isSending ? "seat_menu.report.sending" : "seat_menu.report.send");
    UpdateSendButton();
}

// Trimmed only on the way out; the draft keeps the spaces as typed.
std::string InGameReportView::Description() const { return std::string(Trimmed(description->Text())); }

}  // namespace match
