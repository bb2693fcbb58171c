/*
 * Checks that a claim is carried out once and reported to the player even if the server's answer
 * is lost, late or unreadable. Deeds lists the claims as data, each with its preparation, its tap
 * and the words expected afterwards, and most tests run through that whole list with a different
 * fault. They share one order: prepare, count the successful calls, set the fault, tap, then
 * compare the count. The practice server's own books show what was done, and the screen shows what
 * the player was told.
 */
#include "foundation/data/data_manager.h"
#include "growth/ecosystem/kethra_main.h"
#include "inbox/messages/advance_inbox_activation_service.h"
#include "inbox/screens/popup_advance_inbox.h"
#include "matchside/opinion/popup_feedback.h"
#include "practice/inbox/inbox.h"
#include "practice/seasons/season_pass.h"
#include "practice/shop/sales.h"
#include "rewards/ads/ad_presenter.h"
#include "rewards/ads/video_network.h"
#include "rewards/daily/daily_reward_requests.h"
#include "rewards/daily/popup_daily_reward.h"
#include "rewards/giftcode/popup_gift_code.h"
#include "rewards/wheel/lucky_wheel_manager.h"
#include "seasons/pass/loading/season_pass_data_getter_request_service.h"
#include "seasons/pass/season_pass_page_presenters.h"
#include "shop/pages/received_gifts/received_gifts_controller_service.h"
#include "social/friends/popup_new_friend.h"
#include "social/links/popup_social_media_links.h"
#include "social/profile/popup_edit_profile_name.h"
#include "test/support/recording_device.h"
#include "test/support/shipped_data.h"
#include "test/support/start_test.h"
#include "ui/popups/popup_message.h"

using namespace foundation;
using engine::Json;
using practice::Fault;

namespace {

/// What a player does once, by taps, and what the game says when it was done.
struct Deed {
    const char* name;
    std::string call;               // that does it on the server
    std::function<void()> prepare;  // so that it can be done (again), and its control is on the screen
    std::function<void()> tap;
    std::string told;      // empty: its popup closes
    std::string toldLate;  // by a toast, when the player was let go
};

constexpr const char* kPrizeArrived = "«دریافت جایزه» انجام شد";

/// The real game against the practice server, whose answers get lost.
class LostClaims : public test::StartTest {
protected:
    void SetUp() override {
        UseShippedData(server, "prizes.json");
        server.Change("season.json", "running", true);
        // The inbox starts empty, so that the claim button found later belongs to the prize that
        // the deed itself has posted.
        server.Change("inbox.json", "messages", Json::Array());
        Launch();
        ASSERT_TRUE(ComesHome());
        Settle(3);
        player = std::stoll(Data<ID>());
        server.players.Change(player, {{"profile_name", "سارا"}});
        Restart();  // the first session keeps most popups away
        ASSERT_TRUE(ComesHome());
        Settle(3);
        // Videos count as watched without being played, so a claim for one depends on the server
        // alone.
        rewards::VideoNetwork::Get().forcedOutcome = rewards::VideoOutcome::Watched;
    }
    // Overwrites the player's record with an empty one, so that a reward that is given once, or
    // once in a while, can be claimed again in the next round.
    void Forget(const char* record) { server.store.Set(player, record, {}); }
    bool IsTold(const Deed& deed) { return deed.told.empty() ? Popups().GetOpenPopupCount() == 0 : Shows(deed.told); }
    void WaitFor(const std::string& control) {
        ASSERT_TRUE(RunUntil([&] { return Has(control); })) << control;
        Settle();
    }
    // Counts calls that the server answered with a 2xx status: 200 / 100 and 204 / 100 are 2,
    // while 503 / 100 is 5. A call whose answer got lost on the way still counts, and the tests
    // rely on that.
    std::size_t TimesDone(const std::string& call) {
        const auto calls = server.Calls(call);
        return std::size_t(std::ranges::count_if(calls, [](auto& each) { return each.status / 100 == 2; }));
    }

