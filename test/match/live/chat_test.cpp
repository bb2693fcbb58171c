#include "match/live/chat/match_chat_presenters.h"

#include "engine/kernel/utf8.h"
#include "foundation/data/data_manager.h"
#include "match/core/entry/ending.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/seats/report/in_game_report_options_getter_request_service.h"
#include "match/seats/report/in_game_report_submit_requester_service.h"
#include "match/transport/contract/session.h"
#include "test/match/flow/flow_test.h"

using engine::Keyboard;
using foundation::ServiceLocator;
using namespace std::chrono_literals;

namespace match {
namespace {

struct FakeChatReasons final : engine::Object, InGameReportOptionsGetterRequestService {
    engine::Task<std::vector<InGameReportOption>> GetOrSendRequest(bool) override {
        if (failures-- > 0) co_return std::vector<InGameReportOption>();
        co_return std::vector<InGameReportOption>{{.Index = 1, .Name = "تقلب"},
                                                  {.Index = 2, .Name = "توهین و بی احترامی"}};
    }
    int failures = 0;
};

struct FakeChatReports final : engine::Object, InGameReportSubmitRequesterService {
    engine::Task<bool> SendRequest(SubmitReportDto report, std::string) override {
        sent.push_back(report);
        co_return accepts;
    }
    std::vector<SubmitReportDto> sent;
    bool accepts = false;
};

struct MatchChat : test::FlowTest {
    static Chat::ChatMessage From(int seat, std::string text, foundation::TimeSpan age = {}) {
        const RoleType role = seat % 2 ? RoleType::GodFatherRoleType : RoleType::DoctorRoleType;
        return {.Message = std::move(text),
                .TimeSpan = age,
                .Sender = {.ProfileName = kNames[std::size_t(seat)],
                           .AvatarId = std::to_string(seat + 1),
                           .LogicalId = seat,
                           .RoleName = role}};
    }
    void Join(std::vector<Chat::ChatMessage> history = {}) {
        Tell(JoinedChatResponse{.ChannelId = "room", .History = {.ChatMessages = std::move(history)}});
        Settle();
    }
    void Say(int seat, const std::string& text) { Tell(SendMessageResponse{.Message = From(seat, text)}); }
    std::size_t Panels() { return world.FindAll<MatchChatPanelView>().size(); }
};

TEST_F(MatchChat, OpensOnlyForTheOwnLiveJoinAndNeverAfterTheMatchIsClosed) {
    Say(2, "کسی نیست");
    Tell(JoinedChatResponse{.JoinedPlayer = 4});
    TellAgain(JoinedChatResponse{});
    EXPECT_EQ(Panels(), 0u);
    Join();
    Join();
    EXPECT_EQ(Panels(), 1u);
    EXPECT_FALSE(Shows("کسی نیست"));
    Picture("chat_empty");

    foundation::Raise(PostMatchWindowEnded());
    Join();
    EXPECT_EQ(Panels(), 0u);
}

TEST_F(MatchChat, ShowsTheHistoryWithTimesAndGroupsASendersMessages) {
    Join(
        {From(8, "خسته نباشید", 25h), From(8, "یه دست دیگه؟", 2h), From(0, "آره، هستم", 61s),
         From(
             3,
             "از روز اول می‌دانستم که کاوه واووز است ولی هیچ‌کس به حرفم گوش نداد 😅",
             59s),
         From(4, "gg wp <b>")});
    std::vector<bool> headers;
    std::vector<std::string> times;
    for (auto* message : world.FindAll<MatchChatMessageView>()) {
        headers.push_back(message->GetNode().Named("HeaderRow")->Active());
        times.push_back(message->GetNode().Named("DateTimeText")->Find<engine::Label>()->Text());
    }
    EXPECT_EQ(headers, (std::vector{true, false, true, true, true}));
    EXPECT_EQ(times,
              (std::vector<std::string>{"چند لحظه پیش", "2 ساعت پیش", "1 دقیقه پیش", "چند لحظه پیش", "چند لحظه پیش"}));
    EXPECT_TRUE(Shows("<b>"));
    Picture("chat");
}

TEST_F(MatchChat, ShowsTheGameMasterAndASenderWithoutRoleOrAvatar) {
    Join({{.Message = "خسته نباشید", .Sender = {.LogicalId = 10, .RoleName = RoleType::GameMasterRoleType}},
          {.Message = "ممنون", .Sender = {.AvatarId = "no number", .LogicalId = 4}}});
    std::vector<bool> pills;
    for (auto* message : world.FindAll<MatchChatMessageView>())
        pills.push_back(message->GetNode().Named("RolePill")->Active());
    EXPECT_EQ(pills, (std::vector{true, false}));
}

TEST_F(MatchChat, SendsTrimmedTextAndShowsOnlyTheServersEcho) {
    Join();
    Tap("InputField");
    Keyboard::Type("  ");
    Keyboard::Press(engine::KeyHandler::Key::Enter);
    loop.Frame();
    Keyboard::Type("سلام ");
    Tap("SendButton");
    Tap("SendButton");
    const auto sent = Sent<SendMessageRequest>();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].Message, "سلام");
    EXPECT_EQ(sent[0].ChannelId, "room");
    EXPECT_FALSE(Shows("سلام"));
}

