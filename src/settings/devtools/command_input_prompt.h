#pragma once
#include "engine/view/text_input.h"
#include "settings/devtools/development_console_manager.h"

namespace devtools {

/// Asks for an option's parameters, one field for each, and runs it. Hidden while idle.
class CommandInputPrompt final : public engine::Component {
public:
    static const engine::TypeOf<CommandInputPrompt> type;

    void Setup(const Command& command);
    /// Throws, and stays open, when a number can't be read or the option fails.
    void Execute();
    void Cancel() { Close(); }
    void Close();

private:
    void AddField(const Parameter& parameter);
    /// The enter key leads to the next field, and from the last one runs the option.
    void Submit(std::size_t field);

    engine::Ref<engine::Label> title;
    engine::Ref<engine::Node> inputFieldsContainer;

    std::vector<engine::Ref<engine::TextInput>> inputFields_;
    const Command* command_ = nullptr;
};

}  // namespace devtools
