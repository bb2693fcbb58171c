#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/event_manager.h"
#include "foundation/util/utility.h"
#include "social/clans/chat/chat_feature_bootstrap.h"
#include "social/clans/chat/clan_chat_activation_service.h"
#include "test/support/game_test.h"
#include "test/support/recording_device.h"

namespace chat {
namespace {

using namespace social::clans;

using engine::Task;
constexpr ChatParticipantId kMe{1}, kOther{2};
constexpr auto Previous = ChatHistoryDirection::Previous, Next = ChatHistoryDirection::Next;

ChatServerMessageId Id(std::string id) { return ChatServerMessageId(std::move(id)); }
ChatMessage Said(const std::string& id, ChatParticipantId author = kOther, ChatMetadata metadata = {}) {
    return ChatMessage::Confirmed(Id(id), ChatClientMessageId(id), author, TextChatContent(id), std::move(metadata));
}
ChatMessage Unsent(const std::string& id) {
    return ChatMessage::Pending(ChatClientMessageId(id), kMe, TextChatContent(id));
}
/// One message for each letter.
ChatMessages Page(std::string_view letters) {
    ChatMessages page;
    for (char letter : letters)
        page.push_back(Said({letter}));
    return page;
}
/// The texts in a row; "?" follows a pending one and "!" a failed one. A last "+" says that there are newer ones.
std::string Shown(const ChatSession& session) {
    std::string text;
    for (auto& message : session.Timeline()) {
        text += message.AsText() ? message.AsText()->Text : "*";
        if (!message.ServerMessageId) text += message.DeliveryState == ChatMessageDeliveryState::Failed ? "!" : "?";
    }
    return text + (session.HasNewerMessagesAvailable() ? "+" : "");
}

TEST(ChatFakeServer, PagesEndAtTheirOffsetAndIdsGoOnAfterTheSeed) {
    DeterministicFakeChatServer server;
    server.Seed(Page("abcde"));
    const auto load = [&](const ChatHistoryQuery& query) {
        std::string texts;
        for (auto& message : server.LoadHistory(query))
            texts += message.AsText()->Text;
        return texts;
    };
    EXPECT_EQ(load({std::nullopt, Next, 2}), "de");
    EXPECT_EQ(load({Id("d"), Previous, 2}), "bc");
    EXPECT_EQ(load({Id("c"), Next, 9}), "de");
    EXPECT_EQ(load({Id("a"), Previous, 2}) + load({Id("e"), Next, 2}) + load({Id("x"), Next, 2}), "");

    server.Seed({Said("server-7"), Said("server-3"), Said("server-9x")});
    EXPECT_EQ(server.Store(Unsent("new")).ServerMessageId, Id("server-8"));
    EXPECT_THROW(server.Seed({Unsent("a")}), std::invalid_argument);
}

TEST(ChatValues, BlankTextsAreRefusedAndReactionsMove) {
    EXPECT_THROW(TextChatContent(" \n\u00A0\u3000"), std::invalid_argument);
    EXPECT_THROW(Id(" "), std::invalid_argument);
    EXPECT_THROW(Said("a").MarkFailed(), std::logic_error);
    EXPECT_THROW(Unsent("a").EditText(TextChatContent("b")), std::logic_error);
    EXPECT_THROW(RequireSendableSticker(0, "", "laugh"), std::invalid_argument);

    using Counts = std::map<std::string, int>;
    EXPECT_EQ(ChatMessageReactions({{"A", 2}, {"B", 0}, {" ", 5}, {"A", 4}}, "").Counts, (Counts{{"A", 4}}));
    const ChatMessageReactions mine({{"A", 2}}, "A");
    EXPECT_EQ(mine.WithMyReaction("B").Counts, (Counts{{"A", 1}, {"B", 1}}));
    EXPECT_EQ(mine.WithMyReaction("A"), mine);
    EXPECT_EQ(mine.WithMyReaction(""), ChatMessageReactions({{"A", 1}}, ""));

    const auto time = *foundation::ParseDateTime("2026-03-20T22:00:00.5Z");
    EXPECT_EQ(ChatSentTime::At(time, 210)[0].Value, "2026-03-21T01:30:00.5000000+03:30");
    EXPECT_EQ(foundation::ParseDateTime(ChatSentTime::At(time, -90)[0].Value), time);
}

struct ChatParts : test::GameTest {};

TEST_F(ChatParts, TheButtonToTheBottomShowsOnlyOnTheWayDown) {
    struct Button final : ScrollToBottomOutputPort {
        void ShowScrollToBottomButton() override { shown = true; }
        void HideScrollToBottomButton() override { shown = false; }
        bool shown = false;
    } button;
    using enum ChatViewportMovement;
    const std::pair<ChatViewportState, bool> cases[] = {
        {{false, Downward}, true}, {{false, Upward}, false}, {{false, Downward}, true}, {{true, Downward}, false}};
    for (auto& [state, shown] : cases) {
        ScrollToBottomPresenter{button}.Present(state);
        EXPECT_EQ(button.shown, shown);
    }
}

TEST_F(ChatParts, CallbacksEndWithTheirBindingAndReachTheMainThread) {
    std::vector<int> heard;
    PooledViewBindingGuard guard;
    const auto tapped = guard.CreateGuarded<int>([&](int row) { heard.push_back(row); });
    tapped(1);
    guard.Rebind();
    tapped(2);
    guard.CreateGuarded<int>([&](int row) { heard.push_back(row); })(3);
    EXPECT_EQ(heard, (std::vector{1, 3}));

    using Dispatcher = SynchronizationContextChatMainThreadDispatcher;
    Dispatcher::Dispatch([&] { heard.push_back(4); });
    EXPECT_EQ(heard.size(), 3u);
    std::thread([&] { Dispatcher::Dispatch([&] { heard.push_back(engine::Loop::OnMainThread() ? 5 : 0); }); }).join();
    EXPECT_EQ(heard.size(), 3u);
    loop.Frame();
    EXPECT_EQ(heard.back(), 5);

    SequentialChatClientMessageIdProvider ids;
    ids.Create();
    EXPECT_EQ(ids.Create().Value, "client-runtime-2");
}

TEST(ChatSession, MergesPagesAndConfirmations) {
    struct Case {
        const char* name;
        void (*change)(ChatSession&);
        const char* expected;
    };
    // Each starts from "cde" and a pending "p", with pages of 3 and room for 6.
    const Case cases[] = {
        {"confirmed in place",
         [](auto& s) {
             s.ReceiveLiveConfirmed(Said("f"));
             s.AddOrReconcileConfirmed(Said("p"));
             s.ReceiveLiveConfirmed(Said("p"));
         },
         "cdepf"},
        {"many live ones push the oldest out",
         [](auto& s) {
             for (const char* id : {"f", "g", "h", "i"})
                 s.ReceiveLiveConfirmed(Said(id));
         },
         "ep?fghi"},
        {"but not from under a reader",
         [](auto& s) {
             s.isReadingBack = [] { return true; };
             for (const char* id : {"f", "g", "h", "i"})
                 s.ReceiveLiveConfirmed(Said(id));
         },
         "cdep?fg+"},
        {"whose own one hides no later one",
         [](auto& s) {
             s.isReadingBack = [] { return true; };
             for (const char* id : {"f", "g", "p"})
                 s.ReceiveLiveConfirmed(Said(id));
             s.isReadingBack = {};
             s.ReceiveLiveConfirmed(Said("h"));
         },
         "depfgh"},
        {"confirmed after failing",
         [](auto& s) {
             s.MarkPendingFailed(ChatClientMessageId("p"));
             s.ReceiveLiveConfirmed(Said("p"));
         },
         "cdep"},
        {"a reload keeps what is on its way", [](auto& s) { s.LoadNewestPage(Page("defg")); }, "efgp?"},
        {"a reload drops what failed",
         [](auto& s) {
             s.MarkPendingFailed(ChatClientMessageId("p"));
             s.LoadNewestPage(Page("defg"));
         },
         "efg"},
        {"a reload confirms", [](auto& s) { s.LoadNewestPage(Page("epf")); }, "epf"},
        {"older, with a duplicate", [](auto& s) { s.LoadHistoryPage(Page("bc"), Previous); }, "bcdep?"},
        {"older trims the newest", [](auto& s) { s.LoadHistoryPage(Page("zab"), Previous); }, "zabcdp?+"},
        {"live after trimming waits",
         [](auto& s) {
             s.LoadHistoryPage(Page("zab"), Previous);
             s.ReceiveLiveConfirmed(Said("f"));
         },
         "zabcdp?+"},
        {"newer after its boundary", [](auto& s) { s.LoadHistoryPage(Page("fg"), Next, {true, Id("e")}); }, "cdefgp?"},
        {"newer around the known", [](auto& s) { s.LoadHistoryPage(Page("dxef"), Next); }, "cdxefp?"},
        {"newer trims the oldest", [](auto& s) { s.LoadHistoryPage(Page("fgh"), Next, {false, Id("e"), true}); },
         "defghp?+"},
        {"newer confirms", [](auto& s) { s.LoadHistoryPage(Page("pf"), Next, {true, Id("e")}); }, "cdepf"},
        {"a deleted one can come back",
         [](auto& s) {
             s.RemoveConfirmed(Id("c"));
             s.ReplaceConfirmed(Said("x"));
             s.LoadHistoryPage(Page("c"), Previous);
         },
         "cdep?"},
        {"sorted, with what is on its way behind it",
         [](auto& s) {
             s.AddPending(Unsent("q"));
             s.ReceiveLiveConfirmed(Said("f"));
             s.ReceiveLiveConfirmed(
                 ChatMessage::Confirmed(Id("g"), ChatClientMessageId("p"), kMe, TextChatContent("g")));
             s.SortConfirmedByServerId();
         },
         "cdefgq?"},
        {"a bad page changes nothing",
         [](auto& s) { EXPECT_THROW(s.LoadNewestPage({Said("x"), Unsent("y")}), std::invalid_argument); }, "cdep?"},
    };
    for (auto& [name, change, expected] : cases) {
        ChatSession session({3, 6});
        session.LoadNewestPage(Page("cde"));
        session.AddPending(Unsent("p"));
        change(session);
        EXPECT_EQ(Shown(session), expected) << name;
    }
}

/// Responds a second late, or with an error.
struct SlowGateway final : DeterministicFakeChatGateway, ChatReactionGateway {
    using DeterministicFakeChatGateway::DeterministicFakeChatGateway;
    Task<> Travel() {
        ++requests;
        co_await engine::Seconds(std::exchange(nextDelay, 1));
        if (std::exchange(failNext, false)) throw std::runtime_error("no connection");
    }
    Task<ChatMessages> LoadHistoryAsync(ChatHistoryQuery query) override {
        co_await Travel();
        co_return server_.LoadHistory(query);
    }
    Task<SendChatMessageResult> SendTextAsync(SendTextMessageToServerCommand command) override {
        co_await Travel();
        if (!server_.ReceiveText(command).IsAccepted) co_return SendChatMessageResult::Failed();
        co_return SendChatMessageResult::Accepted(server_.Messages().back());
    }
    Task<EditChatMessageResult> EditAsync(EditChatMessageToServerCommand command) override {
        co_await Travel();
        co_return server_.ReceiveEdit(command);
    }
    Task<ReactToChatMessageResult> ReactAsync(ReactToChatMessageToServerCommand) override {
        co_await Travel();
        co_return ReactToChatMessageResult::Accepted();
    }
    int requests = 0;
    double nextDelay = 1;
    bool failNext = false;
};

struct FakeSocket final : ChatSocketLifecycle {
    bool Open() override { return !std::exchange(isOpen, true); }
    void Close() override { isOpen = false; }
    ChatPresenceSource* Presence() override { return nullptr; }
    bool isOpen = false;
};

struct ChatRuntime : test::GameTest {
    static constexpr int kClan = 5;
    ChatRuntime() {
        foundation::ServiceLocator::Init();
        foundation::ServiceLocator::Register(engine::Make<foundation::DataManager>());
        foundation::SetData<foundation::ID>("1");
        auto& root = ChatFeatureCompositionRoot::Get();
        root.realTransportFactory =
            ProvidedGatewaysChatTransportFactory(ChatTransportMode::Real, ChatTransportGateways::Of(gateway));
        root.socketFactory = [](auto&) { return engine::Make<FakeSocket>(); };
        auto history = Page("abcdefgh");
        history.push_back(Said("m", kMe));
        server.Seed(history);
        ChatFeatureBootstrap::OpenActive(kClan);
        chat = AddBootstrap().Context();
        Wait();
    }
    ~ChatRuntime() override { world.Clear(); }
    ChatFeatureBootstrap& AddBootstrap() {
        auto& node = Root().AddChild("Chat");
        node.SetActive(false);
        auto& bootstrap = node.Add<ChatFeatureBootstrap>();
        bootstrap.SetConfiguration({.transportMode = ChatTransportMode::Real,
                                    .newestPageLimit = 3,
                                    .maxTimelineItems = 6,
                                    .participantId = 1});
        node.SetActive(true);
        return bootstrap;
    }
    void Wait() { loop.Run(3); }
    std::string Returned() {
        chat->ReturnUnsentText();
        return chat->Written();
    }
    template <class T> T Await(const Task<T>& task) {
        Wait();
        return task.await_resume();
    }
    ChatPageNavigationOutcome Older(const char* id) {
        return Await(chat->LoadPreviousInputPort.LoadPreviousAsync(Id(id))).Outcome;
    }
    ChatMessage Message(const char* id) { return *chat->Session.FindConfirmed(id); }

