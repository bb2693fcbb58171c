/*
 * Checks the header, the seats' marks and the banners by what they show after a given time on the
 * loop's clock. Most tests send a message or call a view manager, run the loop for some seconds
 * and compare texts, so their numbers depend on how long typing and fading take. The banner tests
 * also hold the returned tasks and measure how long these take to be done. The last test needs no
 * match and goes through the role tables alone.
 */
#include "engine/draw/rich.h"
#include "engine/kernel/utf8.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/header/header.h"
#include "match/flow/role_mappings.h"
#include "match/flow/speaking/speaker_views.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/item_views.h"
#include "match/transport/contract/cards.h"
#include "test/match/flow/flow_test.h"
#include "ui/popups/popup_message.h"

namespace match {
namespace {

struct DaysAndNights : test::FlowTest {
    std::string Title() { return Label<HeaderTitleView>("TitleText"); }
    std::string Day() { return Label<HeaderDayIndicatorView>("DayIndicatorText"); }
    // Gives an empty string while the view doesn't exist, so a missing header and an empty one
    // look the same to the tests. If the view exists, the named label must too.
    template <class V> std::string Label(const char* name) {
        auto* view = world.Find<V>();
        return view ? view->GetNode().At(name).template Find<engine::Label>()->Text() : "";
    }
};

TEST_F(DaysAndNights, DayBreaks) {
    Tell(DayAnnouncementResponse{.Day = 2});
    loop.Run(2.5);
    // At 2.5 s nothing may be written yet, and at 2.5 + 3 = 5.5 s both the day and its title must
    // stand.
    EXPECT_EQ(Day(), "");  // the screen is still dark
    loop.Run(3);
    EXPECT_EQ(Day(), "روز دوم");
    EXPECT_EQ(Title(), "صبح شد");
    EXPECT_EQ(model.ProgressionRank(), 4);
    EXPECT_TRUE(Shows("۱۰ زنده"));
    // Set in the model without any message: of ten players two are out, and the header must come
    // to 8 by itself.
    model.EliminatedPlayers = {3, 5};
    EXPECT_TRUE(Shows("۸ زنده"));
    Picture("day");
}

TEST_F(DaysAndNights, WhatIsToldAgainNeverGoesBack) {
    // Day 2, which ranks 4, is told to a table that stands somewhere else. From night 1 it moves
    // on to 4, and on day 2 it stays at 4. Night 2 and day 3 are already later, so there the rank
    // must stay as it was.
    struct {
        DayTimeSection section;
        int number, told;
        bool shown;
    } rows[] = {{DayTimeSection::Night, 2, 2, false},
                {DayTimeSection::Night, 1, 2, true},
                {DayTimeSection::Day, 2, 2, true},
                {DayTimeSection::Day, 3, 2, false}};
    for (auto& row : rows) {
        // Number and section in one figure, the number in the tens, so a failure names its row.
        SCOPED_TRACE(row.number * 10 + int(row.section));
        model.DayTimeSection = row.section;
        model.SectionNumber = row.number;
        const int before = model.ProgressionRank();
        TellAgain(DayAnnouncementResponse{.Day = row.told});
        EXPECT_EQ(model.ProgressionRank(), row.shown ? 4 : before);
    }
}

TEST_F(DaysAndNights, InsomniaLeadsToTheNextDayAtOnce) {
    Tell(InsomniaAdvanceDayResponse{.Day = 3});
    // Checked without running the loop, unlike the daybreak above, where the indicator waits for
    // the dark to lift. The rank is twice the day, 2 * 3 = 6.
    EXPECT_EQ(Day(), "روز سوم");
    EXPECT_EQ(model.ProgressionRank(), 6);
}

TEST_F(DaysAndNights, NightEndsWithItsWidgets) {
    auto& popup = world.Find<MatchScreen>()->GetOrCreate<SkipTurnView>();
    popup.ActivateView();
    // The cleaner closes the view because it was registered for this state. The view itself knows
    // nothing of the night.
    The<UIStateCleaner>().RegisterViewToGetClean<NightPartOneState>(popup);
    Tell(NightToDayTransitionResponse());
    EXPECT_TRUE(popup.GetNode().Active());  // until the narrator has spoken
    ASSERT_TRUE(RunUntil([&] { return !popup.GetNode().Active(); }));
    loop.Run(2);
    EXPECT_EQ(Title(), "شب تمام شد");
}

TEST_F(DaysAndNights, HeaderCountsDown) {
    auto* timer = &The<HeaderTimerViewManager>();
    auto seconds = [&] { return Label<HeaderTimerView>("Content/TimerText"); };
    // The window began 10 s ago and ends in 20, so 20 of its 30 s are left and the ring is filled
    // to 2/3.
    timer->StartTimer(In(-10), In(20));
    EXPECT_EQ(seconds(), "۲۰");
    EXPECT_NEAR(world.Find<engine::Ring>()->amount, 2 / 3.0, 0.01);
    Picture("countdown");
    loop.Run(5);
    EXPECT_EQ(seconds(), "۱۵");
    // A window that is already over takes the ring away instead of leaving it at zero.
    timer->StartTimer(In(-10), In(-5));
    EXPECT_FALSE(world.Find<engine::Ring>());

    model.IsSpectator = true;
    // The window lies 5 s ahead and lasts 65 - 5 = 60 s. A spectator sees the full 60 at once, not
    // the 65 until its end.
    timer->StartTimer(In(5), In(65));  // begins now for who watches with a delay
    EXPECT_EQ(seconds(), "۶۰");
}

TEST_F(DaysAndNights, TitlesAreTypedInPlaceOfTheLast) {
    auto* title = &The<HeaderTitleViewManager>();
    title->ResetTitle();
    loop.Run(2);
    // The waving hand consists of two code points, the hand and its skin tone. After 0.03 s just
    // the first letter is typed, and it must be whole.
    title->SetRawTitle("👋🏽یک");
    loop.Run(0.03);
    EXPECT_EQ(Title(), "👋🏽");  // never half a letter
    loop.Run(0.5);
    EXPECT_EQ(Title(), "👋🏽یک");
    title->SetRawTitle("عنوانی که هرگز تمام نمی‌شود");
    loop.Run(0.3);
    // The new title comes while the long one is still being typed. That typing has to stop, or its
    // letters would end up in the new text.
    title->SetRawTitle("سه");  // while that one is typed
    loop.Run(0.6);
    EXPECT_EQ(Title(), "سه");
    title->ResetTitle();
    loop.Run(0.3);
    EXPECT_EQ(Title(), "");
}

TEST_F(DaysAndNights, NamesInTitlesAreNoTags) {
    // The name tries to close a noparse tag and to open others. Read back as rich text, the title
    // must yield these characters as plain letters.
    The<HeaderTitleViewManager>().SetTitle(HeaderTitleTextKey::PlayerSpeaking, {"2", "<size=90></noparse><i>"});
    loop.Run(4);
    EXPECT_EQ(engine::RichText::Read(Title()).plain, "نوبت: <size=90></noparse><i>");
}

TEST_F(DaysAndNights, VavuzMeetInTheIntroductionNight) {
    model.MyRole = RoleType::GodFatherRoleType;
    Tell(IntroNightVisiblePlayersResponse{.visiblePlayers = {{.PlayerId = 4, .Role = RoleType::NormalVavuzRoleType}}});
    // Seat 0 gets its mark although the message names only seat 4, as the own role is shown too.
    // The list of teammates holds the other one alone.
    EXPECT_TRUE(At<PlayerRoleCosmeticView>(4) && At<PlayerRoleCosmeticView>(0));
    EXPECT_FALSE(At<PlayerRoleCosmeticView>(1));
    EXPECT_EQ(model.MyTeammates.size(), 1u);
    Picture("teammates");
    TellAgain(NightToDayTransitionResponse());
    EXPECT_FALSE(At<PlayerRoleCosmeticView>(4));
}

TEST_F(DaysAndNights, TableItemsTakeTurns) {
    auto& items = model.Players[2].DecorativeItems[CosmeticItemsType::TableItem];
    for (auto* url : {"a", "b", "c"})
        items.push_back({{Direction::None, url}});
    const auto& who = model.Players[2];
    // The items go round by index, day - 1 modulo their number: with three items day 4 gives 3 % 3
    // = 0, so "a" again. A kind without items gives an empty address.
    for (auto [day, url] : {std::pair(1, "a"), {2, "b"}, {3, "c"}, {4, "a"}})
        EXPECT_EQ(who.ItemUrl(CosmeticItemsType::TableItem, std::size_t(day - 1)), url);
    EXPECT_EQ(who.ItemUrl(CosmeticItemsType::HandItem), "");
}

struct Banners : test::FlowTest {
    PhaseAnnouncerViewManager& announcer = The<PhaseAnnouncerViewManager>();
    // Runs the loop in steps of 0.01 s until the task is done, which sets how exact the result is.
    // For a banner that has already begun it gives the time that remains. The task has to end, or
    // this never returns.
    double Length(const engine::Task<>& banner) {
        const double begin = loop.game.now;
        while (!banner.Done())
            loop.Frame(0.01);
        return loop.game.now - begin;
    }
};

TEST_F(Banners, TakeAsLongAsTheirTitles) {
    const auto& asset = GetAsset(PhaseAnnouncerAssetUniqueIdentifiers::EarlyMidDaySleep);
    // The formula below holds only for a banner without a fixed duration, so this is made sure of
    // first.
    ASSERT_FALSE(asset.GetFixTypeDuration());
    const double letters = engine::utf8::Units(asset.GetTitleText());
    // Typing takes 0.05 s for each unit of the title, then come 1 s and 0.2 s: 20 units would make
    // 1 + 1 + 0.2 = 2.2 s. The start of the game has 1.2 s in place of the typing, 2.4 s in all. A
    // custom title takes the given 5 s plus the 0.2.
    EXPECT_NEAR(Length(announcer.PresentPhaseAnnouncerAsync(asset.id)), letters * 0.05 + 1 + 0.2, 0.05);
    EXPECT_NEAR(Length(announcer.PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::StartGame)),
                1.2 + 1 + 0.2, 0.05);
    EXPECT_NEAR(
        Length(announcer.PresentPhaseAnnouncerAsyncWithCustomTitle(5, PhaseAnnouncerCustomTextKey::SomeoneGotVertigo)),
        5.2, 0.05);
}

TEST_F(Banners, LaterOneIsNotCutShort) {
    auto first = announcer.PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::StartGame);
    // The first banner lasts 2.4 s, so it is still up at 1.5 s, when the second is asked for, and
    // over at 2.6 s. Its end must not take the second one's title away.
    loop.Run(1.5);
    auto second = announcer.PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::MySpeakingTurn);
    loop.Run(1.1);
    EXPECT_TRUE(first.Done());
    EXPECT_TRUE(Shows("نوبت توست، حرف بزن!"));
    Picture("banner");
    loop.Run(1);
    EXPECT_TRUE(second.Done());
    EXPECT_FALSE(Shows("نوبت توست، حرف بزن!"));
}

