#include "social/clans/chat/popup_chat_preview.h"

#include "engine/kernel/clock.h"
#include "engine/kernel/resources.h"
#include "foundation/devtools/dev_options.h"

namespace social::clans {

using namespace engine;

namespace {

struct PreviewScript {
    struct Person {
        std::string name, avatar, theme;
        FIELDS(name, avatar, theme)
    };
    struct Line {
        int from = 0;  // an index of `people`; the first is the player
        std::string text, sticker, event;
        int repliesTo = 0;  // so many lines back
        std::vector<std::string> reactions;
        FIELDS(from, text, sticker, event, repliesTo, reactions)
    };
    std::vector<Person> people;
    std::vector<Line> lines;
    std::vector<std::string> answers, stickers, reactions;
    FIELDS(people, lines, answers, stickers, reactions)

    static const PreviewScript& OfTheBuild() {
        static const auto script =
            FromJson<PreviewScript>(Json::Parse(Resources::Text("configuration/chat_preview.json")));
        return script;
    }
};

ChatMetadata PreviewMetadata(int person, std::chrono::minutes age = {}) {
    const auto& who = PreviewScript::OfTheBuild().people.at(person);
    auto metadata = ChatSentTime::At(foundation::DateTime(foundation::TimeSpan(UnixMillis())) - age);
    metadata.emplace_back(ChatMessageMetadata::SENDER_NAME_KEY, who.name);
    metadata.emplace_back(ChatMessageMetadata::SENDER_THEME_KEY, who.theme);
    metadata.emplace_back(ChatMessageMetadata::AVATAR_ID_KEY, who.avatar);
    return metadata;
}

ChatMessageContent ContentOf(const PreviewScript::Line& line) {
    if (!line.sticker.empty()) return StickerChatContent(line.sticker);
    if (!line.event.empty()) return ClanEventChatContent{ClanEventKind::MemberJoined, {{"player_name", line.event}}};
    return TextChatContent(line.text);
}

/// The script over and over, so that the history ends with its last line.
ChatMessages PreviewHistory(int count) {
    constexpr std::chrono::minutes kPause{17};
    const auto& lines = PreviewScript::OfTheBuild().lines;
    ChatMessages history;
    for (int i = 0; i < count; ++i) {
        const int age = count - 1 - i;
        const auto& line = lines[lines.size() - 1 - age % lines.size()];
        const std::string number = std::to_string(i + 1);
        auto message =
            ChatMessage::Confirmed(ChatServerMessageId("server-" + number), ChatClientMessageId("seed-" + number),
                                   {line.from + 1}, ContentOf(line), PreviewMetadata(line.from, age * kPause));
        if (line.repliesTo > 0 && line.repliesTo <= i) message.Reply = ReplyQuoteOf(history[i - line.repliesTo]);
        for (auto& reaction : line.reactions)
            ++message.Reactions.Counts[reaction];
        history.push_back(std::move(message));
    }
    return history;
}

/// Adds to the fake server what a real one has: a delay, confirmations, quotes and reactions.
class PreviewGateway final : public DeterministicFakeChatGateway,
                             public ChatReactionGateway,
                             public ChatReactionCatalogue {
public:
    explicit PreviewGateway(Popup_ChatPreview& preview)
        : DeterministicFakeChatGateway(preview.server), preview_(preview) {}

    Task<SendChatMessageResult> SendTextAsync(SendTextMessageToServerCommand command) override {
        co_await Travel();
        co_return Confirm(server_.ReceiveText(command), command.ReplyToMessageId);
    }
    Task<SendChatMessageResult> SendStickerAsync(SendStickerMessageToServerCommand command) override {
        co_await Travel();
        co_return Confirm(server_.ReceiveSticker(command), command.ReplyToMessageId);
    }
    Task<ChatMessages> LoadHistoryAsync(ChatHistoryQuery query) override {
        co_await Travel();
        co_return server_.LoadHistory(query);
    }
    Task<ReactToChatMessageResult> ReactAsync(ReactToChatMessageToServerCommand command) override {
        co_await Travel();
        ChatMessage* message = server_.Find(command.MessageId);
        if (!message) co_return ReactToChatMessageResult::Failed();
        auto& reactions = message->Reactions;
        reactions = reactions.WithMyReaction(reactions.Mine == command.Reaction ? "" : command.Reaction);
        co_return ReactToChatMessageResult::Accepted();
    }
    Task<std::vector<ChatReactionType>> LoadAsync() override {
        std::vector<ChatReactionType> types;
        for (auto& slug : PreviewScript::OfTheBuild().reactions)
            types.push_back({slug, slug});
        co_return types;
    }

private:
    Task<> Travel() {
        co_await RealSeconds(preview_.latency);
        if (preview_.offline) throw std::runtime_error("no connection");
    }
    SendChatMessageResult Confirm(SendChatMessageResult result, const std::optional<ChatServerMessageId>& replyTo) {
        if (!result.IsAccepted) return result;
        ChatMessage& stored = *server_.Find(*server_.Messages().back().ServerMessageId);
        stored.Metadata = PreviewMetadata(0);
        if (const ChatMessage* quoted = replyTo ? server_.Find(*replyTo) : nullptr)
            stored.Reply = ReplyQuoteOf(*quoted);
        if (preview_.answersBack) AnswerSoon().Forget();
        return SendChatMessageResult::Accepted(stored);
    }
    Task<> AnswerSoon() {
        constexpr double kThinkingSeconds = 1.5;
        co_await RealSeconds(kThinkingSeconds);
        const auto& answers = PreviewScript::OfTheBuild().answers;
        preview_.Receive(answers[answered_++ % answers.size()]);
    }

    Popup_ChatPreview& preview_;
    std::size_t answered_ = 0;
};

struct PreviewStickers final : ChatStickerInventoryProvider {
    Task<std::vector<ChatStickerOption>> LoadAsync() override {
        constexpr std::size_t kPinned = 2;
        std::vector<ChatStickerOption> options;
        for (auto& slug : PreviewScript::OfTheBuild().stickers)
            options.emplace_back(0, "sticker_" + slug, slug, options.size() < kPinned);
        co_return options;
    }
};

void OpenChatPreview(int messageCount) { foundation::Popups().OpenPopup<Popup_ChatPreview>()->Setup(messageCount); }

const devtools::DevelopmentOptionsDefinition kChatOptions{
    "Gloamtide.Features.Chat.ChatDevOptions",
    {{"Chat", "Open Fake Chat", [] { OpenChatPreview(300); }},
     {"Chat", "Open Fake Chat Of Length", OpenChatPreview, {"messages"}}}};

}  // namespace

const TypeOf<Popup_ChatPreview> Popup_ChatPreview::type{"Gloamtide.Features.Chat.Popup_ChatPreview",
                                                        {Base<ui::BasePopup>()}};

Popup_ChatPreview& Popup_ChatPreview::Setup(int messageCount) {
    server.Seed(PreviewHistory(messageCount));
    auto createTransport = [this](auto&) {
        auto gateway = Make<PreviewGateway>(*this);
        const auto gateways = ChatTransportGateways::Of(*gateway);
        return Make<DelegatingChatTransportStrategy>(ChatTransportMode::Fake, gateways, std::move(gateway));
    };
    auto& bootstrap = *GetNode().Find<ChatFeatureBootstrap>();
    bootstrap.ConfigureTransportFactories({.fake = createTransport});
    bootstrap.Initialize();
    GetNode().FindBelow<ChatScreen>()->SetStickerInventory(Make<PreviewStickers>());
    return *this;
}

void Popup_ChatPreview::Receive(const std::string& text) {
    constexpr int kSender = 1;
    const auto& stored = server.Store(ChatMessage::Pending(UniqueChatClientMessageIdProvider().Create(), {kSender + 1},
                                                           TextChatContent(text), PreviewMetadata(kSender)));
    Context().Session.ReceiveLiveConfirmed(stored);
}

}  // namespace social::clans
