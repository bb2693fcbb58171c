/*
 * Checks how functions are offered as developer options: parameter types are read from the C++
 * signature, and a call takes loose values that must fit them. Definitions list such options under
 * a name and can be found for as long as they live.
 */
#include "foundation/devtools/dev_options.h"

#include <gtest/gtest.h>

namespace devtools {
namespace {

int Twice(int number) { return 2 * number; }

TEST(DevOptions, ParametersComeFromTheSignatureAndValuesArriveInOrder) {
    std::string called;
    const auto record = [&](const std::string& sku, int count, float scale) {
        called = fmt::format("{} {} {}", sku, count, int(scale * 10));
    };
    // Names go by position and may be fewer than the parameters; the third has none and is called
    // "value".
    const DevOption buy{"Shop", "Buy", record, {"sku", "count"}};

    const auto& parameters = buy.function.Parameters();
    ASSERT_EQ(parameters.size(), 3u);
    EXPECT_EQ(parameters[0].type, ParameterType::Text);
    EXPECT_EQ(parameters[1].type, ParameterType::Integer);
    EXPECT_EQ(parameters[1].name, "count");
    EXPECT_EQ(parameters[2].type, ParameterType::Float);
    EXPECT_EQ(parameters[2].name, "value");

    // One value for three parameters, and text where an int belongs, both throw before the
    // function runs, which is why called is still empty.
    EXPECT_ANY_THROW(buy.function.Invoke({"gems"}));
    EXPECT_ANY_THROW(buy.function.Invoke({"gems", "3", 0.5f}));
    EXPECT_EQ(called, "");
    buy.function.Invoke({"gems", 3, 0.5f});
    EXPECT_EQ(called, "gems 3 5");
}

TEST(DevOptions, ADefinitionIsFoundWhileItLives) {
    {
        const DevelopmentOptionsDefinition listed{"Test.Listed", {{"Math", "Twice", Twice, {"number"}}}};
        // Options may also come from a function that makes the list.
        const DevelopmentOptionsDefinition made{
            "Test.Made",
            [] { return std::vector<DevOption>{{"A", "One", [] {}}, {"A", "Two", {{"Ctrl", "F1"}}, [] {}}}; }};
        EXPECT_EQ(DevelopmentOptionsDefinition::Find("Test.Listed"), &listed);
        EXPECT_EQ(DevelopmentOptionsDefinition::All().back(), &made);
        EXPECT_EQ(made.Options().at(1).shortCut.keyCodes, (KeyCodes{"Ctrl", "F1"}));
    }
    // Leaving the block took the name out of the list, so Find does not return a pointer to a dead
    // definition.
    EXPECT_EQ(DevelopmentOptionsDefinition::Find("Test.Listed"), nullptr);
}

}  // namespace
}  // namespace devtools
