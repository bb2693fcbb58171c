#pragma once
#include "account/signin/linking/reward_dto.h"
#include "engine/view/text_input.h"
#include "ui/popups/base_popup.h"
#include "ui/texts/localized_text.h"

namespace account {

/// What a popup of the linking and switching flows says. Only linking has a reward.
struct EntryPrompt {
    std::string title;
    std::string message;
    std::optional<RewardDto> reward = {};
};

/// A popup with one field and a button. It checks what is typed and hands it on; the flow that opened it closes it.
class AccountEntryPopup : public ui::BasePopup {
public:
    static const engine::TypeOf<AccountEntryPopup> type;
    using Entered = engine::Callback<void(std::string)>;
    void Setup(const EntryPrompt& prompt, Entered onEntered);
    void OnConfirm();
    void ClearInput() { inputField->Set(""); }

    void OnCreate() override;

protected:
    virtual bool IsValid(const std::string& text) const = 0;
    virtual ui::LocalizedText Error() const = 0;

private:
    engine::Ref<engine::Label> titleText, messageText, errorText, rewardText;
    engine::Ref<engine::Image> rewardIcon;
    engine::Ref<engine::Node> rewardContainer;
    engine::Ref<engine::TextInput> inputField;
    Entered onEntered_;
};

/// What the player typed, trimmed and with Latin digits.
std::string EnteredText(const engine::TextInput& input);

}  // namespace account
