#pragma once
#include "shop/pages/sections/section_controllers.h"

/// Sections with built-in packages, which need no server. The development console shows them on the shop's page.
namespace shop {

/// It declares no type of section, so the page never chooses it. `Execute` doesn't wait for the cards.
template <class Presenter> class MockedSectionController final : public ShopSectionController {
public:
    explicit MockedSectionController(SectionTools tools) : presenter_(engine::Make<Presenter>(std::move(tools))) {}
    engine::Task<> Execute(ShopSectionControllerData sectionData) override {
        presenter_->ResetPresentation();
        PresentSamples(*presenter_, sectionData);
        co_return;
    }

private:
    engine::Own<Presenter> presenter_;
};
void PresentSamples(CurrencyShopSectionPresenter& presenter, const ShopSectionControllerData& sectionData);
void PresentSamples(DailyShopSectionPresenter& presenter, const ShopSectionControllerData& sectionData);
void PresentSamples(LimitedShopSectionPresenter& presenter, const ShopSectionControllerData& sectionData);

using MockedShopCurrencySectionController = MockedSectionController<CurrencyShopSectionPresenter>;
using MockedShopDailySectionController = MockedSectionController<DailyShopSectionPresenter>;
using MockedShopLimitedSectionController = MockedSectionController<LimitedShopSectionPresenter>;

struct MockShopSectionGateway {
    static ShopSectionData GetData();
};

/// Only logs.
class MockedLoadingController final : public engine::Object, public LoadingController {
public:
    void ShowLoading() override;
    void HideLoading() override;
};

}  // namespace shop
