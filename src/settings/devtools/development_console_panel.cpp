/*
 * Runs the console's panel: it shows or hides the tools, puts the latest log line into the status
 * label and fires shortcuts. Key events only fill two sets, the held keys and those that went down
 * since the last frame. OnFrame tests each chord against them and then empties the second set.
 * Init supplies the commands and can be called again to replace them.
 */
#include "settings/devtools/development_console_panel.h"

#include "engine/app/raw_keys.h"
#include "engine/kernel/utf8.h"

using namespace engine;

namespace devtools {

using ConsolePanel = DevelopmentConsolePanel;

const TypeOf<DevelopmentConsolePanel> DevelopmentConsolePanel::type{
    "Ostrel.DevelopmentConsole.Development.Panel.DevelopmentConsolePanel",
    {Field("toolsPanel", &ConsolePanel::toolsPanel), Field("devButton", &ConsolePanel::devButton),
     Field("browser", &ConsolePanel::browser), Field("commandInputPrompt", &ConsolePanel::commandInputPrompt),
     Field("status", &ConsolePanel::status), Operation("Toggle", &ConsolePanel::Toggle)}};

void DevelopmentConsolePanel::OnCreate() {
    toolsPanel->SetActive(false);
    RawKeys::changed.Add(this, &DevelopmentConsolePanel::OnKey);
    LogStream::Get().received.Add(this, &DevelopmentConsolePanel::ShowStatus);
}

void DevelopmentConsolePanel::Init(DevelopmentConsoleManager manager) {
    // The optional is empty only before the first Init, so a later one does not subscribe again.
    if (!developmentConsoleManager_) LogStream::Get().received.Add(this, &DevelopmentConsolePanel::CheckForErros);
    // The prompt may have been set up with a command of the old manager, which emplace destroys.
    commandInputPrompt->Close();
    developmentConsoleManager_.emplace(std::move(manager));
    // The browser gets the commands of the stored manager, as the parameter has been moved from.
    browser->Build(*this, developmentConsoleManager_->Commands());
}

void DevelopmentConsolePanel::Toggle() {
    const bool opens = !toolsPanel->ActiveSelf();
    toolsPanel->SetActive(opens);
    devButton->SetActive(!opens);
    (opens ? onToolsPanelOpened : onToolsPanelClosed).Raise();
}

void DevelopmentConsolePanel::CheckForErros(const LogMessage& message) {
    if (message.type == LogType::Error) onErrorDetected.Raise();
}

void DevelopmentConsolePanel::ShowStatus(const LogMessage& message) {
    constexpr unsigned kColors[] = {0xFF9DB2, 0xFFE066, 0xC9BEF5};  // in the order of LogType
    constexpr int kLongest = 200;
    std::string line(utf8::Cut(message.text, kLongest));
    std::ranges::replace(line, '\n', ' ');
    status->SetText(line);
    status->color = Color::Hex(kColors[int(message.type)]);
}

// The insert fails for a key that is already held, so a repeated down event is no new press. A
// release leaves keysDownThisFrame_ alone, so a tap shorter than a frame still counts.
void DevelopmentConsolePanel::OnKey(const std::string& key, bool down) {
    if (!down)
        heldKeys_.erase(key);
    else if (heldKeys_.insert(key).second)
        keysDownThisFrame_.insert(key);
}

// With one key held since earlier and the second going down now, the chord matches in this frame
// but not in the next, when neither is new. An empty chord gives false, as any_of finds nothing in
// it.
bool DevelopmentConsolePanel::ArePressed(const KeyCodes& keyCodes) const {
    const auto wentDown = [&](const std::string& key) { return keysDownThisFrame_.contains(key); };
    const auto isDown = [&](const std::string& key) { return heldKeys_.contains(key) || wentDown(key); };
    return std::ranges::all_of(keyCodes, isDown) && std::ranges::any_of(keyCodes, wentDown);
}

void DevelopmentConsolePanel::OnFrame(double) {
    if (developmentConsoleManager_)
        for (const auto& shortcut : developmentConsoleManager_->Shortcuts())
            if (ArePressed(shortcut.keyCodes)) Guarded("console shortcut", [&] { shortcut.Invoke(); });
    // Cleared even without a manager, or presses from before Init could fire a shortcut after it.
    keysDownThisFrame_.clear();
}

}  // namespace devtools
