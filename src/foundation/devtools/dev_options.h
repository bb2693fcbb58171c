// Options of the development console (`./play --console`). Any source file declares its own, and the console finds
// them:
//
//     const devtools::DevelopmentOptionsDefinition kShopOptions{"Features.Shop.ShopDevOptions", {
//         {"Shop", "Open Starter Pack", OpenStarterPack},
//         {"Shop", "Buy Package", [](std::string sku, int count) { Buy(sku, count); }, {"sku", "count"}},
//     }};
#pragma once
#include <functional>
#include <string>
#include <variant>
#include <vector>

namespace devtools {

/// The value of one parameter. The console's prompt can ask for these three types.
using Value = std::variant<int, float, std::string>;
enum class ParameterType { Integer, Float, Text };

struct Parameter {
    std::string name;
    ParameterType type;
};

/// Keys that are held together, by the names on their caps: {"Ctrl", "F1"}.
using KeyCodes = std::vector<std::string>;

/// The function behind an option. Its result is dropped; a task that it returns runs on by itself.
class OptionFunction {
public:
    template <class R, class... A> OptionFunction(std::function<R(A...)> function, std::vector<std::string> names) {
        SetParameters({TypeOf<std::remove_cvref_t<A>>()...}, std::move(names));
        call_ = [function](const std::vector<Value>& values) {
            Call(function, values, std::index_sequence_for<A...>());
        };
    }

    const std::vector<Parameter>& Parameters() const { return parameters_; }
    /// Throws when the values don't fit the parameters.
    void Invoke(const std::vector<Value>& values) const;

private:
    template <class T> static constexpr ParameterType TypeOf() {
        if constexpr (std::is_same_v<T, int>) return ParameterType::Integer;
        if constexpr (std::is_same_v<T, float>) return ParameterType::Float;
        static_assert(std::is_same_v<T, int> || std::is_same_v<T, float> || std::is_same_v<T, std::string>,
                      "The parameters of an option are int, float or std::string");
        return ParameterType::Text;
    }
    template <class R, class... A, std::size_t... I>
    static void Call(const std::function<R(A...)>& function, const std::vector<Value>& values,
                     std::index_sequence<I...>) {
        (void)function(std::get<std::remove_cvref_t<A>>(values[I])...);
    }
    void SetParameters(const std::vector<ParameterType>& types, std::vector<std::string> names);

    std::vector<Parameter> parameters_;
    std::function<void(const std::vector<Value>&)> call_;
};

/// Where the console lists an option.
struct DevOptionAttribute {
    std::string group;
    std::string commandName;
};

struct ShortCutAttribute {
    KeyCodes keyCodes;
};

struct DevOption {
    /// `function` is a function or a lambda; `parameterNames` are shown in the prompt's empty fields.
    template <class F>
    DevOption(std::string group, std::string commandName, F function, std::vector<std::string> parameterNames = {})
        : option{std::move(group), std::move(commandName)},
          function(std::function(std::move(function)), std::move(parameterNames)) {}
    /// An option without parameters that a chord runs too. With an empty `commandName` it is not listed.
    DevOption(std::string group, std::string commandName, ShortCutAttribute shortCut, std::function<void()> function);

    DevOptionAttribute option;
    ShortCutAttribute shortCut;
    OptionFunction function;
};

/// A named set of options. It registers itself for as long as it lives; the configuration can exclude it by its name.
class DevelopmentOptionsDefinition {
public:
    DevelopmentOptionsDefinition(std::string fullName, std::initializer_list<DevOption> options);
    /// For options that are made from a table: `makeOptions` runs when the console starts.
    DevelopmentOptionsDefinition(std::string fullName, std::function<std::vector<DevOption>()> makeOptions);
    DevelopmentOptionsDefinition(const DevelopmentOptionsDefinition&) = delete;
    ~DevelopmentOptionsDefinition();

    const std::string& FullName() const { return fullName_; }
    std::vector<DevOption> Options() const { return makeOptions_(); }

    /// In the order of their registration.
    static const std::vector<const DevelopmentOptionsDefinition*>& All();
    /// Null when no definition has that name.
    static const DevelopmentOptionsDefinition* Find(const std::string& fullName);

private:
    std::string fullName_;
    std::function<std::vector<DevOption>()> makeOptions_;
};

}  // namespace devtools
