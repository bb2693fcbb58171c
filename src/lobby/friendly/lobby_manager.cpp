#include "lobby/friendly/lobby_manager.h"

#include "engine/device/store.h"
#include "engine/device/texts.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace lobby {

using namespace foundation;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

constexpr double kMatchSceneDelaySeconds = 1;

void GiveUpLobby(const std::string& title, const std::string& text) {
    LobbyService().LeaveLobby();
    Popups().CloseAllClosablePopup();
    ui::Popup_Message::Show({.Title = title, .Content = text});
}

}  // namespace

LobbyManager::LobbyManager() {
    Listen<OnStartMatch>(this, [this] { HandleLoadGameScene().Forget(); });
    Listen<OnLobbyIsFull>(this, [] {
        LogInfo("OnLobbyIsFull Called");
        GiveUpLobby(PopupTexts::title_LobbyIsFull, PopupTexts::message_LobbyIsFull);
    });
    Listen<OnLobbyNotFound>(this, [] {
        LogInfo("onLobbyNotFound Called");
        GiveUpLobby(PopupTexts::title_LobbyNotFound, PopupTexts::message_LobbyNotFound);
    });
    Listen<OnLobbyConnectionProblem>(this, [] {
        LogInfo("OnLobbyConnectionProblem Called");
        GiveUpLobby(PopupTexts::title_LobbyConnectionProblem, PopupTexts::message_LobbyConnectionProblem);
    });
}

engine::Task<> LobbyManager::HandleLoadGameScene() {
    LogInfo("OnStartMatch Called");
    if (!LobbyService().PrepareTheMatch()) co_return;
    PlaySound(SoundType::MatchFound);
    ui::Loading loading(engine::Texts::Get("friendly.starting"));
    co_await engine::RealSeconds(kMatchSceneDelaySeconds);
    LobbyService().ChangeSceneToGameScene();
}

void LobbyManager::ClearCacheAll() { engine::Preferences::Clear(); }

}  // namespace lobby
