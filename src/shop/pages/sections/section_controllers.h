#pragma once
#include "shop/package/model/ports.h"
#include "shop/pages/requests/shop_requesters.h"
#include "shop/pages/sections/section_presenters.h"

namespace shop {

/// Fills one section of the page.
class ShopSectionController : public engine::Object {
public:
    /// Completes when the section is presented. If its request fails, so does the task, and nothing changes.
    virtual engine::Task<> Execute(ShopSectionControllerData sectionData) = 0;
    /// Loads again. True when the section was presented anew.
    virtual engine::Task<bool> RefreshSection() { co_return false; }
    /// The type of section that it is chosen for.
    virtual std::type_index GetSectionType() const { return typeid(void); }
};

/// A section whose packages come from the server. Its loads never overlap.
class FetchingSectionController : public ShopSectionController, public ShopRequesterInjectable {
public:
    engine::Task<> Execute(ShopSectionControllerData sectionData) final;
    engine::Task<bool> RefreshSection() final;

protected:
    enum class IfUnchanged { Present, Skip };
    virtual engine::Task<bool> FetchAndPresent(ShopSectionControllerData sectionData, IfUnchanged ifUnchanged) = 0;
    bool IsAlreadyPresented(const std::optional<std::string>& fingerprint, const ShopSectionPresenter& presenter) const;

    std::optional<std::string> presentedResponseFingerprint_;

private:
    std::optional<ShopSectionControllerData> sectionData_;
    std::optional<engine::Task<bool>> load_;
};

/// One that has its own presenter, and its own member of `ShopRequesters`.
template <class SectionType, class Presenter, auto requester>
class SectionControllerFor : public FetchingSectionController {
public:
    explicit SectionControllerFor(SectionTools tools) : presenter_(engine::Make<Presenter>(std::move(tools))) {}
    std::type_index GetSectionType() const final { return typeid(SectionType); }
    void SetRequester(const ShopRequesters& requesters) final { requester_ = (requesters.*requester).get(); }

protected:
    using Requester = std::remove_reference_t<decltype(*(std::declval<ShopRequesters>().*requester))>;
    engine::Own<Presenter> presenter_;
    engine::Ref<Requester> requester_;
};

/// Gems above coins, each after those that a video pays for. Its list comes from the cache until that is renewed.
class ShopCurrencySectionControllerImplementation final
    : public SectionControllerFor<VirtualCurrencySectionType, CurrencyShopSectionPresenter, &ShopRequesters::currency> {
public:
    using SectionControllerFor::SectionControllerFor;

private:
    engine::Task<bool> FetchAndPresent(ShopSectionControllerData sectionData, IfUnchanged ifUnchanged) override;
};

/// The day's rotation, in a subsection for each kind of item.
class ShopDailySectionControllerImplementation final
    : public SectionControllerFor<DailySectionType, DailyShopSectionPresenter, &ShopRequesters::rotational> {
public:
    ShopDailySectionControllerImplementation(SectionTools tools, TextProvider& texts, TimeProvider& time);

private:
    engine::Task<bool> FetchAndPresent(ShopSectionControllerData sectionData, IfUnchanged ifUnchanged) override;

    engine::Ref<TextProvider> textProvider_;
    engine::Ref<TimeProvider> timeProvider_;
};

class ShopLimitedSectionControllerImplementation final
    : public SectionControllerFor<LimitedSectionType, LimitedShopSectionPresenter, &ShopRequesters::limited> {
public:
    using SectionControllerFor::SectionControllerFor;

private:
    engine::Task<bool> FetchAndPresent(ShopSectionControllerData sectionData, IfUnchanged ifUnchanged) override;
};

/// Gives each section that is coming soon the same placeholder.
class MockedShopComingSoonSectionController final : public ShopSectionController {
public:
    explicit MockedShopComingSoonSectionController(SectionTools tools);
    std::type_index GetSectionType() const override { return typeid(ComingSoonSectionType); }
    engine::Task<> Execute(ShopSectionControllerData sectionData) override;

private:
    engine::Own<ComingSoonSectionPresenter> presenter_;
};

}  // namespace shop
