#include "hosted/popups/report_reasons_presneter.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "ui/popups/popup_message.h"

namespace hosted {

using namespace engine;

const TypeOf<ReportReasonsPresneter> ReportReasonsPresneter::type{"Features.Hosted.ReportReasonsPresneter",
                                                                  {Field("view", &ReportReasonsPresneter::view)}};

ReportReasonsPresneter& ReportReasonsPresneter::Create(const matchside::ReportReasonDataModel& reason, Node& parent,
                                                       OnTicked onTicked) {
    auto& row = Templates::Build<ReportReasonsPresneter>(parent);
    row.GetNode().name = "Reason_" + std::to_string(reason.id);
    row.id_ = reason.id;
    row.onTicked_ = std::move(onTicked);
    row.view->SetDisplayText(reason.title);
    row.view->button->interactable = reason.canSelect;
    row.view->button->SetClick(&row, &ReportReasonsPresneter::OnSelectCheckBox);
    return row;
}

void ReportReasonsPresneter::OnSelectCheckBox() {
    reasonIsSelected_ = !reasonIsSelected_;
    view->SetChecked(reasonIsSelected_);
    onTicked_(id_, reasonIsSelected_);
}

ReportReasonsPresneter::OnTicked TickInto(Object& owner, std::vector<int>& ids) {
    return {&owner, [&ids](int id, bool isSelected) {
                std::erase(ids, id);
                if (isSelected) ids.push_back(id);
            }};
}

void ShowReportMessage(const std::string& name) {
    ui::Popup_Message::Show({.Content = Texts::Get("hosted_popups.ReportStaticStrings." + name)});
}

}  // namespace hosted
