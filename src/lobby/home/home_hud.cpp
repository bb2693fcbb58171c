#include "lobby/home/home_hud.h"

#include "account/progress/signup_reward_flow.h"
#include "account/user/user_model_container.h"
#include "assets/avatars/avatar_image.h"
#include "engine/app/app.h"
#include "engine/kernel/utf8.h"
#include "engine/kernel/world.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/data/data_manager.h"
#include "foundation/diagnostics/probes.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/util/log.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "lobby/home/hamburger_menu.h"
#include "ui/navigation/navigation_events.h"
#include "ui/util/number_text.h"
#include "ui/util/player_golden_name.h"

using namespace engine;
using foundation::ServiceLocator;

namespace lobby {

using Item = ui::HamburgerMenuItems;

const TypeOf<HomeHud> HomeHud::type{
    "Features.HUD.HomeHud",
    {Field("playerAvatar", &HomeHud::playerAvatar), Field("playerNameText", &HomeHud::playerNameText),
     Field("coinImage", &HomeHud::coinImage), Field("gemImage", &HomeHud::gemImage),
     Field("coinCountText", &HomeHud::coinCountText), Field("gemCountText", &HomeHud::gemCountText),
     Field("winCountText", &HomeHud::winCountText), Operation("OnTrophyItemClicked", &HomeHud::OnTrophyItemClicked),
     Field("xp", &HomeHud::xp), Field("hamburgerMenu", &HomeHud::hamburgerMenu),
     Field("inboxButton", &HomeHud::inboxButton), Field("settingsButton", &HomeHud::settingsButton),
     Operation("OnProfileClickForUi", &HomeHud::OnProfileClickForUi),
     Operation("OnCoinsClicked", &HomeHud::OnCoinsClicked), Operation("OnGemsClicked", &HomeHud::OnGemsClicked),
     Operation("OnHamburgerMenuButtonPressed", &HomeHud::OnHamburgerMenuButtonPressed),
     Operation("OnInboxPressed", &HomeHud::OnInboxPressed),
     Operation("OnSettingsPressed", &HomeHud::OnSettingsPressed)}};

void HomeHud::OnCreate() {
    coins_ = {coinCountText, coinImage};
    gems_ = {gemCountText, gemImage};
    board = &ServiceLocator::Find<ui::HomeBoard>();
    board->changed.Add(this, [this] { ShowButtons(); });
    ServiceLocator::Register(this);
    ServiceLocator::Find<foundation::EventManager>().Register(this);
    foundation::Listen<analytics::OnBackgroundStartupDataUpdated>(this, &HomeHud::UpdateHUDData);
    App::multiTouch = false;
    xpProgression_ = Make<account::XpProgressionPresenter>(*xp);
    ShowXp();
    ShowButtons();
    UpdateHUDData();
}

void HomeHud::OnEvent(const foundation::GameEvent& event, Object*) {
    const bool fromServer =
        event.As<foundation::WalletDataWasUpdated>() || event.As<foundation::UserProfileWasUpdated>();
    if (!fromServer && !event.As<foundation::MetaSceneWasLoaded>()) return;
    UpdateHUDData();
    if (!fromServer) return;
    if (event.As<foundation::UserProfileWasUpdated>()) ShowXp();
    foundation::StartupTimeline::Mark("Meta.HudServerData");
    foundation::MetaReadinessProbe::NotifyHudPopulated();
}

/// As soon as the levels are known. The bar fills up from what it showed last.
void HomeHud::ShowXp() {
    ServiceLocator::Find<foundation::FeatureInitBufferService>().Register(
        "xp", {xpProgression_.get(), &account::XpProgressionPresenter::Setup});
}

void HomeHud::UpdateHUDData() {
    if (!foundation::FlagsHolder::Get().IsGameSetupAndReady) return;
    playerNameText->SetText(foundation::DisplayName(foundation::Data<foundation::ProfileName>()));
    assets::AvatarImage::SetAvatarIcon(*playerAvatar, foundation::Data<foundation::AvatarID>());
    auto& profile = ServiceLocator::Find<account::UserModelContainer>().User().profile;
    SetNameThemeVisible(!profile || profile->isNameThemeVisible);
    winCountText->SetText(ui::NumberText(std::max(0, foundation::Data<foundation::CupCount>())));
    if (suspendCurrencyRefreshCount > 0) return;
    auto& wallet = ServiceLocator::Find<inventory::InventoryWalletContainer>();
    const bool masked = account::SignupRewardFlow::IsWalletMasked();
    Count(coins_, masked ? 0 : wallet.AmountOf("coin"));
    Count(gems_, masked ? 0 : wallet.AmountOf("gem"));
}

void HomeHud::SetNameThemeVisible(bool isNameThemeVisible) {
    auto& profile = ServiceLocator::Find<account::UserModelContainer>().User().profile;
    ui::PlayerGoldenNameTheme::Apply(*playerNameText, profile && isNameThemeVisible ? profile->theme : "");
}

void HomeHud::ShowButtons() {
    for (auto& [item, button] : {std::pair(Item::INBOX, inboxButton), std::pair(Item::SETTINGS, settingsButton)}) {
        button->SetActive(board->Serves(item));
        const std::string badge = board->Badge(item);
        button->At("Badge").SetActive(!badge.empty());
        button->At("Badge/Text").Find<Label>()->SetText(utf8::PersianDigits(badge));
    }
}

// ---- Coins and gems

void HomeHud::Count(Counter& counter, int to, Motion motion) {
    const bool isShownAtOnce = counter.target < 0 || motion == Motion::None;
    if (std::exchange(counter.target, to) == to) return;
    auto show = [&counter](double number) {
        counter.shown = number;
        counter.text->SetText(ui::NumberText(std::llround(number)));
    };
    counter.run.Kill();
    if (isShownAtOnce)
        show(to);
    else
        counter.run = Tween::Number(*counter.text, counter.shown, to, 0.6, show).SetEase(Ease::OutCubic).SetRealTime();
}

HomeHud::Counter* HomeHud::Find(const std::string& itemName) {
    return itemName == "coin" ? &coins_ : itemName == "gem" ? &gems_ : nullptr;
}

void HomeHud::IncreseCoinOrGemCount(int amount, const std::string& itemName, bool isAnimated) {
    Counter* counter = Find(itemName);
    if (!counter) return;
    const bool isStepBack = amount < 0;  // before the icons fly, which bring it up again
    Count(*counter, std::max(0, counter->target) + amount, isStepBack ? Motion::None : Motion::Run);
    if (!isAnimated) return;
    for (Node* node : {&counter->icon->GetNode(), &counter->text->GetNode()}) {
        Tween::Kill(*node, true);
        Sequence(*node).Append(Tween::Scale(*node, {1.5, 1.5}, 0.05)).Append(Tween::Scale(*node, {1, 1}, 0.03));
    }
}

int HomeHud::GetCoinOrGemCount(const std::string& itemName) const {
    auto* counter = const_cast<HomeHud*>(this)->Find(itemName);
    return counter ? std::max(0, counter->target) : 0;
}

void HomeHud::SetCurrencyRefreshSuspended(bool suspended) {
    suspendCurrencyRefreshCount = std::max(0, suspendCurrencyRefreshCount + (suspended ? 1 : -1));
}

Vec2 HomeHud::GetCoinOrGemPosition(const std::string& itemName) const {
    foundation::LogInfo("GetCoinOrGemPosition => {}", itemName);
    foundation::LogInfo("coin : {} _ gem : {}", coinImage->GetNode().Path(), gemImage->GetNode().Path());
    auto* counter = const_cast<HomeHud*>(this)->Find(itemName);
    return counter ? counter->icon->GetNode().rect.WorldPosition() : Vec2{};
}
Vec2 HomeHud::GetPlayerAvatarPosition() const { return playerAvatar->GetNode().rect.WorldPosition(); }

// ---- Buttons

void HomeHud::OnProfileClick(Callback<void()> onComplete) {
    const double now = Loop::Get().real.now;
    if (clickedAt_ >= 0 && now - clickedAt_ < 0.5) return;
    clickedAt_ = now;
    board->openOwnProfile(std::move(onComplete));
}

void HomeHud::OnCoinsClicked() { foundation::Raise(ui::GoToShopEvent::ForCurrency("coin"), this); }
void HomeHud::OnGemsClicked() { foundation::Raise(ui::GoToShopEvent::ForCurrency("gem"), this); }
void HomeHud::OnTrophyItemClicked() { foundation::Raise(ui::GoToLeaderboardEvent(), this); }

void HomeHud::OnHamburgerMenuButtonPressed() {
    if (auto* menu = foundation::Popups().OpenPopupInParent<HamburgerMenu>(*GetNode().Parent()))
        menu->Setup(*hamburgerMenu);
}

}  // namespace lobby
