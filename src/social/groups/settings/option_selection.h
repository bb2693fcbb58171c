#pragma once
#include "engine/view/drop_down.h"
#include "social/groups/api/group_records.h"

namespace social::groups {

enum class SelectionIdentifier { Increase, Decrease };

/// A setting that is one of a few numbers, chosen in the drop-down on the same node or by two buttons in it.
class OptionSelection : public engine::Component {
public:
    static const engine::TypeOf<OptionSelection> type;  // its operations: Increase, Decrease

    int Value() const { return values_.at(std::size_t(List().Value())); }

protected:
    void Offer(std::vector<int> values, int current);

private:
    virtual std::string TextOf(int value) const = 0;
    void HandleSelectedOption(SelectionIdentifier step);
    void Increase() { HandleSelectedOption(SelectionIdentifier::Increase); }
    void Decrease() { HandleSelectedOption(SelectionIdentifier::Decrease); }
    engine::DropDown& List() const { return *GetNode().Find<engine::DropDown>(); }

    std::vector<int> values_;
};

class GroupSettingTypeOption final : public OptionSelection {
public:
    static const engine::TypeOf<GroupSettingTypeOption> type;

    void Setup(GroupAccessibilityType current);

private:
    std::string TextOf(int value) const override;
};

class GroupSettingCupOption final : public OptionSelection {
public:
    static const engine::TypeOf<GroupSettingCupOption> type;

    /// The group's own number is offered too, so that saving leaves it as it is.
    void Setup(int current);

private:
    std::string TextOf(int value) const override;

    int cupRange = 250, maxCupRange = 1500;
};

}  // namespace social::groups
