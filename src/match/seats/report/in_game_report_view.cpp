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
     Field("noOptions", &InGameReportView::noOptions), Field("description", &InGameReportView::description),
     Field("send", &InGameReportView::send), Field("sendText", &InGameReportView::sendText)}};

void InGameReportView::SetOptions(const std::vector<InGameReportOption>& reasons, const std::set<int>& used,
                                  std::string draft) {
    const auto kept = foundation::DraftOf<InGameReportDraft>(draft);
    for (auto& reason : reasons) {
        auto& row = Templates::Build<InGameProfileOptionView>(*options);
        row.SetDisplayText(reason.Name);
        row.button->interactable = !used.contains(reason.Index);
        row.button->SetClick(this, [this, reason, &row] { SelectOption(reason, row); });
        if (row.button->interactable && std::ranges::count(kept.Reasons, reason.Index)) SelectOption(reason, row);
    }
    description->Set(kept.Description);
    description->changed.Add(this, [this](const std::string&) { KeepDraft(); });
    draft_ = std::move(draft);
    options->SetActive(!reasons.empty());
    noOptions->SetActive(reasons.empty());
    UpdateSendButton();
}

void InGameReportView::SelectOption(const InGameReportOption& reason, InGameProfileOptionView& row) {
    if (isSending_) return;
    const bool wasSelected = std::erase_if(selected_, [&](auto& other) { return other.Index == reason.Index; }) > 0;
    if (!wasSelected) selected_.push_back(reason);
    row.SetChecked(!wasSelected);
    UpdateSendButton();
    KeepDraft();
}

void InGameReportView::KeepDraft() const {
    if (draft_.empty()) return;
    InGameReportDraft draft{.Description = description->Text()};
    for (auto& reason : selected_)
        draft.Reasons.push_back(reason.Index);
    const bool isEmpty = draft.Reasons.empty() && draft.Description.empty();
    foundation::KeepDraft(draft_, isEmpty ? Json() : ToJson(draft));
}

void InGameReportView::SetSending(bool isSending) {
    isSending_ = isSending;
    sendText->SetKey(isSending ? "seat_menu.report.sending" : "seat_menu.report.send");
    UpdateSendButton();
}

std::string InGameReportView::Description() const { return std::string(Trimmed(description->Text())); }

}  // namespace match
