#pragma once
#include "engine/view/toggle.h"
#include "settings/devtools/command_browser.h"
#include "settings/devtools/command_input_prompt.h"
#include "settings/devtools/log_stream.h"

namespace devtools {

/// The console: a floating button above every scene, and the panel that it opens. The button counts the errors that
/// were logged while the panel was closed.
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
    void ShowUnseenErrors(int count);
    void ShowPage(std::size_t index);
    void OnKey(const std::string& key, bool down);

    engine::Ref<engine::Node> toolsPanel;
    engine::Ref<engine::Node> devButton;
    engine::Ref<engine::Node> errorBadge;
    engine::Ref<CommandBrowser> browser;
    engine::Ref<CommandInputPrompt> commandInputPrompt;
    std::vector<engine::Ref<engine::Toggle>> tabs;
    std::vector<engine::Ref<engine::Node>> pages;  // one for each tab

    std::optional<DevelopmentConsoleManager> developmentConsoleManager_;
    std::set<std::string> heldKeys_;
    std::set<std::string> keysDownThisFrame_;
    int unseenErrors_ = 0;
};

}  // namespace devtools
