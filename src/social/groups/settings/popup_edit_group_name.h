#pragma once
#include "engine/view/text_input.h"
#include "social/groups/group_views.h"
#include "ui/popups/answers.h"

namespace social::groups {

struct EditGroupNameDto {
    std::string EditedName;  // empty when the popup was just closed
};

/// Answers with the new name, which the settings send.
class Popup_EditGroupName final : public GroupPopup, public ui::Answers<EditGroupNameDto> {
public:
    static const engine::TypeOf<Popup_EditGroupName> type;

    Popup_EditGroupName& Setup(int coinCost);

private:
    void GroupBtn_EditNameService();

    engine::Ref<engine::TextInput> inputField;
    engine::Ref<engine::Label> costText;
    int coinCost_ = 0;
};

}  // namespace social::groups
