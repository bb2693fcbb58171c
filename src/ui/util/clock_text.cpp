/*
 * Puts a component on the label's node that asks the callback for its text and shows it, at once
 * and then every ten seconds of real time. The loop is started anew each time the component is
 * enabled.
 */
#include "ui/util/clock_text.h"

#include "engine/kernel/task.h"

using namespace engine;

namespace ui {
namespace {

/// Lies beside the label.
struct ClockText final : Component {
    static const TypeOf<ClockText> type;

    void OnEnable() override { WhileEnabled(Follow()).Forget(); }
    void Show() {
        if (text.Alive()) GetNode().Find<Label>()->SetText(text());
    }
    Task<> Follow() {
        constexpr double kSeconds = 10;
        for (;;) {
            Show();
            co_await RealSeconds(kSeconds);
        }
    }

    Callback<std::string()> text;
};
const TypeOf<ClockText> ClockText::type{"Features.Util.ClockText", {}};

}  // namespace

void ShowByClock(Label& label, Callback<std::string()> text) {
    // A second call for the same label reuses its component, so the new callback replaces the old
    // one and no second component is added.
    auto& clock = label.GetNode().FindOrAdd<ClockText>();
    clock.text = std::move(text);
    clock.Show();
}

}  // namespace ui