TEST_F(Banners, ArriveInFrontOfWhateverIsOpen) {
    ui::Popup_Message::Show({.Title = "فروشگاه"});
    announcer.PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::MySpeakingTurn).Forget();
    loop.Run(1);
    const engine::Node& ribbon = *world.Find<PhaseAnnouncerView>()->GetNode().Named("Ribbon");
    // Asks for the topmost graphic at the ribbon's origin, as a tap there would. It has to lie
    // below the announcer's view, not in the popup that was opened first.
    const auto* front = engine::GraphicAt(engine::LocalToScreen(ribbon, {}));
    ASSERT_TRUE(front);
    EXPECT_TRUE(front->GetNode().FindAbove<PhaseAnnouncerView>()) << front->GetNode().Path();
}

TEST_F(Banners, OwnDeathIsToldAfterTheTableHasHeardOfIt) {
    auto out = announcer.AnnounceEliminatedPlayers({0}, PhaseAnnouncerAssetUniqueIdentifiers::DayEliminatedPlayers);
    auto mine = announcer.PresentPhaseAnnouncerAsyncWithCustomTitle(
        2, PhaseAnnouncerCustomTextKey::YouHaveBeenEliminatedFromGame);
    // Both banners were asked for at once, and this runs the first to its end. The own one then
    // takes 2 + 0.2 = 2.2 s, so after 1.6 s it still shows and 0.6 s remain.
    Length(out);
    loop.Run(1.6);
    EXPECT_TRUE(Shows("از بازی بیرون رفتی"));
    EXPECT_NEAR(Length(mine), 0.6, 0.1);
}

