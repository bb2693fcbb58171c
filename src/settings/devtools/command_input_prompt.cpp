/*
 * Builds one text field for each parameter of a command, turns the texts into values and invokes
 * the command with them. Setup opens the prompt, Submit walks through the fields, and Execute
 * parses, invokes and closes. The fields stand in the order of the parameters, and Execute relies
 * on that to pair them by index. Only a pointer to the command is kept, so the command must
 * outlive the open prompt.
 */
#include "settings/devtools/command_input_prompt.h"

#include <charconv>

#include "engine/kernel/template.h"

using namespace engine;

namespace devtools {

const TypeOf<CommandInputPrompt> CommandInputPrompt::type{
    "Ostrel.DevelopmentConsole.Development.Panel.CommandInputPrompt",
    {Field("title", &CommandInputPrompt::title),
     Field("inputFieldsContainer", &CommandInputPrompt::inputFieldsContainer),
     Operation("Execute", &CommandInputPrompt::Execute), Operation("Cancel", &CommandInputPrompt::Cancel)}};

namespace {

TextInput::Content ContentFor(ParameterType type) {
    if (type == ParameterType::Integer) return TextInput::Content::Integer;
    if (type == ParameterType::Float) return TextInput::Content::Decimal;
    return TextInput::Content::Standard;
}

template <class Number> Number ParseNumber(const Parameter& parameter, const std::string& text) {
    Number number{};
    const char* end = text.data() + text.size();
    const auto parsed = std::from_chars(text.data(), end, number);
    // Both checks are needed: "12a" parses as 12 but stops before the end, while an empty text or
    // an integer too large for its type sets the error code.
    if (parsed.ec != std::errc() || parsed.ptr != end)
        throw std::invalid_argument("'" + text + "' is no number for " + parameter.name);
    return number;
}

Value ParseValue(const Parameter& parameter, const std::string& text) {
    if (parameter.type == ParameterType::Integer) return ParseNumber<int>(parameter, text);
    if (parameter.type == ParameterType::Float) return ParseNumber<float>(parameter, text);
    return text;
}

}  // namespace

void CommandInputPrompt::Setup(const Command& command) {
    // Clears what an earlier command left behind, so that the indexes of the new fields start at 0
    // and match the parameters.
    Close();
    command_ = &command;
    title->SetText(command.name);
    GetNode().SetActive(true);
    for (const auto& parameter : command.Parameters())
        AddField(parameter);
    if (!inputFields_.empty()) inputFields_.front()->Focus();
}

void CommandInputPrompt::AddField(const Parameter& parameter) {
    Node& row = Templates::Build("Console_Parameter", *inputFieldsContainer);
    row.At("Name").Find<Label>()->SetText(parameter.name + "  ·  " + EnumName(parameter.type));
    auto& field = *row.FindBelow<TextInput>();
    field.GetNode().name = parameter.name;
    field.placeholder->SetText(parameter.name);
    field.content = ContentFor(parameter.type);
    // The index is taken before the field is added, so it is the field's own place in the list.
    field.submitted.Add(this, [this, index = inputFields_.size()](const std::string&) { Submit(index); });
    inputFields_.push_back(&field);
}

void CommandInputPrompt::Submit(std::size_t field) {
    // With three fields, 0 leads to 1 and 1 to 2, while 2 has no successor and executes.
    if (field + 1 < inputFields_.size())
        inputFields_[field + 1]->Focus();
    else
        Execute();
}

void CommandInputPrompt::Execute() {
    // After Close there is no command, so a late call does nothing.
    if (!command_) return;
    std::vector<Value> values;
    // All texts are parsed before the command is invoked, so a bad second value stops it before it
    // has done anything. An exception here or in Invoke skips Close, which keeps the typed texts
    // for another try.
    for (std::size_t i = 0; i < inputFields_.size(); ++i)
        values.push_back(ParseValue(command_->Parameters()[i], inputFields_[i]->Text()));
    command_->Invoke(values);
    Close();
}

void CommandInputPrompt::Close() {
    command_ = nullptr;
    inputFields_.clear();
    inputFieldsContainer->DestroyChildren();
    GetNode().SetActive(false);
}

}  // namespace devtools
