#pragma once
#include "match/roles/popups/gameplay_popup_view.h"

namespace match {

enum class GameplayPopupTextKey { GuessPlayerRole };

/// A role's figure, and its name on a plate in the colour of its side.
class GuessRoleButtonView final : public VornView {
public:
    static const engine::TypeOf<GuessRoleButtonView> type;
    void SetRole(RoleType role);
    engine::Ref<engine::Button> button;

private:
    engine::Ref<engine::Image> icon, backgroundImage;
    engine::Ref<engine::Label> text;
};

/// Has a player name a role, with a button for each. It doesn't show its time.
class GuessRolePopupView final : public PopupView {
public:
    static const engine::TypeOf<GuessRolePopupView> type;
    void SetMessage(const std::string& text) { message->SetText(text); }
    void OnFrame(double) override;

private:
    friend struct GuessRolePopupBuilder;
    void AddRole(RoleType role, engine::Callback<void(RoleType)> guessed);
    engine::Ref<engine::Label> title, message;
    engine::Ref<engine::Image> picture;
    engine::Ref<PlayerPortraitView> portrait;
    engine::Ref<engine::Node> buttonsSection;
    DecisionWindow window_;
    engine::Callback<void()> timedOut_;
};

struct GuessRolePopupBuilder {
    int Player = 0;  // whose role it is; GameModel::kNobody shows no portrait
    std::vector<RoleType> Roles;
    engine::Callback<void(RoleType)> Guessed;
    DecisionWindow Window;     // at its end the popup closes without a guess; one that is over already never ends it
    std::string Message = {};  // in place of the question for the player's role
    std::string Title = {}, Picture = {};  // a text and the name of a picture, in place of the sixth sense's
    engine::Callback<void()> TimedOut = {};

    GuessRolePopupView& Open() const;
};

}  // namespace match
