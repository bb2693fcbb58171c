#pragma once
#include <set>

#include "foundation/devtools/dev_options.h"

namespace devtools {

/// One option as the console lists it.
class Command {
public:
    Command(const DevOptionAttribute& option, OptionFunction methodInfo)
        : name(option.commandName), group(option.group), methodInfo_(std::move(methodInfo)) {}

    const std::vector<Parameter>& Parameters() const { return methodInfo_.Parameters(); }
    bool HasNoInput() const { return Parameters().empty(); }
    /// Notes the run in the log. What the option throws goes to the caller.
    void Invoke(const std::vector<Value>& values = {}) const;
    std::string FullLabel() const { return group + ": " + name; }
    void SetShortcut(devtools::KeyCodes keyCodes) { keyCodes_ = std::move(keyCodes); }
    const devtools::KeyCodes& KeyCodes() const { return keyCodes_; }

    const std::string name;
    const std::string group;

private:
    OptionFunction methodInfo_;
    devtools::KeyCodes keyCodes_;
};

struct ShortCutInfo {
    KeyCodes keyCodes;
    OptionFunction action;
    void Invoke() const { action.Invoke({}); }
};

using Definitions = std::set<const DevelopmentOptionsDefinition*>;
/// The definitions with those full names. A name that none has is ignored.
Definitions ExtractExcludedOptions(const std::vector<std::string>& names);

/// The options and shortcuts of all definitions that are registered when it is made, in their order.
class DevelopmentConsoleManager {
public:
    explicit DevelopmentConsoleManager(const Definitions& excluded);
    const std::vector<Command>& Commands() const { return commandInfos_; }
    const std::vector<ShortCutInfo>& Shortcuts() const { return shortCutInfos_; }

private:
    void Add(const DevOption& option);

    std::vector<ShortCutInfo> shortCutInfos_;
    std::vector<Command> commandInfos_;
};

}  // namespace devtools
