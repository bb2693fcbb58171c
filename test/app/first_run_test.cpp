#include "account/progress/signup_reward_flow.h"
#include "account/signin/popup_enter_name.h"
#include "engine/view/text_input.h"
#include "foundation/data/data_manager.h"
#include "test/support/start_test.h"

namespace {

using namespace test;
using foundation::Data;
using Flow = account::SignupRewardFlow;

/// The first minutes of a new player, on the game's own home screen and with a server that keeps its own books.
struct FirstRun : StartTest {
    bool HomeHas(const std::string& node) {
        return RunUntil([&] { return Find(node) != nullptr; });
    }
    engine::Node* Find(const std::string& name) {
        for (auto* root : world.Roots())
            if (engine::Node* found = root->Named(name); found && found->Active()) return found;
        return nullptr;
    }
    std::string Coins() { return Find("Coins")->At("Text").Find<engine::Label>()->Text(); }
};

TEST_F(FirstRun, FromTheFirstStartToTheFirstMatch) {
    Launch();
    ASSERT_TRUE(ComesHome());
    ASSERT_TRUE(HomeHas("Popup_EnterName"));
    EXPECT_EQ(Coins(), "۰");
    Picture("first_run_1");
    Find("Popup_EnterName")->Named("Form")->At("Name").Find<engine::TextInput>()->Focus();
    engine::Keyboard::Type("آرش");
    Tap("Above");
    Tap("Accept");
    Tap("Submit");
    ASSERT_TRUE(HomeHas("VornRewardPresentationRootView"));
    Settle(1);
    Picture("first_run_2");
    engine::Pointer::Tap(engine::Vec2{270, 500});
    Settle(1);
    Picture("first_run_3");
    ASSERT_TRUE(HomeHas("ForcedStartHighlight"));
    EXPECT_EQ(Coins(), "۵۰۰");
    Picture("first_run_4");
    Tap("Start");
    EXPECT_FALSE(Flow::IsActive());
    EXPECT_EQ(Data<foundation::ProfileName>(), "آرش");
}

}  // namespace
