/*
 * Shows message, maintenance and guide popups on a test screen, then checks their buttons, texts,
 * layout and answers. The tests share one fixture, whose counters are raised by the callbacks it
 * hands to the popups. A typical test shows a popup, inspects its nodes, then closes it by a tap
 * or the back key, so that a loop can start its next round on a free screen. Some tests first
 * register a service or set a flag, because the popup looks these up when it is filled or shown.
 * Locale and service registrations reach beyond one popup, which is why the order inside a test
 * matters.
 */
#include "ui/popups/popup_message.h"
#include "engine/view/scroll_view.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/settings/restriction_service.h"
#include "test/support/fake_band.h"
#include "test/support/screen_test.h"
#include "ui/loading/curtain.h"
#include "ui/popups/maintenance_popup.h"
#include "ui/popups/popup_guide.h"
#include "ui/texts/message_popup_texts.h"

using namespace ui;
using PopupTexts = MessagePopupTitleAndContentContainer;

namespace {

// Counts its own copy of the number down, so zero or a negative count gives an empty string. Two
// times "a\n" gives "a\na\n", with the break after the last line kept.
std::string Repeated(const std::string& line, int times) {
    std::string lines;
    while (times-- > 0)
        lines += line;
    return lines;
}

struct PopupMessage : test::ScreenTest {
    // GoogleTest builds a new fixture for each test, so both counters start at zero there and add
    // up over the rounds of a loop within it.
    int confirmed = 0, cancelled = 0;
    // The lambda writes to the fixture while the screen is passed as the callback's object, so the
    // callback must not run once the fixture is gone.
    engine::Callback<void()> Confirm() {
        return {screen.Get(), [this] { ++confirmed; }};
    }
    engine::Callback<void()> Cancel() {
        return {screen.Get(), [this] { ++cancelled; }};
    }
    // Reads the box through a fixed node path, so a popup must be open and its details laid out
    // before this is called.
    double DetailsHeight() { return popups->CurrentPopup()->GetNode().At("Panel/Body/Details/Box").rect.Size().y; }
};

// Runs all four pairs of present and absent actions. An empty callback means that the action is
// missing, and the popup must then leave out the button for it.
TEST_F(PopupMessage, ShowsAButtonForEachAction) {
    for (bool confirms : {false, true})
        for (bool cancels : {false, true}) {
            Popup_Message::Show({.Title = PopupTexts::title_exitMatch,
                                 .Content = PopupTexts::message_exitMatch,
                                 .ConfirmButtonAction = confirms ? Confirm() : engine::Callback<void()>(),
                                 .CancelButtonAction = cancels ? Cancel() : engine::Callback<void()>()});
            Picture(std::string("message") + (confirms ? "_confirm" : "") + (cancels ? "_cancel" : ""));
            EXPECT_EQ(Has("confirm"), confirms);
            EXPECT_EQ(Has("cancel"), cancels);
            // The cross is offered only when there is no other way out, so a message with either
            // action has to be answered by its buttons.
            EXPECT_EQ(Has("xButton"), !confirms && !cancels);
            // Confirm wins when both buttons exist. The rounds therefore tap the cross, cancel,
            // confirm and confirm, which is where the totals of two and one below come from.
            Tap(confirms ? "confirm" : cancels ? "cancel" : "xButton");
            EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
        }
    EXPECT_EQ(confirmed, 2);
    EXPECT_EQ(cancelled, 1);
}

TEST_F(PopupMessage, ATextThatIsTooLongForTheScreenScrollsAboveTheButton) {
    // Sixty lines and a closing one are more than the screen can hold, which forces the text into
    // its scroll view.
    Popup_Message::Show({.Title = "خبر", .Content = Repeated("یک سطر\n", 60) + "پایان"});
    Picture("message_long");
    auto* scroll = popups->CurrentPopup()->GetNode().FindBelow<engine::ScrollView>();
    ASSERT_TRUE(scroll);
    // World y grows upwards and an area's y is its lower edge. The end of the text is in view once
    // the content's lower edge lies above that of the scroll view.
    const auto endShows = [&] {
        return scroll->content->Named("Content")->rect.WorldBounds().y > scroll->GetNode().rect.WorldBounds().y;
    };
    EXPECT_FALSE(endShows());
    // Zero is the end of the scroll range, so the same check that failed before must now hold.
    scroll->SetVertical(0);
    EXPECT_TRUE(endShows());
    Tap("xButton");
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
}

TEST_F(PopupMessage, OpensWithOneSound) {
    // The band has to be registered before the popup is shown, or the opening sound would not be
    // recorded in it.
    auto& band = foundation::ServiceLocator::Register(engine::Make<test::FakeBand>());
    Popup_Message::Show({.Title = PopupTexts::title_exitMatch, .Content = PopupTexts::message_exitMatch});
    // Half a second leaves time for a second sound to arrive. Comparing the whole list then fails
    // on a repeated sound as well as on a missing one.
    test::RunFor(0.5);
    EXPECT_EQ(band.sounds, std::vector{foundation::SoundType::OpenPopup});
}

TEST_F(PopupMessage, AsksAQuestion) {
    // Two keys are button labels to tap, while "back" is only a marker for the back key. Leaving
    // by that key must count as a refusal.
    const std::map<std::string, bool> ways{{"خارج می‌شوم", true}, {"انصراف", false}, {"back", false}};
    for (auto& [way, answer] : ways) {
        auto result = Popup_Message::Ask({.Title = PopupTexts::title_Logout,
                                          .Content = PopupTexts::message_Logout,
                                          .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_Logout});
        way == "back" ? PressBack() : Tap(way);
        // The answer is read only after the tap or key press, because Ask returns before the
        // player has chosen.
        EXPECT_EQ(Result(result), answer) << way;
    }
}

TEST_F(PopupMessage, StayingIsGreenAndOnTheRightAndLeavingRed) {
    using enum DialogAnswer;
    // Without a kind or a leaving answer, confirm is green on the right and cancel violet. Kinds
    // Leaving and Deletion alone make confirm the red button on the left. A given leaving answer
    // goes before the kind: Leaving with Cancel puts confirm back on the right in green.
    struct {
        std::optional<DialogKind> kind;
        std::optional<DialogAnswer> leaves;
        std::string right, rightLook, left, leftLook;
    } cases[] = {{{}, {}, "confirm", "button.green", "cancel", "button.violet"},
                 {{}, Confirm, "cancel", "button.green", "confirm", "button.red"},
                 {DialogKind::Leaving, {}, "cancel", "button.green", "confirm", "button.red"},
                 {DialogKind::Leaving, Cancel, "confirm", "button.green", "cancel", "button.red"},
                 {DialogKind::Deletion, {}, "cancel", "button.green", "confirm", "button.red"},
                 {DialogKind::Connection, Cancel, "confirm", "button.green", "cancel", "button.red"}};
    for (auto& each : cases) {
        // The callbacks are called through this because the using enum above brings in enumerators
        // named Confirm and Cancel, which hide the fixture's methods of the same names.
        auto& popup = Popup_Message::Show({.Title = PopupTexts::title_ChatDelete,
                                           .Content = PopupTexts::message_ChatDeleteConfirmation,
                                           .Kind = each.kind,
                                           .Leaves = each.leaves,
                                           .ConfirmButtonAction = this->Confirm(),
                                           .CancelButtonAction = this->Cancel()});
        Picture("leaving");
        engine::Node& right = *popup.GetNode().Named(each.right);
        engine::Node& left = *popup.GetNode().Named(each.left);
        EXPECT_GT(right.rect.position.x, left.rect.position.x);
        EXPECT_EQ(right.Find<engine::Panel>()->style, each.rightLook);
        EXPECT_EQ(left.Find<engine::Panel>()->style, each.leftLook);
        // Answering closes the popup, so the next round looks up its buttons in a new one.
        Tap(each.right);
    }
}

TEST_F(PopupMessage, DetailsGrowWithTheirTextUpToALimit) {
    // A height of 0 means that no exact height is expected: the box must stay under 100 if it is
    // shown. The thirty lines must stop at the limit of 340. A blank header drops only the
    // heading, while a text of mere white space drops the details altogether.
    struct {
        std::string header, text;
        double height;
        bool shown;
    } cases[] = {
        {"تازه‌ها", "یک خط", 0, true},
        {" ", "یک خط", 0, true},
        {"تازه‌ها",
         Repeated("• نقش تازه: پیشگو هر شب یک نفر را می‌بیند.\n", 30), 340, true},
        {"تازه‌ها", " \n ", 0, false}};
    for (auto& c : cases) {
        auto& popup =
            Popup_Message::Show({.Title = PopupTexts::title_ForceUpdate, .Content = PopupTexts::message_ForceUpdate})
                .WithDetails(c.header, c.text);
        if (c.height > 0) Picture("message_details");
        // The count is in bytes, not letters. Nine bytes are the whole of the short text, four
        // letters of two bytes and a space, but only the beginning of the long one.
        EXPECT_EQ(Shows(c.text.substr(0, 9)), c.shown);
        EXPECT_EQ(Shows("تازه‌ها"), c.shown && c.header != " ");
        if (c.height > 0)
            EXPECT_EQ(DetailsHeight(), c.height);
        else if (c.shown)
            EXPECT_LT(DetailsHeight(), 100);
        // The second round expects the heading of the first to be gone, so the old popup must have
        // left the screen before the next one opens.
        popup.Close();
        Settle();
    }
    // Answers that the player is restricted, whereupon WithDetails must show nothing. It is
    // registered after the table has run, since it would hide the details of those rounds too.
    struct Restriction final : engine::Object, foundation::RestrictionService {
        bool IsRestricted() override { return true; }
    };
    foundation::ServiceLocator::Register(engine::Make<Restriction>());
    Popup_Message::Show({}).WithDetails("تازه‌ها", "یک خط");
    EXPECT_FALSE(Shows("یک خط"));
}

// A lone line is centred, but as soon as the text has a line break its lines begin at the start
// edge, so that list marks stand below each other.
TEST_F(PopupMessage, OnlyASingleLineOfDetailsIsCentred) {
    const std::pair<const char*, engine::Align> texts[] = {
        {"جابه‌جایی سرورها", engine::Align::Center},
        {"- نقش تازه\n- شب کوتاه‌تر", engine::Align::Start}};
    for (auto& [text, align] : texts) {
        auto& popup = Popup_Message::Show({}).WithDetails("تازه‌ها", text);
        const auto& label = *popup.GetNode().At("Panel/Body/Details/Box/Content/Text").Find<engine::Label>();
        EXPECT_EQ(label.style.align, align) << text;
        PressBack();
    }
}

TEST_F(PopupMessage, NewsBehindACurtainWaitForItButNotForTheNextAccount) {
    foundation::ServiceLocator::Register(engine::Make<foundation::DataManager>());
    for (const bool isSameAccount : {true, false}) {
        // The returned handle keeps the curtain closed for as long as it is held, and resetting it
        // below lets go of the curtain.
        auto curtain = Curtain::Get().Close();
        TellWhenSeen({.Title = "خبر"});
        Settle();
        EXPECT_FALSE(Shows("خبر"));
        // Ending the account while the news still waits must drop it, so that it does not appear
        // to whoever plays next.
        if (!isSameAccount) foundation::EndAccount();
        curtain.reset();
        Settle();
        EXPECT_EQ(Shows("خبر"), isSameAccount);
        PressBack();
    }
}

TEST_F(PopupMessage, OptionIsReadInTheAction) {
    for (bool taps : {false, true}) {
        // Declared ahead of the popup because the confirm action reads it through a reference. It
        // is filled when Show returns, before any tap can run the action.
        engine::Ref<Popup_Message> popup;
        // Starts as the opposite of the expected value. Without a tap it goes from false to true,
        // with one from true to false, so the check fails if the action never ran.
        bool ticked = taps;
        popup = &Popup_Message::Show({.Title = PopupTexts::title_ChatDelete,
                                      .Content = PopupTexts::message_ChatDeleteConfirmation,
                                      .ConfirmButtonAction = {screen.Get(), [&] { ticked = popup->OptionIsTicked(); }},
                                      .CancelButtonAction = Cancel()});
        EXPECT_FALSE(popup->OptionIsTicked());
        // The option starts ticked here, so a single tap takes the tick away.
        popup->WithOption("برای طرف مقابل هم حذف شود", true);
        if (taps) Tap("Option");
        Picture("message_option");
        Tap("confirm");
        EXPECT_EQ(ticked, !taps);
    }
}

TEST_F(PopupMessage, MaintenanceGivesTheServersReasonOrTheKnownOne) {
    // This reason is the fallback for an empty message. A message handed to Show is displayed in
    // its place.
    foundation::FlagsHolder::Get().MaintenanceReason = "جابه‌جایی سرورها";
    for (std::string message : {"", "نصب سرور تازه"}) {
        MaintenancePopup::Show(message);
        Picture("maintenance");
        EXPECT_TRUE(Shows(message.empty() ? "جابه‌جایی" : message));
        // Neither the back key nor a tap near the screen's edge may close this popup, so one must
        // still be open afterwards.
        PressBack();
        engine::Pointer::Tap(engine::Vec2{270, 20});
        Settle();
        EXPECT_EQ(popups->GetOpenPopupCount(), 1u) << "only its button closes it";
        Tap("بستن");
        EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
    }
}

TEST_F(PopupMessage, GuideExplains) {
    Open<Popup_Guide>().Setup(
        {.Title = "راهنما",
         .Content = "برچسب قبیله کنار نام همهٔ اعضا دیده می‌شود."});
    Picture("guide");
    EXPECT_FALSE(Has("confirm") || Has("cancel"));
    Tap("xButton");
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
}

TEST_F(PopupMessage, LongHelpIsLaidOutInRows) {
    auto& guide = Open<Popup_Guide>().Setup(
        {.Title = "راهنما",
         .Content = "<b>خوش آمدی!\r\nدو راه داری:</b>\r\n<color=yellow>\r\n"
                    "- اتاق بساز\r\n-2 مهمان شو</color>\n\n"
                    "<color=green>باز</color>: همه می‌آیند\n- بی‌تصویر"});
    // Fewer names are given than the text has dashed lines and coloured terms, and the last line
    // must still get its row.
    guide.ShowPoints({"house", "wave", "unlock"});
    Settle();
    Picture("guide_rows");
    for (const char* text :
         {"خوش آمدی!", "دو راه داری:", "اتاق بساز", "مهمان", "باز", "همه می‌آیند", "بی‌تصویر"})
        EXPECT_TRUE(Shows(text)) << text;
    // Splitting the text into rows can part an opening tag from its closing one, so no leftover
    // tag or list dash may show up as text.
    for (const char* loose : {"</b>", "</color>", "- "})
        EXPECT_FALSE(Shows(loose)) << loose;
    EXPECT_LT(guide.GetNode().At("Panel").rect.Size().y, 1300) << "the popup ends where its rows do";
}

TEST_F(PopupMessage, HelpInEnglishBeginsOnTheLeftWithItsHeadings) {
    auto& guide = Open<Popup_Guide>().Setup({.Content = "Two ways:\nOpen a room."});
    guide.ShowPoints({});
    // The locale changes after the rows were built, so the open guide has to lay itself out again
    // for left-to-right text.
    engine::Texts::SetLocale("en");
    Settle();
    std::vector<double> begins;
    // Adds the ink's offset to the block's corner, giving the place where the letters really begin
    // whatever the width of the label.
    for (auto* line : guide.GetNode().FindAll<engine::Label>(false))
        if (line->Text() == "Two ways:" || line->Text() == "Open a room.")
            begins.push_back(line->BlockCorner().x + line->Block()->Ink().x);
    ASSERT_EQ(begins.size(), 2u);
    EXPECT_NEAR(begins[0], begins[1], 5);
    // The locale is global, so it is set back for the tests that follow.
    engine::Texts::SetLocale("fa");
}

TEST_F(PopupMessage, TextsFollowTheLanguage) {
    EXPECT_EQ(PopupTexts::title_notEnoughCoinConfirmButtontitle.Key(),
              "Global.Popup.Messages.Title.NotEnoughCoinConfirmButtontitle");
    EXPECT_EQ(PopupTexts::title_exit_spectator.Key(), "Global.Popup.Messages.Title.Exit.Spectator");
    // Converting to a string takes the text of the current locale, so this copy stays Persian when
    // the locale changes, while a new conversion gives the English text.
    const std::string persian = PopupTexts::title_exit_spectator;
    engine::Texts::SetLocale("en");
    EXPECT_EQ(std::string(PopupTexts::title_exit_spectator), "Stop watching");
    engine::Texts::SetLocale("fa");
    EXPECT_EQ(std::string(PopupTexts::title_exit_spectator), persian);
}

}  // namespace