    // The functions refer to the fixture and run later, one deed at a time. Each prepare must work
    // repeatedly, as a deed is done up to three times in a test.
    std::vector<Deed> Deeds() {
        return {
            {"a new name", "POST /api/player/{id}/change/profile_name/",
             [this] {
                 // The wallet is filled up for each round, and the counter makes each name differ
                 // from the last.
                 server.store.Set(player, "wallet", {{"coin", 5000}});
                 auto& popup = Popups().OpenPopup<social::Popup_EditProfileName>()->Setup(1000);
                 popup.GetNode().FindBelow<engine::TextInput>()->Set("Sara " + std::to_string(++names));
             },
             [this] { Tap("Rename"); }, "", "«تغییر نام» انجام شد"},
            {"a gift code", "POST /api/player/gift-code/",
             [this] {
                 Forget("gift code SALAM");
                 Popups().OpenPopup<rewards::Popup_GiftCode>()->GetNode().FindBelow<engine::TextInput>()->Set("salam");
             },
             [this] { Tap("Submit"); }, "این کد ثبت شده", kPrizeArrived},
            {"a channel's reward", "GET /api/media_link/{id}/reward",
             [this] {
                 Forget("media_links");
                 social::Popup_SocialMediaLinks::Open();
                 WaitFor("Link telegram");
             },
             [this] { Tap("Link telegram"); }, "مبارکه", kPrizeArrived},
            {"the reward for a video", "GET /api/reward/package/{id}/claim_watch_video/",
             [this] {
                 Forget("videos");
                 social::Popup_SocialMediaLinks::Open();
                 Settle(2);
             },
             [this] { world.Find<rewards::CoinAdPresenter>()->OnShowAdButtonClicked(); }, "جایزه به حسابت رسید",
             kPrizeArrived},
            {"the wheel", "GET /api/lucky_wheel/{id}/spin/",
             [this] {
                 Forget("next spin");
                 ServiceLocator::Find<rewards::LuckyWheelManager>().OpenWheel();
                 WaitFor("Spin");
             },
             [this] { Tap("Spin"); }, "جایزه‌ات به حسابت رسید", kPrizeArrived},
            {"the daily reward", "GET /api/daily_reward/claim/",
             [this] {
                 // Both sides have to forget: the streak and month on the server and the time of
                 // the last claim in the game. The tracks are then fetched again before the popup
                 // opens, so that it shows a claim that is open.
                 Forget("daily streak");
                 Forget("daily month");
                 SetData<DailyRewardLastClaimTime>("");
                 auto& tracks = ServiceLocator::Find<rewards::daily::DailyRewardDataGetterRequestService>();
                 Result(tracks.SendDailyRewardDataGetterRequest());
                 Popups().OpenPopup<rewards::daily::Popup_DailyReward>();
                 Settle();
             },
             [this] { Tap("Claim"); }, "مبارکه", kPrizeArrived},
            {"a prize in the inbox", "POST /api/advanced-inbox/{source}/{id}/claim/",
             [this] {
                 practice::PostToInbox(server, player,
                                       {{"type", "REWARD"}, {"title", "جایزه"}, {"prize", {{"coin", 7}}}});
                 Popups().OpenPopup<inbox::Popup_AdvanceInbox>()->Setup();
                 WaitFor("ClaimButton");
             },
             [this] { Tap("ClaimButton"); }, "مبارکه", "جایزه دریافت شد"},
            {"a gift", "POST /api/player/gifted-package/{id}/claim/",
             [this] {
                 practice::SendGift(server, 101, player, practice::PackageWithId(server, 11));
                 auto& gifts = ServiceLocator::Find<shop::ReceivedGiftsControllerService>();
                 Result(gifts.ShowReceivedGiftIfAny(world.Root()));
                 // Other popups may stand in front of the gift. They are closed up to six times,
                 // with a pause in which the next one can open, until the button for the gift is
                 // there.
                 for (int turn = 0; turn < 6 && !Has("ClaimSingleButton"); ++turn) {
                     Popups().CloseAllPopups();
                     Settle(1.5);
                 }
             },
             [this] { Tap("ClaimSingleButton"); }, "هدیه را گرفتی", "هدیه را گرفتی"},
        };
    }