    test::RecordingDevice device;
    DeterministicFakeChatServer server;
    SlowGateway gateway{server};
    engine::Ref<ChatFeatureRuntimeContext> chat;
};

TEST_F(ChatRuntime, TheOpenWishOutlivesAMatchButNotTheAccount) {
    EXPECT_EQ(Shown(chat->Session), "ghm");
    ChatFeatureBootstrap::OpenActive(kClan);
    EXPECT_EQ(gateway.requests, 1);

    chat->Write("to these members");
    chat->Close();
    chat->Open(kClan + 1);
    EXPECT_EQ(Returned(), "");
    chat->Close();
    chat->Open(kClan);
    EXPECT_EQ(Returned(), "to these members");

    ChatFeatureBootstrap::CloseForMatch();
    EXPECT_EQ(Shown(chat->Session), "");
    chat = AddBootstrap().Context();
    EXPECT_TRUE(chat->IsOpen());
    foundation::AccountLifetime().End();
    EXPECT_FALSE(AddBootstrap().Context()->IsOpen());
}

TEST_F(ChatRuntime, PagingSharesARequestAndRetriesAfterAFailure) {
    using enum ChatPageNavigationOutcome;
    EXPECT_EQ(Older("h"), AppliedFromCache);
    gateway.failNext = true;
    EXPECT_THROW(Older("g"), std::runtime_error);

    gateway.requests = 0;
    auto first = chat->LoadPreviousInputPort.LoadPreviousAsync(Id("g"));
    EXPECT_EQ(Older("g"), FetchedFromGateway);
    EXPECT_EQ(first.await_resume().Outcome, FetchedFromGateway);
    EXPECT_EQ(gateway.requests, 1);

    Older("d");
    EXPECT_EQ(Shown(chat->Session), "abcdef+");
    EXPECT_EQ(Older("a"), Exhausted);
    EXPECT_EQ(Older("a"), Exhausted);
    EXPECT_EQ(gateway.requests, 3);

    // A full page, and then an empty one, which says that the end is reached.
    Await(chat->LoadNextInputPort.LoadNextAsync(Id("f")));
    EXPECT_EQ(Shown(chat->Session), "defghm+");
    Await(chat->LoadNextInputPort.LoadNextAsync(Id("m")));
    chat->Session.ReceiveLiveConfirmed(Said("n"));
    EXPECT_EQ(Shown(chat->Session), "efghmn");
}

TEST_F(ChatRuntime, AQuoteJustAboveAFullTimelineIsFound) {
    Older("g");
    EXPECT_EQ(Shown(chat->Session), "defghm");
    EXPECT_TRUE(Await(chat->EnsureReplyTargetAsync("c")));
    EXPECT_EQ(Shown(chat->Session), "cdefgh+");
}

TEST_F(ChatRuntime, AClanEventAtTheTopDoesNotStopPaging) {
    auto event = ChatMessage::Confirmed(Id("notification:1"), ChatClientMessageId("n"), {}, ClanEventChatContent());
    chat->Session.LoadHistoryPage({event}, Previous);
    EXPECT_EQ(Older("g"), ChatPageNavigationOutcome::FetchedFromGateway);
}

TEST_F(ChatRuntime, ResponsesAfterClosingAreDropped) {
    auto page = chat->LoadPreviousInputPort.LoadPreviousAsync(Id("g"));
    auto send = chat->SendTextInputPort.SendTextAsync({"x"});
    chat->Close();
    EXPECT_EQ(Await(page).Outcome, ChatPageNavigationOutcome::AppliedFromCache);
    EXPECT_EQ(Shown(chat->Session), "");
}

TEST_F(ChatRuntime, AChangedTextTakesThePlaceOfTheOneThatFailed) {
    for (const std::string resent : {"x", "y"}) {
        server.RejectNextSend();
        chat->SendTypedTextAsync("x").Forget();
        Wait();
        EXPECT_TRUE(Shown(chat->Session).ends_with("x!"));
        ASSERT_EQ(Returned(), "x");
        chat->SendTypedTextAsync(resent).Forget();
        chat->Write("");
        Wait();
        EXPECT_TRUE(Shown(chat->Session).ends_with(resent));
        EXPECT_EQ(Shown(chat->Session).find('!'), std::string::npos) << resent;
    }
}

TEST_F(ChatRuntime, WhatIsOnItsWayWhenAMatchBeginsComesBackOnlyIfItFails) {
    for (const bool isKnownInTheMatch : {true, false}) {
        server.RejectNextSend();
        chat->SendTypedTextAsync("lost").Forget();
        chat->SendTypedTextAsync("arrives").Forget();
        ChatFeatureBootstrap::CloseForMatch();
        world.Clear();
        if (isKnownInTheMatch) Wait();
        chat = AddBootstrap().Context();
        EXPECT_EQ(Returned(), "") << "the page may hold it";
        Wait();
        EXPECT_EQ(Returned(), "lost") << isKnownInTheMatch;
        chat->Write("");
        EXPECT_EQ(Returned(), "") << isKnownInTheMatch;
        EXPECT_EQ(server.Messages().back().AsText()->Text, "arrives");
    }
    chat->SendTypedTextAsync("of another account").Forget();
    world.Clear();
    foundation::ServiceLocator::Register(engine::Make<foundation::BasicEventManager>());
    foundation::EndAccount();
    ChatFeatureBootstrap::OpenActive(kClan);
    EXPECT_FALSE(AddBootstrap().Context()->IsSending());
}

TEST_F(ChatRuntime, ResumingFillsTheGapBeforeLiveMessages) {
    chat->ResumeHistoryInputPort.CapturePrePauseBoundary();
    server.Store(Unsent("x"));
    chat->Session.ReceiveLiveConfirmed(server.Store(Unsent("y")));
    chat->ResumeHistoryInputPort.FetchMissed();
    Wait();
    EXPECT_EQ(Shown(chat->Session), "ghmxy");
}

TEST_F(ChatRuntime, AMessageIsPendingThenConfirmedOrFailed) {
    auto send = chat->SendTextInputPort.SendTextAsync({"x"});
    EXPECT_EQ(Shown(chat->Session), "ghmx?");
    Await(send);
    server.RejectNextSend();
    Await(chat->SendTextInputPort.SendTextAsync({"y"}));
    gateway.failNext = true;
    EXPECT_THROW(Await(chat->SendTextInputPort.SendTextAsync({"z"})), std::runtime_error);
    EXPECT_THROW(Await(chat->SendTextInputPort.SendTextAsync({"  "})), std::invalid_argument);
    EXPECT_EQ(Shown(chat->Session), "ghmxy!z!");
}

TEST_F(ChatRuntime, TheServersSwitchesAndThePhoneComeBeforeSending) {
    auto& activation = foundation::ServiceLocator::Register(engine::Make<ClanChatActivationService>());
    chat->PhoneVerificationProvider.verified = false;
    Await(chat->SendTextInputPort.SendTextAsync({"x"}));
    activation.SetActivationStates(false, false);
    Await(chat->SendStickerInputPort.SendStickerAsync({5, "", "laugh"}));
    EXPECT_EQ(Older("g"), ChatPageNavigationOutcome::AppliedFromCache);

    EXPECT_EQ(chat->Feedback.PhoneRequirement.Count, 1);
    EXPECT_EQ(chat->Feedback.SendingDisabled.Last, "Chat is temporarily disabled.");
    EXPECT_EQ(Shown(chat->Session), "ghm");
}

TEST_F(ChatRuntime, AnEditKeepsNewReactionsAndALostReactionIsTakenBack) {
    auto edit = chat->EditInputPort.EditAsync({Message("m"), "M"});
    Await(chat->ReactInputPort->ReactAsync({Id("m"), "like"}));
    EXPECT_TRUE(edit.await_resume());
    EXPECT_EQ(Shown(chat->Session), "ghM");
    EXPECT_EQ(Message("m").Reactions.Mine, "like");

    gateway.failNext = true;
    auto withdraw = chat->ReactInputPort->ReactAsync({Id("m"), "like"});
    EXPECT_TRUE(Message("m").Reactions.IsEmpty());
    Await(withdraw);
    EXPECT_EQ(Message("m").Reactions.Mine, "like");
}

TEST_F(ChatRuntime, OfTwoEditsTheLastOneStays) {
    for (const char* text : {"first", "last"}) {
        gateway.nextDelay = text == std::string("first") ? 2 : 0.5;
        ASSERT_TRUE(chat->BeginEditing("m"));
        chat->SubmitEditAsync(text).Forget();
    }
    Wait();
    EXPECT_EQ(server.Messages().back().AsText()->Text, "last");
    EXPECT_EQ(Shown(chat->Session), "ghlast");
}

TEST_F(ChatRuntime, WhatWasWrittenToChangeAMessageThatIsDeletedBecomesATextOfItsOwn) {
    chat->Write("half");
    ASSERT_TRUE(chat->BeginEditing("m"));
    chat->Write("changed");
    chat->Session.RemoveConfirmed(Id("m"));
    EXPECT_FALSE(chat->IsEditing());
    EXPECT_EQ(chat->Written(), "half");
    chat->Write("");
    EXPECT_EQ(Returned(), "changed");
    EXPECT_FALSE(chat->IsEditing());

    ASSERT_TRUE(chat->BeginReply("h"));
    chat->Session.RemoveConfirmed(Id("h"));
    EXPECT_FALSE(chat->ReplyingTo());
}

TEST_F(ChatRuntime, OnlyTheAuthorChangesAMessageAndOnlyOthersReportIt) {
    EXPECT_THROW(Await(chat->EditInputPort.EditAsync({Message("h"), "x"})), std::logic_error);
    EXPECT_THROW(Await(chat->DeleteInputPort.DeleteAsync(Message("h"))), std::logic_error);
    EXPECT_THROW(Await(chat->ReportInputPort.ReportAsync(Message("m"))), std::logic_error);
    server.RejectNextDelete();
    Await(chat->DeleteInputPort.DeleteAsync(Message("m")));
    EXPECT_EQ(chat->Feedback.DeleteFailed.Last, "m");
    Await(chat->DeleteInputPort.DeleteAsync(Message("m")));
    EXPECT_EQ(Shown(chat->Session), "gh");
}

struct ChatPresenting : test::GameTest, ChatTimelineListOutputPort {
    void ApplyDelta(const ChatTimelineListDelta& delta, ChatViewportRetention) override { deltas.push_back(delta); }
    void ScrollToBottom(bool) override {}
    void SetScrollToBottomButtonVisible(bool visible) override { button = visible; }
    std::string Window() const { return engine::Join(deltas.back().OrderedViewIds, " "); }
    ChatMessage SaidDaysAgo(const std::string& id, int days) {
        const auto noon = *foundation::ParseDateTime("2026-09-21T08:35:00Z");
        return Said(id, kOther, ChatSentTime::At(noon - std::chrono::days(days)));
    }

