#pragma once
#include "engine/view/text_input.h"
#include "hosted/popups/match_popup.h"
#include "hosted/screen/widgets.h"

namespace hosted {

/// Reports a player. Who says that the player gave a role away has to name that role.
class Popup_Report final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_Report> type;

    void Setup(matchside::ReportedPlayer player, PublicRole roleData);
    void SendButton();
    /// For developers: opens or closes the development console.
    void ActiveLog();

    engine::Event<> reported;

private:
    void CheckClaimedRole(RoleList claimed);
    /// The form stays open when the server doesn't take the report.
    engine::Task<> DecisionToSend(matchside::ReportDataModel report);

    engine::Ref<match::PlayerPortraitView> portrait;
    engine::Ref<engine::Node> reportReasonsParent, noOptions;
    engine::Ref<engine::TextInput> inputText;
    PublicRole roleData_;
    std::vector<int> aprrovedReasons_;
    std::optional<bool> namedTrueRole_;  // there is one try
    bool isSending_ = false;
};

}  // namespace hosted
