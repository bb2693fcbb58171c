#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "inventory/screen/views/item_countdown_view.h"

namespace account {

/// An avatar in a grid or a list; a tap tells which one. One that the player doesn't own is grey.
class SingleAvatarController final : public engine::Component {
public:
    static const engine::TypeOf<SingleAvatarController> type;
    using Tapped = engine::Callback<void(std::string)>;
    void Setup(const std::string& id, Tapped tapped, bool isSelectable);
    /// Shows how long the player still has it.
    void SetupExpiration(const inventory::ItemExpiry& expiry, const inventory::TimerVisual& timer = {});
    void EnableAvatar() { ShowChosen(true); }  // as the chosen one, which can't be tapped again
    void DisableAvatar() { ShowChosen(false); }
    void SetInteractable(bool interactable) { button->interactable = interactable; }
    bool IsSelectable() const { return isSelectable_; }
    const std::string& Id() const { return avatarId_; }
    /// For rows that are taken from a pool again.
    void ResetForReuse();

    void OnCreate() override;

private:
    void ShowChosen(bool isChosen);
    engine::Ref<engine::Image> avatarImage;
    engine::Ref<engine::Node> chosen;  // the mark on it
    engine::Ref<engine::Button> button;
    engine::Ref<inventory::ItemCountdownView> countdown;
    std::string avatarId_;
    Tapped tapped_;
    bool isSelectable_ = false;
};

}  // namespace account
