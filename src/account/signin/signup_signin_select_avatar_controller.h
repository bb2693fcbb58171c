#pragma once
#include "account/signin/single_avatar_controller.h"
#include "engine/view/toggle.h"

namespace account {

/// A grid of avatars with a tab for women's and one for men's: those that the player owns, then those to be had in the
/// shop.
class SignupSignInSelectAvatarController final : public engine::Component {
public:
    static const engine::TypeOf<SignupSignInSelectAvatarController> type;
    /// Called with each pick, and whether the player owns it.
    using Picked = engine::Callback<void(std::string, bool)>;
    /// Builds the grid anew. `canChangeAvatar` is asked before a pick counts.
    SignupSignInSelectAvatarController& Setup(Picked picked, engine::Callback<bool()> canChangeAvatar);
    /// Marks the one that is chosen so far, on its tab.
    void ShowChosen(const std::string& avatarId);
    void SetConfirmButtonActive(bool active) { confirmButton->interactable = active; }

    void OnCreate() override;

private:
    void AddTiles(const std::vector<std::string>& ids, bool owned);
    void OnAvatarClick(const std::string& avatarId);
    void Mark(const std::string& avatarId);
    std::vector<SingleAvatarController*> Tiles() const;

    engine::Ref<engine::Button> confirmButton;  // its owner's
    engine::Ref<engine::Toggle> womenTab, menTab;
    engine::Ref<engine::Node> womenAvatarParent, menAvatarParent, womenAvatarContent, menAvatarContent;
    Picked onThisAvatarSelectCallback_;
    engine::Callback<bool()> canChangeAvatar_;
};

}  // namespace account
