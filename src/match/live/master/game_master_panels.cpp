/*
 * Registers the footer's panel views and fills in the player shown there. SetPlayer reads the
 * player from the game model, sets what is known at once and starts loading the avatar frame. It
 * may be called again at any time, so each call replaces the load of the one before.
 */
#include "match/live/master/game_master_panels.h"

#include "match/core/assets/cosmetics.h"

using namespace engine;

namespace match {

const TypeOf<GameMasterPlayerVisualView> GameMasterPlayerVisualView::type{
    "Vorn.GameMasterPlayerVisualView",
    {Base<VornView>(), Field("avatarIconView", &GameMasterPlayerVisualView::avatarIconView),
     Field("playerNameView", &GameMasterPlayerVisualView::playerNameView),
     Field("playerNumberView", &GameMasterPlayerVisualView::playerNumberView),
     Field("playerGameMasterOptionView", &GameMasterPlayerVisualView::playerGameMasterOptionView)}};
const TypeOf<GameMasterPanelView> GameMasterPanelView::type{
    "Vorn.GameMasterPanelView",
    {Base<VornView>(), Field("content", &GameMasterPanelView::content),
     Field("playerVisual", &GameMasterPanelView::playerVisual)}};
const TypeOf<GameMasterAbilityPanelView> GameMasterAbilityPanelView::type{
    "Vorn.GameMasterAbilityPanelView",
    {Base<GameMasterPanelView>(),
     Field("gameMasterAbilityContainer", &GameMasterAbilityPanelView::gameMasterAbilityContainer),
     Field("gameMasterSpeechAbilityContainer", &GameMasterAbilityPanelView::gameMasterSpeechAbilityContainer)}};
const TypeOf<GameMasterSpeechPanelView> GameMasterSpeechPanelView::type{
    "Vorn.GameMasterSpeechPanelView",
    {Base<GameMasterPanelView>(), Field("muteOptionContainer", &GameMasterSpeechPanelView::muteOptionContainer),
     Field("skipOptionContainer", &GameMasterSpeechPanelView::skipOptionContainer)}};

void GameMasterPlayerVisualView::SetPlayer(int logicalId) {
    const Needs<GameModel> model;
    // The id must belong to a player in the model, as at throws for an unknown one.
    const auto& who = model->Players.at(logicalId);
    const bool master = logicalId == model->GameMasterId;
    GetNode().SetActive(true);
    avatarIconView->SetSeat(logicalId, master);
    avatarIconView->SetAvatarIcon(who.AvatarId);
    playerNameView->SetPlayerName(who.Name, who.ProfileTheme);
    // Ids count from 0 and seats from 1, so player 0 is shown as number 1.
    playerNumberView->SetPlayerNumber(logicalId + 1);
    // This and the next line show either the number or the game master's mark, never both.
    playerNumberView->GetNode().SetActive(!master);
    playerGameMasterOptionView->GetNode().SetActive(master);
    // A slow load would otherwise finish late and put the old frame on the new player.
    if (frameLoad_) frameLoad_->Stop();  // of the player before
    // Kept in the member so that the next call can stop it.
    frameLoad_ = LoadFrame(who.ItemUrl(CosmeticItemsType::AvatarFrameItem));
}

// Takes the url by value, because the coroutine outlives the temporary it is called with.
Task<> GameMasterPlayerVisualView::LoadFrame(std::string url) {
    // Removes the old frame before the wait, so the new face is not seen in it meanwhile.
    avatarIconView->SetAvatarFrame({});
    const Sprite frame = co_await Cosmetics::AvatarFrame(url);
    avatarIconView->SetAvatarFrame(frame);
}

}  // namespace match