TEST_F(Banners, ShowPlayersWhoAreOutAndTheirRoles) {
    auto out =
        announcer.AnnounceEliminatedPlayers({2, 8}, PhaseAnnouncerAssetUniqueIdentifiers::NightEliminatedPlayers);
    loop.Run(0.6);
    EXPECT_EQ(world.FindAll<AnnouncedPlayerView>().size(), 2u);
    loop.Run(1.2);
    Picture("eliminated");
    loop.Run(4);
    EXPECT_TRUE(out.Done());
    EXPECT_TRUE(world.FindAll<AnnouncedPlayerView>().empty());

    // The announcement is given only the seat, so the role has to be in the model beforehand.
    model.RevealedRoles[3] = RoleType::DetectiveRoleType;
    announcer.AnnouncePlayersRoleReveal({3}, PhaseAnnouncerAssetUniqueIdentifiers::BeautifulMindSuccessGuess).Forget();
    loop.Run(1);
    EXPECT_TRUE(Shows("کارآگاه"));
    Picture("revealed");
}

TEST(RoleMappings, KnowEveryRole) {
    for (RoleType role : engine::EnumAll<RoleType>()) {
        if (role == RoleType::None) continue;
        SCOPED_TRACE(engine::EnumName(role));
        const bool vavuz = role == RoleType::GodFatherRoleType || role == RoleType::DoctorLecterRoleType ||
                           role == RoleType::NormalVavuzRoleType;
        EXPECT_EQ(RoleMappings::GetSide(role), vavuz ? WinnerSide::Vavuz : WinnerSide::Citizen);
        // The name must differ from its bare key, "RoleType." with the role's name behind it, so a
        // role without a text of its own is caught.
        EXPECT_NE(RoleMappings::GetRoleName(role), "RoleType." + engine::EnumName(role));
    }
}

}  // namespace
}  // namespace match
