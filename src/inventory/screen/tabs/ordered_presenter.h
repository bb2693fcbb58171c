#pragma once
#include <climits>
#include <ranges>

#include "inventory/screen/model/pin_policies.h"
#include "inventory/screen/tabs/swapping_presenter.h"

namespace inventory {

/// Coupons and stickers: the first places of the order are the pins.
template <class T> class OrderedPresenter : public SwappingPresenter<T> {
public:
    using SwappingPresenter<T>::SwappingPresenter;

    engine::Task<> Initialize() override {
        co_await this->LoadEntries();
        std::ranges::stable_sort(entries_, {}, [](auto& e) { return e.item.Priority ? e.item.Priority : INT_MAX; });
        StandardPinPolicy pinPolicy(this->config_.PinItemLimit);
        for (auto& [item, data] : entries_)
            data.IsPinned = pinPolicy.ShouldPin(item.Priority);
        // The pins come first, and what follows them fills the gap of a loan that has ended.
        std::ranges::stable_partition(entries_, [](auto& entry) { return entry.data.IsPinned; });
        for (auto& [item, data] : entries_ | std::views::take(this->config_.PinItemLimit))
            data.IsPinned = true;
        savedOrder_ = Order();
        this->BuildAndMapViews();
    }

    engine::Task<> Save() override {
        const auto order = Order();
        if (order == savedOrder_) co_return;
        for (auto& entry : entries_ | std::views::take(this->config_.PinItemLimit))
            this->repository_->SendPinEvent(entry.item);
        savedOrder_.reset();  // until the server answers
        co_await SaveOrder();
        savedOrder_ = order;
    }

protected:
    using SwappingPresenter<T>::entries_;

    virtual engine::Task<> SaveOrder() = 0;

private:
    /// With the slugs, because all coupons that the player doesn't hold have one id.
    using Keys = std::vector<std::pair<int, std::string>>;
    Keys Order() const {
        Keys order;
        for (auto& entry : entries_)
            order.emplace_back(entry.item.Id, entry.item.Slug);
        return order;
    }
    std::optional<Keys> savedOrder_;  // none while nobody knows what the server has
};

}  // namespace inventory
