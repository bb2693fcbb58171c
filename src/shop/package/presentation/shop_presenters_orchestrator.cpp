#include "shop/package/presentation/shop_presenters_orchestrator.h"

#include "engine/kernel/frame_budget.h"
#include "engine/kernel/world.h"

using namespace engine;

namespace shop {

Task<> ShopPresentersOrchestrator::Present(PackagePtr model, ViewPlacement viewPlacement) {
    if (!co_await ShopViewBuildGate::WaitTurn() || !viewPlacement.container) co_return;
    try {
        const ShopPackageModel& package = *model;
        Own<PresenterRegistry> made = presenterRegistryFactory_->Create(typeid(package));
        ShopPackageVornView* view = viewFactory_->CreateView(viewPlacement, typeid(package));
        if (!view) co_return;
        view->ResetAttributeView();
        view->package = model;
        PresenterRegistry& registry = *made;
        view->KeepPresenters(std::move(made));

        co_await Fill(model, *view, registry);
    } catch (const Cancelled&) {
        // The card went back to the pool meanwhile.
    } catch (const std::exception& error) {
        logger_->LogError(error.what());
    }
}

Task<> ShopPresentersOrchestrator::Fill(PackagePtr model, ShopPackageVornView& view, PresenterRegistry& registry) {
    const ShopPackageModel& package = *model;
    const auto presenters = registry.GetPresenters(typeid(package));
    if (presenters.empty()) co_return;

    std::vector<Task<>> layout;
    for (auto& presenter : presenters)
        if (presenter->DecidesLayout())
            if (auto started = Start(*presenter, model, view)) layout.push_back(*started);
    co_await WhenAll(std::move(layout));

    view.RebuildLayout();
    for (auto& presenter : presenters)
        if (!presenter->DecidesLayout()) Start(*presenter, model, view);
}

std::optional<Task<>> ShopPresentersOrchestrator::Start(Presenter& presenter, const PackagePtr& model,
                                                        ShopPackageVornView& view) {
    try {
        Task<> presenting = presenter.Present(model, view);
        if (presenting.Done()) presenting.await_resume();
        return presenting;
    } catch (const std::exception& error) {
        logger_->LogError(error.what());
        return std::nullopt;
    }
}

// The gate

ShopViewBuildGate& ShopViewBuildGate::Get() {
    if (auto* gate = foundation::ServiceLocator::TryFind<ShopViewBuildGate>()) return *gate;
    auto& gate = World::Get().Lasting().AddChild("ShopViewBuildGate").Add<ShopViewBuildGate>();
    foundation::ServiceLocator::Register(&gate);
    return gate;
}

void ShopViewBuildGate::OnFrame(double) {
    if (waiting_.empty()) return;
    ++FramesUsed;
    const engine::FrameBudget budget(FrameBudgetMilliseconds);
    do {
        const Waiter waiter = waiting_.front();
        waiting_.pop_front();
        ++ReleasedCount;
        if (waiter.life.Alive()) waiter.routine->Resume(waiter.turn);
    } while (!waiting_.empty() && !budget.IsSpent());
}

void ShopViewBuildGate::OnDestroy() {
    closed_ = true;
    for (const Waiter& waiter : std::exchange(waiting_, {}))
        waiter.Wake();
}

}  // namespace shop
