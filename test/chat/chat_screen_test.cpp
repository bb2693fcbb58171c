#include "chat/screen/chat_screen.h"

#include "account/lookup/show_profile_requested.h"
#include "assets/install.h"
#include "assets/loaders/local_asset_loader.h"
#include "foundation/application/look_again.h"
#include "social/clans/chat/popup_chat_preview.h"
#include "test/support/account_test.h"
#include "test/support/recording_device.h"

namespace chat {
namespace {

using namespace social::clans;

using engine::Keyboard;
using engine::Node;
using engine::Pointer;
using engine::Vec2;

struct ChatPreview : test::AccountTest {
    void OpenChat(int messages, double latency = 0.25) {
        preview = &Open<Popup_ChatPreview>().Setup(messages);
        preview->answersBack = false;
        preview->latency = latency;
        list = preview->GetNode().FindBelow<ChatMessageListVornView>();
        input = preview->GetNode().FindBelow<ChatInputBarVornView>();
        Settle(1);
    }
    Node& Row(int number) { return *list->GetNode().Named("server:server-" + std::to_string(number)); }
    static Vec2 Middle(const Node& node) { return engine::LocalToScreen(node, node.rect.Local().Center()); }
    /// On the bubble's lower edge, which no quote or reaction covers.
    Vec2 BubbleOf(int number) {
        const Node& bubble = *Row(number).Named("Bubble");
        return engine::LocalToScreen(bubble, {0, bubble.rect.Local().y + 4});
    }
    void Choose(int number, const std::string& entry) {
        Pointer::Tap(BubbleOf(number));
        Tap(entry);
    }
    void MoveFinger(Vec2 from, Vec2 to) {
        constexpr int kSteps = 10;
        for (int i = 1; i <= kSteps; ++i) {
            Pointer::Move(from + (to - from) * (double(i) / kSteps));
            loop.Frame();
        }
    }
    void Drag(Vec2 from, Vec2 by) {
        Pointer::Down(from);
        MoveFinger(from, from + by);
        Settle();  // no fling
        Pointer::Up(from + by);
        Settle();
    }
    void Wheel(double steps) {
        Pointer::Wheel({270, 500}, steps);
        loop.Frame();
    }
    void Send(const std::string& text) {
        input->FocusInput();
        Keyboard::Type(text);
        Keyboard::Press(engine::KeyHandler::Key::Enter);
    }
    const ChatTimelineItemPresentation& Last() { return list->Rows().back()->Item(); }
    bool IsInView(const Node& node) {
        const Node& viewport = list->GetNode().At("ScrollRect");
        return viewport.rect.WorldBounds().Contains(node.rect.WorldBounds().Center());
    }

