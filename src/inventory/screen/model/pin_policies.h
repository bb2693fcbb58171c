#pragma once
#include <algorithm>

#include "inventory/screen/model/items.h"

// Which items start in a pin slot. A policy is asked once for each item, in the order of display.
namespace inventory {

/// Fills so many slots with the items whose priority names one of them, or none.
class StandardPinPolicy {
public:
    explicit StandardPinPolicy(int pinCount) : pinCount_(pinCount) {}
    bool ShouldPin(int priority) {
        if (priority < 0 || priority > pinCount_ || filled_ >= pinCount_) return false;
        ++filled_;
        return true;
    }

private:
    int pinCount_;
    int filled_ = 0;
};

struct SelectionPinPolicy {
    std::vector<SubTab> subTabs;
    bool ShouldPin(const Decorative& item) const {
        return item.IsSelected && std::ranges::count(subTabs, item.SubType, &SubTab::Slug) > 0;
    }
};

struct TableItemPinPolicy {
    int maxSlots = 0;
    bool IsSlot(int index) const { return index >= 1 && index <= maxSlots; }
    bool ShouldPin(const TableItem& item) const {
        return std::ranges::any_of(item.Indexes, [this](int index) { return IsSlot(index); });
    }
};

}  // namespace inventory
