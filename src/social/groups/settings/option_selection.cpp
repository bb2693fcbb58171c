#include "social/groups/settings/option_selection.h"

#include <set>

#include "social/groups/group_static_texts.h"

using namespace engine;

namespace social::groups {

const TypeOf<OptionSelection> OptionSelection::type{
    "Features.Groups.OptionSelection",
    {Operation("Increase", &OptionSelection::Increase), Operation("Decrease", &OptionSelection::Decrease)}};

void OptionSelection::Offer(std::vector<int> values, int current) {
    values_ = std::move(values);
    List().options.clear();
    for (const int value : values_)
        List().options.push_back({TextOf(value)});
    List().Set(int(std::ranges::find(values_, current) - values_.begin()), false);
}

void OptionSelection::HandleSelectedOption(SelectionIdentifier step) {
    const int place = List().Value() + (step == SelectionIdentifier::Increase ? 1 : -1);
    if (place >= 0 && place < std::ssize(values_)) List().Set(place);
}

const TypeOf<GroupSettingTypeOption> GroupSettingTypeOption::type{"Features.Groups.GroupSettingTypeOption",
                                                                  {Base<OptionSelection>()}};

void GroupSettingTypeOption::Setup(GroupAccessibilityType current) {
    using enum GroupAccessibilityType;
    Offer({int(close), int(open), int(request_only)}, int(current));
}

std::string GroupSettingTypeOption::TextOf(int value) const {
    return GroupStaticTexts::Get("type." + EnumName(GroupAccessibilityType(value)));
}

const TypeOf<GroupSettingCupOption> GroupSettingCupOption::type{
    "Features.Groups.GroupSettingCupOption",
    {Base<OptionSelection>(), Field("cupRange", &GroupSettingCupOption::cupRange),
     Field("maxCupRange", &GroupSettingCupOption::maxCupRange)}};

void GroupSettingCupOption::Setup(int current) {
    std::set<int> cups{current};
    for (int step = 0; step <= maxCupRange; step += cupRange)
        cups.insert(step);
    Offer({cups.begin(), cups.end()}, current);
}

std::string GroupSettingCupOption::TextOf(int value) const { return ui::NumberText(value); }

}  // namespace social::groups
