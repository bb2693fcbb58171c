#include "match/seats/notebook/notebook_presenter.h"

#include "match/seats/notebook/notebook_persian_input_shaper.h"
#include "test/support/fake_screen_keyboard.h"
#include "test/support/match_test.h"
#include "test/support/reactions.h"

using engine::Keyboard;

namespace match {
namespace {

struct Notebook : test::MatchTest {
    Notebook() {
        test::SwitchReactionsOn();
        SitDown(1);
    }
    void SitDown(int day) {
        EnterMatch();
        TellAgain(StartMessage());
        TellAgain(DayAnnouncementResponse{.Day = day});
        TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3, 300)});
        Settle(3);
    }
    void Open() {
        Tap("HandleButton");
        Tap("notebook.segment");
    }
    static std::string Stored() { return foundation::Data<foundation::NotebookData>(); }
    std::string Pages(const std::string& pages) const {
        return R"({"matchId":")" + id.Text() + R"(","notes":[)" + pages + "]}";
    }
};

TEST_F(Notebook, KeepsAPageForEachDayAndSavesWhenTheTypingPauses) {
    Open();
    Picture("notebook_empty");
    Keyboard::Type("به 4 شک دارم");
    test::RunFor(0.3);
    Keyboard::Type("!");
    test::RunFor(0.3);
    EXPECT_EQ(Stored(), Pages(R"({"dayNumber":1,"note":""})"));
    test::RunFor(0.3);
    EXPECT_EQ(Stored(), Pages(R"({"dayNumber":1,"note":"به 4 شک دارم!"})"));
    EXPECT_TRUE(Shows("به ۴ شک دارم!"));

    TellAgain(InsomniaAdvanceDayResponse{.Day = 2});
    Keyboard::Type("Sam (5) lied");
    const auto direction = [this](const char* page) {
        return Root().Named(page)->FindBelow<engine::TextInput>()->label->style.direction;
    };
    EXPECT_EQ(direction("Day1"), engine::Direction::RightToLeft);
    EXPECT_EQ(direction("Day2"), engine::Direction::LeftToRight);
    Tap("Day1");
    Keyboard::Type("an old page takes no text");
    Picture("notebook_two_days");
    Tap("EditButton");
    Keyboard::Type("?");
    engine::App::paused.Raise(true);
    EXPECT_EQ(Stored(), Pages(R"({"dayNumber":1,"note":"به 4 شک دارم!"},{"dayNumber":2,"note":"Sam (5) lied?"})"));
}

TEST_F(Notebook, IsReadOnlyDuringTheOwnTurnAndClosesAtNight) {
    Open();
    Keyboard::Type("یک");
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    Tap("Day1");
    Keyboard::Type(" نه");
    Picture("notebook_own_turn");
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(1)});
    Keyboard::Type(" دو");
    Tell(NightAnnouncementResponse{.NightNumber = 1});
    EXPECT_EQ(Stored(), Pages(R"({"dayNumber":1,"note":"یک دو"})"));
    Settle();
    EXPECT_FALSE(Has("SaveButton"));
    EXPECT_FALSE(Keyboard::Focused());
}

TEST_F(Notebook, MakesRoomForTheSeatsWhenAPingIsAimed) {
    Open();
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    Settle(5);
    EXPECT_TRUE(Has("Day1"));
    Tap("ping.accuse");
    Settle();
    EXPECT_FALSE(Has("Day1"));
}

TEST_F(Notebook, LiesOverTheLastMoveCardsUntilThePlayerClosesIt) {
    Open();
    Keyboard::Type("سرخ");
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(4)});
    Settle();
    EXPECT_TRUE(Has("SaveButton"));
    Tell(LastMoveCardAnnouncement{
        .PlayerToChooseCard = 4, .CardCount = 2, .LastMoveCardType = LastMoveCardType::RedCarpetType});
    Settle();
    Picture("notebook_last_move");
    Tap("SaveButton");
    EXPECT_EQ(Stored(), Pages(R"({"dayNumber":1,"note":"سرخ"})"));
}

