#include "settings/devtools/development_console_panel.h"

#include "engine/app/raw_keys.h"

using namespace engine;

namespace devtools {

using ConsolePanel = DevelopmentConsolePanel;

const TypeOf<DevelopmentConsolePanel> DevelopmentConsolePanel::type{
    "Ostrel.DevelopmentConsole.Development.Panel.DevelopmentConsolePanel",
    {Field("toolsPanel", &ConsolePanel::toolsPanel), Field("devButton", &ConsolePanel::devButton),
     Field("errorBadge", &ConsolePanel::errorBadge), Field("browser", &ConsolePanel::browser),
     Field("commandInputPrompt", &ConsolePanel::commandInputPrompt), Field("tabs", &ConsolePanel::tabs),
     Field("pages", &ConsolePanel::pages), Operation("Toggle", &ConsolePanel::Toggle)}};

void DevelopmentConsolePanel::OnCreate() {
    toolsPanel->SetActive(false);
    RawKeys::changed.Add(this, &DevelopmentConsolePanel::OnKey);
    for (std::size_t index = 0; index < tabs.size(); ++index)
        tabs[index]->changed.Add(this, [this, index](bool on) {
            if (on) ShowPage(index);
        });
}

void DevelopmentConsolePanel::Init(DevelopmentConsoleManager manager) {
    if (!developmentConsoleManager_) LogStream::Get().received.Add(this, &DevelopmentConsolePanel::CheckForErros);
    commandInputPrompt->Close();
    developmentConsoleManager_.emplace(std::move(manager));
    browser->Build(*this, developmentConsoleManager_->Commands());
}

void DevelopmentConsolePanel::Toggle() {
    const bool opens = !toolsPanel->ActiveSelf();
    toolsPanel->SetActive(opens);
    devButton->SetActive(!opens);
    ShowUnseenErrors(0);
    (opens ? onToolsPanelOpened : onToolsPanelClosed).Raise();
}

void DevelopmentConsolePanel::ShowPage(std::size_t index) {
    for (std::size_t i = 0; i < pages.size(); ++i)
        pages[i]->SetActive(i == index);
}

void DevelopmentConsolePanel::CheckForErros(const LogMessage& message) {
    if (message.type != LogType::Error) return;
    if (!toolsPanel->ActiveSelf()) ShowUnseenErrors(unseenErrors_ + 1);
    onErrorDetected.Raise();
}

void DevelopmentConsolePanel::ShowUnseenErrors(int count) {
    constexpr int kMostShown = 99;
    unseenErrors_ = std::min(count, kMostShown);
    errorBadge->SetActive(count > 0);
    errorBadge->FindBelow<Label>()->SetText(std::to_string(unseenErrors_));
}

void DevelopmentConsolePanel::OnKey(const std::string& key, bool down) {
    if (!down)
        heldKeys_.erase(key);
    else if (heldKeys_.insert(key).second)
        keysDownThisFrame_.insert(key);
}

bool DevelopmentConsolePanel::ArePressed(const KeyCodes& keyCodes) const {
    const auto wentDown = [&](const std::string& key) { return keysDownThisFrame_.contains(key); };
    const auto isDown = [&](const std::string& key) { return heldKeys_.contains(key) || wentDown(key); };
    return std::ranges::all_of(keyCodes, isDown) && std::ranges::any_of(keyCodes, wentDown);
}

void DevelopmentConsolePanel::OnFrame(double) {
    if (developmentConsoleManager_)
        for (const auto& shortcut : developmentConsoleManager_->Shortcuts())
            if (ArePressed(shortcut.keyCodes)) Guarded("console shortcut", [&] { shortcut.Invoke(); });
    keysDownThisFrame_.clear();
}

}  // namespace devtools
