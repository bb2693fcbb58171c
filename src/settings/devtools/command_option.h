#pragma once
#include "engine/view/graphics.h"
#include "settings/devtools/development_console_manager.h"

namespace devtools {

class DevelopmentConsolePanel;

/// The button of one option.
class CommandOption final : public engine::Component {
public:
    static const engine::TypeOf<CommandOption> type;

    /// The command belongs to the panel's manager.
    void Setup(const Command& command, DevelopmentConsolePanel& panel);
    void SetLabel(const std::string& label) { commandNameText->SetText(label); }
    /// Runs the option, or opens the prompt if it has parameters.
    void Execute();

private:
    engine::Ref<engine::Label> commandNameText;
    engine::Ref<engine::Label> shortcutText;
    engine::Ref<engine::Image> icon;

    const Command* commandInfo_ = nullptr;
    engine::Ref<DevelopmentConsolePanel> panel_;
};

/// A heading with its options below it, for a screen that shows a few of them without the browser.
class OptionGroup final : public engine::Component {
public:
    static const engine::TypeOf<OptionGroup> type;

    void Setup(const std::string& groupName, DevelopmentConsolePanel& panel);
    void AddCommand(const Command& command);

private:
    engine::Ref<engine::Label> gourpNameText;
    engine::Ref<DevelopmentConsolePanel> panel_;
};

}  // namespace devtools
