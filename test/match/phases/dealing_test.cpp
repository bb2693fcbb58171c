/*
 * Follows a role from its message to the footer and the role book. Told live, it runs through
 * stages that the tests wait for in turn: cards fly out, the own card lies face down, turns over
 * and makes way for the table items. Told again, it skips the show and leaves the role and its
 * book at once, which the tests of the book use to get there quickly.
 */
#include "foundation/settings/restriction_service.h"
#include "match/flow/dealing/dealt_cards.h"
#include "match/flow/dealing/role_description.h"
#include "match/seats/widgets/item_views.h"
#include "test/match/flow/flow_test.h"

namespace match {
namespace {

struct Dealing : test::FlowTest {
    // Compares with the text of the role's own asset, so it tells which role is described without
    // repeating the wording.
    bool Describes(RoleType role) { return Shows(GetAsset(role).RoleDescription()); }
};

TEST_F(Dealing, CardsFlyToAllAndTheOwnOneTurnsOver) {
    // Gives seat 2 an item before the cards are dealt, to see that it waits until they are gone.
    model.Players[2].DecorativeItems[CosmeticItemsType::TableItem] = {{{Direction::None, "vase"}}};
    Tell(RoleDistributionResponse{.Role = RoleType::DetectiveRoleType});
    EXPECT_EQ(model.MyRole, RoleType::DetectiveRoleType);
    // Waits for a moment at which all ten cards are on the table together.
    ASSERT_TRUE(RunUntil([&] { return world.FindAll<TableDistributionRoleCardView>().size() == 10; }, 8));
    loop.Run(0.6);
    Picture("dealing");

    // The card is there before its role can be read, so its existence and its text are awaited
    // separately.
    ASSERT_TRUE(RunUntil([&] { return world.Find<RevealedRoleCardView>(); }, 8));
    EXPECT_FALSE(Shows("کارآگاه"));  // it still lies face down
    ASSERT_TRUE(RunUntil([&] { return Describes(RoleType::DetectiveRoleType); }, 8));
    loop.Run(0.8);
    Picture("revealed_role");
    // While the card is open neither the footer nor the item may show; both come after it.
    EXPECT_FALSE(Shows("نقش تو:"));
    EXPECT_FALSE(At<TableItemView>(2));

    ASSERT_TRUE(RunUntil([&] { return At<TableItemView>(2); }, 10));
    EXPECT_FALSE(world.Find<RevealedRoleCardView>()) << "it would cover how the item comes in";
    EXPECT_FALSE(world.Find<TableDistributionRoleCardView>());
    loop.Run(1);
    EXPECT_TRUE(Shows("نقش تو:</color> کارآگاه"));
    Picture("role_footer");
}

TEST_F(Dealing, ThatIsOverLeavesTheRoleAndItsBook) {
    const RoleType mine = RoleType::MayorRoleType;
    TellAgain(RoleDistributionResponse{.Role = mine});
    EXPECT_TRUE(world.FindAll<TableDistributionRoleCardView>().empty());
    Tap("BackgroundButton");
    EXPECT_TRUE(Describes(mine));
    Picture("role_book");
    Tap("NextRoleButton");
    EXPECT_TRUE(Describes(GetNextRoleConfigType(mine)));
    Picture("role_book_next");
    // The book stands one role past ours, so the first tap returns to our role and the second
    // reaches the one before it.
    Tap("PreviousRoleButton");
    Tap("PreviousRoleButton");
    EXPECT_TRUE(Describes(GetPreviousRoleConfigType(mine)));
    Tap("Close");
    // Opened again, the book starts at the own role and not at the page where it was closed.
    Tap("BackgroundButton");
    EXPECT_TRUE(Describes(mine));
}

TEST_F(Dealing, WhoWatchesHasNoRole) {
    // Has to be set before the role is told, as it decides whether the role is taken in. A watcher
    // keeps None and gets no button for the book.
    model.IsSpectator = true;
    TellAgain(RoleDistributionResponse{.Role = RoleType::MayorRoleType});
    EXPECT_EQ(model.MyRole, RoleType::None);
    EXPECT_FALSE(Has("BackgroundButton"));
}

TEST_F(Dealing, InAForeignLanguageTheBookStaysShut) {
    // Stands in for the service and reports a restriction whatever the settings are.
    struct Restricted final : engine::Object, foundation::RestrictionService {
        bool IsRestricted() override { return true; }
    };
    foundation::ServiceLocator::Register(engine::Make<Restricted>());
    TellAgain(RoleDistributionResponse{.Role = RoleType::MayorRoleType});
    Tap("BackgroundButton");
    // The name of the role is still shown; only the tap that would open its description does
    // nothing.
    EXPECT_TRUE(Shows("شهردار"));
    EXPECT_FALSE(world.Find<DescriptionRolePopupView>());
}

// Built on the plain match fixture, so the role arrives before any start message has set up the
// seats.
struct EarlyDealing : test::MatchTest {};

TEST_F(EarlyDealing, TheRoleIsShownThoughNoSeatStands) {
    Tell(RoleDistributionResponse{.Role = RoleType::GodFatherRoleType});
    ASSERT_TRUE(RunUntil([&] { return Shows("پدرخوانده"); }, 8));
    loop.Run(0.8);
    Picture("revealed_vavuz");
    EXPECT_TRUE(RunUntil([&] { return Shows("نقش تو:"); }, 8));
}

}  // namespace
}  // namespace match
