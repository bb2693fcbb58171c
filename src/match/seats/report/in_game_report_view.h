#pragma once
#include "engine/view/button.h"
#include "engine/view/text_input.h"
#include "match/core/views/popup_view.h"
#include "match/roles/popups/player_portrait.h"
#include "match/seats/report/in_game_report_options_getter_request_service.h"

namespace match {

/// One reason, with its check mark.
class InGameProfileOptionView final : public VornView {
public:
    static const engine::TypeOf<InGameProfileOptionView> type;
    void SetDisplayText(const std::string& name) { text->SetText(name); }
    void SetChecked(bool isChecked) { checkMark->SetActive(isChecked); }
    engine::Ref<engine::Button> button;

private:
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Node> checkMark;
};

/// What was ticked and typed in a form that closed before it was sent.
struct InGameReportDraft {
    std::vector<int> Reasons;  // their indices
    std::string Description;
    FIELDS(kSnakeCase, Reasons, Description)
};

/// The form of a report: reasons to tick and a description. It can be sent while a reason is ticked.
class InGameReportView final : public PopupView {
public:
    static const engine::TypeOf<InGameReportView> type;
    void SetPlayer(int logicalId) { portrait->SetPlayer(logicalId); }
    /// What the player chooses and types is kept as that draft.
    void SetDraft(std::string name);
    /// Ends the wait for the reasons. Those whose index is in `used` are greyed out.
    void SetOptions(const std::vector<InGameReportOption>& reasons, const std::set<int>& used);
    void SetSubmitAction(engine::Callback<void()> action) { send->SetClick(this, std::move(action)); }
    /// Locks the form while its report is in flight.
    void SetSending(bool isSending);

    /// In the order in which they were ticked.
    std::vector<InGameReportOption> SelectedOptions() const;
    std::string Description() const;

private:
    void SelectOption(const InGameReportOption& reason, InGameProfileOptionView& row);
    void KeepDraft() const;
    void UpdateSendButton() { send->interactable = !SelectedOptions().empty() && !isSending_; }

    engine::Ref<PlayerPortraitView> portrait;
    engine::Ref<engine::Node> options, noOptions, loading;
    engine::Ref<engine::TextInput> description;
    engine::Ref<engine::Button> send;
    engine::Ref<engine::Label> sendText;
    std::vector<InGameReportOption> reasons_;  // that can be chosen
    InGameReportDraft draft_;
    std::string draftName_;
    bool isSending_ = false;
};

}  // namespace match
