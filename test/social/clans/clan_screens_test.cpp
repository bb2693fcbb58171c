/*
 * Drives the clan screens like a player and compares what they show with what the practice server
 * holds. A test arranges clans through Book(), sets faults with server.Fail, then taps and writes,
 * and checks texts, open popups, calls and stored records. A change made in Book() reaches the
 * screens when they next load, which Load() brings about at once. Time has to be run between
 * steps, as answers and popups take a while. A fault marked x1 hits one call; one without a count
 * lasts until Heal.
 */
#include "engine/device/texts.h"
#include "engine/view/button.h"
#include "engine/view/text_input.h"
#include "foundation/application/look_again.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/configuration_manager.h"
#include "social/clans/screens/clan_analytics.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/detail/manage_clan_presenter.h"
#include "social/clans/screens/detail/other_clan_detail_presenter.h"
#include "social/clans/screens/edit/clan_form.h"
#include "social/clans/screens/page/clan_action_message_strategy_factory.h"
#include "social/clans/screens/page/suggested_clans_presenter.h"
#include "test/social/clans/clans_test.h"
#include "ui/navigation/navigation_controller.h"

using namespace social::clans;
using namespace std::chrono_literals;
using practice::Fault;

namespace test {
namespace {

class ClanScreensTest : public ClansTest {
protected:
    void OpenPage() {
        // Lets the welcome open before it is closed. Closed too early, it would come up later, lie
        // over the page and spoil the popup counts.
        Settle(1);
        foundation::Popups().CloseAllPopups();  // a new player's welcome
        world.Find<ui::NavigationController>()->NavigateToPage(ui::GamePages::CLAN);
        Settle(1.5);
    }
    /// Into the input that is on the screen.
    void Write(const std::string& inputName, const std::string& text) {
        // The first input of that name gets the text. FAIL returns from this helper and not from
        // the test, so the steps after a failed Write still run.
        for (auto* input : world.FindAll<engine::TextInput>())
            if (input->GetNode().name == inputName) return input->Set(text);
        FAIL() << "no input is called " << inputName;
    }
    void GiveTag(std::int64_t clan, std::chrono::seconds left) {
        // The end of the tag is reckoned from the book's own clock. A negative length gives a tag
        // that has already run out.
        Book().Save(practice::ClanTagRecord{0, clan, "YAR", Book().NowSeconds() + left.count()});
    }
    std::size_t OpenPopups() { return foundation::Popups().GetOpenPopupCount(); }
    std::size_t Calls(const std::string& call) { return server.Calls(call).size(); }
    template <class Event> void Record() {
        // Has to be called before the step that raises the event, since earlier events are not
        // collected.
        foundation::Listen<Event>(recorder.get(), [this](const Event& event) { counted.push_back(event.CustomId); });
    }

