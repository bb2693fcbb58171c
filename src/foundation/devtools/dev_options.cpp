/*
 * Keeps the registry of option sets and checks calls to their functions. A definition enters its
 * own address when constructed and takes it out when destroyed, so the list holds living objects
 * in order of registration.
 */
#include "foundation/devtools/dev_options.h"

#include <algorithm>
#include <stdexcept>

namespace devtools {
namespace {

// Made on first use, because definitions are globals in several source files whose order of
// initialisation isn't fixed.
std::vector<const DevelopmentOptionsDefinition*>& Definitions() {
    static std::vector<const DevelopmentOptionsDefinition*> all;
    return all;
}

}  // namespace

void OptionFunction::SetParameters(const std::vector<ParameterType>& types, std::vector<std::string> names) {
    // Surplus names are dropped and missing ones become "value": two parameters with only {"sku"}
    // are shown as "sku" and "value".
    names.resize(types.size(), "value");
    for (std::size_t i = 0; i < types.size(); ++i)
        parameters_.push_back({names[i], types[i]});
}

void OptionFunction::Invoke(const std::vector<Value>& values) const {
    // The call indexes `values` by parameter without a check of its own, so the count must match
    // here. A value of the wrong type makes std::get throw.
    if (values.size() != parameters_.size())
        throw std::invalid_argument(
            fmt::format("the option takes {} values, not {}", parameters_.size(), values.size()));
    call_(values);
}

DevOption::DevOption(std::string group, std::string commandName, ShortCutAttribute shortCut,
                     std::function<void()> function)
    : option{std::move(group), std::move(commandName)},
      shortCut(std::move(shortCut)),
      function(std::move(function), {}) {}

// Copies the options into a vector, since the array behind an initializer list doesn't outlive the
// constructor call.
DevelopmentOptionsDefinition::DevelopmentOptionsDefinition(std::string fullName,
                                                           std::initializer_list<DevOption> options)
    : DevelopmentOptionsDefinition(std::move(fullName), [list = std::vector(options)] { return list; }) {}

DevelopmentOptionsDefinition::DevelopmentOptionsDefinition(std::string fullName,
                                                           std::function<std::vector<DevOption>()> makeOptions)
    : fullName_(std::move(fullName)), makeOptions_(std::move(makeOptions)) {
    // Registers the address, so a definition must stay where it is; `makeOptions_` doesn't run
    // yet.
    Definitions().push_back(this);
}

DevelopmentOptionsDefinition::~DevelopmentOptionsDefinition() { std::erase(Definitions(), this); }

const std::vector<const DevelopmentOptionsDefinition*>& DevelopmentOptionsDefinition::All() { return Definitions(); }

// Of definitions with the same name, the one registered first is found.
const DevelopmentOptionsDefinition* DevelopmentOptionsDefinition::Find(const std::string& fullName) {
    const auto found = std::ranges::find(All(), fullName, &DevelopmentOptionsDefinition::FullName);
    return found == All().end() ? nullptr : *found;
}

}  // namespace devtools
