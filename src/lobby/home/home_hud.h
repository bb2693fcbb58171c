#pragma once
#include "account/progress/xp_progression_presenter.h"
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "foundation/services/event_manager.h"
#include "ui/home/home_board.h"
#include "ui/navigation/meta_hud_controller.h"

namespace lobby {

/// The player, coins and gems at the top of the home scene, with the buttons that are always at hand.
class HomeHud final : public engine::Component, public ui::MetaHUDController, public foundation::EventListener {
public:
    static const engine::TypeOf<HomeHud> type;
    void UpdateHUDData() override;
    void IncreseCoinOrGemCount(int amount, const std::string& itemName, bool isAnimated) override;
    int GetCoinOrGemCount(const std::string& itemName) const override;
    void SetCurrencyRefreshSuspended(bool suspended) override;
    engine::Vec2 GetCoinOrGemPosition(const std::string& itemName) const override;
    engine::Vec2 GetPlayerAvatarPosition() const override;
    engine::Node* CoinSection() const override { return coinImage->GetNode().Parent(); }
    engine::Node* GemSection() const override { return gemImage->GetNode().Parent(); }
    engine::Node* PlayerInfo() const override { return playerAvatar->GetNode().Parent(); }
    void SetNameThemeVisible(bool isNameThemeVisible) override;
    void OnProfileClick(engine::Callback<void()> onComplete = {}) override;

    // Buttons.
    void OnProfileClickForUi() { OnProfileClick(); }
    void OnCoinsClicked();
    void OnGemsClicked();
    void OnTrophyItemClicked();
    void OnHamburgerMenuButtonPressed();
    void OnInboxPressed() { board->Press(ui::HamburgerMenuItems::INBOX); }
    void OnSettingsPressed() { board->Press(ui::HamburgerMenuItems::SETTINGS); }

    void OnCreate() override;
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    /// A number that runs to where it is going.
    struct Counter {
        engine::Ref<engine::Label> text;
        engine::Ref<engine::Image> icon;
        int target = -1;  // nothing shown yet
        double shown = 0;
        engine::Tween run;
    };
    enum class Motion { Run, None };
    void Count(Counter& counter, int to, Motion motion = Motion::Run);
    Counter* Find(const std::string& itemName);
    void ShowButtons();
    void ShowXp();

    engine::Ref<engine::Image> playerAvatar, coinImage, gemImage;
    engine::Ref<engine::Label> playerNameText, coinCountText, gemCountText, winCountText;
    engine::Ref<engine::Node> hamburgerMenu, inboxButton, settingsButton;
    engine::Ref<account::XpPresentation> xp;
    engine::Own<account::XpProgressionPresenter> xpProgression_;
    engine::Ref<ui::HomeBoard> board;
    Counter coins_, gems_;
    int suspendCurrencyRefreshCount = 0;
    double clickedAt_ = -1;
};

}  // namespace lobby
