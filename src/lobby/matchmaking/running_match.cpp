#include "lobby/matchmaking/running_match.h"

#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "match/transport/link/reconnection_service.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace foundation;
using engine::Task;
using engine::Texts;
using match::LiteNetLibClient;
using match::MatchData;

namespace lobby {

using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

bool GoesOn(const MatchData& match) {
    using State = match::Shared::MatchState;
    return match.matchState != State::Canceled && match.matchState != State::Finished;
}

void GoBackInto(const MatchData& match) {
    LiteNetLibClient::clientToken = match::Guid::Parse(Data<ClientGuid>()).value_or(match::Guid());
    LiteNetLibClient::matchId = match.matchGuid;
    SetData<RiziMatchId>(match.matchGuid.Text());
    SetData<IsRejoining>(true);
    SetData<IsServerAuthoritativeSpectator>(false);
    ServiceLocator::Find<SceneController>().RequestToChangeScene(engine::EnumName(Scenes::ServerAuthoritativeGameplay));
}

}  // namespace

Task<RunningMatch::Answer> RunningMatch::Find() {
    if (!asking_ || asking_->Done()) asking_ = AskGameServer();
    return *asking_;
}

Task<RunningMatch::Answer> RunningMatch::AskGameServer() {
    const auto client = match::Guid::Parse(Data<ClientGuid>());
    if (!client || client->IsEmpty()) co_return Answer();
    try {
        auto connected = ServiceLocator::Find<match::GameServerSocketReconnectionService>().Reconnect();
        co_await connected;
        auto asked =
            ServiceLocator::Find<match::GameServerConnectionService>().GetClient().QueryRunningMatchesAsync(*client);
        auto answer = co_await asked;
        for (auto& match : answer.runningMatches)
            if (GoesOn(match)) co_return Answer{.match = match};
        co_return Answer();
    } catch (const std::exception& error) {
        LogWarning(std::string("[RunningMatch] the game server can't be asked: ") + error.what());
        co_return Answer{.reached = false};
    }
}

ui::DialogDto RunningMatch::Question() {
    return {.Title = Texts::Get("matchmaking.rejoin.title"),
            .Content = Texts::Get("matchmaking.rejoin.text"),
            .ConfirmButtonTitle = Texts::Get("matchmaking.rejoin.yes"),
            .CancelButtonTitle = Texts::Get("matchmaking.rejoin.no"),
            .ConfirmButtonAction = {this, [this] { GoBack().Forget(); }},
            .CancelButtonAction = [] {}};
}

/// The match may have ended while the player was thinking, and nobody would answer at its table.
Task<> RunningMatch::GoBack() {
    ui::Loading loading;
    auto found = Find();
    const Answer answer = co_await found;
    if (answer.match)
        GoBackInto(*answer.match);
    else if (answer.reached)
        ui::Popup_Message::Show(
            {.Title = Texts::Get("matchmaking.over.title"), .Content = Texts::Get("matchmaking.over.text")});
    else
        ui::Popup_Message::Show(
            {.Title = PopupTexts::title_internetIsntConnected, .Content = PopupTexts::message_internetIsntConnected});
}

Task<bool> RunningMatch::Offer() {
    unasked_.End();  // once is enough
    ui::Loading loading;
    auto found = Find();
    const Answer answer = co_await found;
    if (answer.match) ui::Popup_Message::Show(Question());
    co_return answer.match.has_value();
}

Task<> RunningMatch::OfferAtHome() {
    unasked_.End();
    const engine::Callback<void(ui::Popup_Message&)> ask{&unasked_,
                                                         [this](ui::Popup_Message& popup) { popup.Setup(Question()); }};
    auto found = Find();
    const Answer answer = co_await found;
    if (answer.match) Popups().EnqueuePopup<ui::Popup_Message>(2000, ask);
}

Task<> RunningMatch::OfferAfter(Task<> left) {
    co_await left;
    Popups().CloseAllPopups();
    if (!co_await Offer())
        ui::Popup_Message::Show(
            {.Title = PopupTexts::title_AlreadyInGame, .Content = PopupTexts::message_AlreadyInGame});
}

}  // namespace lobby