    test::RecordingDevice device;
    engine::Ref<Popup_ChatPreview> preview;
    engine::Ref<ChatMessageListVornView> list;
    engine::Ref<ChatInputBarVornView> input;
};

TEST_F(ChatPreview, ShowsLoadingFailedEmptyAndFull) {
    OpenChat(0, 3);
    preview->offline = true;
    EXPECT_TRUE(preview->GetNode().Named("LoadingState")->Active());
    Settle(3);
    Picture("chat_failed");
    preview->offline = false;
    preview->latency = 0;
    Tap("RetryButton");
    EXPECT_TRUE(Shows("هنوز پیامی نیست"));
    Picture("chat_empty");
    preview->Receive("سلام");
    EXPECT_FALSE(Shows("هنوز پیامی نیست"));
}

TEST_F(ChatPreview, APageThatFailedComesByItselfOnceTheServerIsBack) {
    OpenChat(0, 3);
    preview->offline = true;
    Settle(3);
    preview->offline = false;
    preview->latency = 0;
    foundation::Raise(foundation::LookAgain());
    Settle();
    EXPECT_TRUE(Shows("هنوز پیامی نیست"));
}

TEST_F(ChatPreview, WhatPlayersTypeShowsAsTyped) {
    OpenChat(15);
    Wheel(20);
    Picture("chat_top");
    for (auto* label : list->GetNode().FindAll<engine::Label>(false)) {
        if (label->GetNode().name != "MessageText") continue;
        EXPECT_EQ(label->Block()->Plain(), label->Text());
        EXPECT_LE(label->Block()->Size().x, label->GetNode().rect.Size().x + 1) << label->Text();
    }
    EXPECT_TRUE(Shows("<b>این</b>"));
}

TEST_F(ChatPreview, ASentMessageShowsAtOnceAndTypingGoesOn) {
    OpenChat(100, 0.5);
    Wheel(10);
    Send("یک");
    EXPECT_TRUE(Last().IsPending);
    const auto* row = list->Rows().back();
    loop.Run(0.1);
    Keyboard::Type("دو");
    Settle(1);
    EXPECT_EQ(list->Rows().back(), row);
    EXPECT_EQ(Last().ServerMessageId, "server-101");
    EXPECT_TRUE(IsInView(Row(101)));
    EXPECT_EQ(input->CurrentText(), "دو");

    // What is sent while another message is out goes too.
    Tap("SendButton");
    Send("سه");
    Tap("StickerButton");
    Tap("Sticker_wink");
    Settle(2);
    EXPECT_EQ(preview->server.Messages().size(), 104u);
}

TEST_F(ChatPreview, ATextThatWasNotSentReturnsToTheInputWithItsQuote) {
    OpenChat(100);
    preview->server.RejectNextSend();
    Choose(99, "ReplyButton");
    Send("یک");
    loop.Run(0.1);
    Keyboard::Type("دو");
    Settle(1);
    EXPECT_TRUE(Shows("ارسال نشده"));
    EXPECT_EQ(input->CurrentText(), "دو") << "what the player is writing comes first";
    Picture("chat_unsent");

    preview->offline = true;
    Tap("SendButton");
    EXPECT_EQ(input->CurrentText(), "یک");
    EXPECT_TRUE(input->IsReplyShown());
    Settle(1);
    preview->offline = false;
    for (const char* text : {"یک", "دو"}) {
        EXPECT_EQ(input->CurrentText(), text);
        Tap("SendButton");
        Settle(1);
        EXPECT_EQ(Last().Text, text);
        EXPECT_FALSE(Last().IsFailed);
    }
    EXPECT_EQ(input->CurrentText(), "");
}

TEST_F(ChatPreview, OlderPagesAndNewMessagesDoNotMoveTheReader) {
    OpenChat(600);
    for (int page = 0; page < 12; ++page) {
        preview->latency = 1;
        Wheel(100);
        Wheel(100);  // the first may only have shown the last rows that were at hand
        const std::string first = list->Rows()[1]->Item().ViewId;
        const Node& read = list->Rows()[2]->GetNode();
        const Vec2 before = Middle(read);
        preview->Receive("تازه");
        Settle(1.5);
        EXPECT_NE(list->Rows()[1]->Item().ViewId, first) << page;
        EXPECT_NEAR(Middle(read).y, before.y, 30) << page;  // it may lose the name above it
        EXPECT_LE(list->Rows().size(), 60u);
    }
    EXPECT_TRUE(preview->Context().Session.HasNewerMessagesAvailable());

    // All the way down again, through every message.
    preview->latency = 0;
    std::set<std::string> seen;
    const std::string oldest = list->Rows()[1]->Item().ServerMessageId;
    for (int i = 0; i < 60; ++i) {
        for (auto* row : list->Rows())
            seen.insert(row->Item().ServerMessageId);
        Wheel(-100);
        Settle(0.1);
    }
    const auto& all = preview->server.Messages();
    for (auto* message = preview->server.Find(ChatServerMessageId(oldest)); message <= &all.back(); ++message)
        EXPECT_TRUE(seen.contains(message->ServerMessageId->Value)) << message->ServerMessageId->Value;
    EXPECT_FALSE(Has("ScrollToBottomButton"));
}

TEST_F(ChatPreview, APageThatArrivesUnderTheFingerKeepsItsPlace) {
    OpenChat(100);
    Wheel(100);
    const Node& read = list->Rows()[4]->GetNode();
    Pointer::Down({270, 500});
    MoveFinger({270, 500}, {270, 540});
    const double before = Middle(read).y;
    Settle(1);
    EXPECT_GT(list->Rows().size(), 50u);
    MoveFinger({270, 540}, {270, 550});
    EXPECT_NEAR(Middle(read).y, before + 10, 30);
    Pointer::Up({270, 550});
}

TEST_F(ChatPreview, TheButtonLeadsToMessagesThatWaitBelow) {
    OpenChat(100);
    preview->Receive("اول");
    Settle();
    EXPECT_TRUE(IsInView(Row(101)));
    Wheel(8);
    preview->Receive("دوم");
    Tap("ScrollToBottomButton");
    EXPECT_TRUE(IsInView(Row(102)));
    EXPECT_FALSE(Has("ScrollToBottomButton"));
}

TEST_F(ChatPreview, AJumpToAQuoteHoldsThoughAMessageHasJustCome) {
    OpenChat(100);
    preview->Receive("تازه");
    list->ReplyTargetClicked.Raise("server-80");
    Settle(1);
    EXPECT_TRUE(IsInView(Row(80)));
}

TEST_F(ChatPreview, AReaderAtTheEndFollowsAFloodWhateverElseIsDrawn) {
    OpenChat(100);
    for (int message = 0; message < 300; ++message) {  // more than the timeline holds
        preview->Receive("تازه");
        if (message % 3 == 1) preview->GetNode().FindBelow<ChatScreen>()->Refresh();  // as for a receipt
        if (message % 3 == 2) loop.Frame();
    }
    Settle(1);
    EXPECT_TRUE(list->IsAtBottom());
    EXPECT_EQ(Last().ServerMessageId, "server-400");
}

TEST_F(ChatPreview, APullToTheLeftRepliesAndOtherDragsDoNot) {
    OpenChat(100);
    Drag(BubbleOf(99), {-60, 0});
    Drag(BubbleOf(99), {100, 0});
    EXPECT_FALSE(input->IsReplyShown());
    EXPECT_FALSE(Has("CopyButton"));
    Drag(BubbleOf(99), {-100, 5});
    EXPECT_TRUE(Shows("پاسخ به استاد بهرام"));
    EXPECT_EQ(Row(99).At("Body").rect.position.x, 0);
    Picture("chat_reply");

    Send("نه");
    Settle(1);
    EXPECT_EQ(Last().Reply->ServerMessageId, "server-99");
    EXPECT_FALSE(input->IsReplyShown());
    Pointer::Tap(*Row(101).Named("ReplyBlock"));
    EXPECT_TRUE(Row(99).Named("ReplyTargetHighlight")->Active());

    Drag(BubbleOf(99), {-20, -150});
    EXPECT_FALSE(list->IsAtBottom());
    EXPECT_FALSE(input->IsReplyShown());
}

TEST_F(ChatPreview, TheMenuCopiesReactsReportsAndEdits) {
    OpenChat(100);
    Pointer::Tap(BubbleOf(99));
    Picture("chat_menu");
    EXPECT_FALSE(Has("EditButton") || Has("DeleteButton"));
    Tap("CopyButton");
    EXPECT_EQ(device.clipboard, "دفعهٔ پیش هم همین را گفتی");
    Choose(99, "ReportButton");
    EXPECT_EQ(preview->server.Reports().size(), 1u);
    Choose(100, "React_love");
    EXPECT_EQ(Last().MyReaction, "love");
    Tap("Chip_love");
    EXPECT_TRUE(Last().Reactions.empty());

    input->SetText("پیش‌نویس");
    Choose(100, "EditButton");
    Keyboard::Type("!");
    preview->server.RejectNextEdit();
    Tap("SendButton");
    EXPECT_EQ(input->CurrentText(), "قول می‌دهم!!");
    Tap("SendButton");
    EXPECT_TRUE(Last().IsEdited);
    EXPECT_EQ(Last().Text, "قول می‌دهم!!");
    EXPECT_EQ(input->CurrentText(), "پیش‌نویس");
}

TEST_F(ChatPreview, AnAvatarOpensItsProfile) {
    OpenChat(100);
    int opened = 0;
    foundation::Listen<account::ShowProfileRequested>(&world, [&](auto& request) { opened = request.userId; });
    Pointer::Tap(*Row(99).Named("Avatar"));
    EXPECT_EQ(opened, 4);
}

TEST_F(ChatPreview, HoldingAndDraggingSelectsOwnMessagesToDelete) {
    OpenChat(100);
    const Vec2 start = BubbleOf(100), far = BubbleOf(97);
    Pointer::Down(start);
    Settle();
    EXPECT_TRUE(Shows("۱ پیام انتخاب شده"));
    MoveFinger(start, far);
    EXPECT_TRUE(Shows("۲ پیام انتخاب شده"));
    MoveFinger(far, BubbleOf(99));
    EXPECT_TRUE(Shows("۱ پیام انتخاب شده"));
    Pointer::Up(BubbleOf(99));
    EXPECT_FALSE(Has("CopyButton"));
    Pointer::Tap(BubbleOf(97));
    Picture("chat_selection");

    Tap("DeleteSelectedButton");
    PressBack();
    EXPECT_TRUE(Shows("۲ پیام حذف شود؟"));
    Tap("confirm");
    EXPECT_EQ(preview->server.Messages().size(), 98u);
    EXPECT_EQ(Last().ServerMessageId, "server-99");
    EXPECT_FALSE(list->IsSelecting());
}

TEST_F(ChatPreview, ADragSelectionAtTheEdgeScrollsOn) {
    OpenChat(100);
    const Node& viewport = list->GetNode().At("ScrollRect");
    const Vec2 start = BubbleOf(100), edge = engine::LocalToScreen(viewport, {0, viewport.rect.Local().Top() - 2});
    Pointer::Down(start);
    Settle();
    MoveFinger(start, edge);
    Settle(1.5);
    Pointer::Up(edge);
    Settle();
    std::vector<std::string> selected;
    list->DeleteSelectedClicked.Add(list.Get(), [&](std::vector<std::string> ids) { selected = ids; });
    list->DeleteSelection();
    ASSERT_FALSE(selected.empty());
    EXPECT_FALSE(IsInView(Row(97)));
    EXPECT_TRUE(IsInView(*list->GetNode().Named("server:" + selected.front())));
    EXPECT_EQ(selected.back(), "server-100");
}

TEST_F(ChatPreview, AReaderAtTheBottomStaysThereThroughALongCatchUp) {
    OpenChat(100);
    for (const int missed : {45, 400}) {  // two pages, and more than the timeline holds
        std::string last;
        for (int i = 0; i < missed; ++i) {
            const ChatClientMessageId id(fmt::format("{}-{}", missed, i));
            last =
                preview->server.Store(ChatMessage::Pending(id, {2}, TextChatContent("جا ماند"))).ServerMessageId->Value;
        }
        preview->Context().SocketReconnected.Raise();
        Settle(4);
        EXPECT_EQ(Last().ServerMessageId, last);
        EXPECT_TRUE(list->IsAtBottom());
    }
}

TEST_F(ChatPreview, ClosingTheChatEndsAReplyAndADraft) {
    OpenChat(100);
    Choose(99, "ReplyButton");
    Keyboard::Type("فقط برای شما");
    preview->Context().Close();
    EXPECT_FALSE(input->IsReplyShown());
    EXPECT_EQ(input->CurrentText(), "") << "the next chat may be with others";
    Send("سلام");
    EXPECT_FALSE(Last().Reply);
}

TEST_F(ChatPreview, AReconnectLoadsWhatWasMissed) {
    OpenChat(100);
    preview->server.Store(ChatMessage::Pending(ChatClientMessageId("missed"), {2}, TextChatContent("جا ماند")));
    preview->Context().SocketReconnected.Raise();
    preview->Receive("بعدی");
    Settle(1);
    EXPECT_EQ(Row(101).Find<ChatMessageItemVornViewBase>(), list->Rows().end()[-2]);
}

TEST_F(ChatPreview, WithoutAPhoneNumberTheInputTakesNoFocus) {
    OpenChat(5);
    preview->Context().PhoneVerificationProvider.verified = false;
    Tap("InputField");
    EXPECT_FALSE(Keyboard::Focused());
    EXPECT_TRUE(Shows("شماره همراه خود را وارد کنید"));
}

TEST_F(ChatPreview, AStickerIsPickedAndSent) {
    assets::Install();
    OpenChat(100);
    Tap("StickerButton");
    Picture("chat_stickers");
    Tap("Sticker_wink");
    EXPECT_EQ(Last().StickerId, "wink");
    EXPECT_TRUE(Row(101).Named("Art"));
    EXPECT_FALSE(Has("Sticker_wink"));
    Picture("chat_full");
}

TEST_F(ChatPreview, AConversationOfTwoShowsReceiptsAndNoSenders) {
    list = engine::Templates::Build("Chat_Views", *screen).FindBelow<ChatMessageListVornView>();
    list->ConfigureDirectConversationLayout();
    ChatSession session({30, 500});
    ChatMessageActionsPresenter actions{.CanDeleteMessagesForMe = true};
    ChatTimelinePresenter rows(actions, {.receiptProvider = [](const ChatMessage& message) {
                                   const bool read = message.ServerMessageId->Value == "server-2";
                                   return read ? ChatMessageReceipt::Read : ChatMessageReceipt::Delivered;
                               }});
    DeterministicFakeChatServer server;
    for (int author : {2, 1, 1})
        server.Store(ChatMessage::Pending(ChatClientMessageId("c"), {author}, TextChatContent("سلام، خوبی؟"),
                                          ChatSentTime::Now()));
    session.LoadNewestPage(server.Messages());
    IncrementalChatTimelinePresenter(rows, *list, session.PageSize()).Refresh(session, {1});
    Picture("chat_direct");

    EXPECT_FALSE(Row(1).Named("Avatar")->Active() || Row(1).Named("FirstTick")->Active());
    EXPECT_TRUE(Row(2).Named("SecondTick")->Active());
    EXPECT_TRUE(Row(3).Named("FirstTick")->Active());
    EXPECT_FALSE(Row(3).Named("SecondTick")->Active());
    Choose(1, "SelectButton");
    EXPECT_TRUE(list->IsSelecting());
}

TEST_F(ChatPreview, ABrokenStickerOfTheBuildShowsItsSignAndIsLoggedOnce) {
    using foundation::ServiceLocator;
    const auto list = engine::Json::Parse(R"({"bare": {}, "lost": {"skeleton": "sticker_ghost", "pictures": {}}})");
    const auto entries = assets::DynamicAsset::Parse(list, assets::AssetKind::Sticker);
    ServiceLocator::Register(engine::Make<assets::LocalAssetLoader>(entries));
    ShopChatStickerRenderer stickers;
    Node& slot = engine::Templates::Build("Chat_Sticker_Slot", *screen);
    for (const std::string id : {"bare", "lost", "bare", "elsewhere"}) {
        slot.Find<ChatStickerSlot>()->Show(id, &stickers);
        EXPECT_EQ(slot.Find<ChatStickerSlot>()->IsBroken(), id != "elsewhere") << id;
        EXPECT_TRUE(slot.FindBelow<engine::Image>()->GetNode().Active());
    }
    const auto lines = TakeErrors();
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_NE(lines[0].find("'bare', asset 'StickerAssets'. Sticker asset has no sprite"), std::string::npos);
    EXPECT_NE(lines[1].find("none of its pictures is there"), std::string::npos) << lines[1];
}

TEST(ChatStickers, PinnedOnesComeFirstAndUnusableOnesAreLeftOut) {
    auto sticker = [](int id, const char* slug, int priority) {
        return inventory::Sticker{{.Id = id, .Slug = slug}, id, "", priority};
    };
    const auto options = GeneralPurposeChatStickerInventoryProvider::OptionsOf(
        {sticker(1, "c", 3), sticker(2, "z", 0), sticker(3, "a", 1), sticker(0, "x", 1), sticker(4, " ", 1)}, 1);
    std::string order;
    for (auto& option : options)
        order += option.StickerSlug + (option.IsPinned ? "*" : "");
    EXPECT_EQ(order, "a*cz");
}

TEST(ChatViews, SwipeTravelColourAndReplyBarFollowTheirRules) {
    const ChatMessageSwipeToReply swipe({});
    EXPECT_DOUBLE_EQ(swipe.Travel(250), 185);
    EXPECT_EQ(swipe.Travel(400), 210);
    EXPECT_EQ(ChatReplyBarKeptOnScreen::WidthFor(600, 182, 16), 200);
    EXPECT_EQ(ChatReplyBarKeptOnScreen::WidthFor(180, 182, 16), 180);
    EXPECT_EQ(ChatDeterministicColor::FromString("abc").Text(), "#79D1B5FF");  // hue 161
}

}  // namespace
}  // namespace chat
