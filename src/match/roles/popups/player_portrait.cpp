#include "match/roles/popups/player_portrait.h"

#include "assets/avatars/avatar_image.h"
#include "engine/motion/tween.h"
#include "engine/view/portrait.h"
#include "match/core/entry/match_objects.h"
#include "match/core/texts/player_names.h"
#include "match/core/texts/seat_number.h"
#include "match/core/views/seat_views.h"

using namespace engine;

namespace match {

const TypeOf<PlayerPortraitView> PlayerPortraitView::type{
    "Vorn.PlayerPortraitView",
    {Base<VornView>(), Field("player", &PlayerPortraitView::player), Field("nobody", &PlayerPortraitView::nobody),
     Field("votes", &PlayerPortraitView::votes), Field("face", &PlayerPortraitView::face),
     Field("playerName", &PlayerPortraitView::playerName), Field("playerNumber", &PlayerPortraitView::playerNumber),
     Field("votesCount", &PlayerPortraitView::votesCount)}};

void PlayerPortraitView::SetPlayer(int logicalId) {
    const Needs<GameModel> model;
    const auto who = model->Players.find(logicalId);
    const bool seated = who != model->Players.end();
    player->SetActive(seated);
    nobody->SetActive(!seated);
    if (!seated) return;

    ShowName(*playerName, who->second);
    playerNumber->SetText(SeatNumber(logicalId));
    assets::AvatarImage::SetAvatarIcon(*face, who->second.AvatarId);
    if (auto* atSeat = Needs<PlayerInfoVornViewFactory>()->SeatOf(logicalId).FindBelow<Portrait>()) {
        auto& here = *face->GetNode().Find<Portrait>();
        here.top = atSeat->top;
        here.bottom = atSeat->bottom;
    }
    PopIn(*player);
}

void PlayerPortraitView::ShowPerson(int logicalId, const std::string& name, const std::string& avatarId) {
    player->SetActive(true);
    nobody->SetActive(false);
    playerName->SetText(name);
    playerNumber->SetText(SeatNumber(logicalId));
    assets::AvatarImage::SetAvatarIcon(*face, avatarId);
}

void PlayerPortraitView::ShowNobody() {
    player->SetActive(false);
    nobody->SetActive(true);
}

void PlayerPortraitView::SetVotesCount(int count) {
    votesCount->SetText(ui::NumberText(count));
    votes->SetActive(true);
    PopIn(*votes);
}

void PopIn(Node& node) {
    Tween::Kill(node);
    node.rect.scale = {0.5, 0.5};
    Tween::Scale(node, {1, 1}, 0.3).SetEase(Ease::OutBack);
}

}  // namespace match
