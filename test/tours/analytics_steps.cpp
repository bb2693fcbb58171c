#include "engine/kernel/strings.h"
#include "foundation/analytics/analytics_services.h"
#include "foundation/services/state_service.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// A design event's name; of other calls the operation and its values.
std::string TextOf(const analytics::AnalyticsCall& call) {
    if (call.operation == "DesignEvent") return call.arguments["name"].String();
    std::string text = call.operation;
    for (auto& [name, value] : call.arguments.Members())
        text += " " + value.Or(value.Text());
    return text;
}

/// What the statistics have got in this run of the game since the last look.
class NewCounts final : public foundation::StateService<NewCounts> {
public:
    NewCounts() {
        auto& services = foundation::ServiceLocator::Find<analytics::AnalyticsServices>();
        for (auto& call : services.Calls())
            texts_.push_back(TextOf(call));
        services.called.Add(this, [this](const analytics::AnalyticsCall& call) {
            if (std::exchange(isLookedAt_, false)) texts_.clear();
            texts_.push_back(TextOf(call));
        });
    }
    std::string All() const { return engine::Join(texts_, ", "); }
    /// Takes the event from the list, with or without the details behind it, and tells how often it was there.
    std::size_t Take(const std::string& event) {
        return std::erase_if(texts_, [&](const std::string& text) {
            return text == event || text.starts_with(event + ":") || text.starts_with(event + " ");
        });
    }
    void EndLook() { isLookedAt_ = true; }

private:
    std::vector<std::string> texts_;
    bool isLookedAt_ = false;
};

/// counted EVENT, EVENT: each was counted just once since the last look. Steps in a row look at the same counts.
const TourStep kCounted("counted", [](Tour& tour, const std::string& wanted) {
    auto& counts = NewCounts::Get();
    for (const std::string& entry : engine::Split(wanted, ',')) {
        const std::string event = engine::Trimmed(entry);
        std::size_t count = 0;
        tour.WaitUntil([&] { return (count = counts.Take(event)) > 0; },
                       event + " was not counted, but: " + counts.All());
        if (count > 1) throw std::runtime_error(fmt::format("{} was counted {} times", event, count));
    }
    counts.EndLook();
});

}  // namespace
}  // namespace test
