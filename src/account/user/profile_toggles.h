#pragma once
#include "account/user/user_presenters.h"
#include "engine/kernel/task.h"
#include "engine/view/canvas.h"
#include "engine/view/toggle.h"

/// The two switches of the player's own profile; Profile_Switches.json has both. A switch goes back when the server
/// refuses the change.
namespace account {

/// Shows or hides the golden name. Only a player who has one sees the switch.
class ProfileGoldenNameTogglePresenter final : public engine::Component {
public:
    static const engine::TypeOf<ProfileGoldenNameTogglePresenter> type;
    void Setup(engine::Callback<void(bool)> onVisibilityChanged = {});

    void OnCreate() override;

private:
    engine::Task<> OnToggleChanged(bool isNameThemeVisible);
    void ShowNameTheme(bool isVisible);

    engine::Ref<engine::Toggle> goldenNameToggleButton;
    engine::Callback<void(bool)> onVisibilityChanged_;
};

class ProfileTagPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ProfileTagPresenter> type;
    void SetupProfileTag(const UserTag& tag) { userTagPresenter->Present({.id = -1, .tag = tag}); }

private:
    engine::Ref<UserTagPresenter> userTagPresenter;
};

/// Shows or hides the clan tag from other players. A hidden one is drawn faded.
class ProfileTagToggleButtonPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ProfileTagToggleButtonPresenter> type;
    void SetupProfileTagToggleButton(bool isTagHidden);

    void OnCreate() override;

private:
    engine::Task<> OnToggleChanged(bool isTagShown);

    engine::Ref<engine::Toggle> tagHiddenToggleButton;
    engine::Ref<engine::CanvasGroup> tagGroup;
};

/// Shows the tag and its switch once the clans have told that the player has a tag.
class ProfileHiddingTagPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ProfileHiddingTagPresenter> type;
    void Setup();

private:
    void PropagateData(std::optional<UserTag> tag);

    engine::Ref<ProfileTagPresenter> profileTagPresenter;
    engine::Ref<ProfileTagToggleButtonPresenter> profileTagToggleButtonPresenter;
    engine::Ref<engine::Node> userTagPresenterSection;  // holds the switch too
    bool isRegistered_ = false;
};

}  // namespace account
