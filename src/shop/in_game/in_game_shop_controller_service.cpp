#include "shop/in_game/in_game_shop_controller_service.h"

#include "engine/app/app.h"
#include "engine/kernel/world.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/feature_switches.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/retry_pause.h"
#include "rewards/receiver/reward_receiver_service.h"
#include "shop/in_game/in_game_shop_packages.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/presentation/presenter_registry_factory.h"
#include "shop/package/presentation/shop_adapters.h"
#include "shop/package/presentation/shop_presenters_orchestrator.h"
#include "shop/package/presenters/card_presenter.h"
#include "shop/pages/page/shop_feature_initializer.h"
#include "shop/pages/results/purchase_result_presenter.h"
#include "shop/pages/support/support_section.h"
#include "shop/util/restriction.h"
#include "ui/loading/curtain.h"

namespace shop {

using engine::Make;
using engine::Own;
using engine::Task;
using foundation::ServiceLocator;

/// Owns what the cards of the match's shop need. Its loading overlay is that of whichever match runs.
class InGameShopInitializer final : public engine::Object {
public:
    explicit InGameShopInitializer(InGameShopControllerService& shop)
        : loading_(Make<GamePlayLoadingPresenter>(ForScene(shop, &LoadingPresenter::ShowLoading),
                                                  ForScene(shop, &LoadingPresenter::StopLoading))),
          views_(Make<ShopPackageVornViewFactory>(&shop.GetEventPropagator())) {
        const CardServices services{.assetProvider = assets_.get(),
                                    .globalEventPropagator = &shop.GetEventPropagator(),
                                    .textProvider = texts.get(),
                                    .timeProvider = time_.get(),
                                    .shelf = shelf_.get(),
                                    .supportSectionViewSetuper = supportSections_.get(),
                                    .supporterPanelOpener = supporterPanel_.get()};
        registries_ = Make<InGameShopPresenterRegistryFactoryImplementation>(services, *loading_);
        orchestrator = Make<ShopPresentersOrchestrator>(*views_, *logger_);
        orchestrator->SetPresenterRegistryFactory(*registries_);
    }

    Own<TextProvider> texts = Make<CurrentShopTexts>();
    Own<ShopPresentersOrchestrator> orchestrator;

private:
    static engine::Callback<void()> ForScene(InGameShopControllerService& shop, void (LoadingPresenter::*call)()) {
        return {&shop, [&shop, call] {
                    if (auto* scene = shop.Scene()) (scene->*call)();
                }};
    }

