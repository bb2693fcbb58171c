#include "match/flow/dealing/dealt_cards.h"

#include "engine/kernel/chance.h"
#include "engine/motion/tween.h"
#include "foundation/settings/sounds.h"
#include "match/core/assets/match_assets.h"
#include "match/core/views/card_face.h"
#include "match/flow/role_mappings.h"

using namespace engine;

namespace match {

const TypeOf<TableDistributionRoleCardView> TableDistributionRoleCardView::type{
    "Vorn.TableDistributionRoleCardView",
    {Base<VornView>(), Field("roleCard", &TableDistributionRoleCardView::roleCard),
     Field("startingScale", &TableDistributionRoleCardView::startingScale),
     Field("endingScale", &TableDistributionRoleCardView::endingScale),
     Field("startingAlpha", &TableDistributionRoleCardView::startingAlpha),
     Field("rotateDuration", &TableDistributionRoleCardView::rotateDuration),
     Field("scaleDuration", &TableDistributionRoleCardView::scaleDuration),
     Field("moveDuration", &TableDistributionRoleCardView::moveDuration),
     Field("fadeInDuration", &TableDistributionRoleCardView::fadeInDuration)}};
const TypeOf<RevealedRoleCardView> RevealedRoleCardView::type{
    "Vorn.RevealedRoleCardView",
    {Base<VornView>(), Field("card", &RevealedRoleCardView::card), Field("dark", &RevealedRoleCardView::dark),
     Field("rays", &RevealedRoleCardView::rays), Field("face", &RevealedRoleCardView::face),
     Field("roleName", &RevealedRoleCardView::roleName),
     Field("roleDescription", &RevealedRoleCardView::roleDescription), Field("side", &RevealedRoleCardView::side),
     Field("secret", &RevealedRoleCardView::secret), Field("animationName", &RevealedRoleCardView::animationName),
     Field("revealRoleCardDuration", &RevealedRoleCardView::revealRoleCardDuration),
     Field("closeRoleCardDuration", &RevealedRoleCardView::closeRoleCardDuration),
     Field("closeDelayDuration", &RevealedRoleCardView::closeDelayDuration)}};

void TableDistributionRoleCardView::LieInDeck(int below) {
    Rect& rect = GetNode().rect;
    rect.position = Vec2{-1.5, 3} * below;
    rect.scale = {startingScale, startingScale};
    roleCard->color.a = startingAlpha;
    Tween::Fade(*roleCard, 1, fadeInDuration).SetEase(Ease::OutSine);
}

/// No two cards come to lie alike.
Task<> TableDistributionRoleCardView::FlyTo(Vec2 world) {
    Node& node = GetNode();
    foundation::PlaySound(foundation::SoundType::CardPlace);
    Tween::Scale(node, {endingScale, endingScale}, scaleDuration).SetEase(Ease::InOutSine);
    Tween::Turn(node, std::uniform_int_distribution(-359, 358)(Chance()), rotateDuration).SetEase(Ease::OutQuad);
    return Tween::MoveWorld(node, world, moveDuration).SetEase(Ease::OutQuad).Finished();
}

void TableDistributionRoleCardView::DestroyRoleCard() {
    Tween::Fade(*roleCard, 0, 1).OnComplete(this, [this] { GetNode().Destroy(); });
}

Task<> RevealedRoleCardView::Reveal(RoleType role, Ref<Node> dealt, Vec2 leavesTo) {
    SetRole(role);
    auto risen = RiseFrom(dealt->rect);
    dealt->Destroy();
    co_await risen;
    co_await TurnOver();
    co_await Seconds(closeDelayDuration);
    co_await Close(leavesTo);
    GetNode().Destroy();
}

void RevealedRoleCardView::SetRole(RoleType role) {
    auto& asset = GetAsset(role);
    PutFaceOnCard(*card, asset.roleTexture.Texture());
    roleName->SetText(asset.RoleName());
    roleDescription->SetText(RoleMappings::GetDescriptionWithGoal(role));
    side->SetSide(asset.roleSide);
    for (Node* forPlayers : {&side->GetNode(), secret.Get()})
        forPlayers->SetActive(role != RoleType::GameMasterRoleType);
    rays->color = GetAsset(asset.roleSide).color;
}

/// To where the template has the card.
Task<> RevealedRoleCardView::RiseFrom(const Rect& dealt) {
    Node& node = card->GetNode();
    const Vec2 position = node.rect.position, scale = node.rect.scale;
    node.rect.SetWorldPosition(dealt.WorldPosition());
    node.rect.rotation = dealt.rotation;
    node.rect.scale = dealt.scale * (dealt.Size().y / node.rect.Size().y);
    Tween::Fade(*dark, std::exchange(dark->color.a, 0), revealRoleCardDuration);
    Tween::Scale(node, scale, revealRoleCardDuration).SetEase(Ease::InSine);
    Tween::Move(node, position, revealRoleCardDuration).SetEase(Ease::InSine);
    return Tween::Turn(node, 0, revealRoleCardDuration).SetEase(Ease::InSine).Finished();
}

/// Nothing gives the role away before the card does.
Task<> RevealedRoleCardView::TurnOver() {
    card->event.Add(this, [this](std::string name) {
        if (name == "turned") face->GetNode().SetActive(true);
    });
    card->Play(animationName, false);
    card->Queue("face", true);
    co_await Seconds(card->Data()->Length(animationName));
}

Task<> RevealedRoleCardView::Close(Vec2 leavesTo) {
    Node& node = card->GetNode();
    Tween::Fade(*face, 0, closeRoleCardDuration / 2);
    Tween::Fade(*dark, 0, closeRoleCardDuration);
    Tween::MoveWorld(node, leavesTo, closeRoleCardDuration).SetEase(Ease::InSine);
    return Tween::Scale(node, {0, 0}, closeRoleCardDuration).SetEase(Ease::InSine).Finished();
}

}  // namespace match