    engine::Own<engine::Object> recorder = engine::Make<engine::Object>();
    std::vector<std::string> counted;
};

Member Named(const std::string& name) { return {.userModel = {.profile = account::UserProfile{.name = name}}}; }

TEST_F(ClanScreensTest, HistorySentencesAndRemainingTimes) {
    using enum ClanActionKind;
    const auto sentence = [](const ClanAction& action) {
        return ClanActionMessageStrategyFactory::GetStrategy(action).CreateMessage(action).message;
    };
    const Member sara = Named("سارا"), nima = Named("نیما");
    EXPECT_EQ(sentence({AcceptJoinClanRequestAction, {}, sara, nima}), "درخواست عضویت نیما توسط سارا تایید شد.");
    // A Member without a name leaves its place in the sentence empty, which is why the text begins
    // with a space.
    EXPECT_EQ(sentence({KickMemberClanAction, {}, sara, Member()}), " از اتحاد، توسط سارا اخراج شد.");
    EXPECT_EQ(sentence({OwnershipTrensferredClanAction, {}, sara, nima}), "نیما به عنوان رئیس اتحاد انتخاب شد.");
    // The promoted player is the first member of the action. In the two cases of an accepted
    // request and a new leader it is the second one who is affected.
    EXPECT_EQ(sentence({PromoteMemberClanAction, {}, sara, nima}), "سارا ارتقا یافت.");
    // Whole days count and the rest is dropped: 7 days and 20 hours are told as 7 days.
    EXPECT_EQ(sentence({ExtendClanTagAction, {}, sara, {}, 7 * 24h + 20h}), "سارا تگ را به مدت ۷ روز تمدید کرد.");
    EXPECT_THROW(sentence({CreateClanAction}), std::invalid_argument);

    // The largest unit that fits is shown, rounded down: 53 hours are 2 days and 5 hours, so 2
    // days; 5 hours 40 minutes become 5 hours. A time already past gives 0 minutes instead of a
    // negative number.
    EXPECT_EQ(RemainingTimeText(53h), "۲ روز");
    EXPECT_EQ(RemainingTimeText(5h + 40min), "۵ ساعت");
    EXPECT_EQ(RemainingTimeText(40min), "۴۰ دقیقه");
    EXPECT_EQ(RemainingTimeText(-3h), "۰ دقیقه");
}

TEST_F(ClanScreensTest, EveryOutcomeHasItsMessage) {
    const auto messages = engine::FromJson<MessagesRepository>(foundation::ConfigurationFile("clan_messages"));
    // Retrieve gives a pointer, so a kind without an entry counts as having no text and is
    // reported by its number instead of crashing the test.
    const auto hasText = [](const MessagePresentationConfig* entry) {
        return entry && engine::Texts::Has(entry->message);
    };
    // The three loops cast each number from 0 up to a named last enumerator. A kind added behind
    // that one is not checked until the bound is moved too.
    for (int kind = 0; kind <= int(SucceedKind::TagRelinquishSucceed); ++kind)
        EXPECT_TRUE(hasText(messages.Retrieve(SucceedKind(kind)))) << kind;
    for (int kind = 0; kind <= int(FailureKind::TagIDIsEmptyError); ++kind)
        EXPECT_TRUE(hasText(messages.Retrieve(FailureKind(kind)))) << kind;
    for (int action = 0; action <= int(ClanActionKind::ExtendClanTagAction); ++action)
        EXPECT_TRUE(engine::Texts::Has("clans.action." + engine::EnumName(ClanActionKind(action)))) << action;
}

TEST_F(ClanScreensTest, AFailedFirstLoadOffersARetryAndNoSuggestions) {
    // The fault has no count, so the page cannot recover before Heal; the retry tapped after it
    // then brings the suggestions.
    server.Fail("GET /v1/api/clan/inventory/", Fault::Parse("503"));
    OpenPage();
    EXPECT_TRUE(Says("تلاش دوباره"));
    EXPECT_FALSE(Shows("اتحادهای پیشنهادی"));
    server.Heal();
    Tap("تلاش دوباره");
    EXPECT_TRUE(Says("گرگ‌های البرز"));
}

TEST_F(ClanScreensTest, SuggestionsArePagedAndAClearedSearchDropsItsLateResults) {
    OpenPage();
    auto& list = *world.Find<SuggestedClansPresenter>()->GetNode().FindBelow<ui::ListView>();
    // Moving the content stands in for a drag. The clan looked for next is one of the second page,
    // so finding it shows that this page was fetched.
    list.Content().rect.position.y += 500;
    EXPECT_TRUE(Says("اژدهای دماوند")) << "the second page";

    // Counted before the tap, so that an empty search is shown to give a hint without asking the
    // server.
    const std::size_t calls = Calls("GET /v1/api/clan/");
    Tap("Search Button");
    EXPECT_TRUE(Shows("نام یا شناسهٔ اتحاد را بنویس"));
    EXPECT_EQ(Calls("GET /v1/api/clan/"), calls);

    // The answer is held back so that the query is cleared while the search is still under way. If
    // the late, empty result were used, it would replace the suggestions that are back on the
    // screen.
    server.Fail("GET /v1/api/clan/", Fault::Parse("late 3 x1"));
    Write("Query", "nothing like it");
    Tap("Search Button");
    Write("Query", "");
    RunFor(3);
    EXPECT_TRUE(Shows("گرگ‌های البرز"));
    EXPECT_FALSE(Shows("اتحادی با این نام یا شناسه نیست"));
}

TEST_F(ClanScreensTest, ASearchThatFindsNothingIsToldOnce) {
    const std::string nothingFound = "اتحادی با این نام یا شناسه نیست";
    OpenPage();
    Write("Query", "nothing like it");
    Tap("Search Button");
    EXPECT_TRUE(Says(nothingFound));
    // The first message has to be gone before the search is repeated, or its absence below would
    // prove nothing. The call count then shows that the repeated search did go out and merely
    // stayed silent.
    RunFor(10);

    const std::size_t calls = Calls("GET /v1/api/clan/");
    foundation::Raise(foundation::LookAgain());
    RunFor(1);
    EXPECT_GT(Calls("GET /v1/api/clan/"), calls) << "somebody may have founded it";
    EXPECT_FALSE(Shows(nothingFound));
}

TEST_F(ClanScreensTest, AFailedJoinCanBeTriedAgainAndAReportIsPromisedOnlyWhenSent) {
    OpenPage();
    Tap("گرگ‌های البرز ALB عمومی ۶/۲۰");
    server.Fail("POST /api/player/feedback/", Fault::Parse("500 x1"));
    // The single fault is spent on the first pass, where no promise may appear; the second report
    // gets through and is promised a check.
    for (const bool isSent : {false, true}) {
        Tap("Report");
        Tap("بله");
        EXPECT_EQ(Shows("گزارشت بررسی می‌شود"), isSent);
    }

    // Each refusal is used up by the join of its own pass, so the third join, after the loop,
    // succeeds. The button has to stay usable after each message is closed.
    for (const auto& [refusal, words] : {std::pair("400 clan_is_full full x1", "ظرفیت این اتحاد پر است"),
                                         std::pair("404 not_found gone x1", "این دیگر وجود ندارد")}) {
        server.Fail("POST /v1/api/clan/{id}/join/", Fault::Parse(refusal));
        Tap("Membership");
        EXPECT_TRUE(Says(words));
        Tap("باشه");
    }
    Tap("Membership");
    EXPECT_TRUE(RunUntil([&] { return OpenPopups() == 0; }));
    EXPECT_TRUE(Has("Manage"));
    EXPECT_FALSE(Has("Manage Tag")) << "a member is no leader";

    // Calls the presenter directly, as a plain member has no button for it. The request list has
    // to stay closed for anyone who may not answer requests.
    world.Find<ManageClanPresenter>()->OpenJoinRequests();
    Settle(2);
    EXPECT_EQ(OpenPopups(), 0u);
    Tap("Manage");
    EXPECT_TRUE(Says("ترک اتحاد"));
    for (const char* control : {"Requests Tab", "Edit Clan", "Open Options"})
        EXPECT_FALSE(Has(control)) << control;

    // Leaving is a call of its own and gets through; the inventory fails afterwards. The page
    // therefore has to show its state without a clan although no fresh data came.
    server.Fail("GET /v1/api/clan/inventory/", Fault::Parse("503"));
    Tap("Membership");
    Tap("بله");
    EXPECT_TRUE(RunUntil([&] { return OpenPopups() == 0; }));
    EXPECT_TRUE(Has("Create Clan")) << "the player has left, although the reload has failed";
}

TEST_F(ClanScreensTest, AClanIsFoundedEvenIfTheWalletCannotBeFetched) {
    OpenPage();
    Tap("Create Clan");
    // The name is still empty, so the form stays open with a hint and can be filled in below.
    Tap("Create");
    EXPECT_TRUE(Shows("نام اتحاد را بنویس"));

    server.Fail("GET /api/player/wallet/", Fault::Parse("500"));
    Write("Clan Name", "یاران شب");
    Tap("Avatar 3");
    Tap("Create");
    EXPECT_TRUE(Says("اتحادت ساخته شد"));
    EXPECT_TRUE(RunUntil([&] { return OpenPopups() == 0; }));
    EXPECT_EQ(Book().Find(Book().MembershipOf(OwnId())->clan)->avatar, 3);
    // The wallet call fails throughout, so the new balance must have reached the device without
    // it.
    EXPECT_EQ(CoinsOnDevice(), 300);
}

TEST_F(ClanScreensTest, AFormWhoseWorkIsToldLateCloses) {
    // With the call dropped once and clan/me failing, the app cannot learn how the work ended and
    // says that no answer came. After Heal the outcome is told late, with nobody tapping, and the
    // form has to close by itself.
    const auto loseAndTellLate = [this](const std::string& call, const std::string& button, const char* told) {
        server.Fail(call, Fault::Parse("drop x1"));
        server.Fail("GET /v1/api/clan/me/", Fault::Parse("503"));
        Tap(button);
        EXPECT_TRUE(RunUntil([&] { return Shows("جواب سرور نرسید"); }, 10));
        server.Heal();
        EXPECT_TRUE(Says(told));
        Settle(1);
    };
    OpenPage();
    Tap("Create Clan");
    Write("Clan Name", "یاران شب");
    loseAndTellLate("POST /v1/api/clan/", "Create", "انجام شد");
    EXPECT_EQ(OpenPopups(), 0u) << "a second clan can't be founded";

    Settle(4);                                        // until the toast is gone
    Setuper<ClanEditClanClanDataSetupper>().Setup();  // as the page's settings button does
    Tap("Rename");
    Write("New Name", "همراهان");
    loseAndTellLate("POST /v1/api/clan/{id}/change_name/", "Continue", "انجام شد");
    EXPECT_FALSE(Has("Continue")) << "the name exists: it is the clan's own";
}

TEST_F(ClanScreensTest, ANewNameLeavesTheOtherChoicesOfTheFormOpen) {
    FoundClan();
    OpenPage();
    Setuper<ClanEditClanClanDataSetupper>().Setup();
    Settle(1);
    // Held as a Ref so that the second ASSERT shows whether this same form is still alive after
    // the renaming; one popup closes and one stays.
    const engine::Ref<ClanForm> form = world.Find<ClanForm>();
    ASSERT_TRUE(form);
    form->GetNode().FindBelow<engine::DropDown>()->Set(2);
    // Read after the drop-down was changed, so it is an unsaved choice. A form filled anew from
    // the server after the renaming would lose it.
    const auto policy = form->ChosenPolicy();
    Tap("Rename");
    Write("New Name", "همراهان");
    Tap("Continue");
    EXPECT_TRUE(RunUntil([&] { return OpenPopups() == 1; }));
    Settle(2);
    ASSERT_TRUE(form);
    EXPECT_EQ(form->ChosenPolicy(), policy);
    EXPECT_TRUE(Shows("همراهان"));
}

TEST_F(ClanScreensTest, AnOpenFormFollowsAnotherPhoneAndSavesWhatDiffersFromIt) {
    const std::int64_t clan = FoundClan();
    OpenPage();
    Setuper<ClanEditClanClanDataSetupper>().Setup();
    Settle(1);
    auto& form = *world.Find<ClanForm>();
    ASSERT_EQ(form.ChosenPolicy(), ClanMemberAdditionPolicy::RequestOnlyPolicy);
    // Writes straight into the server's book and then loads, which looks to the app like a change
    // made on another phone.
    const auto saveElsewhere = [&](const char* joinState, std::int64_t avatar) {
        Book().Save(practice::ClanRecord{clan, "همراهان", joinState, avatar});
        Load();
    };
    // Nothing has been touched in the form yet, so policy, avatar and name all follow the server.
    saveElsewhere("close", 3);
    EXPECT_EQ(form.ChosenPolicy(), ClanMemberAdditionPolicy::CloseToJoinPolicy);
    EXPECT_EQ(form.ChosenAvatar()->id, 3);
    EXPECT_TRUE(Shows("همراهان"));

    Tap("Avatar 2");
    // Saving has to compare with the server's latest state and not with the one at opening. The
    // form opened with request_only, the server now has close, and the player picks request_only
    // again: measured against the opening state nothing would differ, and close would remain.
    form.GetNode().FindBelow<engine::DropDown>()->Set(2);  // as it was when the form opened
    saveElsewhere("close", 4);
    EXPECT_EQ(form.ChosenAvatar()->id, 2) << "the player's own choice";
    Tap("Save");
    EXPECT_TRUE(RunUntil([&] { return OpenPopups() == 0; }));
    EXPECT_EQ(Book().Find(clan)->joinState, "request_only");
    EXPECT_EQ(Book().Find(clan)->avatar, 2);
}

TEST_F(ClanScreensTest, WhoHasJoinedIsOfferedNoOtherClanWhileTheOwnOneCannotBeLoaded) {
    OpenPage();
    Tap("گرگ‌های البرز ALB عمومی ۶/۲۰");
    // The join itself succeeds, but the clan cannot be loaded. The page must then offer a retry
    // and no founding, and after Heal it finds the clan without a tap.
    server.Fail("GET /v1/api/clan/inventory/", Fault::Parse("503"));
    Tap("Membership");
    EXPECT_TRUE(RunUntil([&] { return OpenPopups() == 0; }));
    EXPECT_TRUE(Says("تلاش دوباره"));
    EXPECT_FALSE(Has("Create Clan"));
    server.Heal();
    EXPECT_TRUE(RunUntil([&] { return Has("Manage"); }, 20));
}

TEST_F(ClanScreensTest, TheOwnClanOffersNoMembershipWhenASearchFindsIt) {
    const std::int64_t clan = FoundClan();
    OpenPage();
    // Opens the details directly for the player's own clan. The popup does open and names the
    // clan, but it has no button for joining or leaving.
    world.Find<OtherClanDetailPresenter>()->Setup(int(clan));
    EXPECT_TRUE(Says("یاران"));
    Settle(1);
    EXPECT_EQ(OpenPopups(), 1u);
    EXPECT_FALSE(Has("Membership"));
}

TEST_F(ClanScreensTest, WhoHearsLateOfJoiningIsNotOfferedItAgain) {
    OpenPage();
    Tap("گرگ‌های البرز ALB عمومی ۶/۲۰");
    server.Fail("POST /v1/api/clan/{id}/join/", Fault::Parse("drop x1"));
    // The same loss as with the forms above, yet here the popup stays open when the outcome
    // arrives, and just its Membership button goes.
    server.Fail("GET /v1/api/clan/me/", Fault::Parse("503"));
    Tap("Membership");
    EXPECT_TRUE(RunUntil([&] { return Shows("جواب سرور نرسید"); }, 10));
    EXPECT_TRUE(Has("Membership"));
    server.Heal();
    EXPECT_TRUE(Says("«پیوستن به اتحاد» انجام شد"));
    Settle(2);
    EXPECT_EQ(OpenPopups(), 1u) << "the player may be reading it";
    EXPECT_FALSE(Has("Membership"));
    Picture("joined_late");
}

TEST_F(ClanScreensTest, ARequestStaysUntilItIsAnswered) {
    // FoundClan gives a clan of two members with two waiting requests. One accepted request makes
    // 3 members; the other stays listed until it is declined.
    const std::int64_t clan = FoundClan();
    OpenPage();
    world.Find<ManageClanPresenter>()->OpenJoinRequests();
    Settle(1);
    server.Fail("POST /v1/api/clan/requests/{id}/accept/", Fault::Parse("500 x1"));
    Tap("Accept");
    // The failed answer must leave the request in the list, as the second tap needs it there.
    Settle(5);
    Tap("Accept");
    EXPECT_EQ(Book().MembersOf(clan).size(), 3u);
    EXPECT_FALSE(Shows("درخواستی نرسیده"));
    Tap("Decline");
    EXPECT_TRUE(Says("درخواستی نرسیده"));
    Tap("Detail Tab");
    EXPECT_TRUE(Shows("۲۰ / ۳"));
}

TEST_F(ClanScreensTest, AnsweringRequestsSkipsNoneOfTheNextPage) {
    const std::int64_t clan = FoundClan();
    const int pageSize = int(server.Data("clans.json")["page_size"].Int());
    // Together with the two requests of FoundClan this makes two full pages and two more; with
    // pages of 10 it would be 22.
    for (int extra = 0; extra < 2 * pageSize; ++extra)
        Book().AddRequest(clan, server.SignUp("guest " + std::to_string(extra))["id"].Int());
    OpenPage();
    world.Find<ManageClanPresenter>()->OpenJoinRequests();
    Settle(1);
    // One turn for each request, so the loop ends even if the list never empties. A next page
    // asked for by an old offset would jump over as many requests as had been declined meanwhile,
    // and those would still be in the book at the end.
    for (int left = 2 * pageSize + 2; left > 0 && !Shows("درخواستی نرسیده"); --left) {
        const auto buttons = world.FindAll<engine::Button>();
        const auto decline = std::ranges::find(buttons, "Decline", [](auto* button) { return button->GetNode().name; });
        ASSERT_NE(decline, buttons.end());
        (*decline)->Click();
        RunFor(0.3, 0.05);
    }
    EXPECT_TRUE(Says("درخواستی نرسیده"));
    EXPECT_EQ(std::ranges::count(Book().Requests(), clan, &practice::ClanBook::JoinRequest::clan), 0);
}

TEST_F(ClanScreensTest, TheMembersPopupFollowsWhoLeavesAndWhoTakesARequestBack) {
    FoundClan();
    OpenPage();
    world.Find<ManageClanPresenter>()->OpenJoinRequests();
    Settle(1);
    // Each listed request has one Accept button, so the buttons count the requests on the screen,
    // not those in the book.
    const auto countRequests = [&] {
        const auto buttons = world.FindAll<engine::Button>();
        return std::ranges::count(buttons, "Accept", [](auto* button) { return button->GetNode().name; });
    };
    ASSERT_EQ(countRequests(), 2);
    Book().RemoveRequest(Book().Requests().front().id);
    Book().RemoveMember(Book().MembershipOf(123)->id);
    Load();
    Settle(0.5);
    EXPECT_EQ(countRequests(), 1);
    Tap("Detail Tab");
    EXPECT_TRUE(Shows("۲۰ / ۱"));
}

TEST_F(ClanScreensTest, WhatAnotherPhoneWasFasterWithLeavesTheMembersPopup) {
    FoundClan();
    OpenPage();
    world.Find<ManageClanPresenter>()->OpenJoinRequests();
    Settle(1);
    // No Load follows, so the popup still lists requests that are gone from the server. Accepting
    // one has to tell that and empty the list.
    while (!Book().Requests().empty())
        Book().RemoveRequest(Book().Requests().front().id);
    Tap("Accept");
    EXPECT_TRUE(Says("دیگر وجود ندارد"));
    EXPECT_TRUE(Says("درخواستی نرسیده"));

    Tap("Detail Tab");
    Tap("Open Options");
    // The member leaves between the opening of the options and the kick. The refusal itself has to
    // bring the popup up to date, from 2 members to 1, as the test calls no Load.
    Book().RemoveMember(Book().MembershipOf(123)->id);
    Tap("Kick");
    Tap("بله");
    EXPECT_TRUE(Says("او دیگر عضو اتحاد نیست"));
    EXPECT_TRUE(RunUntil([&] { return Shows("۲۰ / ۱"); }, 5));
}

TEST_F(ClanScreensTest, ATapMissesTheRequestThatHasJustMovedUnderTheFinger) {
    const std::int64_t clan = FoundClan();
    for (const char* guest : {"third", "fourth"})
        Book().AddRequest(clan, server.SignUp(guest)["id"].Int());
    OpenPage();
    world.Find<ManageClanPresenter>()->OpenJoinRequests();
    Settle(1);
    // Taps go to places on the screen here, not to named buttons, so they hit whatever lies there
    // at that moment. Sorting by y gives the places a fixed order.
    const auto places = [&] {
        std::vector<engine::Vec2> found;
        for (auto* button : world.FindAll<engine::Button>())
            if (button->GetNode().name == "Accept")
                found.push_back(LocalToScreen(button->GetNode(), button->GetNode().rect.Local().Center()));
        std::ranges::sort(found, {}, &engine::Vec2::y);
        return found;
    };
    const auto before = places();
    ASSERT_EQ(before.size(), 4u);
    engine::Pointer::Tap(before[0]);
    ASSERT_TRUE(RunUntil([&] { return places().size() == 3; }));
    RunFor(0.1, 0.05);
    // The list has just closed up after the first answer, so another request lies at this place
    // than when it was measured. A tap so soon must count for nothing; after Settle the same tap
    // is accepted, and 3 requests become 2.
    engine::Pointer::Tap(before[1]);
    Settle(1);
    EXPECT_EQ(places().size(), 3u) << "somebody else was let in";
    engine::Pointer::Tap(before[1]);
    Settle(1);
    EXPECT_EQ(places().size(), 2u);
}

TEST_F(ClanScreensTest, TheOptionsForAMemberStayOpenWhileTheClanIsLoadedAnew) {
    FoundClan();
    OpenPage();
    Tap("Manage");
    ASSERT_TRUE(Says("ترک اتحاد"));
    Tap("Open Options");
    EXPECT_TRUE(Shows("اخراج"));
    // The reload brings the same clan and the same members, so the rows may be refreshed but the
    // open options must outlast it.
    Load();
    Settle(0.5);
    EXPECT_TRUE(Shows("اخراج"));
}

TEST_F(ClanScreensTest, TheMembersPopupClosesWhenTheClanIsGone) {
    const std::int64_t clan = FoundClan();
    OpenPage();
    Tap("Manage");
    ASSERT_TRUE(Says("ترک اتحاد"));
    // The clan goes on the server alone; the popup has to close by itself once the load finds no
    // clan.
    Book().Disband(clan);
    Load();
    EXPECT_TRUE(RunUntil([&] { return OpenPopups() == 0; }));
}

TEST_F(ClanScreensTest, TheTagFormFollowsTheChosenLength) {
    FoundClan();
    Record<ClanRegisteredTagsAnalyticsEvent>();
    OpenPage();
    Tap("Manage Tag");
    EXPECT_EQ(OpenPopups(), 1u) << "the standalone popup has not asked for the data";
    // Three letters are chosen at this point, and a dash marks the missing one. Buying now ends in
    // a hint on the device, as the count of 0 calls further down confirms.
    Write("Tag Letters", "AB");
    EXPECT_TRUE(Shows("AB-"));
    Tap("Buy Tag");
    EXPECT_TRUE(Shows("همهٔ حرف‌های تگ را بنویس"));

    Write("Tag Letters", "ABC");
    // Three letters do not fit a tag of two, so they must not stay in the preview when the length
    // changes.
    Tap("تگ ۲ حرفی");
    EXPECT_FALSE(Shows("ABC"));
    Tap("تگ ۳ حرفی");
    EXPECT_EQ(Calls("POST /v1/api/clan/tag/buy/"), 0u);
    // Typed in small letters, the tag is shown in capitals.
    Write("Tag Letters", "abc");
    Tap("Buy Tag");
    EXPECT_TRUE(RunUntil([&] { return OpenPopups() == 0; }));
    EXPECT_TRUE(Shows("ABC"));
    EXPECT_EQ(CoinsOnDevice(), 350);
    EXPECT_EQ(counted, std::vector<std::string>{"3-LetterTag"});
}

TEST_F(ClanScreensTest, ATagIsExtendedBeforeItsDeadlineAndRenewedAfterIt) {
    const std::int64_t clan = FoundClan();
    Record<ClanTagRenewalAnalyticsEvent>();
    GiveTag(clan, 76h);
    Load();
    OpenPage();
    EXPECT_TRUE(Says("اشتراک:"));
    Tap("Tag Action");
    Tap("Extend");
    EXPECT_TRUE(Says("تگ اتحاد فعال است"));
    EXPECT_EQ(counted, std::vector<std::string>{"CloseToDeadline"});

    // The tag ran out 51.5 hours ago and the popup speaks of 20 hours left. That is 20.5 rounded
    // down, from a span of 72 hours for winning the tag back. During it the tag itself is not
    // shown.
    GiveTag(clan, -51h - 30min);
    Load();
    EXPECT_TRUE(Shows("فرصت بازیابی:"));
    EXPECT_FALSE(Shows("YAR"));
    Tap("Tag Action");
    EXPECT_TRUE(Shows("۲۰ ساعت از این فرصت باقی مانده!"));
    Picture("clan_tag_penalty");
    Tap("Extend");
    EXPECT_TRUE(Says("تگ اتحاد بازیابی شد"));
    EXPECT_EQ(CoinsOnServer(), 380);
}

TEST_F(ClanScreensTest, NoTagIsOfferedUntilItIsKnownWhetherThereIsOne) {
    GiveTag(Book().Found({.name = "یاران", .joinState = "open", .avatar = 1}, OwnId()), 30 * 24h);
    // The clan loads and its tag does not. Until that is known, the page may offer neither a new
    // tag nor the managing of one.
    server.Fail("GET /v1/api/clan/tag/", Fault::Parse("503"));
    OpenPage();
    ASSERT_TRUE(Says("یاران"));
    EXPECT_FALSE(Has("Submit Tag"));
    EXPECT_FALSE(Has("Manage Tag"));
    server.Heal();
    EXPECT_TRUE(Says("YAR")) << "the page loads its data again";
    EXPECT_FALSE(Has("Submit Tag"));
    EXPECT_TRUE(Has("Manage Tag"));
}

TEST_F(ClanScreensTest, ALackOfCoinsLeadsToTheShop) {
    OpenPage();
    Tap("Create Clan");
    // At 9000 coins the clan costs more than the player has, so Create leads to a question instead
    // of a founding. Confirming it goes to the shop and closes the form as well.
    Container<CostContainer>().Initialize({{CostKind::CreateClanCost, "coin", 9000}});
    Write("Clan Name", "یاران شب");
    Tap("Create");
    bool isLedToShop = false;
    foundation::Listen<ui::GoToShopEvent>(recorder.get(), [&] { isLedToShop = true; });
    Tap("confirm");
    EXPECT_TRUE(isLedToShop);
    EXPECT_EQ(OpenPopups(), 0u);
}

}  // namespace
}  // namespace test
