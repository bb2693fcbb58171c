#include "match/seats/report/in_game_report_view.h"

#include "engine/kernel/strings.h"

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

void InGameReportView::SetOptions(const std::vector<InGameReportOption>& reasons, const std::set<int>& used) {
    for (auto& reason : reasons) {
        auto& row = Templates::Build<InGameProfileOptionView>(*options);
        row.SetDisplayText(reason.Name);
        row.button->interactable = !used.contains(reason.Index);
        row.button->SetClick(this, [this, reason, &row] { SelectOption(reason, row); });
    }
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
}

void InGameReportView::SetSending(bool isSending) {
    isSending_ = isSending;
    sendText->SetKey(isSending ? "seat_menu.report.sending" : "seat_menu.report.send");
    UpdateSendButton();
}

std::string InGameReportView::Description() const { return std::string(Trimmed(description->Text())); }

}  // namespace match