TEST_F(Notebook, ClosesWhenTheMatchEndsByDay) {
    Open();
    Keyboard::Type("آخر");
    Tell(FinishGameResponse{});
    Settle();
    EXPECT_FALSE(Has("SaveButton") || Has("HandleButton"));
    EXPECT_FALSE(Keyboard::Focused());
    EXPECT_EQ(Stored(), Pages(R"({"dayNumber":1,"note":"آخر"})"));
}

TEST_F(Notebook, SavesTheLastKeysWhenTheGameQuits) {
    Open();
    Keyboard::Type("رفتم");
    engine::App::quitting.Raise();
    EXPECT_EQ(Stored(), Pages(R"({"dayNumber":1,"note":"رفتم"})"));
}

TEST_F(Notebook, HidingTheOnScreenKeyboardEndsTheEditing) {
    auto& keyboard = test::FakeScreenKeyboard::Install();
    Open();
    EXPECT_TRUE(Keyboard::Focused());  // the keyboard hasn't appeared yet
    keyboard.visible = true;
    Settle();
    EXPECT_TRUE(Keyboard::Focused());
    keyboard.visible = false;
    Settle();
    EXPECT_FALSE(Keyboard::Focused());
    Tap("EditButton");
    EXPECT_TRUE(Keyboard::Focused());
}

TEST_F(Notebook, ComesBackInTheSameMatchOnly) {
    Open();
    Keyboard::Type("نگار واووز است");
    SitDown(3);  // the scene ends before the delayed save
    Open();
    EXPECT_TRUE(Shows("نگار واووز است") && Shows("روز سوم"));

    for (auto foreign : {R"({"matchId":"another","notes":[{"dayNumber":1,"note":"x"}]})", "{broken", "[1]"}) {
        SitDown(1);
        foundation::SetData<foundation::NotebookData>(foreign);
        Open();
        EXPECT_EQ(Stored(), Pages(R"({"dayNumber":1,"note":""})")) << foreign;
    }
}

TEST_F(Notebook, ALongNoteGrowsItsPageAndStaysInView) {
    SitDown(16);
    Open();
    EXPECT_TRUE(Shows("روز 16"));
    auto& page = Root().Named("Day16")->rect;
    const double before = page.Size().y;
    Keyboard::Type("کاوه دیروز از مریم دفاع کرد و امروز به او رأی داد.\nساناز ساکت است.\nبردیا دو بار چالش گرفت.");
    Settle();
    EXPECT_GT(page.Size().y, before + 60);
    EXPECT_FALSE(Has("ScrollToEndButton"));
    Picture("notebook_long");

    auto& list = *world.Find<NotebookView>()->GetNode().FindBelow<engine::ScrollView>();
    list.SetVertical(1);
    Settle();
    Tap("ScrollToEndButton");
    EXPECT_NEAR(list.Vertical(), 0, 0.01);
}

TEST(NotebookShaper, JoinsLettersAndMirrorsBrackets) {
    using namespace NotebookPersianInputShaper;
    const std::pair<std::string, std::string> rows[] = {
        {"سلام", "\uFEB3\uFEE0\uFE8E\uFEE1"}, {"\u0643\u064A", "\uFB90\uFBFD"},  // Arabic kaf and yeh
        {"ب\u064Eه", "\uFE91\u064E\uFEEA"},                                      // a mark doesn't break the join
        {"ب\u200Cه", "\uFE8F\u200C\uFEE9"},                                      // a non-joiner does
        {"بء (12)", "\uFE8F\uFE80 )۱۲("},
    };
    for (auto& [typed, shaped] : rows)
        EXPECT_EQ(Shape(typed), shaped) << typed;
    EXPECT_EQ(Shape("\u0643ل", [](char32_t) { return false; }), "کل");
    EXPECT_FALSE(ContainsRtl("Sam 12"));
}

}  // namespace
}  // namespace match
