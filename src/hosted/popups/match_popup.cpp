#include "hosted/popups/match_popup.h"

#include "engine/device/texts.h"
#include "foundation/services/game_events.h"
#include "hosted/rules/game_model.h"
#include "hosted/scene/game_play_manager.h"

namespace hosted {

using namespace engine;

const TypeOf<MatchPopup> MatchPopup::type{"Features.Hosted.MatchPopup",
                                          {Base<ui::BasePopup>(), Field("secondsToWait", &MatchPopup::secondsToWait)}};

const PlayerData* SeatedPlayer(int seat) {
    auto* strategy = GamePlayManager::Strategy();
    const PlayerModel* player = strategy ? strategy->gameModel.playerController.GetPlayerById(seat) : nullptr;
    return player ? &player->playerData : nullptr;
}

void ShowPlayer(match::PlayerPortraitView& portrait, const PlayerData* player) {
    if (player)
        portrait.ShowPerson(player->userId, player->playerName, player->avatarId);
    else
        portrait.ShowNobody();
}

std::string PopupsStaticTexts::Get(const std::string& name, const std::string& argument) {
    return Texts::Get("hosted_popups.PopupsStaticTexts." + name, {argument});
}

static Task<> CallInNextFrame(Callback<void()> callback) {
    co_await NextFrame();
    callback();
}

void MatchPopup::OnDisable() {
    BasePopup::OnDisable();
    if (onGone_.Alive()) CallInNextFrame(std::exchange(onGone_, {})).Forget();
}

bool MatchPopup::CloseWithAnswer() {
    Close({}, kCloseDelay);
    return !std::exchange(isAnswered_, true);
}

void MatchPopup::CloseAfter(double seconds, Callback<void()> onClose) {
    Wait(seconds, {this, [this, onClose] { Close(onClose); }});
}

void MatchPopup::HoldButtonsBack() {
    DisableBackButton();
    DisableBackgroundClose();
    SetButtonsInteractable(false);
    Wait(secondsToWait, {this, [this] { SetButtonsInteractable(true); }});
    foundation::Listen<foundation::MatchFinished>(this, [this] { Close(); });
}

void MatchPopup::SetButtonsInteractable(bool interactable) {
    for (auto* button : GetNode().At("Panel/Buttons").FindAll<Button>())
        button->interactable = interactable;
}

}  // namespace hosted