    test::RecordingDevice device;
    ChatSession session{{50, 50}};
    ChatMessageActionsPresenter actions;
    ChatTimelinePresenter presenter{actions, {}};
    IncrementalChatTimelinePresenter window{presenter, *this, 2};
    std::vector<ChatTimelineListDelta> deltas;
    bool button = false;
};

TEST_F(ChatPresenting, TimesAndDaysReadAsInAMessenger) {
    const std::pair<int, const char*> ages[] = {{0, "12:05"},       {1, "دیروز"},       {6, "6 روز پیش"},
                                                {13, "1 هفته پیش"}, {34, "4 هفته پیش"}, {35, "1 ماه پیش"}};
    for (auto [days, text] : ages)
        EXPECT_EQ(presenter.PresentMessage(SaidDaysAgo("a", days), kMe).TimeText, text);

    session.LoadNewestPage({SaidDaysAgo("a", 365), SaidDaysAgo("b", 2), SaidDaysAgo("c", 0), Said("d"),
                            SaidDaysAgo("e", 2), SaidDaysAgo("f", 0)});
    std::vector<std::string> texts;
    for (auto& item : presenter.Present(session, kMe).Items)
        texts.push_back(item.Text);
    EXPECT_EQ(engine::Join(texts, ","), "30 شهریور 1404,a,28 شهریور,b,امروز,c,d,e,f");
}

TEST_F(ChatPresenting, TheServersClockTellsWhatIsToday) {
    const std::int64_t serverTime = epoch / 1000;
    epoch += std::chrono::milliseconds(std::chrono::days(1)).count();
    foundation::Utility::SetServerTime(serverTime);
    session.LoadNewestPage({SaidDaysAgo("a", 0)});
    session.AddPending(ChatMessage::Pending(ChatClientMessageId("b"), kMe, TextChatContent("b"), ChatSentTime::Now()));
    std::vector<std::string> texts;
    for (auto& item : presenter.Present(session, kMe).Items)
        texts.push_back(item.Text);
    EXPECT_EQ(engine::Join(texts, ","), "امروز,a,b");
}

TEST_F(ChatPresenting, ClanEventsBecomeSentences) {
    auto text = ClanEventMessagePresenter::Present;
    EXPECT_EQ(text({ClanEventKind::TagExtended, {{"player_name", "{1}"}}}), "{1} تگ اتحاد را به مدت ? روز تمدید کرد");
    EXPECT_EQ(text({ClanEventKind::Unknown, {{"message", "سلام"}}}), "سلام");
    EXPECT_EQ(text({ClanEventKind::Unknown, {{"message", " "}}}), "رویداد اتحاد قابل نمایش نیست");
}

TEST_F(ChatPresenting, TheWindowHoldsTwoPagesAndSendsOnlyDifferences) {
    session.LoadNewestPage(Page("abcdefgh"));
    session.AddPending(Unsent("p"));
    window.Refresh(session, kMe);
    window.Refresh(session, kMe);
    EXPECT_EQ(deltas.size(), 1u);
    EXPECT_EQ(Window(), "server:f server:g server:h client:p");

    // A reader further up gets no new rows, but keeps the own message when it is confirmed.
    window.SetAtBottom(false);
    session.ReceiveLiveConfirmed(Said("i"));
    session.ReceiveLiveConfirmed(Said("p", kMe));
    window.Refresh(session, kMe);
    EXPECT_EQ(Window(), "server:f server:g server:h server:p");
    EXPECT_TRUE(deltas.back().UpdatedItems.empty());
    EXPECT_TRUE(button && window.HasNewerMessagesAvailable());

    window.Navigate(session, kMe, Previous, ChatPageNavigationResult::FromCache());
    EXPECT_EQ(Window(), "server:d server:e server:f server:g");
    EXPECT_FALSE(window.RevealMessage(session, kMe, "x"));
    EXPECT_TRUE(window.RevealMessage(session, kMe, "a"));
    EXPECT_EQ(Window(), "server:a server:b server:c");
    window.Refresh(session, kMe, {.scrollToBottom = true});
    EXPECT_EQ(Window(), "server:g server:h server:p server:i");
    EXPECT_FALSE(button);
}

}  // namespace
}  // namespace chat
