/*
 * Turns the registered option definitions into two flat lists, commands for the browser to show
 * and shortcuts for the panel to test in each frame. Both are filled in the constructor, so a
 * changed set of exclusions needs a new manager.
 */
#include "settings/devtools/development_console_manager.h"

#include "foundation/util/log.h"

namespace devtools {

void Command::Invoke(const std::vector<Value>& values) const {
    foundation::LogInfo("[DevConsole] Run {}", FullLabel());
    methodInfo_.Invoke(values);
}

Definitions ExtractExcludedOptions(const std::vector<std::string>& names) {
    Definitions definitions;
    for (const auto& name : names)
        if (auto* definition = DevelopmentOptionsDefinition::Find(name)) definitions.insert(definition);
    return definitions;
}

DevelopmentConsoleManager::DevelopmentConsoleManager(const Definitions& excluded) {
    for (const auto* definition : DevelopmentOptionsDefinition::All()) {
        if (excluded.contains(definition)) continue;
        // The guard is per definition: a throw ends the inner loop, so options added before it
        // stay and those after it are missing.
        engine::Guarded(definition->FullName().c_str(), [&] {
            for (const auto& option : definition->Options())
                Add(option);
        });
    }
}

void DevelopmentConsoleManager::Add(const DevOption& option) {
    // An option without a command name is a shortcut only, and one without keys a command only.
    const KeyCodes& chord = option.shortCut.keyCodes;
    if (!option.option.commandName.empty())
        commandInfos_.emplace_back(option.option, option.function).SetShortcut(chord);
    if (!chord.empty()) shortCutInfos_.push_back({chord, option.function});
}

}  // namespace devtools
