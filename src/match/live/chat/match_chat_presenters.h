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

/// Opens the chat when the server has let this player in, and closes it for good when the server closes the match.
class MatchChatPanelPresenter final : public engine::Object {
public:
    MatchChatPanelPresenter();
    void ClosePostMatchChat();

    void Present(const GeneralResponseModel<JoinedChatResponse>& joined);
    void Present(const RejoinResponseModel<JoinedChatResponse>&) {}

private:
    bool SendMessage(std::string text);

    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<GameServer> server_;
    Needs<ToastViewManager> toasts_;
    Needs<MatchChatMessagePresenter> messages_;
    engine::Ref<MatchChatPanelView> panel_;
    bool isPostMatchChatClosed_ = false;
};

}  // namespace match