    test::RecordingDevice device;
    std::int64_t player = 0;
    int names = 0;
};

// Eight deeds with three faults make 24 rounds. In each of them the server does its work and the
// answer is lost, comes after 20 seconds or can't be read.
TEST_F(LostClaims, WhatWasDoneIsToldAndDoneOnce) {
    for (const Deed& deed : Deeds())
        for (const char* fault : {"drop x1", "late 20 x1", "garbage x1"}) {
            SCOPED_TRACE(std::string(deed.name) + ", " + fault);
            Popups().CloseAllPopups();
            Settle(4);
            deed.prepare();
            // Counted after the preparation, so that calls from earlier rounds don't matter and
            // the deed itself must add exactly one.
            const auto before = TimesDone(deed.call);
            server.Fail(deed.call, Fault::Parse(fault));
            deed.tap();
            // The limit is twice the delay of the late answer, which leaves the game time to find
            // out what happened.
            EXPECT_TRUE(RunUntil([&] { return IsTold(deed); }, 40));
            // A game that simply sent the claim again after a lost answer could raise this by two.
            EXPECT_EQ(TimesDone(deed.call), before + 1);
            Picture(std::string("lost ") + deed.name);
            TakeErrors();
        }
}

TEST_F(LostClaims, WhatWasNotDoneCanBeDoneByASecondTap) {
    for (const Deed& deed : Deeds()) {
        SCOPED_TRACE(deed.name);
        Popups().CloseAllPopups();
        Settle(4);
        deed.prepare();
        const auto before = TimesDone(deed.call);
        // This time the server refuses the first call, so nothing was done and a repetition is
        // right.
        server.Fail(deed.call, Fault::Parse("503 x1"));
        deed.tap();
        Settle(10);
        // The count tells whether the game has already made up for the refusal during the wait. A
        // second tap is made just when it has not.
        if (TimesDone(deed.call) == before) {  // else the question itself has done it
            if (Popups().GetPopup<ui::Popup_Message>()) PressBack();
            rewards::VideoNetwork::Get().forcedOutcome = rewards::VideoOutcome::Skipped;  // one video is enough
            deed.tap();
        }
        EXPECT_TRUE(RunUntil([&] { return IsTold(deed) || Shows("مبارکه"); }, 10));
        EXPECT_EQ(TimesDone(deed.call), before + 1);
        // The setting outlives this round, so it is put back before the next deed that may need a
        // watched video.
        rewards::VideoNetwork::Get().forcedOutcome = rewards::VideoOutcome::Watched;
        TakeErrors();
    }
}

TEST_F(LostClaims, AnOpinionIsSentOnceThoughNobodyCanAskForIt) {
    const std::string call = "POST /api/player/feedback/";
    // A running total across both faults. It is raised inside the comparison, so each round has to
    // add exactly one opinion.
    std::size_t sent = 0;
    for (const char* fault : {"drop x1", "late 20 x1"}) {
        SCOPED_TRACE(fault);
        Popups().CloseAllPopups();
        Settle(4);
        Popups().OpenPopup<matchside::Popup_Feedback>();
        server.Fail(call, Fault::Parse(fault));
        Tap("ConfirmButton");
        // The server can't be asked later whether an opinion arrived. The player is told that no
        // answer came, the popup closes, and nothing is sent a second time.
        EXPECT_TRUE(Says("جواب سرور نرسید، ولی"));
        Picture("lost opinion");
        EXPECT_FALSE(Popups().GetPopup<matchside::Popup_Feedback>());
        EXPECT_EQ(TimesDone(call), ++sent);
    }
    // A clear refusal is different from a lost answer: the opinion was not taken, so the popup
    // stays open and the player can send it again.
    server.Fail(call, Fault::Parse("503 busy x1"));
    Popups().OpenPopup<matchside::Popup_Feedback>();
    Tap("ConfirmButton");
    EXPECT_TRUE(Says("نظرت فرستاده نشد"));
    EXPECT_TRUE(Popups().GetPopup<matchside::Popup_Feedback>()) << "with what was written";
}

TEST_F(LostClaims, ALateOutcomeIsToldByAToastAndOpensNothing) {
    for (const Deed& deed : Deeds()) {
        SCOPED_TRACE(deed.name);
        Popups().CloseAllPopups();
        Settle(4);
        deed.prepare();
        const auto before = TimesDone(deed.call);
        server.Fail(deed.call, Fault::Parse("late 20 x1"));
        deed.tap();
        // The server must have done the deed before everything is cut off. If the order were
        // reversed the call itself would be dropped, and there would be no outcome to learn of
        // later.
        ASSERT_TRUE(RunUntil([&] { return TimesDone(deed.call) > before; }));
        // From here on all calls fail, so the game can't ask what became of the claim until Heal
        // is called.
        server.Fail("*", Fault::Parse("drop"));
        EXPECT_TRUE(Says("جواب سرور نرسید"));
        // The message and the popup beneath it may both need closing, so up to three steps back
        // are allowed.
        for (int tries = 0; tries < 3 && Popups().CurrentPopup(); ++tries)
            PressBack();
        EXPECT_FALSE(Popups().CurrentPopup()) << "the player may leave";
        Settle(10);
        server.Heal();
        // With the player gone from the popup, the outcome arrives as a toast, and the check below
        // makes sure that no popup opens over what they do now.
        EXPECT_TRUE(Says(deed.toldLate));
        Picture(std::string("late ") + deed.name);
        EXPECT_EQ(Popups().GetOpenPopupCount(), 0u);
        EXPECT_EQ(TimesDone(deed.call), before + 1);
        TakeErrors();
    }
}

TEST_F(LostClaims, TheNextTapIsToldThatTheOutcomeOfTheLastIsStillSought) {
    for (const Deed& deed : Deeds()) {
        if (std::string("the daily reward") == deed.name) continue;  // a spinner stands in its button's place
        SCOPED_TRACE(deed.name);
        Popups().CloseAllPopups();
        Settle(4);
        deed.prepare();
        const auto before = TimesDone(deed.call);
        server.Fail(deed.call, Fault::Parse("late 20 x1"));
        deed.tap();
        ASSERT_TRUE(RunUntil([&] { return TimesDone(deed.call) > before; }));
        server.Fail("*", Fault::Parse("drop"));
        EXPECT_TRUE(Says("جواب سرور نرسید"));
        // The second tap must be answered with a message and not with a second claim. The count
        // after the healing is still one more than before.
        deed.tap();
        EXPECT_TRUE(Says("هنوز معلوم نیست"));
        Picture(std::string("sought ") + deed.name);
        server.Heal();
        // Once the server can be reached again, the outcome of the first tap is told without a
        // further tap.
        EXPECT_TRUE(Says(deed.toldLate));
        EXPECT_EQ(TimesDone(deed.call), before + 1);
        TakeErrors();
    }
}

TEST_F(LostClaims, ASecondFriendRequestIsToldThatTheFirstIsStillSought) {
    auto& popup = *Popups().OpenPopup<social::Popup_NewFriend>();
    popup.GetNode().FindBelow<engine::TextInput>()->Set("09123456789");
    // The fault stays until Heal, so the question about the first request can't be answered while
    // the second tap is made.
    server.Fail("POST /api/player/friendship/request/", Fault::Parse("drop"));
    Tap("ارسال درخواست");
    EXPECT_TRUE(Says("جواب سرور نرسید"));
    Tap("ارسال درخواست");
    EXPECT_TRUE(Says("هنوز معلوم نیست"));
    server.Heal();
    // Gives the game time to settle the open request before the fixture is torn down, and the
    // errors it caused are then taken away.
    Settle(5);
    TakeErrors();
}

}  // namespace
