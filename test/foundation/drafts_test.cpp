/*
 * Checks that text a player has typed but not sent is kept as a draft, through closed popups and
 * restarts, and goes away once it has been sent. Most tests type into the feedback popup; some
 * hold back the server's answer to act before it arrives, and then compare the field with the
 * stored draft.
 */
#include "foundation/data/drafts.h"

#include "foundation/data/data_manager.h"
#include "matchside/opinion/popup_feedback.h"
#include "test/support/home_test.h"

using namespace foundation;
using engine::TextInput;

namespace {

struct Drafts : test::HomeTest {
    TextInput& OpenFeedback() {
        // Closing comes first, so each call gives a new form, and the field from the call before
        // should no longer be used.
        Popups().CloseAllPopups();
        Settle(1);
        return *Open<matchside::Popup_Feedback>().GetNode().FindBelow<TextInput>();
    }
};

TEST_F(Drafts, StayUntilTheyAreSent) {
    ComeHome();
    OpenFeedback().OnText("the table is too dark");
    EXPECT_EQ(OpenFeedback().Text(), "the table is too dark");
    Restart();
    ASSERT_TRUE(ComesHome());
    EXPECT_EQ(OpenFeedback().Text(), "the table is too dark");

    // With the answer held back, the popup is closed while it is on its way. The draft must vanish
    // all the same, without the form that sent it.
    server.Fail("POST /api/player/feedback/", practice::Fault::Parse("late 2 x1"));
    Tap("ConfirmButton");
    Popups().CloseAllPopups();  // before the answer
    EXPECT_TRUE(RunUntil([] { return FindDraft("feedback").IsNull(); }));
    EXPECT_EQ(OpenFeedback().Text(), "");
}

TEST_F(Drafts, ThatWereSentLeaveAFormThatWasOpenedAgainUnlessThePlayerHasWrittenOn) {
    ComeHome();
    // The false round goes first because it ends without a draft. OnText adds to what is in the
    // field, so a text left over would get into the next round's "too dark".
    for (const bool writesOn : {false, true}) {
        server.Fail("POST /api/player/feedback/", practice::Fault::Parse("late 4 x1"));
        OpenFeedback().OnText("too dark");
        Tap("ConfirmButton");
        TextInput& again = OpenFeedback();
        EXPECT_EQ(again.Text(), "too dark");
        if (writesOn) again.OnText(" and too loud");
        Settle(5);
        const std::string left = writesOn ? "too dark and too loud" : "";
        EXPECT_EQ(again.Text(), left);
        EXPECT_EQ(DraftOf<std::string>("feedback"), left);
    }
}

TEST_F(Drafts, BelongToTheAccount) {
    ComeHome();
    KeepDraft("group 7", "hello");
    KeepDraft("group 8", {{"name", "wolves"}});
    const std::string mine = Data<ID>();
    // Drafts are filed under the current ID: another account finds none, and they are back with
    // the first.
    SetData<ID>("another");
    EXPECT_TRUE(FindDraft("group 7").IsNull());
    SetData<ID>(mine);
    EXPECT_EQ(DraftOf<std::string>("group 7"), "hello");
    EXPECT_EQ(DraftOf<std::string>("group 8"), "") << "a form, not a text";
}

TEST_F(Drafts, OfAFieldAreThoseOfWhatItIsAbout) {
    ComeHome();
    TextInput& field = OpenFeedback();
    // KeepTyped ties the field to a subject and swaps its text for that subject's draft, or for
    // nothing if there is none.
    KeepTyped(field, "player 1");
    field.OnText("he shouts");
    KeepTyped(field, "player 2");
    EXPECT_EQ(field.Text(), "");
    field.OnText("she left");
    KeepTyped(field, "player 1");
    EXPECT_EQ(field.Text(), "he shouts");
    // Emptying the field removes its draft instead of keeping an empty one; that of player 2
    // stays.
    field.Set("");
    EXPECT_TRUE(FindDraft("player 1").IsNull());
    EXPECT_EQ(FindDraft("player 2"), "she left");
}

}  // namespace
