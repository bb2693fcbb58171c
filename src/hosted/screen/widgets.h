#pragma once
#include "engine/view/button.h"
#include "engine/view/pointer.h"
#include "hosted/screen/match_art.h"
#include "hosted/screen/timer.h"
#include "match/core/views/role_views.h"
#include "match/roles/cards/card_views.h"

// Small views of the match screen and its popups. Each has a template of its name.
namespace hosted {

/// One answer of the night dialogue. While `data` gives kNobody, its button is off.
struct DialogueCallbackModel {
    Done action;
    engine::Callback<PhaseAnswer()> data;
};

/// An answer button of the night dialogue.
class TextButtonPresenter final : public BasePresenter {
public:
    static const engine::TypeOf<TextButtonPresenter> type;
    /// A tap calls `disableAllButtons` with the answer's action.
    void Setup(const TextButtonModel& buttonModel, DialogueCallbackModel callback,
               engine::Callback<void(Done)> disableAllButtons);
    bool CanClickButton() const;
    /// Switches the button off; with true it comes back once it can be clicked.
    void SetCanselect(bool state);
    void OnFrame(double) override;

private:
    void OnClick();
    engine::Ref<engine::Panel> image;
    engine::Ref<engine::Label> textMeshPro;
    engine::Ref<engine::Button> button;
    DialogueCallbackModel callback_;
    engine::Callback<void(Done)> disableAllButtons_;
    bool canSelect_ = false;
    bool narratorConfirms_ = false;
};

/// A last-move card in a popup, 230 by 310.
class LastMovePresenter final : public match::TurningCardView {
public:
    static const engine::TypeOf<LastMovePresenter> type;
    /// Face down.
    void Setup(const LastMoveStruct& card, Answer<LastMove> setLastMove, bool canSelect);
    void SetButtonInteractable(bool state) { button->interactable = state; }
    LastMove GetLastMove() const { return lastMove_; }
    /// Grows to twice its size and turns over.
    void ShowCard(const LastMoveStruct& detail);

private:
    engine::Ref<engine::Button> button;
    LastMove lastMove_ = LastMove::Default;
};

/// The match's roles, and which of them a reported player has.
struct PublicRole {
    std::vector<RoleList> roles;
    int correctRoleIndex = -1;
    static PublicRole Of(std::vector<RoleList> roles, RoleList trueRole);
    RoleList GetTrueRole() const {
        return correctRoleIndex < 0 ? RoleList::Default : roles.at(std::size_t(correctRoleIndex));
    }
};

/// A role's medal and name on the plate of its side, 420 by 104. With an action it is a button.
class PublicRolePresenter : public BasePresenter {
public:
    static const engine::TypeOf<PublicRolePresenter> type;
    void Setup(RoleList selectedRole, Answer<RoleList> doneAction = {});

private:
    engine::Ref<engine::Label> buttonText;
    engine::Ref<engine::Image> image;
    engine::Ref<match::RoleMedalView> medal;
    engine::Ref<engine::Button> button;
};

/// One role of the die-hard's inquiry.
class RoleInquiryPresnter final : public BasePresenter {
public:
    static const engine::TypeOf<RoleInquiryPresnter> type;
    /// Unseen until Show.
    void Setup(RoleList role);
    /// Pops up after those with a lower index.
    void Show(int index);

private:
    engine::Ref<PublicRolePresenter> plate;
};

/// An icon that grows when it is chosen.
class NightStatePresenter final : public BasePresenter {
public:
    static const engine::TypeOf<NightStatePresenter> type;
    void Setup(const engine::Sprite& sprite, Done doneAction);

private:
    engine::Ref<engine::Image> image;
    engine::Ref<engine::Button> button;
};

/// A number on a picture.
class TextOnImagePresenter final : public BasePresenter {
public:
    static const engine::TypeOf<TextOnImagePresenter> type;
    void Setup(const engine::Sprite& sprite) { background->sprite = sprite; }
    void SetNumber(bool state, int number);

private:
    engine::Ref<engine::Image> background;
    engine::Ref<engine::Label> textMeshPro;
};

/// A figure that points at a seat with one of its bones.
class WarnPresenter final : public engine::Component {
public:
    static const engine::TypeOf<WarnPresenter> type;
    void SetTargetPosition(engine::Vec2 world) { skeletonAnimation->MoveBone(targetBoneName, world); }
    void PlayAnimation(const std::string& animationName, bool loop) { skeletonAnimation->Play(animationName, loop); }
    void OnStart() override;

private:
    engine::Ref<engine::SkeletonGraphic> skeletonAnimation;
    std::string targetBoneName;
};

/// Enlarges a background on screens that are wider than a phone's.
class MatchResultBackgroundFitter final : public BasePresenter {
public:
    static const engine::TypeOf<MatchResultBackgroundFitter> type;
    void OnEnable() override;
};

/// Lets a long name run through its mask now and then.
class PlayerNameAutoScroll final : public engine::Component {
public:
    static const engine::TypeOf<PlayerNameAutoScroll> type;
    void OnStart() override;

    engine::Ref<engine::Label> mainText;

private:
    engine::Task<> Scroll();
    double waitTime = 10;
    double Speed = 75;  // layout units a second
    double textPosBegin = 138;
    double boundaryTextEnd = -160;
};

/// A switch that has to be held down. It needs a graphic on its own node, to be touched.
class HoldButtonComponent final : public engine::Component, public engine::PressHandler {
public:
    static const engine::TypeOf<HoldButtonComponent> type;
    engine::Event<> OnHoldClick;
    bool IsEnabled() const { return isEnabled_; }
    void SetEnabled(bool isEnabled);

    void OnPress(engine::Touch&) override { isPressed_ = true; }
    void OnRelease(engine::Touch&) override;
    void OnFrame(double seconds) override;
    void OnDisable() override { ResetPress(); }

private:
    void ResetPress();
    engine::Ref<engine::Panel> buttonSprite;
    engine::Ref<engine::Image> fillSprite;  // its amount shows the progress
    engine::Ref<engine::Label> buttonText;
    std::string enabledSprite = "button.red";  // box styles
    std::string disabledSprite = "button.green";
    std::string enabledText;  // text keys
    std::string disabledText;
    double holdDuration = 1;
    bool isTextChangable = true;
    double hasHoldDuration_ = 0;
    bool isPressed_ = false;
    bool isEnabled_ = false;
};

}  // namespace hosted