    Own<LoadingPresenter> loading_;
    Own<ShopPackageVornViewFactory> views_;
    Own<AssetProvider> assets_ = Make<VornAssetProvider>();
    Own<TimeProvider> time_ = Make<ServerTimeProvider>();
    Own<Shelf> shelf_ = Make<InGameShelf>();
    Own<Logger> logger_ = Make<ShopLoggerImplementation>();
    Own<SupportSectionViewSetuper> supportSections_ = Make<SupportSectionViewSetuperImplementation>();
    Own<SupporterPanelOpener> supporterPanel_ = Make<SupporterPanelOpenerImplementation>();
    Own<PresenterRegistryFactory> registries_;
};

static bool IsOffered() {
    return ServiceLocator::Find<foundation::InGameShopActivationService>().IsActive() && !IsRestrictedBuild();
}

/// Nothing when the shop is switched off, closed to this player, or can't be loaded.
static Task<std::optional<Packages>> AvailablePackages() {
    if (!IsOffered()) co_return std::nullopt;
    const std::optional<InGameShopModel> model = co_await InGameShopPackagesGetterRequester::SendRequest();
    co_return model && model->status ? std::optional(model->ShopPackageModels) : std::nullopt;
}

InGameShopControllerService::InGameShopControllerService() : bus_(Make<EventPropagatorImplementation>()) {
    bus_->RegisterListener(*this);
    foundation::WhenAccountEnds({this, [this] { cards_.reset(); }});
}

InGameShopControllerService::~InGameShopControllerService() = default;

Task<bool> InGameShopControllerService::GetFeatureAvailability() {
    constexpr double kLongestPause = 30;
    for (foundation::RetryPause pause(kLongestPause); IsOffered(); co_await pause.Next()) {
        const std::optional<InGameShopModel> model = co_await InGameShopPackagesGetterRequester::SendRequest();
        if (model) co_return model->status;
        if (!scene_) break;  // nobody sits at a table any more
    }
    co_return false;
}

void InGameShopControllerService::OpenPopup() {
    if (!scene_ || popup_ || (opening_ && !opening_->Done())) return;
    opening_ = Open(engine::World::Get().Root());
}

Task<> InGameShopControllerService::Open(engine::Node&) {
    const std::optional<Packages> packages = co_await AvailablePackages();
    if (!packages) co_return;
    if (!cards_) cards_ = Make<InGameShopInitializer>(*this);

    const LoadingGuard loading(*scene_);
    popup_ = &scene_->CreatePopupView();
    const ViewPlacement placement = popup_->GetShopPackagesViewPlacement();
    std::vector<Task<>> cards;
    for (auto& package : *packages)
        cards.push_back(cards_->orchestrator->Present(package, placement));
    co_await engine::WhenAll(std::move(cards));
    if (!popup_) co_return;

    for (auto* card : placement.container->FindAll<ShopPackageVornView>())
        card->PlayShowingAnimation().Forget();
    popup_->Show(cards_->texts->GetText("in_game_shop_popup_title_text"),
                 cards_->texts->GetText("in_game_shop_popup_description_text"), *bus_);
    foundation::Raise(OpenInGameShopPopupEvent(), this);
}

void InGameShopControllerService::ClosePopup() {
    if (popup_) popup_->Hide();
}

void InGameShopControllerService::OnEvent(const Event& propagatedEvent) {
    if (propagatedEvent.Is<CloseInGameShopEvent>()) popup_ = nullptr;
}

// Purchase results

InGameShopPurchaseResultHandlerImplementation::InGameShopPurchaseResultHandlerImplementation()
    : shop_(&ServiceLocator::Find<InGameShopControllerService>()) {
    EventPropagator& bus = shop_->GetEventPropagator();
    relays_.push_back(Make<InGameShopCloseEventPropagator>(bus));
    relays_.push_back(Make<ShopAnalyticsEventPropagator>(bus));
    bus.RegisterListener(*this);
}

void InGameShopPurchaseResultHandlerImplementation::OnEvent(const Event& propagatedEvent) {
    const bool succeeded = propagatedEvent.Is<SucceedPurchaseEvent>();
    auto* failed = propagatedEvent.As<FailedPurchaseEvent>();
    if (!succeeded && !failed) return;
    if (failed && failed->PurchaseFailedResult && failed->PurchaseFailedResult->Is<ExplainedPurchaseFailureResult>()) {
        shop_->ClosePopup();
        ExplainWhenSeen(failed->PurchaseFailedResult).StopWith(foundation::AccountLifetime());
        return;
    }

    const std::string reason = failed ? TextKeyOf(failed->PurchaseFailedResult.get()) : kUnknownFailure;
    if (reason != kUnknownFailure) {
        shop_->ClosePopup();
        ToastWhenSeen(Make<CurrentShopTexts>()->GetText(reason + "_description"))
            .StopWith(foundation::AccountLifetime());
        return;
    }

    const auto& items = ItemsOf(*propagatedEvent.As<PurchaseEvent>()->GetData());
    const std::string identifier = !items.empty() && items.front().Item ? items.front().Item->Identifier : "";
    foundation::SetData<foundation::IsInGameShopPurchaseResultSuccessful>(succeeded);
    foundation::SetData<foundation::InGamePurchasedShopPackageItemIdentifier>(identifier);
    isUnseen_ = std::make_shared<bool>(true);
    shop_->ClosePopup();
    ShowResultWhenSeen(propagatedEvent.As<PurchaseEvent>()->GetData(), succeeded, isUnseen_)
        .StopWith(foundation::AccountLifetime());
}

/// A table that a rejoin replaces meanwhile leaves the stored result to the next one. When the match is over instead,
/// the goods show at home.
Task<> InGameShopPurchaseResultHandlerImplementation::ShowResultWhenSeen(PackagePtr package, bool succeeded,
                                                                         std::shared_ptr<const bool> isUnseen) {
    const engine::Ref<InGameShopScene> table = shop_->Scene();
    while (table && (!table->IsInView() || engine::App::paused.IsOn()))
        co_await engine::NextFrame();
    if (table) {
        TryShowPurchaseResult();
        co_return ResetPurchaseResult();
    }
    while (!foundation::IsAtHome() || ui::Curtain::Get().IsClosed())
        co_await engine::NextFrame();
    if (succeeded && *isUnseen)  // leaving the match has reset the stored result
        ServiceLocator::Find<rewards::RewardReceiverService>().Show(
            rewards::GrantedRewardsPresentation(ShopPackageRewardMapper::Map(*package)));
    ResetPurchaseResult();
}

Task<> InGameShopPurchaseResultHandlerImplementation::ExplainWhenSeen(
    std::shared_ptr<const PurchaseFailedResult> failure) {
    while (shop_->Scene() && !shop_->Scene()->IsInView())
        co_await engine::NextFrame();
    ShowExplanation(failure.get());
}

Task<> InGameShopPurchaseResultHandlerImplementation::ToastWhenSeen(std::string text) {
    while (shop_->Scene() && !shop_->Scene()->IsInView())
        co_await engine::NextFrame();
    if (shop_->Scene()) shop_->Scene()->ShowToast(text);
}

void InGameShopPurchaseResultHandlerImplementation::TryShowPurchaseResult() {
    constexpr int kFlyingItems = 10;  // whatever the package held
    const std::string identifier = foundation::Data<foundation::InGamePurchasedShopPackageItemIdentifier>();
    InGameShopScene* scene = shop_->Scene();
    if (!scene || identifier.empty()) return;
    *isUnseen_ = false;
    if (foundation::Data<foundation::IsInGameShopPurchaseResultSuccessful>())
        scene->PresentSucceededPurchase(identifier, kFlyingItems);
    else
        scene->ShowToast(Make<CurrentShopTexts>()->GetText("failed_in_game_shop_package_purchase"));
}

void InGameShopPurchaseResultHandlerImplementation::ResetPurchaseResult() {
    foundation::SetData<foundation::IsInGameShopPurchaseResultSuccessful>(false);
    foundation::SetData<foundation::InGamePurchasedShopPackageItemIdentifier>("");
}

bool InGameShopPurchaseResultHandlerImplementation::Tell(const std::string& text) {
    if (!shop_->Scene() || IsHidden()) return false;
    shop_->Scene()->ShowToast(text);
    return true;
}

}  // namespace shop
