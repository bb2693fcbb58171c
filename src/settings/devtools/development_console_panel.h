#pragma once
#include "engine/view/graphics.h"
#include "settings/devtools/command_browser.h"
#include "settings/devtools/command_input_prompt.h"
#include "settings/devtools/log_stream.h"

namespace devtools {

/// The console: a floating button above every scene, and the panel that it opens. Its status line shows the latest log
/// line, and so what an option has come to.
class DevelopmentConsolePanel final : public engine::Component {
public:
    static const engine::TypeOf<DevelopmentConsolePanel> type;

    void Init(DevelopmentConsoleManager manager);
    void Toggle();
    void OpenCommandInputPromtFor(const Command& command) { commandInputPrompt->Setup(command); }
    /// True in the frame in which the last key of the chord goes down.
    bool ArePressed(const KeyCodes& keyCodes) const;

    engine::Event<> onErrorDetected;
    engine::Event<> onToolsPanelOpened;
    engine::Event<> onToolsPanelClosed;

    void OnCreate() override;
    void OnFrame(double) override;

private:
    void CheckForErros(const LogMessage& message);
    void ShowStatus(const LogMessage& message);
    void OnKey(const std::string& key, bool down);

    engine::Ref<engine::Node> toolsPanel;
    engine::Ref<engine::Node> devButton;
    engine::Ref<CommandBrowser> browser;
    engine::Ref<CommandInputPrompt> commandInputPrompt;
    engine::Ref<engine::Label> status;

    std::optional<DevelopmentConsoleManager> developmentConsoleManager_;
    std::set<std::string> heldKeys_;
    std::set<std::string> keysDownThisFrame_;
};

}  // namespace devtools
