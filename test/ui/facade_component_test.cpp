/*
 * Runs a sample facade component through the ways it can be called: directly with data, by a
 * button's click and by JSON. Operation chooses the work by identifier and writes to done, which
 * the tests compare. Ordinary exceptions end in HandleException and the error log, while a missing
 * variant goes on to the caller.
 */
#include "ui/facades/facade_component.h"

#include "engine/view/button.h"
#include "test/support/screen_test.h"
#include "ui/facades/identifiers.h"

using namespace engine;
using namespace ui;

namespace {

struct SampleBtnComponent final : SwitchedFacadeComponent<Identifiers::GroupBtn, int> {
    static const TypeOf<SampleBtnComponent> type;
    std::string done;

    void Operation() override {
        switch (identifier) {
        case Identifiers::GroupBtn::EditName: done += fmt::format("edit {};", dto); break;
        case Identifiers::GroupBtn::Search: throw std::runtime_error("no groups");
        // Reached by identifiers without a case, Null among them. This failure is meant for the
        // programmer, so it bypasses HandleException.
        default: FailForIdentifier();
        }
    }
    void HandleException(const std::exception& error) override { done += std::string("handled ") + error.what(); }
};
const TypeOf<SampleBtnComponent> SampleBtnComponent::type{
    "Test.SampleBtnComponent", {Base<ComponentAbstract>(), Field("identifier", &SampleBtnComponent::identifier)}};

struct FacadeTest : test::ScreenTest {
    Node& node = Template::Parse(R"({"name": "Edit", "template": "Button_Gold", "Button": {"click": "Execute"},
                                     "SampleBtnComponent": {"identifier": "EditName"}})")
                     .Build(*screen);
    // Found through node, so it must be declared after it: members are initialized in the order of
    // declaration.
    SampleBtnComponent& component = *node.Find<SampleBtnComponent>();
};

TEST_F(FacadeTest, ACallWithoutDataOrIdentifierKeepsTheLastOnes) {
    component.Execute(7);
    // The click passes no data, so the 7 of the call before is used again.
    Tap("Edit");
    component.ExecuteJson(R"({"dto": 8})");
    // Clearing the identifier proves that the next call reads it from the JSON, where letter case
    // doesn't matter. That call has no dto and keeps the 8.
    component.identifier = Identifiers::GroupBtn::Null;
    component.ExecuteJson(R"({"identifier": "editname"})");
    EXPECT_EQ(component.done, "edit 7;edit 7;edit 8;edit 8;");
}

TEST_F(FacadeTest, AFailureIsLoggedAndHandledAndDoesNotReachTheCaller) {
    component.ExecuteJson(R"({"identifier": "Search"})");
    EXPECT_EQ(component.done, "handled no groups");
    const auto logged = TakeErrors();
    ASSERT_EQ(logged.size(), 1u);
    EXPECT_TRUE(logged[0].starts_with("Service SampleBtn_Search throw exception : no groups")) << logged[0];
}

TEST_F(FacadeTest, AnUnknownVariantIsTheCallersFault) {
    // The unknown name ends as Null, which is the name the message reports. An empty done shows
    // that HandleException was not run.
    try {
        component.ExecuteJson(R"({"identifier": "nonsense"})");
        ADD_FAILURE() << "it ran";
    } catch (const MissingVariant& error) {
        EXPECT_STREQ(error.what(), "You should Create property by name Null in FacadeSampleBtn class.");
    }
    EXPECT_EQ(component.done, "");
}

}  // namespace
