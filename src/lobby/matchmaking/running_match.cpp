#include "lobby/matchmaking/running_match.h"

#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "match/transport/link/reconnection_service.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace foundation;
using engine::Task;
using match::LiteNetLibClient;
using match::MatchData;

namespace lobby {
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

ui::DialogDto Question(const MatchData& match) {
    using engine::Texts;
    return {.Title = Texts::Get("matchmaking.rejoin.title"), .Content = Texts::Get("matchmaking.rejoin.text"),
        .ConfirmButtonTitle = Texts::Get("matchmaking.rejoin.yes"), .CancelButtonTitle = Texts::Get("matchmaking.rejoin.no"),
        .ConfirmButtonAction = {&Popups(), [match] { GoBackInto(match); }}, .CancelButtonAction = [] {}};
}

}  // namespace

Task<std::optional<MatchData>> RunningMatch::Find() {
    const auto client = match::Guid::Parse(Data<ClientGuid>());
    if (!client || client->IsEmpty()) co_return std::nullopt;
    try {
        auto connected = ServiceLocator::Find<match::GameServerSocketReconnectionService>().Reconnect();
        co_await connected;
        auto asked = ServiceLocator::Find<match::GameServerConnectionService>().GetClient().QueryRunningMatchesAsync(*client);
        auto answer = co_await asked;
        for (auto& match : answer.runningMatches) if (GoesOn(match)) co_return match;
    } catch (const std::runtime_error& error) {
        LogWarning(std::string("[RunningMatch] the game server can't be asked: ") + error.what());
    }
    co_return std::nullopt;
}

void RunningMatch::Offer(MatchData match) { ui::Popup_Message::Show(Question(match)); }

Task<> RunningMatch::OfferAtHome() {
    auto match = co_await Find();
    if (!match) co_return;
    auto ask = [match = *match](ui::Popup_Message& popup) { popup.Setup(Question(match)); };
    Popups().EnqueuePopup<ui::Popup_Message>(2000, {&Popups(), ask});
}

Task<> RunningMatch::OfferAfter(Task<> left) {
    co_await left;
    auto match = co_await Find();
    Popups().CloseAllPopups();
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    if (match) Offer(*match);
    else ui::Popup_Message::Show({.Title = PopupTexts::title_AlreadyInGame, .Content = PopupTexts::message_AlreadyInGame});
}

}  // namespace lobby
