/*
 * Shows a command as a button that either invokes it at once or hands it to the panel to ask for
 * input. Setup must run before Execute, which uses the command and the panel without a check. An
 * option group builds such buttons under its own node and passes its panel on to them.
 */
#include "settings/devtools/command_option.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "settings/devtools/development_console_panel.h"

using namespace engine;

namespace devtools {

const TypeOf<CommandOption> CommandOption::type{
    "Ostrel.DevelopmentConsole.Development.Panel.CommandOption",
    {Field("commandNameText", &CommandOption::commandNameText), Field("shortcutText", &CommandOption::shortcutText),
     Field("icon", &CommandOption::icon), Operation("Execute", &CommandOption::Execute)}};

const TypeOf<OptionGroup> OptionGroup::type{"Ostrel.DevelopmentConsole.Development.Panel.OptionGroup",
                                            {Field("gourpNameText", &OptionGroup::gourpNameText)}};

void CommandOption::Setup(const Command& command, DevelopmentConsolePanel& panel) {
    commandInfo_ = &command;
    panel_ = &panel;
    commandNameText->SetText(command.name);
    icon->sprite = Sprite::Named(command.HasNoInput() ? "ph_play" : "ph_sliders");
    // Keys "Ctrl" and "K" read "Ctrl+K"; a command without keys has its label hidden below.
    shortcutText->SetText(Join(command.KeyCodes(), "+"));
    shortcutText->GetNode().SetActive(!command.KeyCodes().empty());
}

void CommandOption::Execute() {
    if (commandInfo_->HasNoInput())
        commandInfo_->Invoke();
    else
        panel_->OpenCommandInputPromtFor(*commandInfo_);
}

void OptionGroup::Setup(const std::string& groupName, DevelopmentConsolePanel& panel) {
    gourpNameText->SetText(groupName);
    panel_ = &panel;
}

void OptionGroup::AddCommand(const Command& command) {
    // Uses the panel from the group's Setup, which therefore has to come first.
    Templates::Build<CommandOption>(GetNode()).Setup(command, *panel_);
}

}  // namespace devtools