TEST_F(MatchChat, WhatTheDeadLinkHasSwallowedReturnsToTheField) {
    Join();
    const auto field = [&] {
        return world.Find<MatchChatPanelView>()->GetNode().Named("InputField")->Find<engine::TextInput>();
    };
    for (auto text : {"رسید", "نرسید", "این هم نه"}) {
        field()->Set(text);
        Tap("SendButton");
    }
    EXPECT_EQ(field()->Text(), "");
    loop.Run(3);
    foundation::Raise(BackAtResult());
    EXPECT_EQ(Sent<JoinToChatRoomRequest>().size(), 1u);
    Join({From(0, "رسید", 2s), From(0, "نرسید", 60s), From(2, "نرسید")});
    EXPECT_EQ(Panels(), 1u);
    EXPECT_EQ(field()->Text(), "نرسید") << "an older one reads the same";
    EXPECT_TRUE(Shows("پیام نرفت"));
    Picture("chat_returned");
    Tap("SendButton");
    Say(0, "نرسید");
    EXPECT_EQ(field()->Text(), "این هم نه");
}

TEST_F(MatchChat, WhatIsTypedIsKeptAndTheClockCountsFromTheMatchsEnd) {
    foundation::SetData<foundation::ID>("7");
    Tell(FinishGameResponse{.side = WinnerSide::Citizen});
    loop.Run(60);
    Join();
    const auto field = [&] {
        return world.Find<MatchChatPanelView>()->GetNode().Named("InputField")->Find<engine::TextInput>();
    };
    field()->Set("هنوز ننوشته‌ام");
    EXPECT_TRUE(Shows("۲۴۰") || Shows("۲۳۹"));
    Tap("BackButton");
    loop.Run(60);
    Join({From(2, "سلام", 200s)});
    EXPECT_EQ(field()->Text(), "هنوز ننوشته‌ام");
    EXPECT_TRUE(Shows("۱۰۰") || Shows("۹۹")) << "the talk is older than this device knew";
}

TEST_F(MatchChat, CountsUnreadMessagesWhileThePlayerReadsOlderOnes) {
    Join(std::vector(30, From(2, "قدیمی")));
    auto& list = *world.Find<MatchChatPanelView>()->GetNode().FindBelow<engine::ScrollView>();
    EXPECT_NEAR(list.Vertical(), 0, 0.001);
    list.SetVertical(1);
    Settle();
    for (int i = 0; i < 100; ++i)
        Say(3, "تازه");
    EXPECT_TRUE(Shows("۹۹+"));
    EXPECT_NEAR(list.Vertical(), 1, 0.001);
    Picture("chat_unread");
    Say(0, "من");
    Settle();
    EXPECT_NEAR(list.Vertical(), 0, 0.001);
    EXPECT_FALSE(Has("JumpToLatestButton"));
}

TEST_F(MatchChat, ALongTalkBuildsOnlyTheCardsInView) {
    std::string endless;
    while (endless.size() < 2000)
        endless += "واووز ";
    std::vector<Chat::ChatMessage> history(495, From(2, endless));
    history.front() = From(3, "اولین");
    history.back() = From(4, "آخرین");
    Join(history);
    const auto cards = [&] { return world.FindAll<MatchChatMessageView>(); };
    EXPECT_TRUE(Shows("آخرین"));
    EXPECT_LT(cards().size(), 30u);
    for (auto* card : cards())
        EXPECT_LE(engine::utf8::Units(card->GetNode().Named("ContentText")->Find<engine::Label>()->Text()), 200);
    Picture("chat_long");

    auto& list = *world.Find<MatchChatPanelView>()->GetNode().FindBelow<engine::ScrollView>();
    list.SetVertical(1);
    Settle();
    EXPECT_TRUE(Shows("اولین"));
    EXPECT_LT(cards().size(), 30u);
    Picture("chat_long_top");

    epoch += 5 * 60'000;
    // Scrolling down, each card follows the one before it, whatever was guessed of its height.
    const auto lowest = [&] {
        double bottom = 1e9;
        for (auto* card : cards())
            bottom = std::min(bottom, card->GetNode().rect.WorldBounds().y);
        return bottom;
    };
    for (int step = 0; step < 2000 && list.Vertical() > 0.001; ++step) {
        list.content->rect.position.y += 120;
        loop.Frame();
        ASSERT_LE(lowest(), list.GetNode().rect.WorldBounds().y + 1) << step;
    }
    EXPECT_TRUE(Shows("آخرین"));
    EXPECT_FALSE(Shows("چند لحظه پیش")) << "a card that is built anew";
}

TEST_F(MatchChat, ReportsAnInsultAndThanksOnlyWhenTheServerTookIt) {
    auto& reasons = ServiceLocator::Register(engine::Make<FakeChatReasons>());
    auto& reports = ServiceLocator::Register(engine::Make<FakeChatReports>());
    Join({From(0, "خودم")});
    Tap("BubbleButton");
    EXPECT_FALSE(Has("ReportButton"));

    Join({From(3, "حرف زشت")});
    Tap("BubbleButton");
    Picture("chat_report");
    Tap("ReportButton");
    EXPECT_FALSE(Shows("با موفقیت"));
    reasons.failures = 4;
    Tap("BubbleButton");
    Tap("ReportButton");
    EXPECT_TRUE(RunUntil([&] { return Shows("گزارش شما با خطا همراه شد"); }, 20));
    Settle(5);
    reports.accepts = true;
    reasons.failures = 1;
    Tap("BubbleButton");
    Tap("ReportButton");
    EXPECT_TRUE(RunUntil([&] { return Shows("گزارش شما با موفقیت ارسال شد"); }));
    ASSERT_EQ(reports.sent.size(), 2u);
    EXPECT_EQ(reports.sent[1].Reasons, std::vector{2});
    EXPECT_EQ(reports.sent[1].Reported, 103);
    EXPECT_EQ(reports.sent[1].Description, "حرف زشت");
}

}  // namespace
}  // namespace match
