#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/live/chat/match_chat_panel_view.h"
#include "match/roles/popups/toast.h"
#include "match/transport/contract/chat.h"
#include "match/transport/contract/message.h"
#include "match/transport/link/game_server.h"

namespace match {

/// Puts messages into the open panel, and reports those that the player finds insulting.
class MatchChatMessagePresenter final : public engine::Object {
public:
    void SetPanel(MatchChatPanelView& panel);
    /// Shows the whole talk in the panel, in place of what it has shown.
    void ShowHistory(const Chat::ChatHistory& history);
    /// Dropped while no panel is open: the next join brings the history.
    void AddMessage(Chat::ChatMessage message);

    void Present(const GeneralResponseModel<SendMessageResponse>& sent) { AddMessage(sent.response.Message); }
    void Present(const RejoinResponseModel<SendMessageResponse>&) {}

private:
    struct Shown {
        Chat::ChatMessage message;
        foundation::DateTime sent;  // the server tells only how old it was when it came
    };
    engine::Node* BuildCard(int index);
    engine::Task<> Report(Chat::ChatMessage message);

    Needs<GameModel> model_;
    Needs<ToastViewManager> toasts_;
    engine::Ref<MatchChatPanelView> panel_;
    std::vector<Shown> messages_;  // of the panel
};

/// Opens the chat when the server has let this player in, and closes it for good when the server closes the match. When
/// the connection was lost and is back, it joins again; what was written and hasn't arrived returns to its field.
class MatchChatPanelPresenter final : public engine::Object {
public:
    MatchChatPanelPresenter();
    /// Without a connection the chat opens as soon as there is one.
    void Join();
    void ClosePostMatchChat();

    void Present(const GeneralResponseModel<JoinedChatResponse>& joined);
    void Present(const RejoinResponseModel<JoinedChatResponse>&) {}
    void Present(const GeneralResponseModel<SendMessageResponse>& said);
    void Present(const RejoinResponseModel<SendMessageResponse>&) {}

private:
    struct Sent {
        std::string text;
        foundation::DateTime when;
    };
    bool IsOpen() const { return panel_ && !panel_->IsClosing(); }
    void OpenPanel();
    bool SendMessage(std::string text);
    void TellNoConnection();
    void TakeBackWhatIsMissingIn(const Chat::ChatHistory& history);
    void GiveBackUnsentTexts();

    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<GameServer> server_;
    Needs<ToastViewManager> toasts_;
    Needs<MatchChatMessagePresenter> messages_;
    engine::Ref<MatchChatPanelView> panel_;
    std::vector<Sent> onTheirWay_;    // the server hasn't passed them on yet
    std::deque<std::string> unsent_;  // they wait for an empty field
    bool isJoining_ = false, isPostMatchChatClosed_ = false;
};

}  // namespace match
