#pragma once
#include <deque>
#include <functional>

#include "foundation/services/service_locator.h"
#include "shop/package/model/ports.h"
#include "shop/package/presentation/presenter_registry.h"
#include "shop/package/views/shop_package_vorn_view.h"

namespace shop {

/// Shows packages: takes a card for each and runs its presenters.
class ShopPresentersOrchestrator final : public engine::Object {
public:
    ShopPresentersOrchestrator(ShopPackageVornViewFactory& viewFactory, Logger& logger)
        : viewFactory_(&viewFactory), logger_(&logger) {}
    void SetPresenterRegistryFactory(PresenterRegistryFactory& factory) { presenterRegistryFactory_ = &factory; }

    /// Waits for its turn, and completes when the card's layout stands; pictures may still arrive later. A failure is
    /// logged and costs only this card. The card stays invisible until its showing animation is played.
    engine::Task<> Present(PackagePtr model, ViewPlacement viewPlacement);

private:
    engine::Task<> Fill(PackagePtr model, ShopPackageVornView& view, PresenterRegistry& registry);
    /// Nothing when the presenter failed at once.
    std::optional<engine::Task<>> Start(Presenter& presenter, const PackagePtr& model, ShopPackageVornView& view);

    engine::Ref<ShopPackageVornViewFactory> viewFactory_;
    engine::Ref<PresenterRegistryFactory> presenterRegistryFactory_;
    engine::Ref<Logger> logger_;
};

/// Spreads the building of many cards over frames: `if (co_await ShopViewBuildGate::WaitTurn()) Build();`
class ShopViewBuildGate final : public engine::Component, public foundation::Service {
public:
    static constexpr double FrameBudgetMilliseconds = 6;

    /// Unlike a task, it resumes its coroutine inside the gate's frame, so that the gate can time the work. It gives
    /// false when the gate is destroyed first.
    class [[nodiscard("co_await it")]] Turn {
    public:
        explicit Turn(ShopViewBuildGate& gate) : gate_(&gate) {}
        bool await_ready() const { return false; }
        template <class P> void await_suspend(std::coroutine_handle<P> caller) const {
            gate_->waiting_.push_back(caller.promise().Wait());
        }
        bool await_resume() const { return gate_ && !gate_->closed_; }

    private:
        engine::Ref<ShopViewBuildGate> gate_;
    };

    /// Makes the gate if there is none; it outlives scenes.
    static ShopViewBuildGate& Get();
    static Turn WaitTurn() { return Turn(Get()); }

    void OnFrame(double) override;
    void OnDestroy() override;

    int ReleasedCount = 0;
    int FramesUsed = 0;

private:
    std::deque<engine::Waiter> waiting_;
    bool closed_ = false;
};

}  // namespace shop
