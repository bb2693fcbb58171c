#pragma once
#include "engine/kernel/node.h"
#include "foundation/services/service_locator.h"

namespace ui {

/// The strip at the top of the home scene: the player, coins and gems. Features reach it to let rewards fly into its
/// counters:
///
///     if (auto* hud = ServiceLocator::TryFind<ui::MetaHUDController>()) ...       // while the home scene stands
struct MetaHUDController : foundation::Service {
    /// Shows everything as it is now stored.
    virtual void UpdateHUDData() = 0;

    // The counters, by "coin" and "gem".
    virtual void IncreseCoinOrGemCount(int amount, const std::string& itemName, bool isAnimated) = 0;
    virtual int GetCoinOrGemCount(const std::string& itemName) const = 0;  // as shown
    /// Holds the counters as they are until as many calls with false have followed; call UpdateHUDData then.
    virtual void SetCurrencyRefreshSuspended(bool suspended) = 0;

    // In the world's space, for what flies there.
    virtual engine::Vec2 GetCoinOrGemPosition(const std::string& itemName) const = 0;
    virtual engine::Vec2 GetPlayerAvatarPosition() const = 0;
    // The parts that are lifted above the rewards' overlay while something flies into them.
    virtual engine::Node* CoinSection() const = 0;
    virtual engine::Node* GemSection() const = 0;
    virtual engine::Node* PlayerInfo() const = 0;

    virtual void SetNameThemeVisible(bool isNameThemeVisible) = 0;
    /// Opens the own profile.
    virtual void OnProfileClick(engine::Callback<void()> onComplete = {}) = 0;
};

}  // namespace ui
