#include "engine/kernel/utf8.h"
#include "hosted/chat/message_presenter.h"
#include "hosted/chat/popup_friendly_chat.h"
#include "test/support/hosted_table_test.h"

namespace test {
namespace {

using namespace hosted;

struct FriendlyChat : HostedTableTest {
    FriendlyChat() { SitDown(3); }
    static ChatMessage From(int seat, std::string text) {
        return {std::move(text), {}, {.profileName = "سارا", .avatarId = "3", .logicalId = seat, .uuid = "u"}};
    }
    Popup_FriendlyChat& Open() {
        auto& chat = *foundation::Popups().OpenPopup<Popup_FriendlyChat>();
        chat.Setup(
            ChatMode::AfterMatch, 0, {},
            {.sendMessageToServer = {&chat, [this](MessageOpcodes,
                                                   const ChatMessage& message) { sent.push_back(message.message); }},
             .sendHistoryRecToServer = {&chat, [] {}}});
        return chat;
    }
    std::vector<engine::Ref<MessagePresenter>> Cards() {
        std::vector<engine::Ref<MessagePresenter>> cards;
        for (auto* card : world.FindAll<MessagePresenter>())
            cards.push_back(card);
        return cards;
    }
    std::vector<std::string> sent;
};

TEST_F(FriendlyChat, TheEnterKeySendsOneLineAfterTheOther) {
    Open();
    loop.Run(0.5);
    Tap("InputField");
    for (const char* line : {"سلام", "خوبی؟"}) {
        engine::Keyboard::Type(line);
        engine::Keyboard::Press(engine::KeyHandler::Key::Enter);
        loop.Run(0.1);
    }
    EXPECT_EQ(sent, (std::vector<std::string>{"سلام", "خوبی؟"}));
}

TEST_F(FriendlyChat, AMessageKeepsItsTimeAndTheTalkEndsByTheClock) {
    auto& chat = Open();
    chat.GetMessageGroup(From(5, "سلام"));
    loop.Run(25);
    EXPECT_TRUE(Shows("۰ : ۰ : ۰"));
    EXPECT_TRUE(Shows("۵:۳۵"));
    loop.Frame(0.1, 100);  // the phone slept
    loop.Run(1);
    EXPECT_TRUE(Shows("۳:۵۴"));
}

/// One guest can fill the history, with longer lines than the input takes.
TEST_F(FriendlyChat, ALongTalkOpensAtOnce) {
    std::string endless;
    while (endless.size() < 3700)
        endless += "واووزها";
    ChatMessages history(200, From(2, endless));
    history.front() = From(3, "اولین");
    history.push_back(From(4, "آخرین"));
    auto& chat = Open();
    chat.GetChatHistory(history);
    loop.Run(0.5);
    EXPECT_TRUE(Shows("آخرین"));
    EXPECT_LT(Cards().size(), 30u);
    for (auto& card : Cards())
        EXPECT_LE(engine::utf8::Units(card->GetNode().Named("ContentText")->Find<engine::Label>()->Text()), 200);
    Picture("friendly_chat_long");

    chat.GetMessageGroup(From(5, "تازه"));
    loop.Run(0.5);
    EXPECT_TRUE(Shows("تازه"));
    chat.GoToTopOfPage();
    loop.Run(0.5);
    EXPECT_TRUE(Shows("اولین"));
    EXPECT_LT(Cards().size(), 30u);
    Picture("friendly_chat_top");
}

}  // namespace
}  // namespace test
