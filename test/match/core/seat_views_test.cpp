#include "match/core/views/seat_views.h"

#include <gmock/gmock.h>

#include "engine/kernel/resources.h"
#include "match/core/views/day_and_night.h"
#include "test/support/match_test.h"

using testing::ElementsAre;

namespace match {
namespace {

template <int number, int placeInSeat> struct Widget final : VornView {
    static const engine::TypeOf<Widget> type;
    static constexpr int layer = placeInSeat;
};
using Chair = Widget<0, 0>;
using Name = Widget<1, 9>;
using Timer = Widget<2, 8>;
struct Votes final : VornView {
    static const engine::TypeOf<Votes> type;
};
template <> const engine::TypeOf<Chair> Chair::type{"Test.ChairWidget", {engine::Base<VornView>()}};
template <> const engine::TypeOf<Name> Name::type{"Test.NameWidget", {engine::Base<VornView>()}};
template <> const engine::TypeOf<Timer> Timer::type{"Test.TimerWidget", {engine::Base<VornView>()}};
const engine::TypeOf<Votes> Votes::type{"Test.VotesWidget", {engine::Base<VornView>()}};

struct SeatViews : test::MatchTest {
    SeatViews() : MatchTest({}) {
        seats = world.Find<PlayerInfoVornViewFactory>();
        for (int seat = 0; seat < 11; ++seat)
            seats->CreatePlayerInfoViewParent(seat + 20, seat);
    }
    engine::Ref<PlayerInfoVornViewFactory> seats;
};

TEST_F(SeatViews, LieInTheirLayersInWhateverOrderTheyAreMade) {
    auto& votes = seats->CreateView<Votes>(23);
    auto& name = seats->CreateView<Name>(23);
    auto& timer = seats->CreateView<Timer>(23);
    auto& chair = seats->CreateView<Chair>(23);
    std::vector<engine::Node*> order;
    for (auto& child : seats->SeatOf(23).Children())
        order.push_back(child.get());
    EXPECT_THAT(order, ElementsAre(&chair.GetNode(), &timer.GetNode(), &name.GetNode(), &votes.GetNode()));
}

TEST_F(SeatViews, AreFoundByPlayerAndClass) {
    auto& first = seats->CreateView<Name>(20);
    auto& second = seats->CreateView<Name>(20);
    EXPECT_NE(&first, &second);
    EXPECT_EQ(&seats->GetView<Name>(20), &second);
    EXPECT_EQ(&seats->GetOrCreateView<Name>(20), &second);
    second.GetNode().Destroy();
    loop.Frame();
    EXPECT_EQ(seats->TryGetView<Name>(20), nullptr);
    EXPECT_THROW(seats->GetView<Timer>(20), std::out_of_range);
    EXPECT_THROW(seats->CreateView<Name>(99), std::out_of_range);
    EXPECT_EQ(seats->GetPlayerDirection(99), Direction::None);
    EXPECT_EQ(seats->GetPlayerDirection(20), Direction::South);
    EXPECT_EQ(seats->GetPlayerDirection(22), Direction::East);
    EXPECT_EQ(seats->GetPlayerDirection(28), Direction::West);
}

TEST(VornViewConfig, TakesTheTemplateForTheSeatsSide) {
    using enum PlayerRelativePositionToBoard;
    const Vorn::VornViewConfig flipped{"usual", "flipped", "", "", ""}, four{"usual", "", "down", "left", "right"},
        plain{"usual", "", "", "", ""};
    struct {
        PlayerRelativePositionToBoard position;
        const char *flipped, *four;
    } rows[] = {{North, "flipped", "down"},   {NorthEast, "usual", "left"},   {East, "usual", "left"},
                {SouthEast, "usual", "left"}, {South, "usual", "usual"},      {SouthWest, "flipped", "right"},
                {West, "flipped", "right"},   {NorthWest, "flipped", "right"}};
    for (auto& row : rows) {
        SCOPED_TRACE(engine::EnumName(row.position));
        EXPECT_EQ(flipped.For(row.position), row.flipped);
        EXPECT_EQ(four.For(row.position), row.four);
        EXPECT_EQ(plain.For(row.position), "usual");
    }
}

TEST_F(SeatViews, DayAndNight) {
    StartGame();
    Picture("day");
    auto turning = world.Find<DayAndNightView>()->SetTime(false);
    loop.Run(0.55);
    EXPECT_FALSE(turning.Done());
    Picture("dark");
    loop.Run(1.8);
    EXPECT_FALSE(turning.Done());
    loop.Run(0.2);
    EXPECT_TRUE(turning.Done());
    Picture("night");
}

}  // namespace
}  // namespace match
